#pragma once

#include "misc/units/kxMeasurable.h"

namespace cc
{

/// The collision tolerance, a length, with its units. Every primitive is built for one.
class kxTolerance : public measures::kxMeasurable
{
public:
    /// Throws kxcollCoreException 7000 for a value that is negative or not a number.
    kxTolerance(measures::Units units, double value);

    /// The same units and exactly the same value.
    bool operator==(const kxTolerance& other) const
    {
        return kxMeasurable::operator==(other) && m_value == other.m_value;
    }

    double GetTolerance() const { return m_value; }

protected:
    void Scale(measures::Units units, const double& factor) override;

private:
    double m_value;
};

} // namespace cc
