/*
 * Holds the half section of a turned solid and answers questions about its size from that
 * section's box. Contours, polylines and scaled profiles all pass through SetProfile, which
 * checks, mirrors and normalises them, so the other methods can rely on a normalised profile. The
 * end of the file guards the downcast from a general solid to a revolved one by a visitor that
 * throws for other kinds.
 */
#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"

#include "cadcam/polylines/PolyLineConversion.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "cadcam/profiles/kxRevolvedProfileNormalization.h"
#include "cadcam/toolparts/solids/CheckOutlineNumbers.h"
#include "cadcam/transform/ProfileTransformations.h"
#include "misc/errors/kxException.h"

#include <algorithm>

namespace cadcam
{

template <class T>
kxRevolvedSolidDefinition<T>::kxRevolvedSolidDefinition(measures::Units units)
    : kxRevolvedSolidDefinition::kxSolidKind(units)
{
}

template <class T>
kxRevolvedSolidDefinition<T>::kxRevolvedSolidDefinition(const kx2dContour<T>& profile, measures::Units units)
    : kxRevolvedSolidDefinition(units)
{
    SetProfile(profile);
}

template <class T>
kxRevolvedSolidDefinition<T>::kxRevolvedSolidDefinition(const kx2dPolyLine<T>& profile, measures::Units units)
    : kxRevolvedSolidDefinition(units)
{
    SetPolyLineProfile(profile);
}

template <class T>
kxRevolvedSolidDefinition<T>& kxRevolvedSolidDefinition<T>::operator=(const kxRevolvedSolidDefinition& other)
{
    // The profile comes first: if copying it fails, the units still belong to the old profile.
    m_profile = kx2dContour<T>(other.m_profile);
    measures::kxMeasurable::operator=(other);
    return *this;
}

template <class T>
bool kxRevolvedSolidDefinition<T>::operator==(const kxRevolvedSolidDefinition& other) const
{
    if (this == &other)
        return true;
    // Spares the conversion to polylines when the element counts differ. It also makes a profile
    // with one line split in two unequal to the unsplit one, although both sweep the same solid.
    if (this->GetUnits() != other.GetUnits() || m_profile.GetElements().size() != other.m_profile.GetElements().size())
        return false;
    return std::ranges::equal(GetProfilePolyLine().GetPoints(), other.GetProfilePolyLine().GetPoints(),
                              [](const auto& a, const auto& b) { return (a - b).Length() <= T(1e-6); });
}

template <class T>
void kxRevolvedSolidDefinition<T>::SetProfile(const kx2dContour<T>& profile)
{
    using namespace kxRevolvedProfileNormalization;
    CheckOutlineNumbers(profile);
    const kx2dBoundingBox<T>& box = profile.GetBoundingBox();
    constexpr T largestShift = T(1e-3); // of a drawing's own axis, by the radius
    // Mirrors a profile that reaches left of the axis and passes it to the right by at most a
    // thousandth of that reach. From X -20 to 0.01 it is mirrored, as the limit is 0.02; from -20
    // to 0.5 it is not.
    const bool isLeftOfAxis = box.min.x < -profileTolerance<T> && box.max.x <= -largestShift * box.min.x;
    m_profile = ToNormedProfile(isLeftOfAxis ? MirrorContour(profile, false) : profile, profileTolerance<T>);
}

template <class T>
void kxRevolvedSolidDefinition<T>::SetPolyLineProfile(const kx2dPolyLine<T>& profile)
{
    // Fewer than two points make no line, so they give an empty profile.
    SetProfile(profile.GetPoints().size() < 2 ? kx2dContour<T>() : PolyLineToContour(profile));
}

template <class T>
kx2dPolyLine<T> kxRevolvedSolidDefinition<T>::GetProfilePolyLine(T tolerance) const
{
    return kx2dGeometryPolygonizer<T>::ToPolyLine(m_profile, tolerance);
}

template <class T>
T kxRevolvedSolidDefinition<T>::GetMaxRadius() const
{
    return std::max(T(0), m_profile.GetBoundingBox().max.x);
}

template <class T>
T kxRevolvedSolidDefinition<T>::GetMinHeight() const
{
    const kx2dBoundingBox<T>& box = m_profile.GetBoundingBox();
    return box.IsInitialized() ? box.min.y : T(0);
}

template <class T>
kx3dBoundingBox<T>& kxRevolvedSolidDefinition<T>::GetBoundingBox(kx3dBoundingBox<T>& box) const
{
    const kx2dBoundingBox<T>& section = m_profile.GetBoundingBox();
    if (!section.IsInitialized())
        return box = kx3dBoundingBox<T>();
    const T radius = GetMaxRadius();
    // The full turn reaches the radius on both sides in X and Y, and the profile's Y becomes Z. A
    // profile with X from 0 to 5 and Y from 2 to 30 gives (-5, -5, 2) to (5, 5, 30).
    return box = kx3dBoundingBox<T>({-radius, -radius, section.min.y}, {radius, radius, section.max.y});
}

template <class T>
void kxRevolvedSolidDefinition<T>::Scale(measures::Units, const double& factor)
{
    // Normalised anew: the tolerance is the same number in either units.
    if (factor != 1)
        SetProfile(ScaleContour(m_profile, T(factor)));
}

template <class T>
void kxCasting2SolidDefinitionChecker<T>::VisitOther(SolidKind kind)
{
    if (kind == SolidKind::Revolved)
        return;
    // Indexed by the value of the kind, so the order must follow SolidKind. Unknown has an empty
    // name, which makes the message read "kxSolidDefinition&".
    constexpr const wchar_t* nameOfKind[] = {L"",        L"Revolved", L"Extruded",      L"Mesh",
                                             L"Turning", L"Wire",     L"ContourTurning"};
    const misc::kxstring origin =
        kind == SolidKind::ContourTurning ? L"cadcam::kxCasting2SolidDefinitionChecker<double>::Visit: " : L"";
    throw misc::kxException(0, origin + L"Illegal conversion of kx" + nameOfKind[static_cast<int>(kind)] +
                                   L"SolidDefinition& to kxRevolvedSolidDefinition& type object");
}

const kxRevolvedSolidDefinition<double>& CastToRevolvedSolidDefinition(const kxSolidDefinition<double>& solid)
{
    kxCasting2SolidDefinitionChecker<double> checker;
    // Must run before the cast: static_cast checks nothing itself, and only a revolved solid gets
    // past this line without an exception.
    solid.AcceptVisitor(checker);
    return static_cast<const kxRevolvedSolidDefinition<double>&>(solid);
}

template class kxRevolvedSolidDefinition<float>;
template class kxRevolvedSolidDefinition<double>;
template class kxCasting2SolidDefinitionChecker<double>;

} // namespace cadcam
