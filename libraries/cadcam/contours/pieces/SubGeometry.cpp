/*
 * Cuts a part out of a line or arc, in two ways that share the same helpers. One function takes
 * distances along the geometry, turns them into shares of its length and returns the piece, or
 * nothing. The visitor at the end works on two parameters it already holds, leaves the piece in
 * its result, and replaces an arc that is as good as straight by a line.
 */
#include "cadcam/contours/pieces/SubGeometry.h"

#include "cadcam/geometry/generic/kxGeometryCopy.h"
#include "cadcam/geometry/kinds/ArcOrLineVisitors.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "misc/units/Angles.h"

#include <cmath>

namespace cadcam
{

namespace
{

template <class T>
constexpr T tolerance = GeometryConstants<T>::relativeTolerance;

template <class T>
kx2dLine<T> CutLine(const kx2dLine<T>& line, T from, T to)
{
    return {kxGeometryEvaluator::GetPointFromParameter(line, from),
            kxGeometryEvaluator::GetPointFromParameter(line, to)};
}

/// On the same circle. The sweep tells how to get from one parameter to the other; the end points alone
/// couldn't tell a full turn from none.
template <class T>
kx2dArc<T> CutArc(const kx2dArc<T>& arc, T from, T to, T sweep)
{
    return kx2dArc<T>(arc.GetCenter(), arc.GetRadius(),
                      measures::FloorModulo<T>(arc.GetStartAngle() + from * arc.GetSweepAngle(), 360), sweep,
                      kxGeometryEvaluator::GetPointFromParameter(arc, from),
                      kxGeometryEvaluator::GetPointFromParameter(arc, to), GeometryConstants<T>::largestRadius);
}

template <class T>
bool IsInRange(T t)
{
    return t + tolerance<T> >= 0 && t <= 1 + tolerance<T>;
}

} // namespace

template <class T>
misc::kxAutoPointer<kx2dGeometry<T>> kx2dContourUtils::GetSubGeometry(const kx2dGeometry<T>& geometry,
                                                                      std::type_identity_t<T> start,
                                                                      std::type_identity_t<T> end)
{
    using Result = misc::kxAutoPointer<kx2dGeometry<T>>;
    const T length = geometry.GetLength();
    if (!(length > tolerance<T>))
        return {};
    // A distance within the tolerance of an end becomes exactly 0 or 1, so the piece gets that end
    // without a rounded share. On a length of 20, 5 and 15 become 0.25 and 0.75.
    const T from = std::abs(start) > tolerance<T> ? start / length : 0;
    const T to = std::abs(end - length) > tolerance<T> ? end / length : 1;
    // One end within the geometry is enough to go on.
    if (!IsInRange(from) && !IsInRange(to))
        return {};
    // Compares shares, not distances: on a length of 1000, a start up to 1000 tolerances in still
    // gives the whole geometry.
    if (std::abs(from) <= tolerance<T> && std::abs(to - 1) <= tolerance<T>)
        return kxGeometryCopy::Copy2dGeometry(geometry);

    // From here on the geometry must be a line or an arc, since the arc is read whenever no line
    // was found.
    kx2dArcOrLineConstVisitor<T> kind;
    geometry.AcceptConstVisitor(kind);
    if (kind.visitedLine)
        return Result(new kx2dLine<T>(CutLine(*kind.visitedLine, from, to)));
    const kx2dArc<T>& arc = *kind.visitedArc;
    // When the end comes before the start, the piece goes on round in the arc's direction: on a
    // full circle, 0.75 to 0.25 gives -180, which becomes 180.
    const T turn = std::fmod(std::abs(arc.GetSweepAngle()) * (to - from), T(360));
    return Result(
        new kx2dArc<T>(CutArc(arc, from, to, std::copysign(turn < 0 ? turn + 360 : turn, arc.GetSweepAngle()))));
}

template misc::kxAutoPointer<kx2dGeometry<float>> kx2dContourUtils::GetSubGeometry(const kx2dGeometry<float>&, float,
                                                                                   float);
template misc::kxAutoPointer<kx2dGeometry<double>> kx2dContourUtils::GetSubGeometry(const kx2dGeometry<double>&, double,
                                                                                    double);

} // namespace cadcam

namespace intersect
{

using namespace cadcam;

template <class T>
void kx2dSubGeometryCalculator<T>::Visit(const kx2dArc<T>& arc)
{
    const kxTPoint2d<T> start = kxGeometryEvaluator::GetPointFromParameter(arc, m_first);
    const kxTPoint2d<T> end = kxGeometryEvaluator::GetPointFromParameter(arc, m_second);
    // Once round a full circle is the start again.
    const bool isPastStart = m_first > 1 && (start - arc.GetStartPoint()).Length() <= tolerance<T>;
    // With a first parameter just above 1 and a second of 0.25, a full circle would otherwise give
    // a sweep of about -270 instead of 90.
    const T first = isPastStart ? 0 : m_first;
    const T sweep = arc.GetSweepAngle() * (m_second - first);
    const kxTPoint2d<T> middle = arc.GetPointAtAngle(arc.GetStartAngle() + arc.GetSweepAngle() * first + sweep / 2);
    // The product is twice the area of the triangle from start to middle to end, so it is near
    // zero when the three are in line. A nearly full circle also comes close to zero, as its ends
    // almost meet; the limit of 180 keeps it an arc.
    if (std::abs(sweep) <= 180 && std::abs(CrossProduct(middle - start, middle - end)) <= tolerance<T>)
        m_result = misc::kxAutoPointer<kx2dGeometry<T>>(new kx2dLine<T>(start, end));
    else
        m_result = misc::kxAutoPointer<kx2dGeometry<T>>(
            new kx2dArc<T>(CutArc(arc, first, m_second, std::abs(sweep) > 360 ? std::fmod(sweep, T(360)) : sweep)));
}

template <class T>
void kx2dSubGeometryCalculator<T>::Visit(const kx2dLine<T>& line)
{
    m_result = misc::kxAutoPointer<kx2dGeometry<T>>(new kx2dLine<T>(CutLine(line, m_first, m_second)));
}

template class kx2dSubGeometryCalculator<float>;
template class kx2dSubGeometryCalculator<double>;

} // namespace intersect
