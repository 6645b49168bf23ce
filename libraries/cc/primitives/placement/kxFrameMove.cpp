/*
 * Interpolates between two frames. The constructors here all end in the one that takes two frames,
 * which checks the axes, so a piece cut out by GetSubMove is checked again. GetFrameAt gathers
 * origin, axis and reference direction at one parameter, which isn't limited to [0, 1] here.
 */
#include "cc/primitives/placement/kxFrameMove.h"

#include "cc/primitives/kxcollCoreException.h"

#include <algorithm>
#include <cmath>

namespace cc
{

namespace
{

using Point = kxFrame::Point;

Point Interpolate(const Point& start, const Point& end, double t)
{
    return start + t * (end - start);
}

} // namespace

kxFrameMove::kxFrameMove(const kxFrame& start, const kxFrame& end) : m_start(start), m_end(end)
{
    constexpr double degenerate = 1e-12;
    const Point& first = start.GetAxis();
    const Point& last = end.GetAxis();
    // Halfway the interpolated axis is half this sum, so opposite axes would leave nothing to
    // normalise there. The limit applies to the squared length, which makes it 1e-6 in length.
    if ((first + last).SquaredLength() <= degenerate)
        throw CollCoreException(0, L"Consecutive antiparallel orientations");
    // SetAxis of a frame doesn't normalise, so a zero axis can arrive here.
    if (!(first.SquaredLength() >= degenerate && last.SquaredLength() >= degenerate))
        throw CollCoreException(0, L"Degenerate axis");
}

kxFrameMove::kxFrameMove(const Point& startOrigin, const Point& endOrigin, const Point& startAxis, const Point& endAxis,
                         const Point& startReferenceDirection, const Point& endReferenceDirection)
    : kxFrameMove(kxFrame(startOrigin, startAxis, startReferenceDirection),
                  kxFrame(endOrigin, endAxis, endReferenceDirection))
{
}

kxFrameMove::kxFrameMove(const Point& startOrigin, const Point& endOrigin, const Point& axis,
                         const Point& referenceDirection)
    : kxFrameMove(startOrigin, endOrigin, axis, axis, referenceDirection, referenceDirection)
{
}

Point kxFrameMove::GetOriginAt(double t) const
{
    return Interpolate(m_start.GetOrigin(), m_end.GetOrigin(), t);
}

Point kxFrameMove::GetAxisAt(double t) const
{
    return Interpolate(m_start.GetAxis(), m_end.GetAxis(), t).GetNormalized();
}

Point kxFrameMove::GetReferenceDirectionAt(double t) const
{
    return Interpolate(m_start.GetReferenceDirection(), m_end.GetReferenceDirection(), t).GetNormalized();
}

kxFrame kxFrameMove::GetFrameAt(double t) const
{
    return kxFrame(GetOriginAt(t), GetAxisAt(t), GetReferenceDirectionAt(t));
}

kxFrameMove kxFrameMove::GetSubMove(double t0, double t1) const
{
    return kxFrameMove(GetFrameAt(t0), GetFrameAt(t1));
}

Point kxFrameMove::GetAxisPointAt(double height, double t) const
{
    return GetOriginAt(t) + height * GetAxisAt(t);
}

double kxFrameMove::GetAxisChord() const
{
    // The halfway axis bisects the turn, so this is the cosine of half the angle, and the chord is
    // twice its sine. A quarter turn has a squared cosine of 0.5 and a chord of 1.414. The minimum
    // keeps rounding from making the root's argument negative.
    const double cosine = DotProduct(GetAxisAt(0.5), m_start.GetAxis());
    return 2.0 * std::sqrt(1.0 - std::min(1.0, cosine * cosine));
}

} // namespace cc
