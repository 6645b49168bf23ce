#pragma once

#include "cc/primitives/kxCollConicGeo.h"

namespace cc
{

class kxCollCone : public kxCollKind<kxCollCone, kxCollConicGeo>
{
public:
    static constexpr const wchar_t* className = L"kxCollCone";

    /// A height from 0 to 1e-9 becomes 1e-9. Throws CollCoreException for other sizes below 1e-9, so for pointed cones
    /// too, and for numbers that aren't finite.
    kxCollCone(double axialPosition, double bottomRadius, double topRadius, double height, std::uint32_t mode,
               const kxTolerance& tolerance);

    double GetBottomRadius() const { return GetSolid().bottomRadius; }
    double GetTopRadius() const { return GetSolid().topRadius; }
    /// Between the axis and the side, in radians; negative when the cone narrows upwards.
    double GetHalfAngle() const;
};

} // namespace cc
