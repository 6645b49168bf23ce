#pragma once

#include "cc/prof/motion/Motion.h"
#include "cc/prof/motion/ToolPlacement.h"

namespace prof
{

/// A tool that slides along a straight line without turning.
class Translation : public Motion
{
public:
    /// From (0, 0, 0) to (5, 0, 0) with the axis along z.
    Translation();
    /// The axis is a unit vector. Throws TranslationsFehler when the points are closer than 1e-7.
    Translation(const double* startPoint, const double* axis, const double* endPoint);

    int CheckSimplex(const Werkzeug& tool, Simplex& simplex, double* interval, double t0, double t1) const override;
    int CheckSimplexFlat(const Werkzeug& tool, Simplex& simplex, double* interval, double t0, double t1) const override;
    void FrameAt(double t, ToolPlacement& placement) const override;
    int HeightProfile(const double* point, double t0, double t1, double* parameters, double* heights) const override;
    TurnBounds TurnBetween(double, double) const override { return {}; }

protected:
    double HeightAt(const double* point, double t) const override;

private:
    ToolPlacement m_start;
    double m_displacement[3];
    double m_toolDisplacement[3]; ///< the same in the tool's frame
};

} // namespace prof
