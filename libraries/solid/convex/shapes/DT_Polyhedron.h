#pragma once

#include "solid/convex/shapes/OwnedConvex.h"

#include <vector>

namespace convex
{

/// The convex hull of points. A few corners are simply all tried. With many, a search climbs from
/// neighbour to neighbour: on a convex hull there is no other summit than the highest. It begins at
/// the best of some corners spread over the hull, or where the last search ended.
class DT_Polyhedron final : public DT_GeneralConvex
{
public:
    /// At least one point, around the origin, each of them finite.
    explicit DT_Polyhedron(const std::vector<Vector>& points);

    Vector Support(const Vector& direction, std::uint32_t& hint) const override;

private:
    std::uint32_t Climb(const Vector& direction, std::uint32_t corner) const;

    std::vector<Vector> m_corners;
    /// The neighbours of corner i start at m_firstNeighbour[i]. Without neighbours all corners are tried.
    std::vector<std::uint32_t> m_neighbours;
    std::vector<std::uint32_t> m_firstNeighbour;
    std::vector<std::uint32_t> m_starts;
};

/// The convex hull of at least one point, each of them finite.
OwnedConvex MakePolytope(std::vector<Vector> points);

} // namespace convex
