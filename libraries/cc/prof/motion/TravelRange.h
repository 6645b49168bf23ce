#pragma once

#include <algorithm>
#include <limits>

namespace prof
{

/// From the first to the last of the contacts that a sliding tool has with the features of a simplex.
class TravelRange
{
public:
    void Include(double travel)
    {
        m_first = std::min(m_first, travel);
        m_last = std::max(m_last, travel);
    }

    /// As Simplex::TranslationInterval, with the travels times a factor.
    int Answer(double factor, double* interval) const
    {
        if (!(m_first <= m_last))
            return 0;
        interval[0] = factor * m_first;
        interval[1] = factor * m_last;
        return 2;
    }

private:
    double m_first = std::numeric_limits<double>::infinity();
    double m_last = -std::numeric_limits<double>::infinity();
};

} // namespace prof
