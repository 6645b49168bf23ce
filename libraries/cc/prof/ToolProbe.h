#pragma once

#include "cc/prof/ToolPlacement.h"
#include "cc/prof/Werkzeug.h"

#include <algorithm>

namespace prof
{

/// Asks a placed tool for the distances of points, lines and planes of the tool's frame, with or without the contact
/// point, and keeps the last answer. Edges and triangles look for their nearest feature with it.
class ToolProbe
{
public:
    ToolProbe(const ToolPlacement& placement, const Werkzeug& tool) : m_placement(placement), m_tool(tool) {}
    ToolProbe(const ToolPlacement& placement, Werkzeug& tool, double* contact)
        : m_placement(placement), m_tool(tool), m_contactTool(&tool), m_contact(contact)
    {
    }

    bool Point(const double* point, const double* firstNormal, int* firstSide, const double* secondNormal,
               int* secondSide)
    {
        return m_contactTool ? m_contactTool->DistanceToPointWithContact(point, firstNormal, firstSide, secondNormal,
                                                                         secondSide, m_direction, m_distance)
                             : m_tool.DistanceToPoint(point, firstNormal, firstSide, secondNormal, secondSide,
                                                      m_direction, m_distance);
    }

    bool Line(const double* point, const double* line, const double* normal, const double* companion)
    {
        return m_contactTool
                   ? m_contactTool->DistanceToLineWithContact(point, line, normal, companion, m_direction, m_distance)
                   : m_tool.DistanceToLine(point, line, normal, companion, m_direction, m_distance);
    }

    void Plane(const double* point, const double* normal)
    {
        m_distance = m_contactTool ? m_contactTool->DistanceToPlaneWithContact(point, normal, m_direction)
                                   : m_tool.DistanceToPlane(point, normal, m_direction);
    }

    /// The distance of the last query, with its direction in the world when that is asked for: zero unless the distance
    /// is positive.
    double Answer(double* direction) const
    {
        if (m_contactTool)
            m_placement.PointToWorld(m_contactTool->GetContactPoint(), m_contact);
        if (direction)
        {
            std::fill(direction, direction + 3, 0.0);
            if (m_distance > 0.0)
                m_placement.DirectionToWorld(m_direction, direction);
        }
        return m_distance;
    }

private:
    const ToolPlacement& m_placement;
    const Werkzeug& m_tool;
    Werkzeug* m_contactTool = nullptr;
    double* m_contact = nullptr;
    double m_direction[3] = {};
    double m_distance = 0.0;
};

} // namespace prof
