#include "kxOrvexCollisionChecker/objects/ToolPartGeometry.h"

#include "cadcam/approximations/ToolProfileOffset.h"
#include "cadcam/approximations/kxRevolvedToolApproximationCreator.h"
#include "cadcam/contours/repair/kxParallelSegmentsEliminator.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "cadcam/toolmesh/RevolveProfile.h"
#include "cadcam/toolmesh/kxOpticDiamondToolMeshCreator.h"
#include "cadcam/toolmesh/kxRevolvedToolMeshCreator.h"
#include "cadcam/toolmesh/kxToolMeshCreator.h"
#include "cadcam/toolops/RecreateTool.h"
#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cadcam/tools/generic/kxGenericRevolvedTool.h"
#include "cadcam/tools/visitors/kxToolCaster.h"
#include "cadcam/tools/visitors/kxToolTypeQuery.h"
#include "cadcam/transform/kxRevolveProfileSrv.h"
#include "cc/convert/describe/kxCollGeoAdapterVisitor.h"
#include "cc/convert/tool/kxCollTool.h"
#include "kxOrvexCollisionChecker/objects/LowerEnvelope.h"
#include "kxOrvexCollisionChecker/objects/ToolPartNames.h"
#include "misc/text/NumberText.h"

#include <algorithm>
#include <cmath>
#include <limits>

using namespace cadcam;

namespace
{

/// In the xz plane, from the axis upwards to the axis.
using Profile = kx3dPolyLine<double>;

constexpr double infinity = std::numeric_limits<double>::infinity();
constexpr double rounding = 1e-6;
constexpr double widestSeam = 1e-5; ///< by which parts overlap as they are drawn

struct Request
{
    const kxRevolvedTool& tool;
    unsigned int partMask;
    double approximationTolerance;
    double depth;
    /// Whether the parts are checked as one body, and so all come from one road. Else each gives events of its own.
    bool isWhole;

    /// By how much a part reaches into a neighbour that may come from another road, and leave the seam to it.
    double GetOverlap() const { return isWhole ? 0 : depth; }
};

cc::kxCollTool BuildCollTool(const Request& request)
{
    const double depth = request.depth;
    const cc::kxTolerance precision(measures::Units::METRIC,
                                    GetPrimitivePrecision(0.2 * depth, request.approximationTolerance));
    const auto part = [&](unsigned int flag)
    { return cc::kxCollToolPartSettings(precision, -depth, -depth, -depth, (request.partMask & flag) != 0); };
    const cc::kxCollToolSettings settings(part(HOLDER_PART), part(ARBOR_PART), part(NON_CUTTING_PART),
                                          part(CUTTING_PART), part(0), 0, (request.partMask & CUTTING_PART) != 0);
    cc::kxCollTool collTool(request.tool, settings);
    collTool.SetPosition(cc::kxFrame());
    return collTool;
}

/// What all parts have in common is made once, with the road. Both steps throw where it doesn't lead through.
class PrimitiveRoad
{
public:
    explicit PrimitiveRoad(const Request& request) : m_request(request), m_collTool(BuildCollTool(request)) {}

    void AddPart(ToolPartFlag flag, kx3dShapeList<double>& shapes) const
    {
        const cc::kxCollToolPart& part = m_collTool.GetPart(flag);
        if (!m_request.isWhole && flag == CUTTING_PART && ReachesIntoShaft(part))
            throw misc::kxException(0, L"The rounding of the flutes is higher than they are");
        cc::ToolPartToShapes(shapes, part);
    }

private:
    /// In the tool as a whole a ball or a torus may be hidden in the shaft.
    bool ReachesIntoShaft(const cc::kxCollToolPart& flutes) const
    {
        kxTool::Box box;
        const double limit =
            m_request.tool.GetBoundingBox(box, CUTTING_PART).max.z + std::abs(m_request.depth) + widestSeam;
        return std::ranges::any_of(flutes.vectors, [&](const cc::kxPrimitiveVector& vector)
                                   { return vector.GetHighestPrimitive()->GetTopHeight() > limit; });
    }

