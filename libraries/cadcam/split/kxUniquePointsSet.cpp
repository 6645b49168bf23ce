/*
 * Collects points and snaps their coordinates to shared values, so that later lookups can compare
 * exactly. Insert only appends; Finalize derives the sorted lists of x and y values from all the
 * points, replaces each point by its snapped one, then sorts and removes duplicates. Find and
 * GetPointsInsideBox search that sorted list by halving, which is why they refuse to run earlier.
 * The tolerance acts on x and on y separately, not on the distance between two points.
 */
#include "cadcam/split/kxUniquePointsSet.h"

#include "misc/errors/kxException.h"

#include <algorithm>
#include <iterator>
#include <type_traits>

namespace cadcam
{

namespace
{

template <class T>
[[noreturn]] void ThrowIn(const wchar_t* method, const wchar_t* text)
{
    throw misc::kxException(0, misc::kxstring(L"cadcam::kxUniquePointsSet<") +
                                   (std::is_same_v<T, float> ? L"float" : L"double") + L">::" + method + L": " + text);
}

// Compares y first, so (5, 1) comes before (0, 2). Sorting and every binary search have to use
// this same order.
template <class T>
bool IsBefore(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b)
{
    return a.y == b.y ? a.x < b.x : a.y < b.y;
}

} // namespace

template <class T>
void kxUniquePointsSet<T>::Insert(const kxTPoint2d<T>& point)
{
    if (m_finalized)
        ThrowIn<T>(L"Insert", L"The set is already finalized and you can't add any more points.");
    m_points.push_back(point);
}

// Each value is measured against the last kept one, not its neighbour, so a chain of close values
// can't collapse into one: with tolerance 1, the values 0, 0.6, 1.2, 1.8 leave 0 and 1.2.
template <class T>
void kxUniquePointsSet<T>::MakeUniqueValues(std::vector<T>& values) const
{
    std::sort(values.begin(), values.end());
    std::size_t kept = 0;
    // Compacts in place: kept never passes the position being read, so no unread value is
    // overwritten.
    for (const T value : values)
        if (kept == 0 || !(value - values[kept - 1] <= m_tolerance))
            values[kept++] = value;
    values.resize(kept);
}

template <class T>
T kxUniquePointsSet<T>::UnifyValue(T value, const std::vector<T>& values) const
{
    const auto above = std::upper_bound(values.begin(), values.end(), value);
    if (above == values.begin() || !(value - *std::prev(above) <= m_tolerance))
        ThrowIn<T>(L"UnifyValue", L"not existing value in unique array");
    return *std::prev(above);
}

template <class T>
void kxUniquePointsSet<T>::Finalize()
{
    m_xValues.reserve(m_points.size());
    m_yValues.reserve(m_points.size());
    for (const kxTPoint2d<T>& point : m_points)
    {
        m_xValues.push_back(point.x);
        m_yValues.push_back(point.y);
    }
    MakeUniqueValues(m_xValues);
    MakeUniqueValues(m_yValues);
    // Both lists must be complete by now, since a later point can supply a smaller value for a
    // group.
    for (kxTPoint2d<T>& point : m_points)
        point = {UnifyValue(point.x, m_xValues), UnifyValue(point.y, m_yValues)};
    // Snapping can change the order and create equal points, and std::unique removes only
    // neighbours.
    std::sort(m_points.begin(), m_points.end(), IsBefore<T>);
    m_points.erase(std::unique(m_points.begin(), m_points.end()), m_points.end());
    m_finalized = true;
}

template <class T>
void kxUniquePointsSet<T>::ValidateFinalization() const
{
    if (!m_finalized)
        ThrowIn<T>(L"ValidateFinalization", L"The set isn't finalized. You can't use find before finalizing");
}

template <class T>
kxTPoint2d<T> kxUniquePointsSet<T>::Find(const kxTPoint2d<T>& point) const
{
    ValidateFinalization();
    const T y = UnifyValue(point.y, m_yValues);
    const kxTPoint2d<T> unified(UnifyValue(point.x, m_xValues), y);
    // Knowing both coordinates isn't enough: after (0, 0) and (5, 5) were inserted, (0, 5) unifies
    // but isn't in the set.
    if (!std::binary_search(m_points.begin(), m_points.end(), unified, IsBefore<T>))
        ThrowIn<T>(L"Find", L"a point near the provided point doesn't appear in the set.");
    return unified;
}

template <class T>
std::vector<kxTPoint2d<T>> kxUniquePointsSet<T>::GetPointsInsideBox(const kx2dBoundingBox<T>& box) const
{
    ValidateFinalization();
    // The two bounds narrow the range mainly by y. For a box from (0, 0) to (2, 2) the point (7,
    // 1) still lies between them, so the filter below has to test x as well. Searching for last
    // from first on keeps the range valid, and empty, even if max comes before min.
    const auto first = std::lower_bound(m_points.begin(), m_points.end(), box.min, IsBefore<T>);
    const auto last = std::upper_bound(first, m_points.end(), box.max, IsBefore<T>);
    std::vector<kxTPoint2d<T>> inside;
    std::copy_if(first, last, std::back_inserter(inside),
                 [&box](const kxTPoint2d<T>& point)
                 { return box.min.x < point.x && point.x < box.max.x && box.min.y < point.y && point.y < box.max.y; });
    return inside;
}

template <class T>
const std::vector<kxTPoint2d<T>>& kxUniquePointsSet<T>::GetAllPoints() const
{
    ValidateFinalization();
    return m_points;
}

template class kxUniquePointsSet<float>;
template class kxUniquePointsSet<double>;

} // namespace cadcam
