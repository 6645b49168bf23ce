#include "cc/prof/obstacles/Dreieck.h"

#include "cc/prof/ProfExceptions.h"
#include "cc/prof/motion/ToolProbe.h"
#include "cc/prof/motion/TravelRange.h"
#include "cc/prof/obstacles/Kante.h"

#include <algorithm>
#include <limits>

namespace prof
{

namespace
{

constexpr double tolerance = 1e-9;

constexpr int Next(int i)
{
    return i == 2 ? 0 : i + 1;
}

bool IsWithinEdge(const double* start, const double* edge, const double* point)
{
    double fromStart[3];
    const double along = Dot(LinearCombination(1.0, point, -1.0, start, fromStart), edge);
    return along >= 0.0 && along <= Dot(edge, edge);
}

} // namespace

double FindTriangleNormal(const double* first, const double* second, const double* third, double* normal)
{
    double sides[2][3];
    LinearCombination(1.0, second, -1.0, first, sides[0]);
    LinearCombination(1.0, third, -1.0, first, sides[1]);
    CrossProduct(sides[0], sides[1], normal);

    // Rounding tilts the normal of a needle any way. Across the needle that does no harm, but along it the far end
    // would leave the plane.
    const double* longer = Dot(sides[0], sides[0]) > Dot(sides[1], sides[1]) ? sides[0] : sides[1];
    if (const double tilt = Dot(normal, longer); tilt != 0.0)
        LinearCombination(1.0, normal, -tilt / Dot(longer, longer), longer, normal);
    return Length(normal);
}

Dreieck::Dreieck(const double* first, const double* second, const double* third)
{
    std::copy(first, first + 3, m_vertices[0]);
    std::copy(second, second + 3, m_vertices[1]);
    std::copy(third, third + 3, m_vertices[2]);
    for (int i = 0; i < 3; ++i)
        LinearCombination(1.0, m_vertices[Next(i)], -1.0, m_vertices[i], m_edges[i]);
    if (!(FindTriangleNormal(first, second, third, m_normal) >= tolerance))
        throw DreiecksFehler();
    Normalize(m_normal);
}

double Dreieck::DistanceToTool(const ToolPlacement& placement, const Werkzeug& tool, double* direction)
{
    ToolProbe probe(placement, tool);
    FindNearest(placement, probe);
    return probe.Answer(direction);
}

double Dreieck::ContactToTool(const ToolPlacement& placement, const Werkzeug& tool, double* contact)
{
    ToolProbe probe(placement, tool);
    FindNearest(placement, probe);
    return probe.AnswerWithContact(contact);
}

/// Leaves the distance of the nearest feature in the probe: of a vertex, an edge or the face. The search begins at the
/// feature found last, which along a motion is usually still the nearest.
void Dreieck::FindNearest(const ToolPlacement& placement, ToolProbe& probe)
{
    double vertices[3][3];
    double edges[3][3];
    for (int i = 0; i < 3; ++i)
    {
        placement.PointToTool(m_vertices[i], vertices[i]);
        placement.DirectionToTool(m_edges[i], edges[i]);
    }

    int arriving[3] = {}; // sides of the direction at each vertex against the edge that ends there
    int leaving[3] = {};  // and against the edge that starts there
    for (int tried = 0; tried < 3; ++tried)
    {
        const int i = m_nearestVertex;
        if (probe.Point(vertices[i], edges[Next(Next(i))], &arriving[i], edges[i], &leaving[i]))
            return;
        m_nearestVertex = Next(i);
    }

    // Near the border of two features rounding can hide which is the nearest. The point found then lies outside.
    double normal[3];
    double place[3];
    placement.DirectionToTool(m_normal, normal);
    for (int tried = 0; tried < 3; ++tried)
    {
        const int i = m_nearestEdge;
        // From both ends the distance shrinks along the edge.
        if (leaving[i] < 0 && arriving[Next(i)] > 0)
        {
            double inward[3];
            CrossProduct(normal, edges[i], inward);
            Normalize(inward);
            if (probe.Line(vertices[i], edges[i], inward, normal))
            {
                probe.NearestPoint(place);
                if (!IsWithinEdge(vertices[i], edges[i], place))
                    FindNearestOnBorder(vertices, edges, probe);
                return;
            }
        }
        m_nearestEdge = Next(i);
    }
    probe.Plane(vertices[0], normal);
    probe.NearestPoint(place);
    for (int i = 0; i < 3; ++i)
    {
        double inward[3];
        double fromVertex[3];
        CrossProduct(normal, edges[i], inward);
        if (Dot(inward, LinearCombination(1.0, place, -1.0, vertices[i], fromVertex)) < 0.0)
            return FindNearestOnBorder(vertices, edges, probe);
    }
}

/// Compares the distances of all vertices and edges.
void Dreieck::FindNearestOnBorder(const double (*vertices)[3], const double (*edges)[3], ToolProbe& probe)
{
    const auto look = [&](int feature)
    {
        const int i = feature % 3;
        if (feature < 3)
            probe.Point(vertices[i], nullptr, nullptr, nullptr, nullptr);
        else
            probe.Line(vertices[i], edges[i], nullptr, nullptr);
    };
    int nearest = 0;
    double lowest = std::numeric_limits<double>::infinity();
    for (int feature = 0; feature < 6; ++feature)
    {
        look(feature);
        if (feature >= 3)
        {
            // Beyond an edge's ends the vertices are nearer.
            double place[3];
            probe.NearestPoint(place);
            if (!IsWithinEdge(vertices[feature - 3], edges[feature - 3], place))
                continue;
        }
        if (probe.GetDistance() < lowest)
        {
            lowest = probe.GetDistance();
            nearest = feature;
        }
    }
    look(nearest);
}

double Dreieck::InsideOfEdge(int edge, const double* point) const
{
    double inward[3];
    double fromVertex[3];
    CrossProduct(m_normal, m_edges[edge], inward);
    Normalize(inward);
    LinearCombination(1.0, point, -1.0, m_vertices[edge], fromVertex);
    return Dot(inward, fromVertex);
}

/// Beyond the tip of a needle a point can be inside of all edges within the tolerance. The longest edge is as long as
/// the triangle.
bool Dreieck::Covers(const double* point) const
{
    if (!(std::min({InsideOfEdge(0, point), InsideOfEdge(1, point), InsideOfEdge(2, point)}) > -tolerance))
        return false;
    const auto isShorter = [](const double* a, const double* b) { return Dot(a, a) < Dot(b, b); };
    const int longest = int(std::max_element(m_edges, m_edges + 3, isShorter) - m_edges);
    double fromVertex[3];
    LinearCombination(1.0, point, -1.0, m_vertices[longest], fromVertex);
    const double length = Length(m_edges[longest]);
    const double along = Dot(fromVertex, m_edges[longest]) / length;
    return along > -tolerance && along < length + tolerance;
}

double Dreieck::DistanceToPoint(const double* point) const
{
    if (Covers(point))
    {
        double fromVertex[3];
        return std::abs(Dot(m_normal, LinearCombination(1.0, point, -1.0, m_vertices[0], fromVertex)));
    }
    double distance = std::numeric_limits<double>::infinity();
    for (int i = 0; i < 3; ++i)
        distance = std::min(distance, Kante(m_vertices[i], m_vertices[Next(i)]).DistanceToPoint(point));
    return distance;
}

int Dreieck::GetVertices(const double** vertices) const
{
    for (int i = 0; i < 3; ++i)
        vertices[i] = m_vertices[i];
    return 3;
}

bool Dreieck::FeatureOverTriangle(const ExtremePoint& feature) const
{
    if (Covers(feature.p))
        return true;
    if (feature.kind == ExtremePoint::Point)
        return false;
    if (feature.kind == ExtremePoint::Circle)
        return DistanceToPoint(feature.p) < feature.radius + tolerance;

    if (Covers(feature.q))
        return true;
    for (int i = 0; i < 3; ++i)
    {
        const double a = InsideOfEdge(i, feature.p);
        const double b = InsideOfEdge(i, feature.q);
        double crossing[3];
        if (a * b < 0.0 && Covers(LinearCombination(b / (b - a), feature.p, -a / (b - a), feature.q, crossing)))
            return true;
    }
    return false;
}

/// The tool first meets the triangle on an edge or with its foremost feature on the face, and leaves it likewise.
int Dreieck::TranslationInterval(const ToolPlacement& placement, const Werkzeug& tool, const double* translation,
                                 double* interval) const
{
    double vertices[3][3];
    for (int i = 0; i < 3; ++i)
        placement.PointToTool(m_vertices[i], vertices[i]);
    const Dreieck local(vertices[0], vertices[1], vertices[2]);

    TravelRange range;
    for (int i = 0; i < 3; ++i)
    {
        double contact[2];
        if (Kante(vertices[i], vertices[Next(i)]).TranslationInterval(tool, translation, contact) == 2)
        {
            range.Include(contact[0]);
            range.Include(contact[1]);
        }
    }

    const double approach = Dot(local.m_normal, translation);
    if (approach != 0.0)
    {
        ExtremePoint features[2];
        tool.ExtremePoints(local.m_normal, features[0], features[1]);
        for (ExtremePoint& feature : features)
        {
            const double travel = (Dot(local.m_normal, vertices[0]) - Dot(local.m_normal, feature.p)) / approach;
            LinearCombination(1.0, feature.p, travel, translation, feature.p);
            if (feature.kind == ExtremePoint::Segment)
                LinearCombination(1.0, feature.q, travel, translation, feature.q);
            if (local.FeatureOverTriangle(feature))
                range.Include(travel);
        }
    }
    return range.Answer(1.0, interval);
}

} // namespace prof
