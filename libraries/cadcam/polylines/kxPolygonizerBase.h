#pragma once

#include "cadcam/geometry/algebra/ArcNumerics.h"
#include "cadcam/geometry/generic/GeometrySpace.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "cadcam/measure/LengthComparison.h"

namespace cadcam
{

[[noreturn]] void ThrowTooManyChords(const wchar_t* polygonizer, bool isFloat);

/// What the polygonizers of plane and space share: they append points to a polyline, leaving out each
/// that coincides with the last one there.
template <class PolyLine, class Visitor>
class kxPolygonizerBase : public Visitor
{
public:
    using T = ScalarOf<PolyLine>;
    using Point = PointOf<PolyLine>;

    PolyLine& GetPolyLine() const { return *m_target; }

protected:
    /// The target stays the caller's. The tolerance is the largest distance between a curve and its
    /// chords.
    kxPolygonizerBase(PolyLine* target, T tolerance) : m_target(target), m_tolerance(tolerance) {}

    void Append(const Point& point) { AddPointIfDistinct(*m_target, point); }

    template <class Geometry>
    void AppendEnds(const Geometry& geometry)
    {
        Append(geometry.GetStartPoint());
        Append(geometry.GetEndPoint());
    }

    /// Repeated points within the polyline stay.
    void AppendPolyLine(const PolyLine& polyLine)
    {
        auto& target = m_target->GetPoints();
        auto next = polyLine.GetPoints().begin();
        const auto end = polyLine.GetPoints().end();
        while (next != end && !target.empty() && DoPointsCoincide(target.back(), *next))
            ++next;
        target.insert(target.end(), next, end);
    }

    /// The exact ends, and between them the points that the function gives for the shares of the sweep,
    /// which is in degrees.
    template <class Curve, class GetPoint>
    void AppendArc(const Curve& curve, T radius, T sweep, const wchar_t* polygonizer, const GetPoint& getPoint)
    {
        const std::size_t chords = GetArcSegmentCount(m_tolerance, radius, sweep);
        if (chords > maximumArcSegments)
            ThrowTooManyChords(polygonizer, std::is_same_v<T, float>);
        Append(curve.GetStartPoint());
        for (std::size_t i = 1; i < chords; ++i)
            Append(getPoint(i, chords));
        Append(curve.GetEndPoint());
    }

    /// A closed contour gives a closed run of points, which need not be all of the polyline.
    template <class Contour>
    void AppendContour(const Contour& contour)
    {
        if (contour.GetElements().empty())
            return;
        if (IsZeroLengthGeometry<T>(contour))
            return Append(contour.GetStartPoint());
        auto& points = m_target->GetPoints();
        std::size_t first = points.size();
        for (const auto& element : contour.GetElements())
            element->AcceptConstVisitor(*this);

        if (!(contour.GetStartPoint() == contour.GetEndPoint()))
            return;
        if (first > 0 && DoPointsCoincide(points[first - 1], contour.GetStartPoint()))
            --first;
        if (points.back() == points[first])
            return;
        std::size_t kept = points.size();
        while (kept > first + 1 && DoPointsCoincide(points[first], points[kept - 1]))
            --kept;
        if (kept < first + 2)
            return;
        points.resize(kept);
        points.push_back(Point(points[first]));
    }

private:
    PolyLine* m_target;
    T m_tolerance;
};

} // namespace cadcam
