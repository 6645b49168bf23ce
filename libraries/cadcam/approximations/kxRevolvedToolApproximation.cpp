/*
 * Turns the parts of a revolved tool into contours at their heights and joins these on request.
 * The constructor fills in the arbor and the holder and leaves the other two contours to the
 * derived class, so the queries are complete only once that one is built too. Joins go through
 * TryJoin: JoinContour throws when it fails, while AddBody starts another body.
 */
#include "cadcam/approximations/kxRevolvedToolApproximation.h"

#include "cadcam/approximations/ToolProfileOffset.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "cadcam/profiles/kxRevolvedProfileComposition.h"
#include "cadcam/profiles/kxRevolvedProfileNormalization.h"
#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cadcam/tools/PartBases.h"
#include "cadcam/tools/revolved/kxRevolvedTool.h"
#include "cadcam/transform/ProfileTransformations.h"
#include "misc/errors/kxcadcamException.h"

#include <algorithm>

namespace cadcam
{

namespace
{

constexpr double joinTolerance = kxRevolvedProfileNormalization::profileTolerance<double>;

bool IsRevolved(const kxToolPartDefinition<double>& part)
{
    return part.GetSolidDefinition()->GetKind() == SolidKind::Revolved;
}

} // namespace

template <class T>
kxRevolvedToolApproximation<T>::kxRevolvedToolApproximation(const kxRevolvedTool& tool, T approximationTolerance,
                                                            T profileTolerance)
    : m_units(tool.GetUnits()), m_approximationTolerance(approximationTolerance), m_profileTolerance(profileTolerance),
      m_arborBase(cadcam::GetArborBase(tool)), m_holderBase(cadcam::GetHolderBase(tool))
{
    // GetPartProfile reads the units and both tolerances, so the initializer list has to set them
    // before this body runs.
    if (IsRevolved(tool.GetArbor()))
        m_contours[ARBOR_PART] = GetPartProfile(tool.GetArbor(), m_arborBase);
    if (IsRevolved(tool.GetHolder()))
        m_contours[HOLDER_PART] = GetPartProfile(tool.GetHolder(), m_holderBase);
}

template <class T>
auto kxRevolvedToolApproximation<T>::GetProfileContour(Contour& result, const ToolPartSelection& parts,
                                                       bool perPart) const -> Contour&
{
    Contour profile;
    if (perPart)
    {
        // The highest top so far. If the first part reaches up to 30 and the second stands from 30
        // to 50, the second is lowered by 30 to stand from 0 to 20, and the base becomes 50. Parts
        // that aren't selected raise it too, and a part that ends lower than its predecessors
        // leaves it alone.
        T base = 0;
        for (const ToolPartFlag part : PartsOf(ALL_TOOL_PARTS))
        {
            Contour contour;
            JoinContour(contour, m_contours[part]);
            if (parts[part])
                profile.AppendContour(TranslateContour(contour, -base));
            if (!contour.GetElements().empty())
                base = std::max(base, contour.GetBoundingBox().max.y);
        }
        // The lowered parts were only appended one after the other, so the whole is normalized
        // once at the end.
        kxRevolvedProfileNormalization::Normalize(profile, joinTolerance);
    }
    else
        AddContours(profile, parts);
    // Assigned last, so the caller's contour keeps its content when a join throws.
    return result = std::move(profile);
}

template <class T>
kx2dPolyLine<T>& kxRevolvedToolApproximation<T>::GetProfilePolyline(kx2dPolyLine<T>& result,
                                                                    const ToolPartSelection& parts, T tolerance) const
{
    Contour profile;
    return result = kx2dGeometryPolygonizer<T>::ToPolyLine(GetProfileContour(profile, parts, false), tolerance);
}

template <class T>
auto kxRevolvedToolApproximation<T>::GetBodies(const ToolPartSelection& parts) const -> std::vector<Contour>
{
    std::vector<Contour> bodies;
    for (const ToolPartFlag part : PartsOf(GetPartMask(parts)))
        AddBody(bodies, m_contours[part]);
    return bodies;
}

template <class T>
void kxRevolvedToolApproximation<T>::AddContours(Contour& target, const ToolPartSelection& parts) const
{
    for (const ToolPartFlag part : PartsOf(GetPartMask(parts)))
        JoinContour(target, m_contours[part]);
}

template <class T>
auto kxRevolvedToolApproximation<T>::GetPartProfile(const kxToolPartDefinition<double>& part, T height) const -> Contour
{
    // Held in a local because the profile is taken from this solid and has to stay valid until it
    // is offset. The part must have a revolved solid, which the constructor tests for the arbor
    // and the holder.
    const auto solid = part.GetSolidIn(m_units);
    const Contour& profile = ExtractSolid<kxRevolvedSolidDefinition<double>>(*solid).GetProfile();
    return TranslateContour(OffsetToolProfile(profile, m_approximationTolerance, m_profileTolerance, false), height);
}

template <class T>
bool kxRevolvedToolApproximation<T>::TryJoin(Contour& target, const Contour& source)
{
    // Works on a copy, so a failed composition can't leave the target half joined.
    Contour joined = target;
    // A profile that merely touches itself is no reason to fail.
    if (!kxRevolvedProfileComposition::Compose(joined, source, joinTolerance) && !joined.IsContinuous(joinTolerance))
        return false;
    target = std::move(joined);
    return true;
}

template <class T>
void kxRevolvedToolApproximation<T>::JoinContour(Contour& target, const Contour& source)
{
    if (!source.GetElements().empty() && !TryJoin(target, source))
        throw kxcadcamException(kxcadcamException::cannotConnectContours);
}

template <class T>
void kxRevolvedToolApproximation<T>::AddBody(std::vector<Contour>& bodies, const Contour& contour)
{
    // Only the last body is tried: with bodies A and B present, a contour that would fit A but not
    // B becomes a third one.
    if (contour.GetElements().empty() || (!bodies.empty() && TryJoin(bodies.back(), contour)))
        return;
    JoinContour(bodies.emplace_back(), contour);
}

template class kxRevolvedToolApproximation<double>;

} // namespace cadcam
