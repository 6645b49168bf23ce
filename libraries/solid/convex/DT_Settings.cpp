/*
 * Validates the two process-wide thresholds before storing them; a value out of range leaves the
 * old one in force.
 */
#include "solid/convex/DT_Settings.h"

#include "misc/math/kxFloatExceptionGuard.h"
#include "solid/convex/ConvexCollision.h"
#include "solid/convex/math/Vector.h"

void DT_SetAccuracy(double relative_error)
{
    const misc::kxFloatExceptionGuard silence(false);
    // NaN fails both comparisons and changes nothing; 0.001 is stored squared, as 1e-6.
    if (relative_error > 0 && relative_error < 1)
        convex::RelativeError2 = relative_error * relative_error;
}

void DT_SetTolerance(double tolerance)
{
    // With less, rounding would decide whether shapes meet.
    constexpr double least = 1e-28;
    const misc::kxFloatExceptionGuard silence(false);
    if (tolerance >= least && convex::IsCoordinate(tolerance))
        convex::Tolerance = tolerance;
}
