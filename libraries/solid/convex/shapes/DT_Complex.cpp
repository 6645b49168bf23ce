/*
 * Stores small polygons over shared vertices as elements of fixed size, keeps a tree of boxes over
 * them and turns a single element into a convex. The elements stand in two runs: the first m_count
 * in the order of the tree, then those with a corner that is no coordinate. Build makes this
 * order, and Refit keeps it as long as no element changes sides. Positions are read from the
 * vertex array at each use, but the boxes follow moved vertices only after Refit.
 */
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
    // An element starts where the one before it ends. After adding 3 corners and then 4 the ends
    // are 3 and 7, so element 1 is the 4 corners from place 3.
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
        // The mark can't be a vertex: as a third corner it would make a triangle read as a
        // polygon.
        const auto isVertex = [this](std::uint32_t c) { return m_vertices->Has(c) && c != polygonMark; };
        if (corners.empty() || !std::ranges::all_of(corners, isVertex))
            continue;
        // Fewer than three corners are filled up by repeating: one gives a, a, a and two give a,
        // b, b. The number is the place in the input, so skipped elements leave gaps and don't
        // shift the others.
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
    m_corners.shrink_to_fit();
    Build(std::move(elements), threads);
    m_vertices->AddShape(*this);
}

DT_Complex::~DT_Complex()
{
    // The array is still alive here, since m_vertices lets go of it only after this body.
    m_vertices->RemoveShape(*this);
}

// Takes the elements by value because Refit passes m_elements itself, which is replaced at the
// end. The members change only when everything is built.
void DT_Complex::Build(Elements elements, int threads)
{
    const auto left = std::ranges::stable_partition(elements, [this](const Element& e) { return IsSomewhere(e); });
    const auto count = static_cast<std::uint32_t>(left.begin() - elements.begin());
    BoxTree tree;
    const platform::LargeVector<std::uint32_t> order = tree.Build(count, ReadCorners(elements), threads);
    Elements inOrder;
    inOrder.reserve(elements.size());
    // An order of 2, 0, 1 puts element 2 first. Whatever the tree has at a place is then found at
    // the same place in m_elements.
    for (const std::uint32_t element : order)
        inOrder.push_back(elements[element]);
    inOrder.insert(inOrder.end(), left.begin(), left.end());
    m_tree = std::move(tree);
    m_elements = std::move(inOrder);
    m_count = count;
}

void DT_Complex::Refit()
{
    const auto firstLeftOut = m_elements.begin() + m_count;
    const auto isSomewhere = [this](const Element& element) { return IsSomewhere(element); };
    // The old tree serves only if the same elements belong in it. A single corner that stops or
    // starts being a coordinate leads to a new tree, and elements may then change their places,
    // though not their numbers.
    if (std::all_of(m_elements.begin(), firstLeftOut, isSomewhere) &&
        std::none_of(firstLeftOut, m_elements.end(), isSomewhere))
        m_tree.Refit(m_count, ReadCorners(m_elements));
    else
        Build(m_elements, 1);
    // Followers come last, so that they find the new boxes and the new order.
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
    // The follower must have been added before. One that was added twice loses one entry only.
    m_followers.erase(std::find(m_followers.begin(), m_followers.end(), &follower));
}

std::size_t DT_Complex::GetByteCount() const
{
    return m_tree.GetByteCount() + m_elements.size() * sizeof(Element) + m_corners.size() * sizeof(std::uint32_t);
}

DT_Complex::Polygon DT_Complex::CornersOf(const Element& element) const
{
    // The view points into m_corners or into the element itself, so it lasts no longer than they
    // do.
    return element.IsPolygon() ? Polygon(m_corners).subspan(element.corner[0], element.corner[1])
                               : Polygon(element.corner);
}

bool DT_Complex::IsSomewhere(const Element& element) const
{
    return std::ranges::all_of(CornersOf(element),
                               [this](std::uint32_t corner) { return IsCoordinate((*m_vertices)[corner]); });
}

BoxTree::CornersOf DT_Complex::ReadCorners(const Elements& elements) const
{
    // The reader refers to the elements, which must outlive it, and reuses one buffer: the points
    // it returns hold until its next call.
    return [this, &elements, points = std::vector<Vector>()](std::uint32_t element) mutable
    {
        points.clear();
        for (const std::uint32_t corner : CornersOf(elements[element]))
            points.push_back((*m_vertices)[corner]);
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
    // The first corner becomes the centre and the others are offsets from it. The convex then
    // points to the polygon, which reads the vertices of this mesh, so both must stay while it is
    // in use.
    convex.centre = placement * first;
    polygon.m_vertices = m_vertices.get();
    polygon.m_corners = corners;
    polygon.m_centre = first;
    convex.kind = DT_Convex::Kind::General;
    convex.general = &polygon;
    std::copy(placement.basis.column, placement.basis.column + 3, convex.axis);
    convex.size = 0;
    // The size is the largest distance from the first corner after placing. A 3 by 4 rectangle
    // that is only moved gets 5, its diagonal.
    for (const std::uint32_t corner : corners)
        convex.size = std::max(convex.size, Length(placement.basis * ((*m_vertices)[corner] - first)));
}

void DT_Complex::Place(const Triangle& part, const DT_Placement& placement, DT_Convex& convex)
{
    convex.centre = placement * part[0];
    convex.kind = DT_Convex::Kind::Triangle;
    // The first corner is the centre itself, so its offset is zero. The other two axes are the
    // edges that leave it.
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
    // Starting from zero stands for the first corner, whose offset from the centre is zero. It
    // stays the answer unless another corner lies strictly farther.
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