    const Request& m_request;
    cc::kxCollTool m_collTool;
};

/// By the rules of the tool's class. They shrink part by part and bridge the slits, which is off near the seams.
Profile GetShrunkProfile(const Request& request, unsigned int parts)
{
    return kxRevolvedToolMeshCreator<double>(request.tool, request.approximationTolerance, request.depth, parts)
        .GetProfile();
}

Profile GetPlainProfile(const Request& request, unsigned int parts)
{
    return kxRevolvedToolMeshCreator<double>(request.tool, request.approximationTolerance, 0, parts).GetProfile();
}

/// The true offset of the outline.
Profile GetOffsetProfile(const Request& request, unsigned int parts)
{
    const double tolerance = request.approximationTolerance;
    const Profile plain = GetPlainProfile(request, parts);
    kx2dPolyLine<double> outline;
    for (const kxTPoint3d<double>& point : plain.GetPoints())
        AddPointIfDistinct(outline, {point.x, point.z});
    return ToRevolveProfile<double>(kx2dGeometryPolygonizer<double>::ToPolyLine(
        OffsetToolProfilePolyLine(outline, tolerance, request.depth, false), tolerance));
}

/// What falls by as little as the last digits of a drawing isn't meant to.
Profile LevelOut(Profile profile, const Request& request)
{
    constexpr double lastDigits = 2e-4; // of the height: half a thousandth of an inch in a holder of 2.5
    const double deepestDent =
        std::max(request.approximationTolerance, lastDigits * profile.GetBoundingBox().GetSizeZ());
    double top = -infinity;
    for (kxTPoint3d<double>& point : profile.GetPoints())
    {
        if (point.z > top - deepestDent)
            point.z = std::max(point.z, top);
        top = std::max(top, point.z);
    }
    return profile;
}

/// Cylinders and cones for what lies between two heights. Throws where the profile descends there. A neighbour may
/// reach in by a seam, and would add a disc as wide as itself. So next to the two heights the radius is the one that
/// the profile has just beyond the seam.
void RevolveBetween(const Profile& profile, double bottom, double top, kx3dShapeList<double>& shapes)
{
    const double seam = std::min(widestSeam, (top - bottom) / 4), lowest = bottom + seam, highest = top - seam;
    const std::vector<kxTPoint3d<double>>& points = profile.GetPoints();
    for (std::size_t i = 1; i < points.size(); ++i)
    {
        const kxTPoint3d<double>& from = points[i - 1];
        const kxTPoint3d<double>& to = points[i];
        const double fromHeight = std::clamp(from.z, lowest, highest);
        const double toHeight = std::clamp(to.z, lowest, highest);
        const bool isOnAxis = std::max(from.x, to.x) < 1e-9;
        if (fromHeight == toHeight || isOnAxis)
            continue;
        Profile piece;
        for (const double height : {fromHeight, toHeight})
            AddPointIfDistinct(piece, {std::lerp(from.x, to.x, (height - from.z) / (to.z - from.z)), 0,
                                       height == lowest    ? bottom
                                       : height == highest ? top
                                                           : height});
        kxRevolveProfileSrv<double>::RevolveToShapes(piece, shapes);
    }
}

/// From bottom to top. A generic tool may have several cutting and non-cutting parts, in turns.
std::vector<std::pair<double, double>> GetHeightsOfPart(const kxRevolvedTool& tool, ToolPartFlag flag)
{
    std::vector<std::pair<double, double>> heights;
    kxTool::Box box;
    const auto* const generic = dynamic_cast<const kxGenericRevolvedTool*>(&tool);
    if (generic && (flag == CUTTING_PART || flag == NON_CUTTING_PART))
    {
        for (const auto& [part, base] : generic->GetShaft().GetPartPlacements(flag))
            if (part->GetSolidDefinition()->GetBoundingBox(box).IsInitialized())
                heights.emplace_back(base + box.min.z, base + box.max.z);
    }
    else if (tool.GetBoundingBox(box, flag).IsInitialized())
        heights.emplace_back(flag == CUTTING_PART ? -infinity : box.min.z, box.max.z);
    return heights;
}

/// Whether a spigot reaches down into the tool, or a sleeve round its shank.
bool DoPartsShareHeights(const kxRevolvedTool& tool)
{
    double top = -infinity;
    for (const int parts : {CUTTING_PART | NON_CUTTING_PART, int(ARBOR_PART), int(HOLDER_PART)})
    {
        kxTool::Box box;
        if (!tool.GetBoundingBox(box, parts).IsInitialized())
            continue;
        if (box.min.z < top - rounding)
            return true;
        top = std::max(top, box.max.z);
    }
    return false;
}

/// A tool is shrunk as a whole and then cut into its parts, so that no slit opens between them. It grows part by
/// part, so that what a shoulder gains belongs to its own part.
template <Profile (*getProfile)(const Request&, unsigned int)>
class ProfileRoad
{
public:
    explicit ProfileRoad(const Request& request) : m_request(request)
    {
        if (request.depth > 0)
            m_whole = LevelOut(getProfile(request, ALL_TOOL_PARTS), request);
        m_isNested = DoPartsShareHeights(request.tool);
    }

