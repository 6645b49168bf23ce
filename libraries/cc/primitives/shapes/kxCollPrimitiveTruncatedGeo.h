#pragma once

#include "cc/primitives/shapes/ArcProfile.h"
#include "cc/primitives/shapes/kxCollAnalyticGeo.h"

#include <cstdint>

namespace cc
{

/// Two cuts across the axis of a solid, by their heights above its bottom.
struct TruncationCuts
{
    double lower;
    double upper;
    std::uint32_t mode; ///< an OffsetMode
};

/// The part of a round solid between two cuts. The lower one lies at the axial position.
class kxCollPrimitiveTruncatedGeo : public kxCollAnalyticGeo
{
public:
    /// Of the whole solid.
    const ArcProfile& GetProfile() const { return m_profile; }
    const TruncationCuts& GetCuts() const { return m_cuts; }
    double GetLowerCutHeight() const { return m_cuts.lower; }
    double GetUpperCutHeight() const { return m_cuts.upper; }
    double GetLowerCutRadius() const { return m_profile.GetRadiusAt(m_cuts.lower); }
    double GetUpperCutRadius() const { return m_profile.GetRadiusAt(m_cuts.upper); }
    /// The middle of the whole solid's widest section, at rest.
    Point GetMaxRadiusCentre() const
    {
        return GetPosition().GetAxisPoint(GetBottomHeight() - m_cuts.lower + m_profile.GetMaxRadiusHeight());
    }

protected:
    /// Throws CollCoreException when the cuts leave nothing, where the arc doesn't reach them, and for numbers that
    /// aren't finite.
    kxCollPrimitiveTruncatedGeo(const ArcProfile& profile, double axialPosition, const TruncationCuts& cuts,
                                const kxTolerance& tolerance);

private:
    ArcProfile m_profile;
    TruncationCuts m_cuts;
};

class kxCollTruncatedSphere : public kxCollKind<kxCollTruncatedSphere, kxCollPrimitiveTruncatedGeo>
{
public:
    static constexpr const wchar_t* className = L"kxCollTruncatedSphere";

    kxCollTruncatedSphere(double radius, double axialPosition, const TruncationCuts& cuts, const kxTolerance& tolerance)
        : kxCollKind(ArcProfile::OfSphere(radius), axialPosition, cuts, tolerance)
    {
    }

    double GetRadius() const { return GetProfile().arcRadius; }
};

class kxCollTruncatedTorus : public kxCollKind<kxCollTruncatedTorus, kxCollPrimitiveTruncatedGeo>
{
public:
    static constexpr const wchar_t* className = L"kxCollTruncatedTorus";

    kxCollTruncatedTorus(double outerRadius, double cornerRadius, double axialPosition, const TruncationCuts& cuts,
                         const kxTolerance& tolerance)
        : kxCollKind(ArcProfile::OfTorus(outerRadius, cornerRadius), axialPosition, cuts, tolerance)
    {
    }

    double GetMajorRadius() const { return GetProfile().centerRadius; }
    double GetMinorRadius() const { return GetProfile().arcRadius; }
};

/// The cuts can also lie beyond the barrel's ends: its arc goes on there.
class kxCollTruncatedBarrel : public kxCollKind<kxCollTruncatedBarrel, kxCollPrimitiveTruncatedGeo>
{
public:
    static constexpr const wchar_t* className = L"kxCollTruncatedBarrel";

    kxCollTruncatedBarrel(const ArcProfile& profile, double axialPosition, const TruncationCuts& cuts,
                          const kxTolerance& tolerance)
        : kxCollKind(profile, axialPosition, cuts, tolerance)
    {
    }
};

/// A piece of a kxCollBarrelAdvanced.
class kxCollTruncatedBarrelAdvanced : public kxCollKind<kxCollTruncatedBarrelAdvanced, kxCollPrimitiveTruncatedGeo>
{
public:
    static constexpr const wchar_t* className = L"kxCollTruncatedBarrelAdvanced";

    kxCollTruncatedBarrelAdvanced(const ArcProfile& profile, double axialPosition, const TruncationCuts& cuts,
                                  const kxTolerance& tolerance)
        : kxCollKind(profile, axialPosition, cuts, tolerance)
    {
    }
};

} // namespace cc
