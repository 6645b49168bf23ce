#include "cc/primitives/kxCollPrimitiveGeo.h"

#include "solid/convex/math/TriangleNearby.h"

#include <algorithm>
#include <cmath>

namespace cc
{

namespace
{

/// A failure ends up in the result, however it is reported.
template <class Check>
kxCheckRes Attempt(const Check& check, double t0, double t1)
{
    try
    {
        return TranslateKernelFailures([&] { return check(t0, t1); });
    }
    catch (const CollCoreException& failure)
    {
        kxCheckRes result;
        result.SetError(failure);
        return result;
    }
}

/// Halves the move where its check fails. What fails even over a thousandth of it counts as contact, and so does what
/// fails once the patience, a number of failures, is at its end: each takes as long as thousands of usual checks.
template <class Check>
void CheckHalves(const Check& check, double t0, double t1, int halvings, int& patience, kxCheckRes& result)
{
    const double middle = 0.5 * (t0 + t1);
    const double pieces[][2] = {{t0, middle}, {middle, t1}};
    for (const auto& [from, to] : pieces)
    {
        const kxCheckRes piece = Attempt(check, from, to);
        if (piece.HasError() && halvings > 0 && --patience > 0)
        {
            CheckHalves(check, from, to, halvings - 1, patience, result);
            continue;
        }
        if (piece.HasError())
        {
            result.AddContact(from, to);
            result.SetError(*piece.GetError());
        }
        else if (piece.collides)
            result.AddContact(piece.begin, piece.end);
    }
}

template <class Check>
kxCheckRes CheckThroughFailures(bool isMoving, double end, const Check& check)
{
    constexpr int halvings = 9;
    int patience = 40;
    kxCheckRes result = Attempt(check, 0.0, end);
    if (!result.HasError())
        return result;
    if (!isMoving)
        throw CollCoreException(*result.GetError());
    result = kxCheckRes();
    CheckHalves(check, 0.0, end, halvings, patience, result);
    return result;
}

} // namespace

kxCheckRes MakeCheckRes(int outcome, const double* interval)
{
    if (outcome == 2)
        return {interval[0], interval[1], true};
    kxCheckRes result;
    if (outcome != 0)
        result.SetError(kxcollCoreException::lineCylinderCollision, L"prof coll interval exception");
    return result;
}

kxCheckRes kxCollPrimitiveGeo::CheckPoint(const Point& point) const
{
    if (!std::isfinite(point.SquaredLength()))
        throw CollCoreException(0, L"Invalid point");
    return CheckThroughFailures(IsMoving(), 1.0, [&](double t0, double t1) { return CheckPointImpl(point, t0, t1); });
}

kxCheckRes kxCollPrimitiveGeo::CheckTriangleUpTo(const collTri& triangle, double end) const
{
    if (triangle.GetSphereRadius() > convex::largestUsualSize) [[unlikely]]
        return CheckVastTriangle(triangle, end);
    return CheckWholeTriangle(triangle, end);
}

kxCheckRes kxCollPrimitiveGeo::CheckWholeTriangle(const collTri& triangle, double end) const
{
    return CheckThroughFailures(IsMoving(), end,
                                [&](double t0, double t1) { return CheckTriangleImpl(triangle, t0, t1); });
}

/// The kernel would measure to the far corners and back, and give up where that drowns the gaps that it looks for.
kxCheckRes kxCollPrimitiveGeo::CheckVastTriangle(const collTri& triangle, double end) const
{
    // The origin runs straight, so a ball about the middle of its way holds all of the move.
    const Point from = IsMoving() ? GetMotion().GetStart().GetOrigin() : GetPosition().GetOrigin();
    const Point to = IsMoving() ? GetMotion().GetEnd().GetOrigin() : from;
    const Point middle = 0.5 * (from + to);
    const double reach = 0.5 * (to - from).Length() + GetEnclosingRadius();
    if (!convex::IsVast(triangle.GetSphereRadius(), reach))
        return CheckWholeTriangle(triangle, end);

    const auto toVector = [](const Point& point) { return convex::Vector{point.x, point.y, point.z}; };
    kxCheckRes result;
    convex::VisitNearbyParts(
        {toVector(triangle.GetVertex(0)), toVector(triangle.GetVertex(1)), toVector(triangle.GetVertex(2))},
        toVector(middle), reach,
        [&](const convex::Triangle& part)
        {
            Point corners[3];
            std::ranges::transform(part, corners, [](const convex::Vector& v) { return Point(v.x, v.y, v.z); });
            const kxCheckRes ofPart = CheckWholeTriangle({&corners[0], &corners[1], &corners[2]}, end);
            if (ofPart.collides)
                result.AddContact(ofPart.begin, ofPart.end);
            if (ofPart.HasError())
                result.SetError(*ofPart.GetError());
            return convex::SearchControl::Continue;
        });
    return result;
}

} // namespace cc
