#pragma once

#include "cc/prof/motion/Motion.h"
#include "cc/prof/motion/ToolPlacement.h"

namespace prof
{

/// How an axis turns in the plane of its first and last direction.
enum class Turning
{
    Even,      ///< at constant speed
    AlongChord ///< towards a point that runs evenly from the tip of the first unit vector to that of the last
};

/// The general motion between two placements: the tool's origin runs along a straight line while its axis turns.
class Bewegung : public Motion
{
public:
    /// From (0, 0, 0) to (5, 0, 0) with the axis along z.
    Bewegung();
    /// The axes are unit vectors. Throws BewegungsFehler for a half-turn along the chord, which has no direction.
    Bewegung(const double* startPoint, const double* startAxis, const double* endPoint, const double* endAxis,
             Turning turning = Turning::Even);

    int CheckSimplex(const Werkzeug& tool, Simplex& simplex, double* interval, double t0, double t1) const override;
    int CheckSimplexFlat(const Werkzeug& tool, Simplex& simplex, double* interval, double t0, double t1) const override;
    void FrameAt(double t, ToolPlacement& placement) const override;
    int HeightProfile(const double* point, double t0, double t1, double* parameters, double* heights) const override;
    TurnBounds TurnBetween(double t0, double t1) const override;

    /// Signed distance of a fixed point from the tool at t.
    double PointDistanceAt(double t, const Werkzeug& tool, const double* point) const;

protected:
    double HeightAt(const double* point, double t) const override;

private:
    class ContactSearch;

    /// Sine and cosine of the angle turned so far.
    void TurnAt(double t, double& sine, double& cosine) const;
    /// A wide turn along the chord isn't steady: nearly all of it happens halfway.
    bool IsSteady() const { return m_turning == Turning::Even || m_spin <= 2.0; }
    /// How far from t, either way, the turning keeps to about the speed that it has there.
    double SteadyWidthAt(double t) const;

    ToolPlacement m_start; ///< turned so that the axis moves in the tool's y-z plane, towards negative y
    Turning m_turning;
    double m_angle = 0.0; ///< between the two axes, 0 to pi; for even turning only
    double m_tip[2];      ///< z and -y of the last axis
    double m_spin;        ///< the greatest speed of turning
    double m_displacement[3];
    double m_toolDisplacement[3]; ///< the same in the tool's frame at the start
};

} // namespace prof
