#include "cadcam/offset/OffsetCurve.h"

#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace cadcam
{

namespace
{

using Point = OffsetCurve::Point;
using Element = misc::kxAutoPointer<kx2dGeometry<double>>;
constexpr double pi = std::numbers::pi;

/// Below this angle in radians, sine, tangent and arc are one.
constexpr double smallAngle = 1e-8;

Point Rotate(const Point& vector, double angle)
{
    const double cosine = std::cos(angle), sine = std::sin(angle);
    return {vector.x * cosine - vector.y * sine, vector.x * sine + vector.y * cosine};
}

/// The chord of an arc of length 1 that turns by twice the angle.
double GetChord(double halfTurn)
{
    return std::abs(halfTurn) < smallAngle ? 1 : std::sin(halfTurn) / halfTurn;
}

} // namespace

OffsetCurve::OffsetCurve(const Point& start, const Point& direction, double curvature, double length)
    : start(start), direction(direction), curvature(curvature), length(length)
{
    end = GetPoint(length);
    endDirection = GetDirection(length);
}

OffsetCurve::OffsetCurve(const kx2dLine<double>& line)
    : start(line.GetStartPoint()), end(line.GetEndPoint()), direction((end - start).GetNormalized()),
      endDirection(direction), length((end - start).Length())
{
}

OffsetCurve::OffsetCurve(const kx2dArc<double>& arc)
{
    const double sweep = arc.GetSweepAngle() * (pi / 180);
    const double startAngle = arc.GetStartAngle() * (pi / 180);
    const Point toStart(std::cos(startAngle), std::sin(startAngle));
    const OffsetCurve onCircle(arc.GetStartPoint(), sweep > 0 ? TurnLeft(toStart) : TurnRight(toStart),
                               std::copysign(1 / arc.GetRadius(), sweep), std::abs(sweep) * arc.GetRadius());
    *this = onCircle.GetPart(0, onCircle.length, arc.GetStartPoint(), arc.GetEndPoint());
}

Point OffsetCurve::GetPoint(double place) const
{
    const double halfTurn = curvature * place / 2;
    return start + place * GetChord(halfTurn) * Rotate(direction, halfTurn);
}

Point OffsetCurve::GetDirection(double place) const
{
    return Rotate(direction, curvature * place);
}

double OffsetCurve::GetPlace(const Point& point) const
{
    const Point fromStart = point - start;
    const double along = DotProduct(direction, fromStart);
    const double toCenter = 1 - curvature * CrossProduct(direction, fromStart);
    const double turn = std::atan2(curvature * along, toCenter);
    const double place = std::abs(turn) < smallAngle && toCenter > 0 ? along / toCenter : turn / curvature;
    // The middle of what the curve leaves of its circle parts what lies behind the end from what lies
    // before the start.
    const double round = 2 * pi / std::abs(curvature);
    return place < (length - round) / 2 ? place + round : place;
}

double OffsetCurve::GetSide(const Point& point) const
{
    const Point fromStart = point - start;
    const double power = CrossProduct(direction, fromStart) - curvature * fromStart.SquaredLength() / 2;
    return 2 * power / (1 + (TurnLeft(direction) - curvature * fromStart).Length());
}

bool OffsetCurve::IsBeside(const Point& point) const
{
    const bool isPastStart = DotProduct(point - start, direction) >= 0;
    const bool isBeforeEnd = DotProduct(point - end, endDirection) <= 0;
    return std::abs(curvature) * length <= pi ? isPastStart && isBeforeEnd : isPastStart || isBeforeEnd;
}

double OffsetCurve::GetDistance(const Point& point) const
{
    if (IsBeside(point))
        return std::abs(GetSide(point));
    return std::sqrt(std::min((point - start).SquaredLength(), (point - end).SquaredLength()));
}

Point OffsetCurve::GetNearestPoint(const Point& point) const
{
    if (!IsBeside(point))
        return (point - start).SquaredLength() < (point - end).SquaredLength() ? start : end;
    const Point toTheLeft = TurnLeft(direction) - curvature * (point - start);
    const double length = toTheLeft.Length();
    return length > 0 ? point - GetSide(point) / length * toTheLeft : start;
}

kx2dBoundingBox<double> OffsetCurve::GetBox(double from, double to) const
{
    kx2dBoundingBox<double> box(from == 0 ? start : GetPoint(from), to == length ? end : GetPoint(to));
    if (curvature != 0)
    {
        const double quarterTurn = curvature * (to - from) / 4;
        const double height = (to - from) * GetChord(quarterTurn) * std::abs(std::sin(quarterTurn)) / 2;
        box.Inflate(height, height);
    }
    return box;
}

OffsetCurve OffsetCurve::GetReversed() const
{
    OffsetCurve reversed = *this;
    reversed.start = end;
    reversed.end = start;
    reversed.direction = -endDirection;
    reversed.endDirection = -direction;
    reversed.curvature = -curvature;
    return reversed;
}

OffsetCurve OffsetCurve::GetPart(double from, double to, const Point& newStart, const Point& newEnd) const
{
    OffsetCurve part;
    part.start = newStart;
    part.end = newEnd;
    const Point chord = newEnd - newStart;
    const double chordLength = chord.Length();
    const double halfTurn = curvature * (to - from) / 2;
    // The chord of what is nearly a circle doesn't tell much.
    if (chordLength == 0 || std::abs(halfTurn) > 0.85 * pi)
    {
        part.curvature = curvature;
        part.length = to - from;
        part.direction = GetDirection(from);
        part.endDirection = GetDirection(to);
        return part;
    }
    part.curvature = 2 * std::sin(halfTurn) / chordLength;
    part.length = chordLength / GetChord(halfTurn);
    part.direction = Rotate(1 / chordLength * chord, -halfTurn);
    part.endDirection = Rotate(1 / chordLength * chord, halfTurn);
    return part;
}

OffsetCurve OffsetCurve::GetOffset(double distance) const
{
    const double stretch = GetStretch(distance);
    OffsetCurve offset = *this;
    offset.start += distance * TurnRight(direction);
    offset.end += distance * TurnRight(endDirection);
    offset.curvature /= stretch;
    offset.length *= stretch;
    return offset;
}

Element MakeElement(const OffsetCurve& curve, const Point& origin, double rounding)
{
    const Point start = curve.start + origin, end = curve.end + origin;
    const double turn = curve.curvature * curve.length;
    if (std::abs(turn) * curve.length <= 8 * rounding)
        return Element(new kx2dLine<double>(start, end));
    const Point center = curve.start + 1 / curve.curvature * TurnLeft(curve.direction) + origin;
    const double sweep =
        start == end ? std::copysign(360, turn) : std::clamp(turn * measures::degreesPerRadian<double>, -360.0, 360.0);
    // Next to the origin an arc still has the rounding of the whole.
    return Element(new kx2dArc<double>(center, std::abs(1 / curve.curvature), GetPolarAngleDeg2d(start - center), sweep,
                                       start, end, 8 * rounding));
}

OffsetCrossing FindCrossing(const OffsetCurve& first, const OffsetCurve& second, bool toTheLeft, const Point& near)
{
    // From the point of the first carrier that is nearest to the given one it runs as
    // p(z) = z (t + k z / 2 n) / (1 + (k z / 2)^2), with the direction t, the left normal n and the curvature k.
    // Put into the equation of the second carrier this leaves a z^2 + b z = c, whose discriminant is the squared
    // sine of the angle between both.
    const double base = first.GetPlace(near);
    const Point direction = first.GetDirection(base);
    const Point offset = second.start - first.GetPoint(base);
    const Point normal = TurnLeft(second.direction);
    const Point across = normal + second.curvature * offset;
    const double c = DotProduct(offset, normal + across) / 2;
    const double b = DotProduct(across, direction);
    const double a = (first.curvature * DotProduct(across, TurnLeft(direction)) - second.curvature) / 2 -
                     c * first.curvature * first.curvature / 4;
    const double discriminant = b * b + 4 * a * c;

    double z = 0;
    if (discriminant > 0)
    {
        // At one root the first curve comes to the left, at the other to the right. Of the two ways to write a
        // root, one adds what has the same sign.
        const double slope = toTheLeft ? std::sqrt(discriminant) : -std::sqrt(discriminant);
        z = b * slope >= 0 ? 2 * c / (b + slope) : (slope - b) / (2 * a);
    }
    else if (a != 0)
        z = -b / (2 * a);

    OffsetCrossing crossing;
    const double halfTurn = first.curvature * z / 2;
    const double place = base + (std::abs(halfTurn) < smallAngle ? z : 2 * std::atan(halfTurn) / first.curvature);
    if (!std::isfinite(place))
        return crossing;
    crossing.exists = discriminant > 0;
    crossing.point = first.GetPoint(place);
    crossing.place = first.GetPlace(crossing.point);
    crossing.otherPlace = second.GetPlace(crossing.point);
    return crossing;
}

} // namespace cadcam