    void AddPart(ToolPartFlag flag, kx3dShapeList<double>& shapes) const
    {
        if (!(m_request.depth > 0))
            return RevolveBetween(LevelOut(getProfile(m_request, flag), m_request), -infinity, infinity, shapes);
        const Profile profile = m_isNested ? CutOut(flag) : m_whole;
        for (const auto& [bottom, top] : GetHeightsOfPart(m_request.tool, flag))
            RevolveBetween(profile, bottom - m_request.GetOverlap(), top + m_request.GetOverlap(), shapes);
    }

private:
    Profile CutOut(ToolPartFlag flag) const
    try
    {
        return GetLowerEnvelope(m_whole, LevelOut(GetPlainProfile(m_request, flag), m_request));
    }
    catch (const misc::kxException&)
    {
        // Such as a holder with a recess round the shank. The other parts of a whole tool fill it.
        if (!m_request.isWhole)
            throw;
        return m_whole;
    }

    const Request& m_request;
    Profile m_whole;
    bool m_isNested;
};

/// Adds the parts that are still missing. Where the road doesn't lead through, the next one is tried, and after these
/// the meshes, whose failure reaches the host.
template <class Road>
void Follow(const Request& request, SeparatePartShapes& parts)
try
{
    const Road road(request);
    for (const ToolPartFlag part : PartsOf(request.partMask))
    {
        if (parts[part])
            continue;
        try
        {
            kx3dShapeList<double> shapes;
            road.AddPart(part, shapes);
            parts[part] = std::move(shapes);
        }
        catch (const misc::kxException&)
        {
        }
    }
}
catch (const misc::kxException&)
{
}

bool IsComplete(const SeparatePartShapes& parts, unsigned int partMask)
{
    return std::ranges::all_of(PartsOf(partMask), [&](ToolPartFlag part) { return parts[part].has_value(); });
}

bool IsRevolved(const kxToolPartDefinition<double>& part)
{
    return part.GetSolidDefinition()->GetKind() == SolidKind::Revolved;
}

SeparatePartShapes CreateRevolvedPartShapes(const kxTool& tool, unsigned int partMask, double approximationTolerance,
                                            double depth, bool isWhole)
{
    if (!IsRevolvedTool(tool))
        return {};
    const Request request{kxToolCaster::CastToRevolved(tool), partMask, approximationTolerance, depth, isWhole};
    // A profile that leaves out a part would end short of it.
    const bool hasProfile = IsRevolved(request.tool.GetHolder()) && IsRevolved(request.tool.GetArbor());
    SeparatePartShapes parts;
    for (const auto follow :
         {Follow<PrimitiveRoad>, Follow<ProfileRoad<GetOffsetProfile>>, Follow<ProfileRoad<GetShrunkProfile>>})
    {
        if (isWhole)
            parts = {};
        follow(request, parts);
        if (IsComplete(parts, partMask) || !hasProfile)
            break;
    }
    return parts;
}

bool HasManyJoints(const kxToolPartDefinition<double>& part)
{
    constexpr std::size_t many = 200;
    const auto* const solid = GetSolidIf<kxRevolvedSolidDefinition<double>>(*part.GetSolidDefinition());
    return solid && solid->GetProfile().GetElements().size() >= many;
}

/// "Holder Part, 40 x 40 x 80".
misc::kxstring DescribePart(const kxTool& tool, ToolPartFlag part)
{
    misc::kxstring text = GetToolPartName(part);
    if (kxToolCaster::IsTypedExtruded(tool) || tool.GetType() == ToolType::GenericSawing) // have no box
        return text;
    kxTool::Box box;
    tool.GetBoundingBox(box, part);
    return text + L", " + DescribeSize(box);
}

} // namespace

misc::kxstring DescribeSize(const kxTool::Box& box)
{
    return misc::ToString(box.GetSizeX(), 4, true) + L" x " + misc::ToString(box.GetSizeY(), 4, true) + L" x " +
           misc::ToString(box.GetSizeZ(), 4, true);
}

double GetPrimitivePrecision(double wanted, double approximationTolerance)
{
    constexpr double usual = 0.01;
    if (std::abs(wanted) > 1e-12)
        return std::abs(wanted);
    return approximationTolerance > 0 ? std::min(usual, approximationTolerance) : usual;
}

