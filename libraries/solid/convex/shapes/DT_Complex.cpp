#include "solid/convex/shapes/DT_Complex.h"

#include <algorithm>

namespace convex
{

void DT_Complex::Input::Add(Polygon corners)
{
    m_corners.insert(m_corners.end(), corners.begin(), corners.end());
    m_ends.push_back(m_corners.size());
}

DT_Complex::Polygon DT_Complex::Input::operator[](std::size_t element) const
{
    const std::size_t first = element == 0 ? 0 : m_ends[element - 1];
    return Polygon(m_corners).subspan(first, m_ends[element] - first);
}

DT_Complex::DT_Complex(std::shared_ptr<VertexArray> vertices, const Input& input, int threads)
    : m_vertices(std::move(vertices))
{
    Elements elements;
    elements.reserve(input.GetCount());
    for (std::size_t i = 0; i < input.GetCount(); ++i)
    {
        const Polygon corners = input[i];
        const auto isVertex = [this](std::uint32_t c)
        { return m_vertices->Has(c) && c != polygonMark && IsCoordinate((*m_vertices)[c]); };
        if (corners.empty() || !std::ranges::all_of(corners, isVertex))
            continue;
        Element element{{corners[0], corners[0], corners.back()}, static_cast<std::uint32_t>(i)};
        if (corners.size() > 1)
            element.corner[1] = corners[1];
        if (corners.size() > 3)
        {
            element.corner[0] = static_cast<std::uint32_t>(m_corners.size());
            element.corner[1] = static_cast<std::uint32_t>(corners.size());
            element.corner[2] = polygonMark;
            m_corners.insert(m_corners.end(), corners.begin(), corners.end());
        }
        elements.push_back(element);
    }

    const platform::LargeVector<std::uint32_t> order =
        m_tree.Build(static_cast<std::uint32_t>(elements.size()), ReadCorners(elements), threads);
    m_elements.reserve(order.size());
    for (const std::uint32_t element : order)
        m_elements.push_back(elements[element]);
    m_corners.shrink_to_fit();
    m_vertices->AddShape(*this);
}

DT_Complex::~DT_Complex()
{
    m_vertices->RemoveShape(*this);
}

void DT_Complex::Refit()
{
    m_tree.Refit(static_cast<std::uint32_t>(m_elements.size()), ReadCorners(m_elements));
    for (Follower* follower : m_followers)
        follower->OnRefit();
}

void DT_Complex::AddFollower(Follower& follower)
{
    const std::lock_guard lock(m_followersLock);
    m_followers.push_back(&follower);
}

void DT_Complex::RemoveFollower(Follower& follower)
{
    const std::lock_guard lock(m_followersLock);
    m_followers.erase(std::find(m_followers.begin(), m_followers.end(), &follower));
}

std::size_t DT_Complex::GetByteCount() const
{
    return m_tree.GetByteCount() + m_elements.size() * sizeof(Element) + m_corners.size() * sizeof(std::uint32_t);
}

DT_Complex::Polygon DT_Complex::CornersOf(const Element& element) const
{
    return element.IsPolygon() ? Polygon(m_corners).subspan(element.corner[0], element.corner[1])
                               : Polygon(element.corner);
}

BoxTree::CornersOf DT_Complex::ReadCorners(const Elements& elements) const
{
    return [this, &elements, points = std::vector<Vector>()](std::uint32_t element) mutable
    {
        points.clear();
        for (const std::uint32_t corner : CornersOf(elements[element]))
        {
            // A vertex that has moved to nowhere must not take the boxes of the other elements with it.
            const Vector point = (*m_vertices)[corner];
            points.push_back(IsCoordinate(point) ? point : m_tree.GetCentre());
        }
        return std::span<const Vector>(points);
    };
}

void DT_Complex::Place(std::uint32_t element, const DT_Placement& placement, DT_Convex& convex,
                       DT_Polytope& polygon) const
{
    const Element& e = m_elements[element];
    const Polygon corners = CornersOf(e);
    const Vector first = (*m_vertices)[corners[0]];
    if (!e.IsPolygon())
        return Place({first, (*m_vertices)[corners[1]], (*m_vertices)[corners[2]]}, placement, convex);
    convex.centre = placement * first;
    polygon.m_vertices = m_vertices.get();
    polygon.m_corners = corners;
    polygon.m_centre = first;
    convex.kind = DT_Convex::Kind::General;
    convex.general = &polygon;
    std::copy(placement.basis.column, placement.basis.column + 3, convex.axis);
    convex.size = 0;
    for (const std::uint32_t corner : corners)
        convex.size = std::max(convex.size, Length(placement.basis * ((*m_vertices)[corner] - first)));
}

void DT_Complex::Place(const Triangle& part, const DT_Placement& placement, DT_Convex& convex)
{
    convex.centre = placement * part[0];
    convex.kind = DT_Convex::Kind::Triangle;
    convex.axis[0] = {};
    convex.axis[1] = placement.basis * (part[1] - part[0]);
    convex.axis[2] = placement.basis * (part[2] - part[0]);
    convex.size = std::sqrt(std::max(Dot(convex.axis[1], convex.axis[1]), Dot(convex.axis[2], convex.axis[2])));
}

std::optional<Triangle> DT_Complex::GetTriangle(std::uint32_t element) const
{
    const Element& e = m_elements[element];
    if (e.IsPolygon())
        return {};
    return Triangle{(*m_vertices)[e.corner[0]], (*m_vertices)[e.corner[1]], (*m_vertices)[e.corner[2]]};
}

Vector DT_Complex::DT_Polytope::Support(const Vector& direction, std::uint32_t&) const
{
    Vector farthest;
    double best = 0;
    for (const std::uint32_t corner : m_corners)
    {
        const Vector point = (*m_vertices)[corner] - m_centre;
        const double value = Dot(point, direction);
        if (value > best)
        {
            best = value;
            farthest = point;
        }
    }
    return farthest;
}

} // namespace convex
