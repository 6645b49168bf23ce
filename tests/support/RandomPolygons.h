#pragma once

#include "cadcam/arcs/ArcsThroughPoints.h"
#include "cadcam/geometry/algebra/Areas.h"
#include "cadcam/intersect/selfintersection/kx2dSelfIntersectionChecker.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "support/RandomGeometry.h"
#include "support/StripAreas.h"

#include <algorithm>

// Closed polylines and contours that don't meet themselves, and others that touch them, share corners with
// them and run along their edges all the time.

template <class T>
cadcam::kx2dPolyLine<T> MakeClosed(cadcam::kx2dPolyLine<T> polyLine)
{
    polyLine.GetPoints().push_back(polyLine.GetStartPoint());
    return polyLine;
}

/// Also where it touches itself up to rounding it turns only once around its area.
template <class T>
bool IsSimplePolygon(const cadcam::kx2dPolyLine<T>& polygon)
{
    const auto& points = polygon.GetPoints();
    return std::adjacent_find(points.begin(), points.end()) == points.end() && GetArea(polygon) > T(0.01) &&
           !cadcam::kx2dSelfIntersectionChecker::IsPolyLineSelfIntersecting(polygon) &&
           std::abs(GetArea(polygon) - MeasureByStrips<T>({polygon}).onlyFirst) < 1e-3;
}

/// Closes the polylines that a function makes until one is simple.
template <class MakePolyLine>
auto MakeSimplePolygon(const MakePolyLine& makePolyLine)
{
    for (;;)
        if (const auto polygon = MakeClosed(makePolyLine()); IsSimplePolygon(polygon))
            return polygon;
}
template <class T>
cadcam::kx2dPolyLine<T> MakeSimplePolygon(RandomGeometry<T>& make, int mostCorners)
{
    return MakeSimplePolygon([&] { return make.PolyLine2d(make.random.Integer(3, mostCorners)); });
}

/// The start or another place of an edge or element, or any point at all. On an edge between points of the
/// grid it is exact.
template <class T>
cadcam::kxTPoint2d<T> PickPointNear(const cadcam::kx2dGeometry<T>& edge, RandomGeometry<T>& make)
{
    const T place = make.random.Flip() ? 0 : T(make.random.Integer(1, 7)) / 8;
    return make.random.Integer(0, 3) == 0 ? make.Point2d()
                                          : cadcam::kxGeometryEvaluator::GetPointFromParameter(edge, place);
}

template <class T>
cadcam::kx2dPolyLine<T> MakeSimplePolygonNear(const cadcam::kx2dPolyLine<T>& other, RandomGeometry<T>& make,
                                              int mostCorners)
{
    const int edges = static_cast<int>(other.GetPoints().size()) - 1;
    return MakeSimplePolygon(
        [&]
        {
            cadcam::kx2dPolyLine<T> polyLine;
            for (int i = make.random.Integer(3, mostCorners); i > 0; --i)
            {
                auto edge = other.LinesBegin();
                for (int k = make.random.Integer(0, edges - 1); k > 0; --k)
                    ++edge;
                polyLine.GetPoints().push_back(PickPointNear<T>(*edge, make));
            }
            return polyLine;
        });
}

/// The same polygon, as reading and rounding may leave it: some corners come twice, exactly or one rounding apart,
/// also where it closes.
template <class T>
cadcam::kx2dPolyLine<T> RepeatCorners(const cadcam::kx2dPolyLine<T>& polygon, Random& random)
{
    cadcam::kx2dPolyLine<T> result;
    auto& points = result.GetPoints();
    for (const cadcam::kxTPoint2d<T>& point : polygon.GetPoints())
    {
        const T beside = random.Flip() ? point.x : std::nextafter(point.x, T(0));
        points.push_back(point);
        if (random.Flip())
            points.insert(points.end() - (points.size() > 1 ? 1 : 0), {beside, point.y});
    }
    return result;
}

enum class Relation
{
    Apart,
    Inside,
    Around,
    Crossing
};

/// By the areas alone, so touching doesn't matter.
template <class T>
Relation GetRelation(const cadcam::kx2dPolyLine<T>& a, const cadcam::kx2dPolyLine<T>& b)
{
    const StripAreas areas = MeasureByStrips<T>({a}, {b});
    const bool isInside = areas.onlyFirst < 1e-9, isAround = areas.onlySecond < 1e-9;
    return areas.both < 1e-9      ? Relation::Apart
           : isInside == isAround ? Relation::Crossing
           : isInside             ? Relation::Inside
                                  : Relation::Around;
}

/// Polygons that lie apart or in one another.
template <class T>
std::vector<cadcam::kx2dPolyLine<T>> MakeNestedPolygons(RandomGeometry<T>& make, int attempts, bool areTouching)
{
    std::vector<cadcam::kx2dPolyLine<T>> polygons;
    for (; attempts > 0; --attempts)
    {
        const auto polygon = areTouching && !polygons.empty() ? MakeSimplePolygonNear(polygons.back(), make, 5)
                                                              : MakeSimplePolygon(make, 6);
        if (std::none_of(polygons.begin(), polygons.end(),
                         [&](const auto& other) { return GetRelation(polygon, other) == Relation::Crossing; }))
            polygons.push_back(polygon);
    }
    return polygons;
}

/// Of lines, half circles, and arcs on the circles of the other contour, which may be empty.
template <class T>
cadcam::kx2dContour<T> MakeSimpleContourNear(const cadcam::kx2dContour<T>& other, RandomGeometry<T>& make,
                                             int mostElements)
{
    using namespace cadcam;
    Random& random = make.random;
    const std::vector elements(other.GetElements().begin(), other.GetElements().end());
    const auto pickElement = [&]() -> const kx2dGeometry<T>&
    { return *elements[static_cast<std::size_t>(random.Integer(0, static_cast<int>(elements.size()) - 1))]; };
    const auto join = [&](const kxTPoint2d<T>& a, const kxTPoint2d<T>& b) -> misc::kxAutoPointer<kx2dGeometry<T>>
    {
        const T length = (b - a).Length();
        const int kind = random.Integer(0, 3);
        const auto* circle = kind == 3 && !elements.empty() ? dynamic_cast<const kx2dArc<T>*>(&pickElement()) : nullptr;
        const auto isOnCircle = [&](const kxTPoint2d<T>& point)
        { return std::abs((point - circle->GetCenter()).Length() - circle->GetRadius()) < T(1e-6); };
        if (circle && isOnCircle(a) && isOnCircle(b))
            return make.Share2d(kx2dArc<T>(circle->GetCenter(), a, b, random.Flip()));
        if (kind < 2)
            return make.Share2d(kx2dLine<T>(a, b));
        return make.Share2d(*CreateArcThroughTwoPointsAndSagitta(a, b, (random.Flip() ? length : -length) / 2));
    };
    for (;;)
    {
        std::vector<kxTPoint2d<T>> points;
        for (int i = random.Integer(2, mostElements); i > 0; --i)
            points.push_back(elements.empty() ? make.Point2d() : PickPointNear(pickElement(), make));
        points.push_back(points.front());
        if (std::adjacent_find(points.begin(), points.end()) != points.end())
            continue;
        kx2dContour<T> contour;
        for (std::size_t i = 1; i < points.size(); ++i)
            contour.AddGeometry(join(points[i - 1], points[i]));
        // Arcs of one circle don't tell when they lie on one another.
        if (!kx2dSelfIntersectionChecker::IsContourSelfIntersecting(contour) &&
            IsSimplePolygon(kx2dGeometryPolygonizer<T>::ToPolyLine(contour, T(0.01))))
            return contour;
    }
}
