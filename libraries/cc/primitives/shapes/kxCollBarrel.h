#pragma once

#include "cc/primitives/shapes/ArcProfile.h"
#include "cc/primitives/shapes/kxCollAnalyticGeo.h"

namespace cc
{

/// A barrel with a flat bottom at the axial position and a flat top.
class kxCollBarrelGeo : public kxCollAnalyticGeo
{
public:
    const ArcProfile& GetProfile() const { return m_profile; }
    double GetProfileRadius() const { return m_profile.arcRadius; }
    /// The middle of the widest section, at rest.
    Point GetMaxRadiusCentre() const
    {
        return GetPosition().GetAxisPoint(GetBottomHeight() + m_profile.GetMaxRadiusHeight());
    }

protected:
    /// Throws CollCoreException where the arc doesn't reach an end, and for numbers that aren't finite.
    kxCollBarrelGeo(const ArcProfile& profile, double axialPosition, const kxTolerance& tolerance);

private:
    ArcProfile m_profile;
};

class kxCollBarrel : public kxCollKind<kxCollBarrel, kxCollBarrelGeo>
{
public:
    static constexpr const wchar_t* className = L"kxCollBarrel";

    kxCollBarrel(const ArcProfile& profile, double axialPosition, const kxTolerance& tolerance)
        : kxCollKind(profile, axialPosition, tolerance)
    {
    }
};

/// The same solid. The two kinds grow in different ways when a tool is offset.
class kxCollBarrelAdvanced : public kxCollKind<kxCollBarrelAdvanced, kxCollBarrelGeo>
{
public:
    static constexpr const wchar_t* className = L"kxCollBarrelAdvanced";

    kxCollBarrelAdvanced(const ArcProfile& profile, double axialPosition, const kxTolerance& tolerance)
        : kxCollKind(profile, axialPosition, tolerance)
    {
    }
};

} // namespace cc
