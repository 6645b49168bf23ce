#pragma once

#include <cstdint>

namespace measures
{

enum class Units : std::int32_t
{
    METRIC = 1, ///< millimetres
    INCH = 2
};

constexpr double GetInchToMetricFactor()
{
    return 25.4;
}
constexpr double GetMetricToInchFactor()
{
    return 1 / 25.4;
}
constexpr Units GetUnitsFromMetricFlag(bool isMetric)
{
    return isMetric ? Units::METRIC : Units::INCH;
}

/// What lengths are multiplied by when they change units. Throws kxmeasuresException 2146 for
/// two different values that aren't both units.
double GetScaleFactor(Units from, Units to);

/// The base of everything that carries lengths: it knows their units and rescales them.
class kxMeasurable
{
public:
    /// Throws kxmeasuresException 2141 for a value that isn't a unit.
    explicit kxMeasurable(Units units);
    kxMeasurable(const kxMeasurable&) = default;
    kxMeasurable& operator=(const kxMeasurable&) = default;
    virtual ~kxMeasurable() = default;

    bool operator==(const kxMeasurable& other) const { return m_units == other.m_units; }

    Units GetUnits() const { return m_units; }
    /// With keepValues the numbers stay and only their meaning changes. When rescaling throws,
    /// the units stay.
    void SetUnits(Units units, bool keepValues);

    /// Throws kxmeasuresException 2141 for a value that isn't a unit.
    static void ValidateUnits(Units units);

protected:
    /// Multiplies all lengths by the factor. Measurable parts get the new units by their own
    /// SetUnits, which keeps the values when the factor is 1.
    virtual void Scale(Units units, const double& factor) = 0;

private:
    Units m_units;
};

} // namespace measures
