/*
 * Measures how far an edge is from a point or a tool, and finds the travels over which a tool
 * moving in a straight line touches it. The constructor fixes the start, vector and length, and
 * the other methods rely on a length of at least 1e-9. Queries with a placement first bring the
 * edge into the tool's frame. Distance queries share FindNearest, which keeps its guess of the
 * nearest end between calls. The travel query treats an edge parallel to the motion by itself;
 * otherwise it works in the plane the edge sweeps, and tests the ends before it asks the tool for
 * what is still open.
 */
#include "cc/prof/Kante.h"

#include "cc/prof/ProfExceptions.h"
#include "cc/prof/Punkt.h"
#include "cc/prof/ToolProbe.h"

#include <algorithm>

namespace prof
{

Kante::Kante(const double* start, const double* end)
{
    std::copy(start, start + 3, m_start);
    std::copy(end, end + 3, m_end);
    LinearCombination(1.0, m_end, -1.0, m_start, m_vector);
    m_length = Length(m_vector);
    // Negated so that a NaN length, which fails every comparison, is rejected too.
    if (!(m_length >= 1e-9))
        throw KantenFehler();
}

double Kante::DistanceToPoint(const double* point) const
{
    const double parameter = ParameterOfPoint(point);
    double nearest[3];
    // The clamp keeps the foot on the edge: a parameter of 1.4 lies past the end, so the distance
    // is taken to the end itself.
    LinearCombination(1.0, m_start, std::clamp(parameter, 0.0, 1.0), m_vector, nearest);
    return Length(LinearCombination(1.0, nearest, -1.0, point, nearest));
}

double Kante::DistanceToTool(const ToolPlacement& placement, const Werkzeug& tool, double* direction)
{
    ToolProbe probe(placement, tool);
    FindNearest(placement, probe);
    return probe.Answer(direction);
}

double Kante::ContactToTool(const ToolPlacement& placement, const Werkzeug& tool, double* contact)
{
    ToolProbe probe(placement, tool);
    FindNearest(placement, probe);
    return probe.AnswerWithContact(contact);
}

// Tries the remembered end first, then the other. When both fail, m_nearestEnd has flipped twice
// and holds its old value again.
void Kante::FindNearest(const ToolPlacement& placement, ToolProbe& probe)
{
    double start[3];
    double end[3];
    double vector[3];
    placement.PointToTool(m_start, start);
    placement.PointToTool(m_end, end);
    placement.DirectionToTool(m_vector, vector);

    int side;
    for (int tried = 0; tried < 2; ++tried)
    {
        if (m_nearestEnd == 0 ? probe.Point(start, nullptr, nullptr, vector, &side)
                              : probe.Point(end, vector, &side, nullptr, nullptr))
            return;
        m_nearestEnd = 1 - m_nearestEnd;
    }
    // The distance shrinks from both ends towards the inside, so the line's nearest point lies between them.
    probe.Line(start, vector, nullptr, nullptr);
}

int Kante::GetVertices(const double** vertices) const
{
    // These point into the edge itself, so they are valid only as long as it lives.
    vertices[0] = m_start;
    vertices[1] = m_end;
    return 2;
}

int Kante::TranslationInterval(const ToolPlacement& placement, const Werkzeug& tool, const double* translation,
                               double* interval) const
{
    double start[3];
    double end[3];
    placement.PointToTool(m_start, start);
    placement.PointToTool(m_end, end);
    // The translation is handed on unchanged, so it must already be given in the tool's frame;
    // only the edge is converted here.
    return Kante(start, end).TranslationInterval(tool, translation, interval);
}

int Kante::TranslationInterval(const Werkzeug& tool, const double* translation, double* interval) const
{
    double normal[3];
    CrossProduct(translation, m_vector, normal);
    // The edge runs along the translation, so there is no sweep plane and all its points share one
    // track.
    if (Length(normal) < 1e-9)
    {
        double travels[2];
        if (tool.IntersectLine(Punkt(m_start), translation, travels) == 0)
            return 0;
        // Travel the shape needs to pass the edge's length. With length 2, a unit translation and
        // the start inside from 3 to 5, the interval is 3 to 7 if the edge points ahead and 1 to 5
        // if it points back.
        const double longer = m_length / Length(translation);
        const bool ahead = Dot(m_vector, translation) > 0.0;
        interval[0] = ahead ? travels[0] : travels[0] - longer;
        interval[1] = ahead ? travels[1] + longer : travels[1];
        return 2;
    }

    EdgeSweep sweep = {*this, {translation[0], translation[1], translation[2]}, {}, 0.0, {}, 0.0, {}};
    Normalize(normal);
    std::copy(normal, normal + 3, sweep.planeNormal);
    // Plane equation: normal times x plus offset is 0 for the edge and all its tracks.
    sweep.planeOffset = -Dot(normal, m_start);
    if (!tool.IntersectsPlane(normal, sweep.planeOffset, sweep.section))
        return 0;
    CrossProduct(m_vector, normal, sweep.lineNormal);
    Normalize(sweep.lineNormal);
    sweep.lineOffset = -Dot(sweep.lineNormal, m_start);

    const double* ends[2] = {m_start, m_end};
    EdgeTouch entry;
    EdgeTouch exit;
    // An end whose track misses the shape has no contact. A contact lies at an end when the shape's surface there leans
    // away from the edge.
    const auto testEnd = [&](int end)
    {
        double travels[2];
        if (tool.IntersectLine(Punkt(ends[end]), translation, travels) == 0)
            return false;
        const auto test = [&](EdgeTouch& touch, double travel, int sense)
        {
            if (touch.known)
                return;
            double place[3];
            // The shape travels forward, so in its own frame the end moves back by the travel.
            LinearCombination(1.0, ends[end], -travel, translation, place);
            const int side = tool.ClassifyPoint(place, m_vector, translation, sense);
            if (end == 0 ? side >= 0 : side <= 0)
                touch = {true, travel, static_cast<double>(end)};
        };
        test(entry, travels[0], 1);
        test(exit, travels[1], -1);
        return true;
    };

    // Tracks run across the edge. When the section's point lies beyond the track of one end, the shape can reach the
    // edge only by crossing that track.
    double across[3];
    CrossProduct(translation, normal, across);
    const double startTrack = Dot(across, m_start);
    const double endTrack = Dot(across, m_end);
    const double sectionTrack = Dot(across, sweep.section);
    const double sense = startTrack > endTrack ? 1.0 : -1.0;
    // With the start's track at 5 and the end's at 2, a section point at 6 picks the start, one at
    // 1 picks the end, and one at 3 lies between them and picks neither.
    int tested = -1;
    if (sense * (sectionTrack - startTrack) >= 0.0)
        tested = 0;
    else if (sense * (sectionTrack - endTrack) <= 0.0)
        tested = 1;
    if (tested >= 0 && !testEnd(tested))
        return 0;
    // A miss proves nothing here, so the result is ignored. The test only fills in an entry or
    // exit that is still unknown.
    for (int end = 0; end < 2; ++end)
    {
        if (end != tested && !(entry.known && exit.known))
            testEnd(end);
    }
    tool.EdgeEntryExit(sweep, entry, exit);
    interval[0] = entry.travel;
    interval[1] = exit.travel;
    return 2;
}

} // namespace prof
