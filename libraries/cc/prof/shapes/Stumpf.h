#pragma once

#include "cc/prof/shapes/Werkzeug.h"

#include <algorithm>

namespace prof
{

/// What lies between two horizontal discs and a side that joins their rims: truncated cones and barrels.
///
/// Inside, three distances compete: to the bottom, to the top and to the side. Where two of them are equal runs a
/// bisector, from each rim inwards. In a flat shape the two bisectors meet off the axis, and the deepest points are a
/// disc at mid height; in a tall one they end on the axis, and the deepest points lie there.
class Stumpf : public Werkzeug_irreg
{
public:
    int ClassifyPoint(const double* surfacePoint, const double* edge, const double* motion, int sense) const override;

protected:
    struct Rim
    {
        double height;
        double radius;
    };

    struct Deepest
    {
        double height; ///< of the deepest points, of one of them where they are a stretch of the axis
        double radius; ///< of their disc; 0 when they lie on the axis
        double depth;
    };

    /// The subclass says where the deepest points lie, if not at mid height on the axis, and how deep.
    Stumpf(double boundingRadius, const Rim& bottom, const Rim& top);

    /// The side begins at the bottom rim.
    virtual SideFoot NearestOnSide(double z, double r) const = 0;

    ProfileFoot NearestInProfile(double z, double r) const override;

    /// Distance from the planes of the discs, negative between them.
    double FaceDistance(double z) const { return std::max(m_bottom.height - z, z - m_top.height); }

    Rim m_bottom;
    Rim m_top;
    double m_middle; ///< mid height
    Deepest m_deepest;

private:
    ProfileFoot NearestFromOutside(double z, double r, const SideFoot& side) const;
};

} // namespace prof
