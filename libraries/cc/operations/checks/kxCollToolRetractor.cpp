/*
 * Moves a tool out of the mesh, one primitive and one triangle at a time. A pass keeps the frame
 * reached so far in m_frame: each primitive is placed there before it is tested, and NoteTravel
 * takes the frame over from the primitive that has moved. The pass stops once a triangle has
 * pushed other primitives on as well, so one call may leave later primitives untested.
 */
#include "cc/operations/checks/kxCollToolRetractor.h"

#include "cc/primitives/contact/RetractFromTriangle.h"
#include "cc/primitives/contact/WitnessPoint.h"
#include "cc/primitives/shapes/CollisionHollowGeometry.h"

namespace cc
{

template <class Predicate>
bool kxCollToolRetractor::FindPrimitive(const Predicate& predicate)
{
    const auto parts = m_tool.GetParts();
    for (std::size_t i = 0; i < parts.size(); ++i)
        for (kxPrimitiveVector& vector : parts[i]->vectors)
            for (const auto& primitive : vector)
                if (parts[i]->active && predicate(*primitive, m_filters->GetFilter(i)))
                    return true;
    return false;
}

double kxCollToolRetractor::RetractSum(kxFrame& frame, const Point& direction)
{
    m_frame = frame;
    m_direction = direction;
    m_travel = 0.0;
    // m_lastPrimitive may stay as it was, since it is read only after a NoteTravel of this pass
    // has set it.
    m_lastTriangle = nullptr;
    FindPrimitive([&](kxCollPrimitiveGeo& primitive, CollFilterIf& filter)
                  { return !RetractPrimitive(primitive, filter); });
    frame = m_frame;
    m_tool.SetPosition(frame);
    return m_travel;
}

double kxCollToolRetractor::Retract(kxFrame& frame, const Point& direction, Point& contactPoint)
{
    const double total = RetractSum(frame, direction);
    contactPoint = Point();
    if (m_lastTriangle)
    {
        const auto* hollow = dynamic_cast<const CollisionHollowGeometry*>(m_lastPrimitive);
        contactPoint = CalculateWitnessPoint(hollow ? hollow->GetOuter() : *m_lastPrimitive, frame, *m_lastTriangle);
    }
    return total;
}

/// False when the pass had better begin again, because another primitive is now the one that touches.
bool kxCollToolRetractor::RetractPrimitive(kxCollPrimitiveGeo& primitive, CollFilterIf& filter)
{
    primitive.SetPosition(m_frame);
    if (kxCollMesh* mesh = AsMesh(primitive))
    {
        NoteTravel(RetractMesh(*mesh, m_direction, m_mesh.GetMeshBox()), primitive, nullptr);
        return true;
    }

    // After a longer way other triangles are near.
    const double restartThreshold = 0.05 * m_mesh.GetGrid().GetRadius(0);
    filter.SetStaticPrimitive(primitive, m_frame);
    for (filter.Start(); !filter.IsDone();)
    {
        const CTriang& triangle = GetCurrent(filter);
        const double distance = RetractFrom(triangle, primitive);
        if (distance > 0.0)
            filter.MarkCollision();
        // The filter's query belongs to the frame before the move, so it is carried on only after
        // a short one. With a grid radius of 2 the limit is 0.1: 0.04 goes on to the next
        // triangle, 0.3 asks anew.
        if (distance <= restartThreshold)
        {
            filter.MoveNext();
            continue;
        }
        if (RetractOthersFrom(triangle))
            return false;
        // No other primitive has moved the tool, so this one still stands at m_frame and can
        // search again from there.
        filter.SetStaticPrimitive(primitive, m_frame);
        filter.Start();
    }
    return true;
}

/// A tool that is pulled up through a surface meets the same triangle with one primitive after the other. Following it
/// down to the tip spares each of them the search among the many triangles that it is wide enough to touch.
bool kxCollToolRetractor::RetractOthersFrom(const CTriang& triangle)
{
    const auto retracts = [&](kxCollPrimitiveGeo& other, CollFilterIf&)
    {
        // The primitive that moved last has just left this triangle.
        if (&other == m_lastPrimitive || AsMesh(other))
            return false;
        other.SetPosition(m_frame);
        return RetractFrom(triangle, other) > 0.0;
    };
    bool hasMoved = false;
    // Each round begins at the tip again, since a primitive that was clear before may touch the
    // triangle at the new frame. The loop ends when a full round moves nothing.
    while (FindPrimitive(retracts))
        hasMoved = true;
    return hasMoved;
}

double kxCollToolRetractor::RetractFrom(const CTriang& triangle, kxCollPrimitiveGeo& primitive)
{
    if (!primitive.CheckTriangle(triangle).collides)
        return 0.0;
    const double distance = RetractFromTriangle(primitive, m_direction, triangle);
    NoteTravel(distance, primitive, &triangle);
    return distance;
}

void kxCollToolRetractor::NoteTravel(double distance, const kxCollPrimitiveGeo& primitive, const CTriang* triangle)
{
    // The negated test also turns away NaN.
    if (!(distance > 0.0))
        return;
    m_frame = primitive.GetPosition();
    m_travel += distance;
    m_lastPrimitive = &primitive;
    m_lastTriangle = triangle;
}

} // namespace cc
