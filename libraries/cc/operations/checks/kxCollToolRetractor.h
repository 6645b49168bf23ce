#pragma once

#include "cc/operations/checks/CheckStrategy.h"

namespace cc
{

/// Pulls a colliding tool along a direction. Whenever a primitive touches a triangle, the tool moves on until their
/// last contact is over. A convex primitive passes no free place that way, so enough passes end at the first one,
/// whatever their order; hollow and mesh primitives may go farther.
class kxCollToolRetractor : private CheckStrategy
{
public:
    using Point = kxFrame::Point;

    kxCollToolRetractor(kxCollTool& tool, const CollOptMesh& mesh, const FilterManager& filters)
        : CheckStrategy(mesh, filters), m_tool(tool)
    {
    }

    /// One pass over the parts, which ends early where one primitive hands over to another. It moves the frame along a
    /// unit vector and returns how far, which is 0 only for a tool that is free. After any other pass it may collide
    /// again.
    double RetractSum(kxFrame& frame, const Point& direction);
    /// The same with the point where the tool touched last: (0, 0, 0) when it didn't, or with a mesh primitive.
    double Retract(kxFrame& frame, const Point& direction, Point& contactPoint);

private:
    /// Whether predicate(primitive, filter of its part) holds for one of an active part, from the tip upwards.
    template <class Predicate>
    bool FindPrimitive(const Predicate& predicate);
    bool RetractPrimitive(kxCollPrimitiveGeo& primitive, CollFilterIf& filter);
    bool RetractOthersFrom(const CTriang& triangle);
    double RetractFrom(const CTriang& triangle, kxCollPrimitiveGeo& primitive);
    void NoteTravel(double distance, const kxCollPrimitiveGeo& primitive, const CTriang* triangle);

    kxCollTool& m_tool;

    // Of the pass.
    kxFrame m_frame;
    Point m_direction;
    double m_travel = 0.0;
    const kxCollPrimitiveGeo* m_lastPrimitive = nullptr;
    const CTriang* m_lastTriangle = nullptr; ///< null after a mesh primitive
};

} // namespace cc
