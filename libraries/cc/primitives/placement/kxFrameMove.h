#pragma once

#include "cc/primitives/placement/kxFrame.h"

namespace cc
{

/// Carries a primitive from one frame at t = 0 to another at t = 1. Origins run straight and evenly. Directions are
/// interpolated straight too and then normalised, so the axis turns faster halfway than at the ends.
class kxFrameMove
{
public:
    using Point = kxFrame::Point;

    /// All constructors throw CollCoreException for axes that are opposite or no directions.
    kxFrameMove() = default;
    kxFrameMove(const kxFrame& start, const kxFrame& end);
    kxFrameMove(const Point& startOrigin, const Point& endOrigin, const Point& startAxis, const Point& endAxis,
                const Point& startReferenceDirection, const Point& endReferenceDirection);
    /// Without a turn.
    kxFrameMove(const Point& startOrigin, const Point& endOrigin, const Point& axis,
                const Point& referenceDirection = {1.0, 0.0, 0.0});

    bool operator==(const kxFrameMove&) const = default;

    const kxFrame& GetStart() const { return m_start; }
    const kxFrame& GetEnd() const { return m_end; }

    /// These throw kxcadcamException 2189 where the interpolated direction is zero.
    Point GetAxisAt(double t) const;
    Point GetReferenceDirectionAt(double t) const;
    kxFrame GetFrameAt(double t) const;
    kxFrameMove GetSubMove(double t0, double t1) const;

    /// Points of the axis at a height above the origin.
    Point GetStartAxisPoint(double height) const { return m_start.GetAxisPoint(height); }
    Point GetEndAxisPoint(double height) const { return m_end.GetAxisPoint(height); }
    Point GetAxisPointAt(double height, double t) const;

    /// The distance between the tips of the first and the last axis.
    double GetAxisChord() const;

private:
    Point GetOriginAt(double t) const;

    kxFrame m_start;
    kxFrame m_end;
};

} // namespace cc
