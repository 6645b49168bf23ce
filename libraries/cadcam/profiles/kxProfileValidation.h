#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/profiles/kxProfileToShapeIf.h"

namespace cadcam
{

/// Checks that the profile of a revolved body never falls. Each finding goes to a report, which a derived
/// validator overrides to throw an error of its own, or to return and so accept the finding.
class kxProfileValidation : public kxProfileToShapeIf<double>
{
public:
    void OnCylinder(const double& radius, const double& heightStep, const double& startHeight) override;
    void OnCone(const double& startRadius, const double& endRadius, const double& heightStep,
                const double& startHeight) override;

    virtual void Validate(const kx2dContour<double>& profile);

    /// kxcadcamException 2143. For the checks of derived validators.
    virtual void ReportInvalidRadius();
    /// kxcadcamException 2144.
    virtual void ReportInvalidHeight();
};

} // namespace cadcam
