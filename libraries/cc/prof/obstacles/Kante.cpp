#include "cc/prof/obstacles/Kante.h"

#include "cc/prof/ProfExceptions.h"
#include "cc/prof/motion/ToolProbe.h"
#include "cc/prof/motion/TravelRange.h"
#include "cc/prof/obstacles/Punkt.h"

#include <algorithm>

namespace prof
{

Kante::Kante(const double* start, const double* end)
{
    std::copy(start, start + 3, m_start);
    std::copy(end, end + 3, m_end);
    LinearCombination(1.0, m_end, -1.0, m_start, m_vector);
    m_length = Length(m_vector);
    if (!(m_length >= 1e-9))
        throw KantenFehler();
}

double Kante::DistanceToPoint(const double* point) const
{
    const double parameter = ParameterOfPoint(point);
    double nearest[3];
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
    return Kante(start, end).TranslationInterval(tool, translation, interval);
}

/// As the tool sees it every point of the edge runs along a track, and the tracks fill a strip of the sweep plane. The
/// first and the last contact lie on the track of an end, or where the edge's line touches the tool's section.
int Kante::TranslationInterval(const Werkzeug& tool, const double* translation, double* interval) const
{
    // The tolerances of the tool are lengths.
    const double speed = Length(translation);
    double motion[3];
    LinearCombination(1.0 / speed, translation, 0.0, translation, motion);
    // Twice, for rounding is most of what is left of an edge that runs nearly along the motion.
    double across[3];
    LinearCombination(1.0, m_vector, -Dot(m_vector, motion), motion, across);
    LinearCombination(1.0, across, -Dot(across, motion), motion, across);
    const double width = Length(across);
    const bool sweepsStrip = width >= 1e-9;
    // What is farther from the track of the tool's origin than the tool is large never meets it.
    const double reach = (tool.GetBoundingRadius() + 1e-6) * width;
    if (sweepsStrip && (Dot(across, m_start) > reach || Dot(across, m_end) < -reach))
        return 0;

    TravelRange range;
    bool entersAtEnd = false;
    bool leavesAtEnd = false;
    for (const double* end : {m_start, m_end})
    {
        double travels[2];
        if (tool.IntersectLine(Punkt(end), motion, travels) == 0)
            continue;
        range.Include(travels[0]);
        range.Include(travels[1]);
        // A contact lies at an end when the surface there leans away from the edge. Where the track only grazes the
        // tool, that doesn't tell the first contact from the last.
        constexpr double grazing = 1e-3;
        const auto leansAway = [&](double travel, int sense)
        {
            double place[3];
            const int side =
                tool.ClassifyPoint(LinearCombination(1.0, end, -travel, motion, place), m_vector, motion, sense);
            return travels[1] - travels[0] > grazing && side == (end == m_start ? 1 : -1);
        };
        entersAtEnd = entersAtEnd || leansAway(travels[0], 1);
        leavesAtEnd = leavesAtEnd || leansAway(travels[1], -1);
    }
    if (sweepsStrip && !(entersAtEnd && leavesAtEnd))
    {
        Normalize(across);
        IncludeInnerContacts(tool, motion, across, range);
    }
    return range.Answer(1.0 / speed, interval);
}

void Kante::IncludeInnerContacts(const Werkzeug& tool, const double* motion, const double* across,
                                 TravelRange& range) const
{
    EdgeSweep sweep = {*this, {motion[0], motion[1], motion[2]}, {}, 0.0, {}, 0.0, {}, true};
    CrossProduct(motion, across, sweep.planeNormal);
    sweep.planeOffset = -Dot(sweep.planeNormal, m_start);
    if (!tool.IntersectsPlane(sweep.planeNormal, sweep.planeOffset, sweep.section))
        return;
    CrossProduct(m_vector, sweep.planeNormal, sweep.lineNormal);
    Normalize(sweep.lineNormal);
    sweep.lineOffset = -Dot(sweep.lineNormal, m_start);

    EdgeTouch touches[2];
    tool.EdgeEntryExit(sweep, touches[0], touches[1]);
    for (const EdgeTouch& touch : touches)
    {
        // A contact on the very track of an end can be lost to rounding both there and here.
        const double beyondEnd = touch.parameter - std::clamp(touch.parameter, 0.0, 1.0);
        if (std::abs(beyondEnd) * Dot(across, m_vector) <= 1e-8)
            range.Include(touch.travel - beyondEnd * Dot(m_vector, motion));
    }
}

} // namespace prof
