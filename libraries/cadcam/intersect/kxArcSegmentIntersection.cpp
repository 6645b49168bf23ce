/*
 * Finds where a straight segment meets a circular arc. Points of the segment are written as start
 * + t * along, which turns the circle's equation into a quadratic in t. Its roots are refined,
 * limited to the segment and then to the arc's sweep. The second argument may be any geometry, but
 * only its two end points are used.
 */
#include "cadcam/intersect/kxArcSegmentIntersection.h"

#include "cadcam/geometry/AngleHelpers.h"
#include "cadcam/intersect/kxSquareEquation.h"
#include "misc/units/Angles.h"

#include <cmath>

namespace cadcam
{

namespace
{

// A clockwise arc is measured from its other end so that the range runs upwards. Start 30 with
// sweep -60 gives 330 to 390; a point at 10 degrees lies below 330, is taken as 370 and is inside.
template <class T>
bool IsWithinSweep(const kx2dArc<T>& arc, const kxTPoint2d<T>& point)
{
    const T sweep = arc.GetSweepAngle();
    const T from = sweep > 0 ? arc.GetStartAngle() : measures::FloorModulo<T>(arc.GetStartAngle() + sweep, 360);
    const T to = from + std::abs(sweep);
    const T angle = GetPolarAngleDeg2d(point - arc.GetCenter());
    return angle < from ? angle + 360 <= to : angle <= to;
}

/// Newton's method, as long as it helps.
template <class T>
T PolishQuadraticRoot(const SquareEquation<T>& equation, T root)
{
    const auto evaluate = [&](T x) { return (equation.a * x + equation.b) * x + equation.c; };
    T value = evaluate(root);
    for (int step = 0; step < 10 && !(std::abs(static_cast<double>(value)) < 1e-24); ++step)
    {
        const T slope = 2 * equation.a * root + equation.b;
        if (slope == 0)
            break;
        const T next = root - value / slope;
        const T nextValue = evaluate(next);
        // A step that doesn't bring the value nearer to zero is dropped, so the result is no worse
        // than the root passed in. NaN ends the loop here too.
        if (!(std::abs(nextValue) < std::abs(value)))
            break;
        root = next;
        value = nextValue;
    }
    return root;
}

} // namespace

template <class T>
kxArcSegmentIntersectionResult<T> kxArcSegmentIntersection(const kx2dArc<T>& arc, const kx2dGeometry<T>& segment)
{
    constexpr T tolerance = GeometryConstants<T>::relativeTolerance;
    const kxTPoint2d<T>& start = segment.GetStartPoint();
    const kxTPoint2d<T> along = segment.GetEndPoint() - start;
    const kxTPoint2d<T> offset = start - arc.GetCenter();
    const T squaredRadius = arc.GetRadius() * arc.GetRadius();

    kxArcSegmentIntersectionResult<T> result;
    const auto append = [&](const kxTPoint2d<T>& point)
    {
        if (!IsWithinSweep(arc, point))
            return;
        result.kind = 1;
        result.points.push_back(point);
    };

    // For radius 5 about the origin and a segment from (-10,3) to (10,3) this is 400, -400 and 84.
    // The roots 0.3 and 0.7 give the points (-4,3) and (4,3).
    SquareEquation<T> equation{along.SquaredLength(), 2 * DotProduct(offset, along),
                               offset.SquaredLength() - squaredRadius};
    // A segment of almost no length would make the division by a useless, so it is treated as its
    // start point.
    if (!(equation.a > tolerance))
    {
        if (std::abs(offset.Length() - arc.GetRadius()) <= tolerance)
            append(start);
        return result;
    }
    // The point of the whole line nearest to the centre, relative to it; (0,3) in the example. If
    // it lies outside the circle, there is nothing to solve.
    const kxTPoint2d<T> closest = offset - along * (equation.b / (2 * equation.a));
    if (closest.SquaredLength() > squaredRadius + tolerance)
        return result;

    equation.relativeError = tolerance;
    T root1, root2;
    const SquareEquationSolution solution = SolveSquareEquation(equation, root1, root2);
    if (solution != twoRoots && solution != oneRoot)
        return result;
    if (solution == twoRoots)
    {
        root1 = PolishQuadraticRoot(equation, root1);
        root2 = PolishQuadraticRoot(equation, root2);
    }
    const auto isOnSegment = [](T root) { return -tolerance <= root && root <= 1 + tolerance; };
    if (isOnSegment(root1))
        append(start + root1 * along);
    // Roots closer than the tolerance mean a single touching point, which is added once.
    if (isOnSegment(root2) && std::abs(root1 - root2) > tolerance)
        append(start + root2 * along);
    return result;
}

template kxArcSegmentIntersectionResult<float> kxArcSegmentIntersection(const kx2dArc<float>&,
                                                                        const kx2dGeometry<float>&);
template kxArcSegmentIntersectionResult<double> kxArcSegmentIntersection(const kx2dArc<double>&,
                                                                         const kx2dGeometry<double>&);

} // namespace cadcam
