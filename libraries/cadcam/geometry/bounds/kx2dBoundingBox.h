#pragma once

#include "cadcam/geometry/bounds/kxBoundingBox.h"

namespace cadcam
{

template <class T>
class kx2dLine;
template <class T>
class kx2dPolyLine;

enum class BoxRelation
{
    Apart,
    TouchingInPoint,
    TouchingAlongEdge,
    Overlapping
};

template <class T>
struct kx2dBoundingBox : kxBoundingBox<kxTPoint2d<T>>
{
    /// On which sides of the box a point lies.
    enum OutCode : unsigned
    {
        Below = 1,
        Left = 2,
        Above = 4,
        Right = 8
    };

    using kxBoundingBox<kxTPoint2d<T>>::kxBoundingBox;

    BoxRelation GetRelation(const kx2dBoundingBox& other) const;
    /// A set of OutCode; 0 inside and on the border.
    unsigned GetOutCode(const kxTPoint2d<T>& point) const;
    /// Whether they share a point.
    bool IntersectsSegment(const kx2dLine<T>& segment) const;
    /// Whether the box and what the closed polyline bounds share a point.
    bool OverlapsPolyLine(const kx2dPolyLine<T>& boundary) const;

    kx2dBoundingBox& Inflate(T dx, T dy)
    {
        this->InflateBy({dx, dy});
        return *this;
    }
};

} // namespace cadcam
