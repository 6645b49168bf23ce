/*
 * Takes the direction of a plane vector from atan2 and wraps it into one turn, so that (0, -1)
 * gives 270 and not -90.
 */
#include "cadcam/geometry/AngleHelpers.h"

#include "misc/math/SafeTrigonometry.h"
#include "misc/units/Angles.h"

#include <numbers>

namespace cadcam
{

template <class T>
T GetPolarAngleDeg2d(const kxTPoint2d<T>& vector)
{
    return measures::FloorModulo<T>(mathdef::GuardedAtan2(vector.y, vector.x) * (180 / std::numbers::pi_v<T>), 360);
}

template float GetPolarAngleDeg2d(const kxTPoint2d<float>&);
template double GetPolarAngleDeg2d(const kxTPoint2d<double>&);

} // namespace cadcam
