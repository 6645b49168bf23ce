/*
 * Measures a single point against a tool by carrying it into the tool's frame and leaving the
 * geometry to the probe or to the tool.
 */
#include "cc/prof/obstacles/Punkt.h"

#include "cc/prof/motion/ToolProbe.h"
#include "cc/prof/shapes/Werkzeug.h"

namespace prof
{

double Punkt::DistanceToTool(const ToolPlacement& placement, const Werkzeug& tool, double* direction)
{
    ToolProbe probe(placement, tool);
    Measure(placement, probe);
    return probe.Answer(direction);
}

double Punkt::ContactToTool(const ToolPlacement& placement, const Werkzeug& tool, double* contact)
{
    ToolProbe probe(placement, tool);
    Measure(placement, probe);
    return probe.AnswerWithContact(contact);
}

void Punkt::Measure(const ToolPlacement& placement, ToolProbe& probe) const
{
    double local[3];
    placement.PointToTool(m_point, local);
    // An edge passes its vector and a side here; a point has neither. No other feature remains to
    // be tried, so the result isn't needed.
    probe.Point(local, nullptr, nullptr, nullptr, nullptr);
}

double Punkt::DistanceToPoint(const double* point) const
{
    double difference[3];
    return Length(LinearCombination(1.0, m_point, -1.0, point, difference));
}

int Punkt::GetVertices(const double** vertices) const
{
    // Points into this object and is valid only while it lives.
    vertices[0] = m_point;
    return 1;
}

int Punkt::TranslationInterval(const ToolPlacement& placement, const Werkzeug& tool, const double* translation,
                               double* interval) const
{
    double local[3];
    placement.PointToTool(m_point, local);
    // The translation keeps its length, since the interval counts multiples of it: 2 along a
    // translation of length 5 means a travel of 10.
    return tool.IntersectLine(Punkt(local), translation, interval);
}

} // namespace prof
