#pragma once

#include "cadcam/measure/kxMinSquaredDistance.h"
#include "cadcam/moves/cnc/kx3axMove.h"
#include "cadcam/moves/cnc/kx6axMove.h"

namespace cadcam
{

/// Reduces the move that it visits to two points: the tool's tip, and a point so far up its axis.
class kxRealComparePolyLines final : public UniformMoveVisitor<kxRealComparePolyLines>
{
public:
    explicit kxRealComparePolyLines(double axisLength) : m_axisLength(axisLength) {}

    void Take(const kxCNCMove& move)
    {
        m_toolPoint = move.GetPosition();
        m_axisPoint = m_toolPoint + m_axisLength * move.GetOrientation();
    }

    const kxCNCMove::Vector& GetToolPoint() const { return m_toolPoint; }
    const kxCNCMove::Vector& GetAxisPoint() const { return m_axisPoint; }

private:
    double m_axisLength;
    kxCNCMove::Vector m_toolPoint;
    kxCNCMove::Vector m_axisPoint;
};

/// How far the tips, and the points up the axes, of the moves at some positions lie apart.
class kxMovePolyLineDistance
{
public:
    template <class Position>
    void MoveToMove(const Position& p, const Position& q, double axisLength, double& tipDistance,
                    double& axisDistance) const
    {
        const kxRealComparePolyLines a = GetPoints(**p, axisLength), b = GetPoints(**q, axisLength);
        tipDistance = (a.GetToolPoint() - b.GetToolPoint()).Length();
        axisDistance = (a.GetAxisPoint() - b.GetAxisPoint()).Length();
    }

    /// Each of the two to the nearest point of its own segment.
    template <class Position>
    void MoveToSegment(const Position& move, const Position& end, const Position& start, double axisLength,
                       double& tipDistance, double& axisDistance) const
    {
        const kxRealComparePolyLines p = GetPoints(**move, axisLength);
        const kxRealComparePolyLines a = GetPoints(**start, axisLength), b = GetPoints(**end, axisLength);
        tipDistance = Measure(p.GetToolPoint(), a.GetToolPoint(), b.GetToolPoint());
        axisDistance = Measure(p.GetAxisPoint(), a.GetAxisPoint(), b.GetAxisPoint());
    }

    /// From a point to a segment.
    static double Measure(const kxCNCMove::Vector& point, const kxCNCMove::Vector& start, const kxCNCMove::Vector& end)
    {
        double parameter;
        kxCNCMove::Vector closest;
        return std::sqrt(kxMinSquaredDistance::CalculatePointToSegment(point, start, end, parameter, closest));
    }

private:
    static kxRealComparePolyLines GetPoints(const kxCNCMove& move, double axisLength)
    {
        kxRealComparePolyLines points(axisLength);
        points.Take(move);
        return points;
    }
};

} // namespace cadcam
