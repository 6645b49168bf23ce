/*
 * Joins loose elements into contours wherever their ends lie within a tolerance of each other.
 * Build copies the elements and sorts a record for both ends of each by position. ExtractContours
 * then starts a chain at an edge that is still free and lets it grow at either end by the nearest
 * free neighbour. Taking an edge empties its slot in m_edges, which is what marks it as used,
 * while the records stay in place. Extraction so uses up the graph, and Build has to run again
 * before the next one.
 */
#include "cadcam/contours/EndPointGraph.h"

#include "cadcam/geometry/kxGeometryCopy.h"

#include <algorithm>
#include <numeric>
#include <tuple>

namespace cadcam
{

namespace
{

// The edge and isEnd break ties between equal points, so that the order of the records doesn't
// depend on the sort.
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
        m_edges.push_back(kxGeometryCopy::Copy2dGeometry(*element));
        m_records.push_back({element->GetStartPoint(), edge, false});
        m_records.push_back({element->GetEndPoint(), edge, true});
    }
    std::ranges::sort(m_records, {}, GetOrder<T>);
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
        // Indices are sorted here, not the records, since FindNearestRecord needs those in order
        // of x. A strip is measured from its first record: with a tolerance of 0.1, x values of 0,
        // 0.06 and 0.12 give a strip of two and a strip of one.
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
    // Stays valid when edges are put before it, so the splice can move those to the end: P, Q, S,
    // T that began with S becomes S, T, P, Q.
    const auto first = chain.begin();
    for (;;)
    {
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

// Growing forwards, the edge has to start at the record, and growing backwards to end there;
// otherwise it is reversed.
template <class T>
typename EndPointGraph<T>::Element EndPointGraph<T>::TakeEdge(std::size_t record, bool endsThere)
{
    Element edge;
    edge.Swap(m_edges[m_records[record].edge]);
    if (m_records[record].isEnd != endsThere)
        edge->Reverse();
    return edge;
}

template <class T>
std::size_t EndPointGraph<T>::FindNearestRecord(const kxTPoint2d<T>& point) const
{
    const auto position = static_cast<std::size_t>(
        std::ranges::upper_bound(m_records, std::tuple(point.x, point.y, std::size_t(0), false), {}, GetOrder<T>) -
        m_records.begin());
    std::size_t nearest = none;
    T nearestDistance = m_tolerance;
    const auto look = [&](std::size_t record)
    {
        // The records are sorted by x, so a side is done once x alone is too far away.
        if (record >= m_records.size() || !(std::abs(m_records[record].point.x - point.x) <= m_tolerance))
            return false;
        const T distance = GetDistance(point, record);
        // Used edges are passed over without ending the search. Of equally near records the first
        // one seen stays.
        if (m_edges[m_records[record].edge] && (nearest == none ? distance <= m_tolerance : distance < nearestDistance))
        {
            nearest = record;
            nearestDistance = distance;
        }
        return true;
    };
    // Outwards to both sides, the lower one first. Below the first record the index wraps to a large one.
    for (std::size_t step = 0;; ++step)
    {
        const bool hasLower = look(position - 1 - step), hasUpper = look(position + step);
        if (!hasLower && !hasUpper)
            return nearest;
    }
}

template <class T>
T EndPointGraph<T>::GetDistance(const kxTPoint2d<T>& point, std::size_t record) const
{
    return record == none ? GeometryConstants<T>::noDistance : (m_records[record].point - point).Length();
}

template class EndPointGraph<float>;
template class EndPointGraph<double>;

} // namespace cadcam
