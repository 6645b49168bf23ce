#pragma once

#include "cc/primitives/shapes/kxCollConicGeo.h"

namespace cc
{

class kxCollCylinder : public kxCollKind<kxCollCylinder, kxCollConicGeo>
{
public:
    static constexpr const wchar_t* className = L"kxCollCylinder";

    /// A negative radius becomes 0, and moving checks take sizes below 1e-9 as 1e-9. Throws CollCoreException for
    /// numbers that aren't finite.
    kxCollCylinder(double axialPosition, double radius, double height, std::uint32_t mode,
                   const kxTolerance& tolerance);

    double GetRadius() const { return GetSolid().bottomRadius; }
};

} // namespace cc
