/*
 * Compares two moves by visiting the first and then the second, so that a rule runs only once both
 * classes are known to be equal.
 */
#include "cadcam/moves/cnc/kxMovesCompMethods.h"

#include "cadcam/geometry/algebra/AngleHelpers.h"

namespace cadcam
{

bool kxMovesCompMethods::SamePlace::operator()(const kxCNCMove& first, const kxCNCMove& second) const
{
    // Strictly less, so with a tolerance of 0 even identical positions differ. The orientation
    // tolerance is a cosine, and a larger one is stricter: 0.999 allows about 2.6 degrees.
    return (first.GetPosition() - second.GetPosition()).SquaredLength() < positionTolerance * positionTolerance &&
           IsCosAngleAbove(first.GetOrientation(), second.GetOrientation(), orientationTolerance);
}

bool kxMovesCompMethods::SamePlace::operator()(const kx6axMove& first, const kx6axMove& second) const
{
    // The cast picks the overload for plain moves; without it this function would call itself
    // forever.
    const bool samePlace = (*this)(static_cast<const kxCNCMove&>(first), second);
    // Both sides are computed before any return, so an invalid frame throws even where the
    // positions already differ.
    const kxCNCMove::Vector firstSide = first.GetSideVector();
    const kxCNCMove::Vector secondSide = second.GetSideVector();
    if (!samePlace || first.HasRotationAngle() != second.HasRotationAngle())
        return false;
    return !first.HasRotationAngle() || IsCosAngleAbove(firstSide, secondSide, orientationTolerance);
}

bool kxMovesCompMethods::Compare(const kxCNCMove& first, const kxCNCMove& second)
{
    kxMoveCompare comparer(second);
    first.AcceptConstVisitor(comparer);
    return comparer.GetResult();
}

bool kxMovesCompMethods::ExactCompare(const kxCNCMove& first, const kxCNCMove& second, double positionTolerance,
                                      double orientationTolerance)
{
    kxMoveExactCompare comparer(second, positionTolerance, orientationTolerance);
    first.AcceptConstVisitor(comparer);
    return comparer.GetResult();
}

} // namespace cadcam