misc::kxAutoPointer<const kxTool> SimplifyProfiles(const misc::kxAutoPointer<const kxTool>& tool,
                                                   double approximationTolerance)
{
    if (!IsRevolvedTool(*tool) || !(approximationTolerance > 0) ||
        !(HasManyJoints(tool->GetHolder()) || HasManyJoints(tool->GetArbor())))
        return tool;
    const auto simplify = [&]<class Part>(const Part& part)
    {
        if (!HasManyJoints(part))
            return part;
        const auto solid = part.GetSolidIn(tool->GetUnits());
        kx2dContour<double> profile(ExtractSolid<kxRevolvedSolidDefinition<double>>(*solid).GetProfile());
        kxParallelSegmentsEliminator::Eliminate(profile, approximationTolerance / 2, true);
        return Part(kxRevolvedSolidDefinition<double>(profile, tool->GetUnits()));
    };
    try
    {
        return RecreateTool(tool, simplify(tool->GetHolder()), simplify(tool->GetArbor()));
    }
    catch (const misc::kxException&)
    {
        return tool; // a fin that is thinner than the tolerance may cross itself
    }
}

std::optional<PartShapes> CreatePartShapes(const kxTool& tool, unsigned int partMask, double approximationTolerance,
                                           double depth)
{
    SeparatePartShapes parts = CreateRevolvedPartShapes(tool, partMask, approximationTolerance, depth, true);
    if (!IsComplete(parts, partMask))
        return std::nullopt;
    PartShapes shapes;
    for (const ToolPartFlag part : PartsOf(partMask))
        shapes[part] = std::move(*parts[part]);
    return shapes;
}

SeparatePartShapes CreateSeparatePartShapes(const kxTool& tool, unsigned int partMask, double approximationTolerance,
                                            double depth)
{
    return CreateRevolvedPartShapes(tool, partMask, approximationTolerance, depth, false);
}

PartMeshes CreatePartMeshes(const kxTool& tool, unsigned int partMask, double approximationTolerance, double depth)
{
    PartMeshes meshes;
    for (const ToolPartFlag part : PartsOf(ALL_TOOL_PARTS))
    {
        try
        {
            meshes[part] = CreatePartMesh(tool, part, approximationTolerance, depth);
        }
        catch (misc::kxException& error)
        {
            // The others only tell where the slits are.
            if (!(partMask & part))
                continue;
            error.GetMessageBits().emplace_back(0, DescribePart(tool, part));
            throw;
        }
    }
    // The top of a saw's blade drops by up to twice the depth.
    JoinPartMeshes(meshes, IsSawingTool(tool) ? 1.5 * depth : depth);
    for (const ToolPartFlag part : PartsOf(~partMask))
        meshes[part] = nullptr;
    return meshes;
}

bool HasPart(const kxTool& tool, ToolPartFlag flag)
{
    if (kxToolCaster::IsTypedExtruded(tool)) // has no box
        return flag == CUTTING_PART || flag == HOLDER_PART;
    // Its body, which counts as both lower parts, is the cutting part.
    if (IsSpeedShapeTool(tool) && flag == NON_CUTTING_PART)
        return false;
    kxTool::Box box;
    const bool isShaft = flag == CUTTING_PART || flag == NON_CUTTING_PART;
    return tool.GetBoundingBox(box, flag).IsInitialized() && !(isShaft && IsRevolvedTool(tool) && box.GetSizeZ() <= 0);
}

ToolParts<double> GetRevolvedRadii(const kxTool& tool)
{
    if (!IsRevolvedTool(tool))
        return {};
    constexpr double anyTolerance = 0.01; // only what is offset gets chords
    kxRevolvedToolApproximationCreator<double> creator(anyTolerance, 0);
    tool.AcceptVisitor(creator);
    const auto approximation = creator.GetApproximation();
    const auto getRadius = [](const kx2dContour<double>& profile)
    { return profile.GetElements().empty() ? 0 : profile.GetBoundingBox().max.x; };
    return {getRadius(approximation->GetCuttingContour()), getRadius(approximation->GetNonCuttingContour()),
            getRadius(approximation->GetArborContour()), getRadius(approximation->GetHolderContour())};
}

misc::kxAutoPointer<kxTMesh<double>> CreatePartMesh(const kxTool& tool, unsigned int flag,
                                                    double approximationTolerance, double depth)
{
    // A thin tip is no reason to lose the parts above it.
    if (IsRevolvedTool(tool) && depth + 1e-12 >= kxToolCaster::CastToRevolved(tool).GetDiameter() / 2)
        return kxRevolvedToolMeshCreator<double>(kxToolCaster::CastToRevolved(tool), approximationTolerance, depth,
                                                 flag, ToolShrinking::AsBody)
            .GetMesh(false);
    if (const auto* const diamond = dynamic_cast<const kxOpticDiamondTool*>(&tool))
    {
        kxOpticDiamondToolMeshCreator<double> creator(*diamond, approximationTolerance, depth, flag);
        creator.SetOmitSeam(false); // the part below may be ignored
        return creator.GetMesh();
    }
    kxToolMeshCreator<double> creator(approximationTolerance, depth, flag);
    tool.AcceptVisitor(creator);
    return creator.GetMesh();
}
