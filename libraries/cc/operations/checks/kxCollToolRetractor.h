#pragma once

#include "cc/operations/checks/CheckStrategy.h"

namespace cc
{

/// Pulls a colliding tool along a direction. Whenever a primitive touches a triangle, the tool moves on until that
/// contact is over. No free place is passed that way, so enough passes end at the first one, whatever their order.
class kxCollToolRetractor : private CheckStrategy
{
public:
    using Point = kxFrame::Point;

    kxCollToolRetractor(kxCollTool& tool, const CollOptMesh& mesh, const FilterManager& filters)
        : CheckStrategy(mesh, filters), m_tool(tool)
    {
    }

    /// One pass over the parts. It moves the frame along a unit vector and returns how far, which is 0 only for a tool
    /// that is free. After any other pass it may collide again.
    double RetractSum(kxFrame& frame, const Point& direction);
    /// The same with the point where the tool touched last: (0, 0, 0) when it didn't, or with a mesh primitive.
    double Retract(kxFrame& frame, const Point& direction, Point& contactPoint);

private:
    double RetractPrimitive(kxCollPrimitiveGeo& primitive, kxFrame& frame, const Point& direction,
                            CollFilterIf& filter);

    kxCollTool& m_tool;
    const kxCollPrimitiveGeo* m_lastPrimitive = nullptr;
    const CTriang* m_lastTriangle = nullptr; ///< null after a mesh primitive
};

} // namespace cc
