#pragma once

#include "cadcam/geodef/kxTHelix.h"
#include "cadcam/geometry/algebra/kxTPoint3d.h"

namespace cadcam
{

using Helix = geoDef::kxTHelix<double>;

/// Where a helix stands, in the vectors that moves use. It winds about k, from i towards j.
struct HelixFrame
{
    using Vector = kxTPoint3d<double>;

    /// misc::kxException for a helix in a system of fewer than two axes.
    static HelixFrame Of(const Helix& helix);
    Helix MakeHelix(const geoDef::kxTHelixBase<double>& base) const;

    /// Of a direction.
    Vector ToLocal(const Vector& v) const { return {DotProduct(v, i), DotProduct(v, j), DotProduct(v, k)}; }
    Vector ToWorld(const Vector& v) const { return v.x * i + v.y * j + v.z * k; }

    Vector origin;
    Vector i;
    Vector j;
    Vector k;
};

kxTPoint3d<double> GetHelixPoint(const Helix& helix, double angle);

bool IsRightHanded(const Helix& helix);

/// The helix about a unit axis that rises evenly from start to end over the arc of this bulge between
/// them. misc::kxException where there is no such arc.
Helix FitHelix(const kxTPoint3d<double>& start, const kxTPoint3d<double>& end, const kxTPoint3d<double>& axis,
               double bulge);

} // namespace cadcam
