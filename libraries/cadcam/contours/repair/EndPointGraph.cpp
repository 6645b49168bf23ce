/*
 * Chains loose elements into contours by joining ends that are at most the tolerance apart. Build
 * copies the elements and makes two records of each, one per end, sorted by x and again by columns
 * for the search; it has to run before ExtractContours. That goes over the starts from left to
 * right and lets BuildContourFrom grow a chain from each element still there. Taking an element
 * leaves an empty pointer in m_edges, so it gets into one contour only, and a second extraction
 * finds nothing until the next Build.
 */
#include "cadcam/contours/repair/EndPointGraph.h"

#include "cadcam/geometry/generic/kxGeometryCopy.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <tuple>

namespace cadcam
{

namespace
{

/// Keeps rounding from separating ends that are exactly the tolerance apart.
template <class T>
constexpr T widening = T(1.001);

// Edge and side come last, so that coinciding ends have a fixed order and the result doesn't
// depend on how the sort treats equals.
template <class T>
auto GetOrder(const EndPointRecord<T>& record)
{
    return std::tuple(record.point.x, record.point.y, record.edge, record.isEnd);
}

} // namespace

template <class T>
void EndPointGraph<T>::Build(const kx2dContour<T>& elements, T tolerance)
{
    m_edges.clear();
    m_records.clear();
    m_tolerance = tolerance;
    for (const Element& element : elements.GetElements())
    {
        const std::size_t edge = m_edges.size();
        // A copy, because TakeEdge may reverse it.
        m_edges.push_back(kxGeometryCopy::Copy2dGeometry(*element));
        m_records.push_back({element->GetStartPoint(), edge, false});
        m_records.push_back({element->GetEndPoint(), edge, true});
    }
    std::ranges::sort(m_records, {}, GetOrder<T>);

    // Holds indices into the sorted records, so it has to be filled after that sort; GetPlace also
    // needs the new tolerance.
    m_columns.resize(m_records.size());
    std::iota(m_columns.begin(), m_columns.end(), std::size_t(0));
    std::ranges::sort(m_columns, {}, [this](std::size_t record) { return GetPlace(m_records[record].point); });
}

template <class T>
std::vector<kx2dContour<T>> EndPointGraph<T>::ExtractContours()
{
    std::vector<kx2dContour<T>> contours;
    // From left to right in strips as wide as the tolerance, and upwards in each.
    for (std::size_t first = 0, last; first < m_records.size(); first = last)
    {
        for (last = first + 1; last < m_records.size(); ++last)
            if (!(m_records[last].point.x - m_records[first].point.x <= m_tolerance))
                break;
        std::vector<std::size_t> strip(last - first);
        std::iota(strip.begin(), strip.end(), first);
        std::ranges::stable_sort(strip, {}, [&](std::size_t record) { return m_records[record].point.y; });
        for (const std::size_t record : strip)
            if (!m_records[record].isEnd && m_edges[m_records[record].edge])
                contours.push_back(BuildContourFrom(record));
    }
    return contours;
}

template <class T>
kx2dContour<T> EndPointGraph<T>::BuildContourFrom(std::size_t record)
{
    kx2dContour<T> contour;
    auto& chain = contour.ChangeElements();
    chain.push_back(TakeEdge(record, false));
    const auto first = chain.begin();
    for (;;)
    {
        // The chain's own elements are already taken and can't be found again. A missing record
        // counts as noDistance, so the side that has one wins.
        const std::size_t next = FindNearestRecord(chain.back()->GetEndPoint());
        const std::size_t previous = FindNearestRecord(chain.front()->GetStartPoint());
        if (next == none && previous == none)
            break;
        // When both are as near the chain grows forwards.
        if (GetDistance(chain.back()->GetEndPoint(), next) - GeometryConstants<T>::relativeTolerance >
            GetDistance(chain.front()->GetStartPoint(), previous))
            chain.push_front(TakeEdge(previous, true));
        else
            chain.push_back(TakeEdge(next, false));
    }
    // A closed contour starts where the search did.
    if ((chain.back()->GetEndPoint() - chain.front()->GetStartPoint()).Length() <= m_tolerance)
        chain.splice(chain.end(), chain, chain.begin(), first);
    return contour;
}

template <class T>
typename EndPointGraph<T>::Element EndPointGraph<T>::TakeEdge(std::size_t record, bool endsThere)
{
    Element edge;
    edge.Swap(m_edges[m_records[record].edge]);
    // Record and wanted side differ when the element lies the wrong way round for the chain.
    if (m_records[record].isEnd != endsThere)
        edge->Reverse();
    return edge;
}

template <class T>
std::size_t EndPointGraph<T>::FindNearestRecord(const kxTPoint2d<T>& point) const
{
    // The first record after the point in the sorted order. If that is 5, the records 4, 5, 3 and
    // 6 get the ranks 0, 1, 2 and 3.
    const auto position = static_cast<std::size_t>(
        std::ranges::upper_bound(m_records, std::tuple(point.x, point.y, std::size_t(0), false), {}, GetOrder<T>) -
        m_records.begin());
    // Of ends that are equally near the one closest in the order counts, and a lower one before a higher.
    const auto getRank = [&](std::size_t record)
    { return record < position ? 2 * (position - 1 - record) : 2 * (record - position) + 1; };
    std::size_t nearest = none;
    std::pair<T, std::size_t> nearestRank;
    const auto look = [&](std::size_t record)
    {
        const std::pair rank(GetDistance(point, record), getRank(record));
        if (!m_edges[m_records[record].edge] || !(rank.first <= m_tolerance) ||
            (nearest != none && !(rank < nearestRank)))
            return;
        nearest = record;
        nearestRank = rank;
    };
    const auto getPlace = [this](std::size_t record) { return GetPlace(m_records[record].point); };
    const auto [column, height] = GetPlace(point);
    const T reach = widening<T> * m_tolerance;
    // Columns are slightly wider than the tolerance, so an end within reach lies in the column of
    // the point or in one beside it. The distance in look then decides.
    for (const T side : {-1, 0, 1})
        for (auto next = std::ranges::lower_bound(m_columns, std::pair(column + side, height - reach), {}, getPlace);
             next != m_columns.end() && getPlace(*next) <= std::pair(column + side, height + reach); ++next)
            look(*next);
    return nearest;
}

template <class T>
T EndPointGraph<T>::GetDistance(const kxTPoint2d<T>& point, std::size_t record) const
{
    return record == none ? GeometryConstants<T>::noDistance : (m_records[record].point - point).Length();
}

template <class T>
std::pair<T, T> EndPointGraph<T>::GetPlace(const kxTPoint2d<T>& point) const
{
    // Without a tolerance there is no width to divide by, so x itself is the column and only
    // coinciding ends are found.
    return {m_tolerance > 0 ? std::floor(point.x / (widening<T> * m_tolerance)) : point.x, point.y};
}

template class EndPointGraph<float>;
template class EndPointGraph<double>;

} // namespace cadcam
