/*
 * Keeps the colliding stretches of a motion as one flat ascending list, where even positions begin
 * an interval and odd ones end it. AddInterval merges into the list, IsComplete judges it, and
 * SetCollisionType empties it.
 */
#include "solid/adapters/kxCollCastResults.h"

#include "misc/errors/kxException.h"

#include <algorithm>
#include <cmath>

namespace collision
{

void kxCollCastResults::SetCollisionType(std::uint32_t type)
{
    // Comes before any change, so a refused type leaves the results as they were.
    if (type > firstInterval)
        throw misc::kxException(0, L"Invalid Type in kxCollCastResults");
    m_type = type;
    m_boundaries.clear();
}

void kxCollCastResults::AddInterval(double lower, double upper)
{
    // The negated form refuses NaN, too. Equal ends pass.
    if (!(lower <= upper))
        throw misc::kxException(0, L"lower boundary must be smaller than upper boundary");
    const auto first = std::ranges::lower_bound(m_boundaries, lower);
    const auto last = std::ranges::lower_bound(m_boundaries, upper);
    // An end that has an odd number of boundaries before it lies in an interval, which keeps its own.
    const bool lowerIsNew = (first - m_boundaries.begin()) % 2 == 0;
    const bool upperIsNew = (last - m_boundaries.begin()) % 2 == 0;
    const double ends[] = {lower, upper};
    // Adding 0.3 to 0.7 to 0.2, 0.4, 0.6, 0.8 erases 0.4 and 0.6 and inserts nothing, which leaves
    // 0.2, 0.8.
    m_boundaries.insert(m_boundaries.erase(first, last), ends + (lowerIsNew ? 0 : 1), ends + (upperIsNew ? 2 : 1));
}

bool kxCollCastResults::IsComplete() const
{
    constexpr double tolerance = 1e-12;
    if (m_type == firstInterval)
        return !m_boundaries.empty();
    return m_boundaries.size() == 2 && std::abs(m_boundaries[0]) <= tolerance &&
           std::abs(m_boundaries[1] - 1) <= tolerance;
}

} // namespace collision
