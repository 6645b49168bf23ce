#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dContour.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"

#include <vector>

namespace cadcam
{

/// Turns polylines into contours of lines and arcs. Neither leaves the other by more than the tolerance.
/// Every piece runs from a point of the polyline to a later one, and takes as many in as it can.
class kxPolyLineArcFitter
{
public:
    /// With joinLines also points that follow a straight line are left out.
    kxPolyLineArcFitter(double maxRadius, bool joinLines) : m_maxRadius(maxRadius), m_joinLines(joinLines) {}

    bool GetJoinLines() const { return m_joinLines; }
    void SetJoinLines(bool joinLines) { m_joinLines = joinLines; }

    /// Up to four points, and all with a tolerance of 0, become lines.
    kx2dContour<double> Fit2dPolyline(const kx2dPolyLine<double>& polyLine, double tolerance) const;
    /// Of a contour of lines and arcs: between the arcs, which stay.
    kx2dContour<double> Fit2dPolyline(const kx2dContour<double>& contour, double tolerance) const;
    /// With a lower tolerance, or none, if the contours would intersect otherwise.
    std::vector<kx2dContour<double>> Fit2dPolylines(const std::vector<kx2dPolyLine<double>>& polyLines,
                                                    double tolerance) const;

    /// In planes that hold as many points as they can.
    kx3dContour<double> Fit3dPolyline(const kx3dPolyLine<double>& polyLine, double tolerance) const;
    /// Only in planes perpendicular to a coordinate axis. Points that have no such plane in common become
    /// lines.
    kx3dContour<double> Fit3dPolylineInPrincipalPlanes(const kx3dPolyLine<double>& polyLine, double tolerance) const;

private:
    kx3dContour<double> FitPlanarRuns(const kx3dPolyLine<double>& polyLine, double planarityTolerance,
                                      double arcTolerance, bool isAnyPlane) const;

    double m_maxRadius;
    bool m_joinLines;
};

} // namespace cadcam
