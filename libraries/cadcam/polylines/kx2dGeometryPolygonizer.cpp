/*
 * Turns plane geometries into polylines with a visitor: a geometry calls back the Visit overload
 * for its type, which hands points, ends or an arc to the base class to append. The static
 * functions and those for contours all go through ToPolyLine, which lets the visitor fill a local
 * polyline. A caller's target is replaced only once the conversion has succeeded, so an exception
 * leaves it unchanged.
 */
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "misc/errors/kxException.h"

namespace cadcam
{

// Never returns. It isn't a template, so isFloat picks the type name that the message shows.
void ThrowTooManyChords(const wchar_t* polygonizer, bool isFloat)
{
    throw misc::kxException(0, misc::kxstring(L"cadcam::") + polygonizer + (isFloat ? L"<float>" : L"<double>") +
                                   L"::CompileArc: Polygonized arc size exceeded 1Gb memory.Polygonization tolerance "
                                   L"is too small");
}

template <class T>
void kx2dGeometryPolygonizer<T>::Polygonize(const kx2dGeometry<T>& geometry, kx2dPolyLine<T>& target, T tolerance)
{
    // The geometry may be the target itself.
    kx2dPolyLine<T> result = ToPolyLine(geometry, tolerance);
    target.GetPoints().swap(result.GetPoints());
}

template <class T>
kx2dPolyLine<T> kx2dGeometryPolygonizer<T>::ToPolyLine(const kx2dGeometry<T>& geometry, T tolerance)
{
    kx2dPolyLine<T> polyLine;
    // The visitor writes through this pointer, so it must not outlive polyLine.
    kx2dGeometryPolygonizer polygonizer(&polyLine, tolerance);
    geometry.AcceptConstVisitor(polygonizer);
    return polyLine;
}

template <class T>
void kx2dGeometryPolygonizer<T>::Visit(const kx2dCurve<T>&)
{
    // A geometry that arrives here as a mere curve has no rule for its points, so it fails instead
    // of giving an empty polyline.
    ThrowNotImplemented();
}

template <class T>
void kx2dGeometryPolygonizer<T>::Visit(const kx2dPolyLine<T>& polyLine)
{
    this->AppendPolyLine(polyLine);
}

template <class T>
void kx2dGeometryPolygonizer<T>::Visit(const kx2dContour<T>& contour)
{
    this->AppendContour(contour);
}

template <class T>
void kx2dGeometryPolygonizer<T>::Visit(const kx2dArc<T>& arc)
{
    // Such an arc, even a full circle, becomes one point whatever the tolerance.
    if (arc.GetRadius() < 1e-12)
        return this->Append(arc.GetCenter());
    const T start = arc.GetStartAngle();
    const T sweep = arc.GetSweepAngle();
    // Each angle is worked out from the start, so rounding doesn't build up from chord to chord.
    // With a sweep of 2 and 4 chords the step is 0.5, and i = 4 lands on the end; a negative sweep
    // runs the other way.
    const auto getPoint = [&](std::size_t i, std::size_t chords)
    { return arc.GetPointAtAngle(start + static_cast<T>(i) * (sweep / static_cast<T>(chords))); };
    this->AppendArc(arc, arc.GetRadius(), sweep, L"kx2dGeometryPolygonizer", getPoint);
}

template <class T>
void kx2dGeometryPolygonizer<T>::Visit(const kx2dLine<T>& line)
{
    this->AppendEnds(line);
}

template <class T>
void kx2dGeometryPolygonizer<T>::Visit(const kx2dPoint<T>& point)
{
    this->Append(point);
}

template <class T>
void PolygonizeContours(const std::vector<kx2dContour<T>>& contours, std::vector<kx2dPolyLine<T>>& polyLines,
                        T tolerance)
{
    polyLines = PolygonizeContours(contours, tolerance);
}

template <class T>
std::vector<kx2dPolyLine<T>> PolygonizeContours(const std::vector<kx2dContour<T>>& contours, T tolerance)
{
    std::vector<kx2dPolyLine<T>> polyLines;
    for (const kx2dContour<T>& contour : contours)
    {
        kx2dPolyLine<T> polyLine = kx2dGeometryPolygonizer<T>::ToPolyLine(contour, tolerance);
        // The result may be shorter than the input: if the second of three contours shrinks to a
        // point, the third one's polyline has index 1.
        if (polyLine.GetPoints().size() >= 2)
            polyLines.push_back(std::move(polyLine));
    }
    return polyLines;
}

// The header declares these two extern, so files that include it rely on the instantiation here.
template class kx2dGeometryPolygonizer<float>;
template class kx2dGeometryPolygonizer<double>;

// Instantiating the class doesn't cover the free functions, so they need their own list.
#define KX_INSTANTIATE(T)                                                                                              \
    template void PolygonizeContours(const std::vector<kx2dContour<T>>&, std::vector<kx2dPolyLine<T>>&, T);            \
    template std::vector<kx2dPolyLine<T>> PolygonizeContours(const std::vector<kx2dContour<T>>&, T);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)

} // namespace cadcam
