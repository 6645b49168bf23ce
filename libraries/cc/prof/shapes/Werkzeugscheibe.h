#pragma once

#include "cc/prof/shapes/Werkzeug.h"

namespace prof
{

/// The part of a shape between two heights. It is a convex solid of revolution like the shape itself and answers the
/// same operations. The shape isn't owned.
class Werkzeugscheibe : public Werkzeug_irreg
{
public:
    /// A slice of a slice is one of the whole shape. Throws WerkzeugFehler unless lower < upper.
    Werkzeugscheibe(const Werkzeug& shape, double lowerHeight, double upperHeight);

    const Werkzeug& GetShape() const { return m_shape; }
    double GetLowerHeight() const { return GetBottomHeight(); }
    double GetUpperHeight() const { return GetTopHeight(); }
    /// The shape's radii at the two heights; 0 where a cut misses it.
    double GetLowerRadius() const { return m_lowerRadius; }
    double GetUpperRadius() const { return m_upperRadius; }

    double RadiusAtHeight(double z) const override;
    int IntersectLine(const Punkt& point, const double* motion, double travels[2]) const override;
    void ExtremePoints(const double* direction, ExtremePoint& first, ExtremePoint& second) const override;
    int ClassifyPoint(const double* surfacePoint, const double* edge, const double* motion, int sense) const override;

protected:
    ProfileFoot NearestInProfile(double z, double r) const override;

private:
    struct Cuts
    {
        const Werkzeug& shape;
        double lower;
        double upper;
    };
    static Cuts OfWholeShape(const Cuts& cuts);
    explicit Werkzeugscheibe(const Cuts& cuts);

    void Cut(const double* direction, double sense, ExtremePoint& extreme) const;

    const Werkzeug& m_shape;
    double m_lowerRadius;
    double m_upperRadius;
};

} // namespace prof
