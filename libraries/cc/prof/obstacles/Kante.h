#pragma once

#include "cc/prof/ProfMath.h"
#include "cc/prof/obstacles/Simplex.h"

namespace prof
{

class ToolProbe;
class TravelRange;

/// A straight edge. Its parameter runs from 0 at the start to 1 at the end.
class Kante : public Simplex
{
public:
    /// Throws KantenFehler for an edge shorter than 1e-9.
    Kante(const double* start, const double* end);

    const double* GetStart() const { return m_start; }
    const double* GetEnd() const { return m_end; }
    /// From the start to the end.
    const double* GetVector() const { return m_vector; }
    double GetLength() const { return m_length; }

    /// Parameter of the point's foot on the edge's line, also beyond the ends.
    double ParameterOfPoint(const double* point) const
    {
        double fromStart[3];
        LinearCombination(1.0, point, -1.0, m_start, fromStart);
        return Dot(fromStart, m_vector) / Dot(m_vector, m_vector);
    }

    double DistanceToTool(const ToolPlacement& placement, const Werkzeug& tool, double* direction) override;
    double ContactToTool(const ToolPlacement& placement, const Werkzeug& tool, double* contact) override;
    double DistanceToPoint(const double* point) const override;
    int GetVertices(const double** vertices) const override;
    int TranslationInterval(const ToolPlacement& placement, const Werkzeug& tool, const double* translation,
                            double* interval) const override;
    /// The same for an edge that is given in the tool's frame.
    int TranslationInterval(const Werkzeug& tool, const double* translation, double* interval) const;

private:
    void FindNearest(const ToolPlacement& placement, ToolProbe& probe);
    /// The contacts between the ends. Motion and across are unit vectors, square to each other, in the sweep plane.
    void IncludeInnerContacts(const Werkzeug& tool, const double* motion, const double* across,
                              TravelRange& range) const;

    double m_start[3];
    double m_end[3];
    double m_vector[3];
    double m_length;
    int m_nearestEnd = 0; ///< 0 for the start, 1 for the end: where the next distance query begins
};

} // namespace prof
