#pragma once

#include "cc/prof/motion/ToolPlacement.h"
#include "cc/prof/shapes/Werkzeug.h"

#include <algorithm>

namespace prof
{

/// Asks a placed tool for the distances of points, lines and planes of the tool's frame and keeps the last answer.
/// Edges and triangles look for their nearest feature with it.
class ToolProbe
{
public:
    ToolProbe(const ToolPlacement& placement, const Werkzeug& tool) : m_placement(placement), m_tool(tool) {}

    bool Point(const double* point, const double* firstNormal, int* firstSide, const double* secondNormal,
               int* secondSide)
    {
        return m_tool.NearestToPoint(point, firstNormal, firstSide, secondNormal, secondSide, m_direction, m_distance,
                                     m_contact);
    }

    bool Line(const double* point, const double* line, const double* normal, const double* companion)
    {
        return m_tool.NearestToLine(point, line, normal, companion, m_direction, m_distance, m_contact);
    }

    void Plane(const double* point, const double* normal)
    {
        m_distance = m_tool.NearestToPlane(point, normal, m_direction, m_contact);
    }

    double GetDistance() const { return m_distance; }

    /// The point of the line or plane that was nearest to the tool or deepest in it.
    void NearestPoint(double* out) const
    {
        LinearCombination(1.0, m_contact, std::max(m_distance, 0.0), m_direction, out);
    }

    /// The distance of the last query with its direction in the world, which is zero unless the distance is positive.
    double Answer(double* direction) const
    {
        std::fill(direction, direction + 3, 0.0);
        if (m_distance > 0.0)
            m_placement.DirectionToWorld(m_direction, direction);
        return m_distance;
    }

    /// The same with the contact point in the world.
    double AnswerWithContact(double* contact) const
    {
        m_placement.PointToWorld(m_contact, contact);
        return m_distance;
    }

private:
    const ToolPlacement& m_placement;
    const Werkzeug& m_tool;
    double m_direction[3] = {};
    double m_contact[3] = {};
    double m_distance = 0.0;
};

} // namespace prof
