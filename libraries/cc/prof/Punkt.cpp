/*
 * Answers distance, contact and travel queries for a single point. The point is taken into the
 * tool's frame, the tool answers there, and directions and contact points are turned back into the
 * world.
 */
#include "cc/prof/Punkt.h"

#include "cc/prof/ToolPlacement.h"
#include "cc/prof/Werkzeug.h"

#include <algorithm>

namespace prof
{

double Punkt::DistanceToTool(const ToolPlacement& placement, const Werkzeug& tool, double* direction)
{
    double local[3];
    double localDirection[3];
    double distance;
    placement.PointToTool(m_point, local);
    // Without normals there are no sides to sort the direction by, so the side pointers can be
    // null and the returned flag is ignored.
    tool.DistanceToPoint(local, nullptr, nullptr, nullptr, nullptr, localDirection, distance);
    // A point that touches the tool or lies in it gets the zero vector.
    std::fill(direction, direction + 3, 0.0);
    if (distance > 0.0)
        placement.DirectionToWorld(localDirection, direction);
    return distance;
}

double Punkt::ContactToTool(const ToolPlacement& placement, Werkzeug& tool, double* contact)
{
    double local[3];
    double localDirection[3];
    double distance;
    placement.PointToTool(m_point, local);
    tool.DistanceToPointWithContact(local, nullptr, nullptr, nullptr, nullptr, localDirection, distance);
    // The tool holds the contact of its last query, so it has to be read before the next one.
    placement.PointToWorld(tool.GetContactPoint(), contact);
    return distance;
}

double Punkt::DistanceToPoint(const double* point) const
{
    double difference[3];
    return Length(LinearCombination(1.0, m_point, -1.0, point, difference));
}

int Punkt::GetVertices(const double** vertices) const
{
    vertices[0] = m_point;
    return 1;
}

int Punkt::TranslationInterval(const ToolPlacement& placement, const Werkzeug& tool, const double* translation,
                               double* interval) const
{
    double local[3];
    placement.PointToTool(m_point, local);
    return tool.IntersectLine(Punkt(local), translation, interval);
}

} // namespace prof
