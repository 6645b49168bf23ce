/*
 * Converts between an angle and a side vector at right angles to an up vector. Both directions use
 * the same rotation between z and up: one turns the side vector level and reads its angle in the
 * xy plane, the other turns a level vector at the given angle back. For up = (1, 0, 0), the angle
 * 0 corresponds to the side (0, 0, -1).
 */
#include "cadcam/moves/cnc/ToolFrame.h"

#include "cadcam/moves/cnc/MoveTolerance.h"
#include "misc/errors/kxException.h"

#include <numbers>

namespace cadcam
{

namespace
{

using Vector = kxTPoint3d<double>;

enum class Tilt
{
    ZOntoUp = 1,
    UpOntoZ = -1
};

Vector Rotate(const Vector& vector, const Vector& up, Tilt tilt)
{
    constexpr Vector z(0, 0, 1);
    Vector axis = CrossProduct(z, up);
    // Up along z or against it leaves no axis to turn about, so the vector stays as it is.
    if (axis.SquaredLength() <= moveTolerance)
        return vector;
    axis.Normalize();
    // The enumerator's value serves as the sign: for up = (1, 0, 0) the axis is y and the angle is
    // 90 or -90 degrees.
    const double angle = static_cast<int>(tilt) * std::atan2(DotProduct(up, CrossProduct(axis, z)), up.z);
    const Vector along = DotProduct(vector, axis) * axis;
    return along + std::cos(angle) * (vector - along) + std::sin(angle) * CrossProduct(axis, vector);
}

void Require(bool condition, const wchar_t* complaint)
{
    if (!condition)
        throw misc::kxException(0, complaint);
}

} // namespace

double AngleFromSideVector(const Vector& up, const Vector& side)
{
    if (side.Length() <= moveTolerance)
        return NoRotationAngle;
    Require(ValuesAgree(up.SquaredLength(), 1), L"up not normalized");
    Require(ValuesAgree(side.SquaredLength(), 1), L"side not normalized");
    Require(ValuesAgree(DotProduct(up, side), 0), L"up and side don't have right angle");
    const Vector level = Rotate(side, up, Tilt::UpOntoZ);
    return std::atan2(level.y, level.x);
}

Vector SideVectorFromAngle(const Vector& up, double angle)
{
    constexpr double largest = std::numbers::pi + moveTolerance;
    Require(ValuesAgree(up.SquaredLength(), 1), L"up not normalized");
    Require(angle >= -largest, L"angle smaller than -pi");
    Require(angle <= largest, L"angle bigger than pi");
    const Vector side = Rotate({std::cos(angle), std::sin(angle), 0}, up, Tilt::ZOntoUp);
    // Removes the part of side that lies along up. When Rotate skips a tilt of up to about 1e-6,
    // that part can exceed the 1e-12 that AngleFromSideVector allows.
    return CrossProduct(CrossProduct(up, side), up).GetNormalized();
}

} // namespace cadcam
