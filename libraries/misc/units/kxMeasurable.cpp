/*
 * Converts between the two length units and switches a measurable to other units: the new units
 * are checked, the lengths rescaled, and only then recorded.
 */
#include "misc/units/kxMeasurable.h"

#include "misc/units/kxmeasuresException.h"

namespace measures
{

double GetScaleFactor(Units from, Units to)
{
    if (from == to)
        return 1;
    if (from == Units::METRIC && to == Units::INCH)
        return GetMetricToInchFactor();
    if (from == Units::INCH && to == Units::METRIC)
        return GetInchToMetricFactor();
    throw kxmeasuresException(2146);
}

kxMeasurable::kxMeasurable(Units units) : m_units(units)
{
    ValidateUnits(units);
}

void kxMeasurable::SetUnits(Units units, bool keepValues)
{
    if (units == m_units)
        return;
    ValidateUnits(units);
    // From METRIC to INCH, 254 becomes 10; with keepValues the factor 1 leaves it at 254.
    Scale(units, keepValues ? 1 : GetScaleFactor(m_units, units));
    m_units = units;
}

void kxMeasurable::ValidateUnits(Units units)
{
    if (units != Units::METRIC && units != Units::INCH)
        throw kxmeasuresException(2141);
}

} // namespace measures
