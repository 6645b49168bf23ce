#include "solid/convex/DT_Settings.h"

#include "solid/convex/ConvexCollision.h"

void DT_SetAccuracy(double relative_error)
{
    if (relative_error > 0)
        convex::RelativeError2 = relative_error * relative_error;
}

void DT_SetTolerance(double tolerance)
{
    if (tolerance > 0)
        convex::Tolerance = tolerance;
}
