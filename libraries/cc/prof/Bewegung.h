#pragma once

#include "cc/prof/Motion.h"
#include "cc/prof/ToolPlacement.h"

namespace prof
{

/// The general motion between two placements: the tool's origin runs along a straight line while its axis turns at
/// constant speed from the first direction to the second, in the plane of both.
class Bewegung : public Motion
{
public:
    /// From (0, 0, 0) to (5, 0, 0) with the axis along z.
    Bewegung();
    /// The axes are unit vectors.
    Bewegung(const double* startPoint, const double* startAxis, const double* endPoint, const double* endAxis);

    int CheckSimplex(const Werkzeug& tool, Simplex& simplex, double* interval, double t0, double t1) const override;
    int CheckSimplexFlat(const Werkzeug& tool, Simplex& simplex, double* interval, double t0, double t1) const override;
    void FrameAt(double t, ToolPlacement& placement) const override;
    int HeightProfile(const double* point, double t0, double t1, double* parameters, double* heights) const override;

    /// Signed distance of a fixed point from the tool at t.
    double PointDistanceAt(double t, const Werkzeug& tool, const double* point) const;
    double BendAt(double distance) const override;

protected:
    double HeightAt(const double* point, double t) const override;

private:
    class ContactSearch;

    ToolPlacement m_start; ///< turned so that the axis moves in the tool's y-z plane, towards negative y
    double m_angle;        ///< between the two axes, 0 to pi
    double m_displacement[3];
    double m_toolDisplacement[3]; ///< the same in the tool's frame at the start
};

} // namespace prof
