/*
 * Finds, for each point, the points joined to it by an edge of the convex hull, with the Qhull
 * library. HullNeighbourLists refuses flat points, then runs Qhull once and turns its facets into
 * sorted lists. An empty result means that there is no usable hull; in a full one, a point with an
 * empty list is no corner.
 */
#include "solid/convex/shapes/HullNeighbours.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <limits>
#include <memory>

extern "C"
{
#include <libqhull_r/qhull_ra.h>
}

namespace convex
{

namespace
{

/// One run of the hull library with storage of its own, released on every way out.
class Qhull
{
public:
    // The stream writes into m_messages, so the buffer has to be declared before it and the object
    // can't be copied.
    Qhull() : m_stream(fmemopen(m_messages.data(), m_messages.size(), "w"), std::fclose)
    {
        qh_zero(&m_qh, m_stream.get());
    }
    Qhull(const Qhull&) = delete;
    Qhull& operator=(const Qhull&) = delete;
    ~Qhull()
    {
        // Qhull reports an error by a long jump into qh_new_qhull, which has returned by now. The
        // long blocks are freed first, then the short ones together with the allocator.
        m_qh.NOerrexit = True;
        qh_freeqhull(&m_qh, !qh_ALL);
        int left = 0;
        int leftBytes = 0;
        qh_memfreeshort(&m_qh, &left, &leftBytes);
    }

    bool Run(const std::vector<Vector>& points)
    {
        if (!m_stream || points.size() > static_cast<std::size_t>(std::numeric_limits<int>::max()))
            return false;
        // Qhull keeps pointers into these coordinates without owning them, and PointOf derives a
        // point's number from such a pointer, so they must stay in place after the run.
        m_coordinates.reserve(points.size() * 3);
        for (const Vector& point : points)
            m_coordinates.insert(m_coordinates.end(), {point.x, point.y, point.z});
        // Qt splits the facets into triangles, which lets Neighbours take each pair of a facet's
        // corners as an edge.
        char command[] = "qhull Qt Qs Pp";
        const int error = qh_new_qhull(&m_qh, 3, static_cast<int>(points.size()), m_coordinates.data(), False, command,
                                       nullptr, m_stream.get());
        return error == 0;
    }

    std::vector<std::vector<std::uint32_t>> Neighbours(std::size_t pointCount)
    {
        std::vector<std::vector<std::uint32_t>> neighbours(pointCount);
        // The list ends in a dummy facet, whose next is null.
        for (facetT* facet = m_qh.facet_list; facet != nullptr && facet->next != nullptr; facet = facet->next)
        {
            const int count = qh_setsize(&m_qh, facet->vertices);
            for (int i = 0; i < count; ++i)
            {
                for (int k = 0; k < count; ++k)
                {
                    if (i != k)
                        neighbours[PointOf(*facet, i)].push_back(PointOf(*facet, k));
                }
            }
        }
        // An edge lies on two triangles and so is entered twice.
        for (std::vector<std::uint32_t>& list : neighbours)
        {
            std::sort(list.begin(), list.end());
            list.erase(std::unique(list.begin(), list.end()), list.end());
        }
        return neighbours;
    }

private:
    using Stream = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

    std::uint32_t PointOf(const facetT& facet, int corner)
    {
        const auto* vertex = static_cast<const vertexT*>(facet.vertices->e[corner].p);
        return static_cast<std::uint32_t>(qh_pointid(&m_qh, vertex->point));
    }

    /// It insists on a stream for its messages and would take stderr; they end here.
    std::array<char, 4096> m_messages;
    Stream m_stream;
    qhT m_qh;
    std::vector<double> m_coordinates;
};

/// Whether the points lie on a plane but for rounding, from which the hull library would make a hull without some of
/// the corners.
bool AreFlat(const std::vector<Vector>& points)
{
    constexpr double thinnest = 1e-9;
    const auto farthest = [&](const auto& measure)
    { return *std::ranges::max_element(points, {}, [&](const Vector& point) { return Length(measure(point)); }); };
    const Vector& first = points[0];
    // First the farthest point from the first one, then the farthest from the line through both,
    // then the farthest from the plane of the three.
    const Vector span = farthest([&](const Vector& point) { return point - first; }) - first;
    const auto across = [&](const Vector& point) { return Cross(span, point - first); };
    const Vector normal = across(farthest(across));
    const auto height = [&](const Vector& point) { return normal * Dot(normal, point - first); };
    const double length = Length(span);
    // The factors of length and normal cancel, so both tests ask whether a distance exceeds 1e-9
    // of the span: 2e-9 for a span of 2. Coinciding points compare 0 with 0 and count as flat.
    return !(Length(normal) > thinnest * length * length) ||
           !(Length(height(farthest(height))) > thinnest * length * Dot(normal, normal));
}

} // namespace

std::vector<std::vector<std::uint32_t>> HullNeighbourLists(const std::vector<Vector>& points)
{
    if (AreFlat(points))
        return {};
    const auto qhull = std::make_unique<Qhull>();
    if (!qhull->Run(points))
        return {};
    return qhull->Neighbours(points.size());
}

} // namespace convex
