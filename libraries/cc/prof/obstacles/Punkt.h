/*
 * The simplest simplex, a single point that keeps its own copy of the coordinates and has no
 * nearest feature to remember between queries.
 */
#pragma once

#include "cc/prof/obstacles/Simplex.h"

namespace prof
{

class ToolProbe;

class Punkt : public Simplex
{
public:
    explicit Punkt(const double* point) : m_point{point[0], point[1], point[2]} {}

    const double* GetPoint() const { return m_point; }

    double DistanceToTool(const ToolPlacement& placement, const Werkzeug& tool, double* direction) override;
    double ContactToTool(const ToolPlacement& placement, const Werkzeug& tool, double* contact) override;
    double DistanceToPoint(const double* point) const override;
    int GetVertices(const double** vertices) const override;
    int TranslationInterval(const ToolPlacement& placement, const Werkzeug& tool, const double* translation,
                            double* interval) const override;

private:
    // Shared by both tool queries, which differ only in the answer they then take from the probe.
    // The point must be in world coordinates.
    void Measure(const ToolPlacement& placement, ToolProbe& probe) const;

    double m_point[3];
};

} // namespace prof
