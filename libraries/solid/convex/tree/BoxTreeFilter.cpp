/*
 * Bounds from below the distance between a convex and a node's four boxes, as the largest of the
 * view's bound and those of up to two remembered planes.
 */
#include "solid/convex/tree/BoxTreeFilter.h"

namespace convex
{

// The view's initialiser reads m_probe, which must therefore stay declared before m_view.
BoxTreeFilter::BoxTreeFilter(const PlacedShape& mesh, const DT_Convex& convex)
    : m_mesh(mesh), m_convex(convex), m_probe(MakeProbe(mesh, convex)), m_view(mesh, Length(m_probe.half.Get(0)))
{
    m_view.AddBall(convex);
    m_view.AddBall(mesh.convex);
    m_view.AddEllipsoids(mesh.convex);
}

void BoxTreeFilter::AddPlane(const Vector& direction)
{
    const double length = Length(direction);
    // Turns away NaN as well as zero.
    if (!(length > 0))
        return;
    const Vector normal = direction * (1 / length);
    const Vector local = TransposedTimes(m_mesh.placement.basis, normal);
    const BoxTree& tree = m_mesh.complex->GetTree();
    const double offset = Dot(normal, m_convex.centre - m_mesh.placement * tree.GetCentre()) +
                          ExtentAlong(m_convex, normal) + ExtentAlong(m_mesh.convex, normal);
    // A larger offset gives a smaller distance, which allows for the rounding in the boxes.
    const double lost = BoxTree::rounding * (Length(local) * tree.GetRadius() + std::abs(offset));
    m_planes[m_nextPlane] = {Packed(local), static_cast<float>(offset + lost)};
    m_planeCount = std::max(m_planeCount, m_nextPlane + 1);
    // A third plane overwrites slot 0, while the count stays 2.
    m_nextPlane = (m_nextPlane + 1) % planeLimit;
}

BoxTreeBounds BoxTreeFilter::GetBounds(const BoxTreeNode& node) const
{
    const LaneFrame frame = node.GetFrame();
    BoxTreeBounds bounds = m_view.GetBounds(node, frame, m_probe);
    // Each plane gives a lower bound, so the largest one holds.
    for (const Plane& plane : std::span(m_planes, m_planeCount))
        bounds.least = Max(GetLowest(node, frame, Spread(plane.normal)) - Spread(plane.offset), bounds.least);
    return bounds;
}

} // namespace convex
