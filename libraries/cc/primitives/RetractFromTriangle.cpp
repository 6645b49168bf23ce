/*
 * Estimates the travel from one check along a straight move, then corrects it with checks at rest.
 * The primitive itself is moved for the trials and ends at the returned travel; without a contact
 * at the start it stays put.
 */
#include "cc/primitives/RetractFromTriangle.h"

#include <algorithm>
#include <cmath>

namespace cc
{

double RetractFromTriangle(kxCollPrimitiveGeo& primitive, const kxCollPrimitiveGeo::Point& direction,
                           const collTri& triangle)
{
    const double length = direction.Length();
    if (!(length > 0.0 && std::isfinite(length)))
        throw CollCoreException(kxcollCoreException::collisionCore, L"Invalid move.");
    if (!primitive.CheckTriangle(triangle).collides)
        return 0.0;

    const kxFrame start = primitive.GetPosition();
    const auto frameAfter = [&](double travel)
    {
        kxFrame frame = start;
        frame.SetOrigin(start.GetOrigin() + travel * direction);
        return frame;
    };
    const auto collidesAfter = [&](double travel)
    {
        primitive.SetPosition(frameAfter(travel));
        return primitive.CheckTriangle(triangle).collides;
    };

    // Beyond this travel the triangle lies behind the ball that holds the primitive.
    double farthest = 0.0;
    for (std::size_t i = 0; i < 3; ++i)
        farthest = std::max(farthest, DotProduct(triangle.GetVertex(i) - start.GetOrigin(), direction) / length);
    // In multiples of the direction: a farthest corner at 3, a radius of 1 and a direction of
    // length 2 give 2.
    const double reach = (farthest + primitive.GetEnclosingRadius()) / length;

    // Moves know their last contact up to a tolerance.
    constexpr double precision = 1e-7;
    primitive.SetMotion(kxFrameMove(start, frameAfter(reach)));
    double free = reach * primitive.CheckTriangle(triangle).end;
    double colliding = free;
    // Steps double from 1e-7 in length until the primitive is free. If the estimate is free
    // already, both bounds stay equal and the halving is skipped.
    for (double step = precision / length; collidesAfter(free); step *= 2.0)
    {
        colliding = free;
        free += step;
    }
    while ((free - colliding) * length > precision)
    {
        const double middle = 0.5 * (free + colliding);
        (collidesAfter(middle) ? colliding : free) = middle;
    }
    // The last trial may have been a colliding one.
    primitive.SetPosition(frameAfter(free));
    return free;
}

} // namespace cc
