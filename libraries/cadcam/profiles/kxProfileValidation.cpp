/*
 * Turns a contour into a polyline and lets the inherited walk call back for its segments, where a
 * falling one ends in an exception unless the report is overridden.
 */
#include "cadcam/profiles/kxProfileValidation.h"

#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "cadcam/profiles/kxRevolvedProfileValidation.h"
#include "misc/errors/kxcadcamException.h"

namespace cadcam
{

constexpr double smallestHeightStep = 1e-6;

void kxProfileValidation::OnCylinder(const double&, const double& heightStep, const double&)
{
    // The walk has already skipped level steps, so in effect this catches falling ones, such as
    // -0.5.
    if (heightStep < smallestHeightStep)
        ReportInvalidHeight();
}

void kxProfileValidation::OnCone(const double& startRadius, const double&, const double& heightStep,
                                 const double& startHeight)
{
    // The qualified name bypasses virtual dispatch, so an overridden OnCylinder doesn't hear of
    // cones.
    kxProfileValidation::OnCylinder(startRadius, heightStep, startHeight);
}

void kxProfileValidation::Validate(const kx2dContour<double>& profile)
{
    Convert(kx2dGeometryPolygonizer<double>::ToPolyLine(profile, kxRevolvedProfileValidation::polygonizingTolerance));
}

void kxProfileValidation::ReportInvalidRadius()
{
    throw kxcadcamException(kxcadcamException::invalidRadiusInProfile);
}

void kxProfileValidation::ReportInvalidHeight()
{
    throw kxcadcamException(kxcadcamException::invalidHeightInProfile);
}

} // namespace cadcam
