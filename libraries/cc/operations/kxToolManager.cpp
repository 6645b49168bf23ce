/*
 * Builds collision tools on request and keeps them in a list that is searched by offsets, part
 * parameters and extra angle. SetToolInfo stores the tool and the settings that stay fixed; each
 * build then takes a copy of these settings and fills in the offsets and active flags of the
 * request. GetClearanceTool maps many requests to few tools by rounding the offset or the angle up
 * before it asks GetTool. SetToolInfo has to come first, since it also drops the tools and levels
 * of the tool before.
 */
#include "cc/operations/kxToolManager.h"

#include "cadcam/tools/kxMountedTool.h"
#include "cc/operations/kxcollControlException.h"
#include "solid/adapters/kxCollSolidObjectFactory.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace cc
{

namespace
{

// Also the slack for an angle that counts as zero and for an offset that just exceeds a clearance
// level.
constexpr double sameOffset = 1e-12;

bool AreAlike(const kxCollOpToolParams& a, const kxCollOpToolParams& b)
{
    return std::abs(a.subtractedOffset - b.subtractedOffset) <= sameOffset &&
           std::abs(a.xyOffset - b.xyOffset) <= sameOffset && std::abs(a.zOffset - b.zOffset) <= sameOffset;
}

/// A part that is grown by a lot needn't be built exactly.
kxTolerance GetPartTolerance(measures::Units units, double tolerance, double upperOffset = 0.0)
{
    // With a tolerance of 0.01, an upper offset of 1 gives 0.5, while one of 0.01 leaves 0.01.
    return kxTolerance(units, std::max(std::abs(tolerance), std::abs(upperOffset / 2.0)));
}

// Adds the request's xy offset to a part's lower and upper offsets, and its z offset to the lower
// one again for the third value. The cutting part and the extender have no offsets of their own.
// The subtraction comes last because it works on the offsets set here.
void SetOffsetsAndFlags(kxCollToolSettings& settings, const kxCollOpToolParams& params, const kxCollOpPartParams& parts)
{
    const auto grow = [&](kxCollToolPartSettings& part, double lower, double upper) {
        part.offsets = {lower + params.xyOffset, upper + params.xyOffset, lower + params.zOffset};
    };
    auto& [cutting, nonCutting, arbor, holder] = settings.parts.values;
    grow(holder, parts.holderLowerOffset, parts.holderUpperOffset);
    grow(arbor, parts.arborLowerOffset, parts.arborUpperOffset);
    grow(nonCutting, parts.nonCuttingLowerOffset, parts.nonCuttingUpperOffset);
    grow(cutting, 0.0, 0.0);
    grow(settings.extender, 0.0, 0.0);
    for (const cadcam::ToolPartFlag part : cadcam::PartsOf(cadcam::ALL_TOOL_PARTS))
        settings.parts[part].active = (parts.activeParts & part) != 0;
    settings.extender.active = parts.extenderActive;
    settings.tipActive = parts.tipActive;
    settings.SubtractFromOffsets(params.subtractedOffset);
}

bool IsMesh(const cadcam::kxToolPartDefinition<double>& part)
{
    return part.GetSolidDefinition()->GetKind() == cadcam::SolidKind::Mesh;
}

} // namespace

kxToolManager::kxToolManager(bool threeAxis, bool offsetFlag, double tolerance,
                             const misc::kxAutoPointer<const CollOptMesh>& mesh)
    : m_threeAxis(threeAxis), m_offsetFlag(offsetFlag), m_tolerance(tolerance), m_mesh(mesh)
{
}

// The built tools are cloned, not shared, so that the two managers can serve different threads.
kxToolManager::kxToolManager(const kxToolManager& other)
    : m_threeAxis(other.m_threeAxis), m_offsetFlag(other.m_offsetFlag), m_tolerance(other.m_tolerance),
      m_mesh(other.m_mesh), m_solidCheckerContext(other.m_solidCheckerContext), m_info(other.m_info),
      m_partParams(other.m_partParams), m_levels(other.m_levels), m_tools(CloneTools(other))
{
}

kxToolManager::~kxToolManager() = default;

void kxToolManager::SetToolInfo(const misc::kxAutoPointer<const cadcam::kxTool>& tool, const kxCollOpToolParams&,
                                const kxCollOpPartParams& partParams, measures::Units units, bool coneExtensions)
{
    // Offsets and flags come with each request.
    const kxCollToolPartSettings holder(GetPartTolerance(units, m_tolerance, partParams.holderUpperOffset), {}, false);
    const kxCollToolPartSettings arbor(GetPartTolerance(units, m_tolerance, partParams.arborUpperOffset), {}, false);
    const kxCollToolPartSettings shaft(GetPartTolerance(units, m_tolerance), {}, false);
    // The part parameters are kept twice: this copy fixes the shaping, while m_partParams may be
    // changed by SetPartParams.
    m_info = ToolInfo{
        tool, {holder, arbor, shaft, shaft, holder, partParams.extenderLength, false}, partParams, coneExtensions};
    m_partParams = partParams;
    m_levels.clear();
    // Entries don't record which tool they were built from, so old ones would be handed out for
    // the new tool.
    m_tools.clear();
}

void kxToolManager::SetPartParams(const kxCollOpPartParams& partParams)
{
    m_partParams = partParams;
}

kxToolManager::CollTool kxToolManager::GetTool(const kxCollOpToolParams& params)
{
    return GetTool(params, 0.0);
}

std::vector<kxToolManager::Entry> kxToolManager::CloneTools(const kxToolManager& other)
{
    std::vector<Entry> tools = other.m_tools;
    // The copied entries still point to the other manager's tools until each is replaced here.
    for (Entry& entry : tools)
        entry.tool = CollTool(new kxCollTool(*entry.tool));
    return tools;
}

void kxToolManager::CopyTools(const kxToolManager& other)
{
    // The current part parameters needn't agree, because each entry carries those it was built
    // with. Tools already built here are replaced, not added to.
    const bool isSame = m_info && other.m_info && m_info->tool == other.m_info->tool &&
                        m_info->partParams == other.m_info->partParams &&
                        m_info->coneExtensions == other.m_info->coneExtensions && m_tolerance == other.m_tolerance &&
                        m_threeAxis == other.m_threeAxis && m_offsetFlag == other.m_offsetFlag;
    if (isSame && !other.m_solidCheckerContext)
        m_tools = CloneTools(other);
}

// Compares offsets only, so entries with other part parameters or extra angles stay if their
// offsets are listed. An empty list removes all.
void kxToolManager::KeepTools(std::span<const kxCollOpToolParams> params)
{
    std::erase_if(m_tools, [&](const Entry& entry)
                  { return std::ranges::none_of(params, std::bind_front(AreAlike, entry.params)); });
}

kxToolManager::CollTool kxToolManager::GetTool(const kxCollOpToolParams& params, double extraAngle)
{
    // The angle can be compared exactly because GetClearanceTool rounds it to whole steps first.
    // Tools built before a SetPartParams stay in the list and are found again if the old
    // parameters return.
    for (const Entry& entry : m_tools)
        if (entry.extraAngle == extraAngle && AreAlike(entry.params, params) && entry.partParams == m_partParams)
            return entry.tool;
    // The build runs before the entry is added, so a build that throws leaves the list as it was.
    m_tools.push_back({BuildTool(params, extraAngle), params, m_partParams, extraAngle});
    return m_tools.back().tool;
}

kxToolManager::CollTool kxToolManager::BuildTool(const kxCollOpToolParams& params, double extraAngle)
{
    if (!m_info || !m_info->tool)
        throw kxcollControlException(kxcollControlException::toolNotSet);
    // A copy, so that the offsets of one request don't add up with those of the next.
    kxCollToolSettings settings = m_info->settings;
    SetOffsetsAndFlags(settings, params, m_partParams);
    // Must precede the construction below, which is handed the context.
    PrepareMeshPartObject();

    // Rotation and clipping come from SetToolInfo, not from m_partParams.
    const kxCollOpPartParams& shaping = m_info->partParams;
    try
    {
        return CollTool(new kxCollTool(*m_info->tool, settings, m_threeAxis, m_offsetFlag,
                                       shaping.rotationAngle + extraAngle, shaping.clipValue, shaping.clipLower,
                                       shaping.clipUpper, m_solidCheckerContext, m_info->coneExtensions));
    }
    catch (const misc::kxException&)
    {
        throw;
    }
    catch (const std::bad_alloc&)
    {
        throw;
    }
    catch (...)
    {
        throw misc::kxException(0, L"Unknown exception in kxToolManager");
    }
}

// Converts the mesh only when a holder or arbor is itself a mesh, and only once: the context
// outlives a change of tool, since it depends on the mesh alone.
void kxToolManager::PrepareMeshPartObject()
{
    const auto* tool = dynamic_cast<const cadcam::kxMountedTool*>(m_info->tool.Get());
    if (!m_solidCheckerContext && tool && (IsMesh(tool->GetHolder()) || IsMesh(tool->GetArbor())))
        m_solidCheckerContext = solid::kxCollSolidObjectFactory().CreateFromObject(m_mesh->GetMesh(), L"checkSurfaces");
}

void kxToolManager::SetClearanceLevels(double base, double first, double last, std::uint64_t count)
{
    // Written as a negated condition so that a level that isn't a number is refused too.
    if (!(count >= 2 && base < first && first < last))
        throw misc::kxException(0, L"cc::kxToolManager::SetClearanceLevels: Invalid clearance levels");
    const double ratio = std::pow((last - base) / (first - base), 1.0 / double(count - 1));
    // Filled with the last level, so that it is met exactly and not through a rounded power. Base
    // 0, first 1, last 8 and count 4 give a ratio of 2 and the levels 1, 2, 4, 8.
    std::vector<double> levels(count, last);
    for (std::size_t i = 0; i + 1 < count; ++i)
        levels[i] = std::pow(ratio, double(i)) * (first - base) + base;
    m_levels = std::move(levels);
}

kxToolManager::CollTool kxToolManager::GetClearanceTool(const kxCollOpToolParams& params, double angle)
{
    constexpr double angleStep = 0.0001;
    // An angle of 0.00012 becomes 0.0002, so nearby angles share a tool. The levels are not used
    // here.
    if (!(std::abs(angle) <= sameOffset))
        return GetTool(params, std::ceil(angle / angleStep) * angleStep);
    if (m_levels.empty())
        return GetTool(params);
    // With levels 1, 2, 4, 8 an offset of 3 gets the tool of 4. The slack keeps an offset of 4
    // with a rounding error from moving up to 8. Beyond the last level the tool is built for the
    // offsets as given.
    const auto level =
        std::ranges::lower_bound(m_levels, params.GetOffsetValue() - params.subtractedOffset - sameOffset);
    return GetTool(level == m_levels.end() ? params : kxCollOpToolParams{0.0, *level, *level});
}

} // namespace cc
