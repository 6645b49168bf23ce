#pragma once

#include "cadcam/geometry/plane/kx2dArc.h"

#include <algorithm>

namespace cadcam
{

/// How far the ends that an arc was given lie from where its angles put them. Data that was rounded leaves them off the
/// circle.
template <class T>
T GetArcEndDeviation(const kx2dArc<T>& arc)
{
    const T end = arc.GetStartAngle() + arc.GetSweepAngle();
    return std::max((arc.GetStartPoint() - arc.GetPointAtAngle(arc.GetStartAngle())).Length(),
                    (arc.GetEndPoint() - arc.GetPointAtAngle(end)).Length());
}

} // namespace cadcam
