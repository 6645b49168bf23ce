#pragma once

#include "cc/prof/profile/ProfileArc.h"
#include "cc/prof/shapes/Werkzeug.h"

namespace prof
{

/// A disc with a rounded edge, the same above and below its mid plane: two flat faces and between each of them and the
/// widest circle, the rim, an arc that continues the face smoothly. When the arcs continue each other too, it is a
/// torus with a filled hole, otherwise the rim is sharp.
class Rundscheibe : public Werkzeug
{
public:
    double RadiusAtHeight(double z) const override;
    void ExtremePoints(const double* direction, ExtremePoint& first, ExtremePoint& second) const override;
    double Support(double axial, double radial) const override;
    int ClassifyPoint(const double* surfacePoint, const double* edge, const double* motion, int sense) const override;

protected:
    /// The edge width is the distance of the rim from the flat faces, seen from above. Throws WerkzeugFehler for a
    /// negative flat radius and unless 0 < height / 2 <= edge width.
    Rundscheibe(double height, double flatRadius, double edgeWidth, double axialPosition);

    ProfileFoot NearestInProfile(double z, double r) const override;
    bool HeightOfTrace(const ProfileLine& trace, double& height) const override;
    bool HeightOfHyperbola(const SweptHyperbola& line, double& height) const override;

private:
    Rundscheibe(const ProfileArc& arc, double height, double flatRadius, double edgeWidth, double axialPosition);

    /// The upper arc from the rim to the face, counted from the mid plane and from the faces' radius.
    ProfileArc m_arc;
    double m_middle; ///< mid height
    double m_halfHeight;
    double m_flatRadius;
    double m_edgeWidth;
    double m_toCentre; ///< how far the arc's centre lies beyond the mid plane
};

} // namespace prof
