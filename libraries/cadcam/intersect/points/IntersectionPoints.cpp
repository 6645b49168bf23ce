/*
 * Finds the points shared by two geometries whose kinds are known only at run time. KindVisitor
 * sorts out the kinds. A contour is walked element by element, and its elements go back through
 * the general GetIntersectionPoints until lines and arcs are left, which have overloads of their
 * own. Exchanged restores the caller's order of parameters where the arguments were turned round.
 */
#include "cadcam/intersect/points/IntersectionPoints.h"

#include "cadcam/geometry/kinds/GeometryConstVisitorParam.h"
#include "cadcam/measure/kxMinSquaredDistance.h"

#include <cmath>
#include <utility>

namespace cadcam::kxIsIntersect
{

namespace
{

/// The geometry as what it is: one of the pointers is set.
template <class T>
class KindVisitor : public kx2dGeometryConstVisitorParam<T>
{
public:
    // The pointers below get their null values before this body runs, so what the visit stores
    // survives. They are plain addresses: the visitor must not outlive the geometry.
    explicit KindVisitor(const kx2dGeometry<T>& geometry) { geometry.AcceptConstVisitor(*this); }

    using kx2dGeometryConstVisitorParam<T>::Visit;
    void Visit(const kx2dContour<T>& visited) override { contour = &visited; }
    void Visit(const kx2dArc<T>& visited) override { arc = &visited; }
    void Visit(const kx2dLine<T>& visited) override { line = &visited; }

    const kx2dContour<T>* contour = nullptr;
    const kx2dArc<T>* arc = nullptr;
    const kx2dLine<T>* line = nullptr;
};

template <class T>
IntersectionPoints<T> Exchanged(IntersectionPoints<T> points)
{
    for (IntersectionPoint<T>& point : points)
        std::swap(point.firstParam, point.secondParam);
    return points;
}

/// The points of the contour's elements with parameters of the whole contour. A geometry that
/// passes a joint meets it there, also when rounding keeps it off both elements.
template <class T>
IntersectionPoints<T> GetContourIntersectionPoints(const kx2dGeometry<T>& geometry, const kx2dContour<T>& contour)
{
    constexpr T tolerance = GeometryConstants<T>::relativeTolerance;
    const T length = contour.GetLength();
    // On a contour of length 0 every place has parameter 0, which avoids the division by zero.
    const auto getParameter = [length](T distance) { return length > 0 ? distance / length : T(0); };

    IntersectionPoints<T> result;
    const auto isLast = [&result](T parameter)
    { return !result.empty() && std::abs(result.back().secondParam - parameter) <= tolerance; };

    T passed = 0;
    // The start of an open contour is no joint, so its distance check is skipped. In a closed one
    // the last element ends there, and the check applies.
    bool isOpenStart = !contour.IsClosed();
    for (const auto& element : contour.GetElements())
    {
        const T elementLength = element->GetLength();
        const T start = getParameter(passed);
        bool isStartKnown = isOpenStart || isLast(start);
        for (const IntersectionPoint<T>& point : GetIntersectionPoints(geometry, *element))
        {
            const bool isAtStart = std::abs(point.secondParam) <= tolerance;
            const T parameter = getParameter(elementLength * point.secondParam + passed);
            isStartKnown = isStartKnown || isAtStart;
            // Drops an element's first point when the latest result is already at that place. With
            // elements of length 3 and 1 the joint is 3 * 1 / 4 = 0.75 from the first and (1 * 0 +
            // 3) / 4 = 0.75 from the second.
            if (!isAtStart || !isLast(parameter))
                result.push_back({point.firstParam, parameter, point.point});
        }
        const kxTPoint2d<T> joint = element->GetStartPoint();
        T onGeometry;
        kxTPoint2d<T> closest;
        // The joint is added after the element's other points although its parameter is smaller,
        // so the result isn't sorted.
        if (!isStartKnown && kxMinSquaredDistance::CalculateToGeometry(joint, geometry, onGeometry, closest) <=
                                 GeometryConstants<T>::squaredCoincidence)
            result.push_back({onGeometry, start, joint});
        passed += elementLength;
        isOpenStart = false;
    }
    return result;
}

// Expects a line or an arc in both visitors; contours must be dealt with before. The mixed
// overload takes the line first, so an arc and a line are turned round and their parameters
// exchanged back.
template <class T>
IntersectionPoints<T> GetKnownIntersectionPoints(const KindVisitor<T>& a, const KindVisitor<T>& b)
{
    if (a.line)
        return b.line ? GetIntersectionPoints(*a.line, *b.line) : GetIntersectionPoints(*a.line, *b.arc);
    return b.line ? Exchanged(GetIntersectionPoints(*b.line, *a.arc)) : GetIntersectionPoints(*a.arc, *b.arc);
}

} // namespace

template <class T>
IntersectionPoints<T> GetIntersectionPoints(const kx2dGeometry<T>& a, const kx2dGeometry<T>& b)
{
    const KindVisitor<T> first(a);
    const KindVisitor<T> second(b);
    // The contour's parameter comes second in the helper's result, hence the exchange when the
    // contour is a. Of two contours a is walked here, and b is taken apart when the elements come
    // back to this function.
    if (first.contour)
        return Exchanged(GetContourIntersectionPoints(b, *first.contour));
    if (second.contour)
        return GetContourIntersectionPoints(a, *second.contour);
    // Where rounding lets two lines place their meeting point differently, the second one decides.
    return Exchanged(GetKnownIntersectionPoints(second, first));
}

// Walks b, so the points come in the order of b's elements, whereas the general function walks a.
template <class T>
IntersectionPoints<T> GetIntersectionPoints(const kx2dContour<T>& a, const kx2dContour<T>& b)
{
    return GetContourIntersectionPoints(a, b);
}

#define KX_INSTANTIATE(T)                                                                                              \
    template IntersectionPoints<T> GetIntersectionPoints(const kx2dGeometry<T>&, const kx2dGeometry<T>&);              \
    template IntersectionPoints<T> GetIntersectionPoints(const kx2dContour<T>&, const kx2dContour<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kxIsIntersect
