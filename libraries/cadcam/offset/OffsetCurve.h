#pragma once

#include "cadcam/geometry/bounds/kx2dBoundingBox.h"
#include "cadcam/geometry/plane/kx2dGeometry.h"
#include "misc/memory/kxAutoPointer.h"

namespace cadcam
{

template <class T>
class kx2dArc;
template <class T>
class kx2dLine;

/// A line or a circular arc in one form for both: where it starts, in which direction, how it bends and
/// how long it is. A line merely doesn't bend. So no formula asks for the kind, and none loses its
/// digits to the far centre of an arc that is nearly straight.
///
/// Places are distances along the curve from its start. The carrier is the whole line or circle.
struct OffsetCurve
{
    using Point = kxTPoint2d<double>;

    OffsetCurve() = default;
    OffsetCurve(const Point& start, const Point& direction, double curvature, double length);
    explicit OffsetCurve(const kx2dLine<double>& line);
    explicit OffsetCurve(const kx2dArc<double>& arc);

    Point GetPoint(double place) const;
    Point GetDirection(double place) const;
    /// The place on the carrier that is nearest to the point; negative before the start.
    double GetPlace(const Point& point) const;
    /// How far the point lies to the left of the carrier.
    double GetSide(const Point& point) const;
    double GetDistance(const Point& point) const;
    Point GetNearestPoint(const Point& point) const;
    /// Holds the curve between two places, and perhaps a little more.
    kx2dBoundingBox<double> GetBox(double from, double to) const;

    OffsetCurve GetReversed() const;
    /// The part between two places, bent so that it runs from one point exactly to the other.
    OffsetCurve GetPart(double from, double to, const Point& newStart, const Point& newEnd) const;
    /// By how much the curve gets longer when it moves to its right. An arc that would move onto its centre
    /// or beyond has no offset; then this isn't positive.
    double GetStretch(double distance) const { return 1 + curvature * distance; }
    OffsetCurve GetOffset(double distance) const;

    Point start;
    Point end;
    Point direction;      ///< at the start, of length 1
    Point endDirection;   ///< of length 1
    double curvature = 0; ///< 1 / radius, positive counter-clockwise
    double length = 0;

private:
    /// Whether the nearest point of the carrier lies on the curve.
    bool IsBeside(const Point& point) const;
};

/// The line or arc, in coordinates that count from elsewhere. An arc that is straight but for the rounding is a line.
misc::kxAutoPointer<kx2dGeometry<double>> MakeElement(const OffsetCurve& curve, const OffsetCurve::Point& origin,
                                                      double rounding);

/// Where the carriers of two curves cross.
struct OffsetCrossing
{
    bool exists = false; ///< else they are closest there
    OffsetCurve::Point point;
    double place = 0;      ///< on the first curve
    double otherPlace = 0; ///< on the second one
};

/// Two carriers have at most one crossing where the first comes to the left of the second, and one where
/// it comes to the right. It is most exact near the given point.
OffsetCrossing FindCrossing(const OffsetCurve& first, const OffsetCurve& second, bool toTheLeft,
                            const OffsetCurve::Point& near);

inline OffsetCurve::Point TurnRight(const OffsetCurve::Point& vector)
{
    return {vector.y, -vector.x};
}
inline OffsetCurve::Point TurnLeft(const OffsetCurve::Point& vector)
{
    return {-vector.y, vector.x};
}

} // namespace cadcam
