/*
 * Holds a tolerance that has to be finite and at least 0 when it is built, and multiplies it when
 * units change scale.
 */
#include "cc/primitives/results/kxTolerance.h"

#include "cc/primitives/kxcollCoreException.h"

#include <cmath>

namespace cc
{

kxTolerance::kxTolerance(measures::Units units, double value) : kxMeasurable(units), m_value(value)
{
    // Negated so that NaN fails as well; 0 passes.
    if (!(value >= 0.0 && std::isfinite(value)))
        throw kxcollCoreException(kxcollCoreException::collisionCore);
}

void kxTolerance::Scale(measures::Units, const double& factor)
{
    m_value *= factor;
}

} // namespace cc
