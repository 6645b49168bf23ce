#pragma once

#include "cadcam/profiles/kxProfileValidation.h"
#include "misc/errors/kxcadcamException.h"

namespace cadcam
{

/// Checks that a profile is the half section of a tool part. In this order: it reaches from height 0 or below
/// to above it, stays right of the axis, doesn't cross itself, and runs counter-clockwise. It may fall.
/// A profile of fewer than two distinct points passes.
class kxToolPartProfileValidation : public kxProfileValidation
{
public:
    void Validate(const kx2dContour<double>& profile) override;

    /// kxcadcamException 2340.
    void ReportInvalidRadius() override;
    /// kxcadcamException 2146.
    virtual void ReportWrongPointOrder();
    /// kxcadcamException 2160.
    virtual void ReportInvalidStartHeight();
    /// kxcadcamException 2161.
    virtual void ReportNegativeX();
    /// kxcadcamException 2243 with the cause: 2321 or 2322 when the profile crosses the level of its first or
    /// last point between that point and the axis, else 2324.
    virtual void ReportInvalidContour(const kxcadcamException& cause);
};

} // namespace cadcam
