#include "cc/primitives/kxCollPrimitiveGeo.h"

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

/// Halves the move where its check fails. What fails even over a thousandth of it counts as contact.
template <class Check>
void CheckHalves(const Check& check, double t0, double t1, int halvings, kxCheckRes& result)
{
    const double middle = 0.5 * (t0 + t1);
    const double pieces[][2] = {{t0, middle}, {middle, t1}};
    for (const auto& [from, to] : pieces)
    {
        const kxCheckRes piece = Attempt(check, from, to);
        if (piece.HasError() && halvings > 0)
        {
            CheckHalves(check, from, to, halvings - 1, result);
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
    kxCheckRes result = Attempt(check, 0.0, end);
    if (!result.HasError())
        return result;
    if (!isMoving)
        throw CollCoreException(*result.GetError());
    result = kxCheckRes();
    CheckHalves(check, 0.0, end, halvings, result);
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
    return CheckThroughFailures(IsMoving(), end,
                                [&](double t0, double t1) { return CheckTriangleImpl(triangle, t0, t1); });
}

} // namespace cc
