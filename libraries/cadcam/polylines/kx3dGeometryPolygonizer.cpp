#include "cadcam/polylines/kx3dGeometryPolygonizer.h"

#include "cadcam/geometry/space/kx3dArc.h"
#include "cadcam/geometry/space/kx3dContour.h"
#include "cadcam/geometry/space/kx3dHelix.h"
#include "misc/math/FastTrigonometry.h"
#include "misc/units/Angles.h"

namespace cadcam
{

template <class T>
void kx3dGeometryPolygonizer<T>::Polygonize(const kx3dGeometry<T>& geometry, kx3dPolyLine<T>& target, T tolerance)
{
    // The geometry may be the target itself.
    kx3dPolyLine<T> result;
    kx3dGeometryPolygonizer polygonizer(&result, tolerance);
    geometry.AcceptConstVisitor(polygonizer);
    target.GetPoints().swap(result.GetPoints());
}

template <class T>
void kx3dGeometryPolygonizer<T>::Polygonize(const std::vector<kx3dContour<T>>& contours,
                                            std::vector<kx3dPolyLine<T>>& polyLines, T tolerance)
{
    std::vector<kx3dPolyLine<T>> result;
    for (const kx3dContour<T>& contour : contours)
    {
        kx3dPolyLine<T> polyLine;
        Polygonize(contour, polyLine, tolerance);
        if (polyLine.GetPoints().size() >= 2)
            result.push_back(std::move(polyLine));
    }
    polyLines.swap(result);
}

template <class T>
void kx3dGeometryPolygonizer<T>::AppendTurn(const kx3dGeometry<T>& curve, const kxTPoint3d<T>& center,
                                            const kxTPoint3d<T>& axis, T radius, T sweep, T rise)
{
    const kxTPoint3d<T> unit = axis.GetNormalized();
    const kxTPoint3d<T> start = curve.GetStartPoint() - center;
    const kxTPoint3d<T> along = DotProduct(unit, start) * unit;
    const kxTPoint3d<T> radial = start - along;
    const kxTPoint3d<T> across = CrossProduct(unit, start);
    const auto getPoint = [&](std::size_t i, std::size_t chords)
    {
        const T share = static_cast<T>(i) / static_cast<T>(chords);
        const double angle = double(sweep) * share * measures::radiansPerDegree<double>;
        return center + along + static_cast<T>(mathdef::FastCos(angle)) * radial +
               static_cast<T>(mathdef::FastSin(angle)) * across + (share * rise) * unit;
    };
    this->AppendArc(curve, radius, sweep, L"kx3dGeometryPolygonizer", getPoint);
}

template <class T>
void kx3dGeometryPolygonizer<T>::Visit(const kx3dPolyLine<T>& polyLine)
{
    this->AppendPolyLine(polyLine);
}

template <class T>
void kx3dGeometryPolygonizer<T>::Visit(const kx3dContour<T>& contour)
{
    this->AppendContour(contour);
}

template <class T>
void kx3dGeometryPolygonizer<T>::Visit(const kx3dHelix<T>& helix)
{
    const auto& parameters = helix.GetParameters();
    AppendTurn(helix, parameters.center, parameters.axis, parameters.radiusVector.Length(), parameters.sweepAngle,
               parameters.height);
}

template <class T>
void kx3dGeometryPolygonizer<T>::Visit(const kx3dArc<T>& arc)
{
    AppendTurn(arc, arc.GetCenter(), arc.GetNormal(), arc.GetStartVector().Length(), arc.GetSweepAngle(), 0);
}

template <class T>
void kx3dGeometryPolygonizer<T>::Visit(const kx3dLine<T>& line)
{
    this->AppendEnds(line);
}

template <class T>
void kx3dGeometryPolygonizer<T>::Visit(const kx3dPoint<T>&)
{
    ThrowNotImplemented();
}

template class kx3dGeometryPolygonizer<float>;
template class kx3dGeometryPolygonizer<double>;

} // namespace cadcam
