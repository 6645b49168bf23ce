#include "cc/operations/checks/kxCollToolRetractor.h"

#include "cc/primitives/contact/RetractFromTriangle.h"
#include "cc/primitives/contact/WitnessPoint.h"
#include "cc/primitives/shapes/CollisionHollowGeometry.h"

namespace cc
{

double kxCollToolRetractor::RetractSum(kxFrame& frame, const Point& direction)
{
    m_lastTriangle = nullptr;
    double total = 0.0;
    const auto parts = m_tool.GetParts();
    for (std::size_t i = 0; i < parts.size(); ++i)
        if (parts[i]->active)
            for (kxPrimitiveVector& vector : parts[i]->vectors)
                for (const auto& primitive : vector)
                    total += RetractPrimitive(*primitive, frame, direction, m_filters->GetFilter(i));
    m_tool.SetPosition(frame);
    return total;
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

double kxCollToolRetractor::RetractPrimitive(kxCollPrimitiveGeo& primitive, kxFrame& frame, const Point& direction,
                                             CollFilterIf& filter)
{
    primitive.SetPosition(frame);
    if (kxCollMesh* mesh = AsMesh(primitive))
    {
        const double distance = RetractMesh(*mesh, direction, m_mesh.GetMeshBox());
        frame = mesh->GetPosition();
        if (distance > 0.0)
            m_lastTriangle = nullptr;
        return distance;
    }

    // After a longer way other triangles are near.
    const double restartThreshold = 0.05 * m_mesh.GetGrid().GetRadius(0);
    double total = 0.0;
    filter.SetStaticPrimitive(primitive, frame);
    for (filter.Start(); !filter.IsDone();)
    {
        const CTriang& triangle = GetCurrent(filter);
        const double distance =
            primitive.CheckTriangle(triangle).collides ? RetractFromTriangle(primitive, direction, triangle) : 0.0;
        if (distance > 0.0)
        {
            filter.MarkCollision();
            frame = primitive.GetPosition();
            total += distance;
            m_lastPrimitive = &primitive;
            m_lastTriangle = &triangle;
        }
        if (distance > restartThreshold)
        {
            filter.SetStaticPrimitive(primitive, frame);
            filter.Start();
        }
        else
            filter.MoveNext();
    }
    return total;
}

} // namespace cc
