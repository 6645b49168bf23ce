#include "cadcam/geometry/kxScaleCalculator.h"

#include "cadcam/geometry/kx2dArc.h"
#include "cadcam/geometry/kx2dContour.h"
#include "cadcam/geometry/kx2dPoint.h"
#include "cadcam/geometry/kx2dPolyLine.h"
#include "cadcam/geometry/kxGeometryConstVisitorParam.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{

namespace
{

template <class T>
T GetPointScale(const kxTPoint2d<T>& point)
{
    return std::max(std::abs(point.x), std::abs(point.y));
}

template <class T>
class kx2dScaleVisitor : public kx2dGeometryConstVisitorParam<T>
{
public:
    using kx2dGeometryConstVisitorParam<T>::Visit;

    void Visit(const kx2dPolyLine<T>& polyLine) override
    {
        scale = 0;
        for (const auto& point : polyLine.GetPoints())
            scale = std::max(scale, GetPointScale(point));
    }
    void Visit(const kx2dContour<T>& contour) override
    {
        T largest = 0;
        for (const auto& element : contour.GetElements())
            largest = std::max(largest, kxScaleCalculator<T>::GetScale(*element));
        scale = largest;
    }
    void Visit(const kx2dArc<T>& arc) override { scale = GetPointScale(arc.GetCenter()) + arc.GetRadius(); }
    void Visit(const kx2dLine<T>& line) override
    {
        scale = std::max(GetPointScale(line.GetStartPoint()), GetPointScale(line.GetEndPoint()));
    }
    void Visit(const kx2dPoint<T>& point) override { scale = GetPointScale(point.GetPoint()); }

    T scale = 0;
};

} // namespace

template <class T>
T kxScaleCalculator<T>::GetScale(const kx2dGeometry<T>& geometry)
{
    kx2dScaleVisitor<T> visitor;
    geometry.AcceptConstVisitor(visitor);
    return visitor.scale;
}

template struct kxScaleCalculator<float>;
template struct kxScaleCalculator<double>;

} // namespace cadcam
