#pragma once

namespace prof
{

class Simplex;
class Werkzeug;
struct ToolPlacement;

/// A stretch of a motion during which a fixed point lies in a range of heights of the tool, with the point's height at
/// its ends.
struct HeightInterval
{
    double entry;
    double entryHeight;
    double exit;
    double exitHeight;
};

/// What a motion doesn't exceed during a stretch of it. A tool turns about the x axis of its own frame.
struct TurnBounds
{
    double speed = 0.0;        ///< of a point at distance 1 from that axis
    double acceleration = 0.0; ///< of the same point
    double drift = 0.0;        ///< speed of the origin across that axis
};

/// Carries a tool from its placement at parameter 0 to that at 1.
class Motion
{
public:
    static constexpr int maxHeightPieces = 8;

    virtual ~Motion() = default;

    /// Finds the contact of a moving tool with a simplex from t0 to t1. Returns 2 with the first and the last parameter
    /// of contact, or 0 when they never touch. Throws DecreaseIntervalMayHelpFehler when a search can't tell.
    virtual int CheckSimplex(const Werkzeug& tool, Simplex& simplex, double* interval, double t0, double t1) const = 0;

    /// The same for a shape without an inside, such as a disc, which a simplex passes in an instant.
    virtual int CheckSimplexFlat(const Werkzeug& tool, Simplex& simplex, double* interval, double t0,
                                 double t1) const = 0;

    virtual void FrameAt(double t, ToolPlacement& placement) const = 0;

    /// The height of a fixed point in the tool's frame: parameters from t0 to t1 between which it only rises or only
    /// falls, and the heights there. Returns the number of such pieces, at most maxHeightPieces; the arrays hold one
    /// entry more.
    virtual int HeightProfile(const double* point, double t0, double t1, double* parameters, double* heights) const = 0;

    /// The stretches of [t0, t1] during which the point's height lies in [low, high], ascending. Returns their number,
    /// at most maxHeightPieces. Merely touching a bound from outside doesn't count.
    int HeightRangeIntervals(const double* point, double t0, double t1, double low, double high,
                             HeightInterval* intervals) const;

    /// The parameters can come in either order.
    virtual TurnBounds TurnBetween(double t0, double t1) const = 0;

protected:
    /// Height of a fixed point in the tool's frame.
    virtual double HeightAt(const double* point, double t) const = 0;
};

} // namespace prof
