#pragma once

#include "cadcam/geometry/plane/kx2dGeometry.h"

namespace cadcam
{

/// A circular arc of up to a full circle. Angles are in degrees, positive counter-clockwise. It may
/// be travelled against the sense in which it is stored. A full circle starts and ends in the same
/// bits, and an arc built with end points reports exactly these.
template <class T>
class kx2dArc : public kx2dGeometry<T>
{
public:
    kx2dArc() = default;
    /// misc::kxRangeException for a radius below 0, a start angle outside [0, 360] or a sweep
    /// outside [-360, 360].
    kx2dArc(const kxTPoint2d<T>& center, T radius, T startAngle, T sweepAngle);
    /// The end points must agree with the other values within rounding, or within a larger tolerance.
    kx2dArc(const kxTPoint2d<T>& center, T radius, T startAngle, T sweepAngle, const kxTPoint2d<T>& start,
            const kxTPoint2d<T>& end, T tolerance = 0);
    /// Equal end points give no turn, or a full turn when clockwise.
    kx2dArc(const kxTPoint2d<T>& center, const kxTPoint2d<T>& start, const kxTPoint2d<T>& end, bool clockwise);

    void AcceptVisitor(kx2dGeometryVisitor<T>& visitor) override { visitor.Visit(*this); }
    void AcceptConstVisitor(kx2dGeometryConstVisitor<T>& visitor) const override { visitor.Visit(*this); }

    const kxTPoint2d<T>& GetCenter() const { return m_center; }
    T GetRadius() const { return m_radius; }
    /// Both in the direction of travel.
    T GetStartAngle() const;
    T GetSweepAngle() const { return m_reversed ? -m_sweepAngle : m_sweepAngle; }
    bool IsClockwise() const { return GetSweepAngle() < 0; }

    kxTPoint2d<T> GetPointAtAngle(T angle) const;
    /// The same bits for either direction of travel.
    kxTPoint2d<T> GetMiddlePoint() const { return GetPointAtAngle(m_startAngle + T(0.5) * m_sweepAngle); }

    /// The setters check like the constructor and keep the sense of travel.
    void Set(const kxTPoint2d<T>& center, T radius, T startAngle, T sweepAngle);
    void SetCenter(const kxTPoint2d<T>& center);
    void SetRadius(T radius);
    void SetStartAngle(T startAngle);
    void SetSweepAngle(T sweepAngle);

    const kx2dBoundingBox<T>& GetBoundingBox() const override { return m_box; }
    const kxTPoint2d<T>& GetStartPoint() const override { return m_start; }
    const kxTPoint2d<T>& GetEndPoint() const override { return m_end; }
    bool IsContinuous(T) const override { return true; }
    T GetLength() const override;
    void Reverse() override;

private:
    /// How far given points may lie from the computed ones.
    T GetPointTolerance(const kxTPoint2d<T>& start, const kxTPoint2d<T>& end) const;
    void TakeEndPoints(const kxTPoint2d<T>& start, const kxTPoint2d<T>& end);
    void UpdateBox();

    kxTPoint2d<T> m_center;
    T m_radius = 0;
    T m_startAngle = 0;
    T m_sweepAngle = 0;
    bool m_reversed = false; ///< travelled from start angle + sweep back to the start angle
    kxTPoint2d<T> m_start;
    kxTPoint2d<T> m_end;
    kx2dBoundingBox<T> m_box{kxTPoint2d<T>(), kxTPoint2d<T>()};
};

extern template class kx2dArc<float>;
extern template class kx2dArc<double>;

} // namespace cadcam
