#pragma once

#include "cadcam/geometry/generic/kxPolyLineBase.h"
#include "cadcam/geometry/plane/kx2dLine.h"

namespace cadcam
{

template <class T>
class kx2dPolyLine : public kxPolyLineBase<kx2dSpace<T>>
{
public:
    using kxPolyLineBase<kx2dSpace<T>>::kxPolyLineBase;

    void AcceptVisitor(kx2dGeometryVisitor<T>& visitor) override { visitor.Visit(*this); }
    void AcceptConstVisitor(kx2dGeometryConstVisitor<T>& visitor) const override { visitor.Visit(*this); }

    using kxPolyLineBase<kx2dSpace<T>>::RemovePoint;
    /// Returns the index of the following point. An index behind the last one throws kxException.
    std::size_t RemovePoint(std::size_t index);
};

/// Appends the point unless the last one coincides with it. For polylines of plane and space.
template <class PolyLine>
void AddPointIfDistinct(PolyLine& polyLine, typename PolyLine::Point point)
{
    auto& points = polyLine.GetPoints();
    if (points.empty() || !DoPointsCoincide(points.back(), point))
        points.push_back(point);
}

} // namespace cadcam
