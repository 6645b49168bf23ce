#pragma once

#include "cadcam/intersect/segments/ExactSide.h"

namespace cadcam
{

/// The order in which a sweep line passes points: from left to right, and upwards where x is equal, as a
/// line does that leans a little.
template <class T>
bool IsPassedBefore(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b)
{
    return a.x != b.x ? a.x < b.x : a.y < b.y;
}

template <class T>
struct SweepSegment
{
    kxTPoint2d<T> start; ///< passed before the end
    kxTPoint2d<T> end;

    int GetSide(const kxTPoint2d<T>& point) const { return GetExactSide(start, end, point); }
};

/// Orders segments that the sweep line cuts from bottom to top, and points among them. The answers
/// are exact and hold as long as no two segments have met, so the order never needs repair.
template <class T>
struct SweepSegmentLess
{
    using is_transparent = void;
    using Segment = const SweepSegment<T>*;

    bool operator()(Segment a, Segment b) const
    {
        if (a->start == b->start)
            return a->GetSide(b->end) > 0;
        return IsPassedBefore(a->start, b->start) ? a->GetSide(b->start) > 0 : b->GetSide(a->start) < 0;
    }
    bool operator()(Segment segment, const kxTPoint2d<T>& point) const { return segment->GetSide(point) > 0; }
    bool operator()(const kxTPoint2d<T>& point, Segment segment) const { return segment->GetSide(point) < 0; }
};

} // namespace cadcam
