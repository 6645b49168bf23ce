#pragma once

#include "cc/prof/obstacles/Simplex.h"

namespace prof
{

/// The normal that sees the vertices in anticlockwise order. Returns its length, which is twice the area.
double FindTriangleNormal(const double* first, const double* second, const double* third, double* normal);

class ToolProbe;
struct ExtremePoint;

/// A triangle of a mesh. Edge i runs from vertex i to vertex i + 1, the last one back to vertex 0.
class Dreieck : public Simplex
{
public:
    /// Throws DreiecksFehler when twice the area is below 1e-9.
    Dreieck(const double* first, const double* second, const double* third);

    const double* GetVertex(int i) const { return m_vertices[i]; }
    const double* GetEdge(int i) const { return m_edges[i]; }
    /// The unit normal that sees the vertices in anticlockwise order.
    const double* GetNormal() const { return m_normal; }

    double DistanceToTool(const ToolPlacement& placement, const Werkzeug& tool, double* direction) override;
    double ContactToTool(const ToolPlacement& placement, const Werkzeug& tool, double* contact) override;
    double DistanceToPoint(const double* point) const override;
    int GetVertices(const double** vertices) const override;
    int TranslationInterval(const ToolPlacement& placement, const Werkzeug& tool, const double* translation,
                            double* interval) const override;

    /// Whether a tool's extreme feature, moved into the triangle's plane, meets the triangle. A circle counts as a
    /// disc.
    bool FeatureOverTriangle(const ExtremePoint& feature) const;

private:
    void FindNearest(const ToolPlacement& placement, ToolProbe& probe);
    static void FindNearestOnBorder(const double (*vertices)[3], const double (*edges)[3], ToolProbe& probe);
    /// Distance of a point of the plane from the line of an edge, positive on the triangle's side.
    double InsideOfEdge(int edge, const double* point) const;
    bool Covers(const double* point) const;

    double m_vertices[3][3];
    double m_edges[3][3];
    double m_normal[3];
    int m_nearestVertex = 0; ///< where the next distance query begins
    int m_nearestEdge = 0;
};

} // namespace prof
