#pragma once

#include "cc/primitives/shapes/kxCollAnalyticGeo.h"

#include <cstdint>

namespace cc
{

/// A lens: two equal caps of a ball, base to base, with its lowest points at the axial position. A flatness radius adds
/// flat discs of that size at the top and bottom; the arcs then reach from there to the rim.
class kxCollLens : public kxCollKind<kxCollLens>
{
public:
    static constexpr const wchar_t* className = L"kxCollLens";

    /// Throws misc::kxException when the discs are wider than the lens or the profile radius is too small for it, and
    /// CollCoreException for sizes below 1e-9 and numbers that aren't finite.
    kxCollLens(double profileRadius, double diameter, double axialPosition, std::uint32_t mode,
               const kxTolerance& tolerance, double flatnessRadius, double radiusReserve, double shrinkLimit);

    /// Between the lowest and the highest points.
    double GetHeight() const { return GetTopHeight() - GetBottomHeight(); }
    double GetBottomRadius() const override { return GetRadius(); }
    double GetTopRadius() const override { return GetRadius(); }
    double GetDiameter() const { return m_diameter; }
    double GetRadius() const { return 0.5 * m_diameter; }
    double GetProfileRadius() const { return m_profileRadius; }
    double GetFlatnessRadius() const { return m_flatnessRadius; }

    // The following are for those who offset and clip tools; checks don't read them.

    /// A LensMode.
    std::uint32_t GetMode() const { return m_mode; }
    /// By how much the lens can shrink before the tool's rounded corner is used up.
    double GetRadiusReserve() const { return m_radiusReserve; }
    /// By how much it can shrink at all.
    double GetShrinkLimit() const { return m_shrinkLimit; }

private:
    double m_diameter;
    double m_profileRadius;
    double m_flatnessRadius;
    std::uint32_t m_mode;
    double m_radiusReserve;
    double m_shrinkLimit;
};

} // namespace cc
