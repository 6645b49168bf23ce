#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/toolparts/solids/kxSolidExtractor.h"

namespace cadcam
{

/// A solid of revolution about the tool axis. In its profile X is the radius and Y the height. A profile is normalised
/// when it is set, and shares nothing with the caller's or with a copy's. One that lies left of the axis is mirrored:
/// it sweeps the same solid.
template <class T>
class kxRevolvedSolidDefinition : public kxSolidKind<kxRevolvedSolidDefinition<T>, T>
{
public:
    static constexpr SolidKind kind = SolidKind::Revolved;

    /// With an empty profile.
    explicit kxRevolvedSolidDefinition(measures::Units units);
    kxRevolvedSolidDefinition(const kx2dContour<T>& profile, measures::Units units);
    kxRevolvedSolidDefinition(const kx2dPolyLine<T>& profile, measures::Units units);
    kxRevolvedSolidDefinition(const kxRevolvedSolidDefinition&) = default;
    kxRevolvedSolidDefinition& operator=(const kxRevolvedSolidDefinition& other);

    /// Equal units, and profiles whose points agree within 1e-6.
    bool operator==(const kxRevolvedSolidDefinition& other) const;

    void SetProfile(const kx2dContour<T>& profile);
    void SetPolyLineProfile(const kx2dPolyLine<T>& profile);
    const kx2dContour<T>& GetProfile() const { return m_profile; }
    kx2dPolyLine<T> GetProfilePolyLine(T tolerance = T(0.01f)) const;

    /// Both are 0 for an empty profile.
    T GetMaxRadius() const;
    T GetMinHeight() const;
    kx3dBoundingBox<T>& GetBoundingBox(kx3dBoundingBox<T>& box) const override;

private:
    void Scale(measures::Units units, const double& factor) override;

    kx2dContour<T> m_profile;
};

template <class T>
using kxRevolvedSolidExtractor = kxSolidExtractor<kxRevolvedSolidDefinition, T>;

/// Lets only revolved definitions pass; the others throw kxException "Illegal conversion of ...".
template <class T>
class kxCasting2SolidDefinitionChecker : public kxPartialSolidVisitor<T>
{
    void VisitOther(SolidKind kind) override;
};

/// The same object; throws as the checker does.
const kxRevolvedSolidDefinition<double>& CastToRevolvedSolidDefinition(const kxSolidDefinition<double>& solid);

extern template class kxRevolvedSolidDefinition<float>;
extern template class kxRevolvedSolidDefinition<double>;
extern template class kxCasting2SolidDefinitionChecker<double>;

} // namespace cadcam
