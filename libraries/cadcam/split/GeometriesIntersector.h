#pragma once

#include "cadcam/geometry/bounds/kxBoundingBoxesTree.h"
#include "cadcam/geometry/kinds/GeometryConstVisitorParam.h"
#include "cadcam/geometry/plane/kx2dGeometryWithIndex.h"

#include <vector>

/// Finds where the geometries of a list, lines and arcs, have to be cut so that they meet only in ends.
namespace cadcam::kxSplitGeometries
{

/// A place on one geometry, with its parameter there.
template <class T>
struct SplitPoint
{
    T parameter;
    kxTPoint2d<T> point;
};

/// One list a geometry, at its index.
template <class T>
using SplitPointLists = std::vector<std::vector<SplitPoint<T>>>;

/// Walks a tree of the geometries and notes, for one of them and every later one nearby, where they
/// meet: their intersection points, the ends of each that lie inside the other one, and the middle of
/// an overlap of two lines. A geometry without length takes no part.
template <class T, template <class> class Pointer = misc::kxAutoPointer>
class GeometriesIntersector
    : public kxBoundingBoxesTree<kx2dGeometryWithIndex<T, Pointer>, Pointer>::kxBoundingBoxTreeTraverserFunctor
{
public:
    using Item = kx2dGeometryWithIndex<T, Pointer>;

    /// Nearby means within the margin of the box. Both the item and the lists must outlive the walk.
    GeometriesIntersector(const Item& current, SplitPointLists<T>& lists, T margin);

    void Process(Item& other) override;
    const kx2dBoundingBox<T>& GetBoundingBox() const override { return m_queryBox; }

private:
    const Item& m_current;
    SplitPointLists<T>& m_lists;
    kx2dBoundingBox<T> m_queryBox;
};

/// Collects the ends of a line or arc and the points where an arc reaches furthest to a side, or the
/// point of a point.
template <class T>
class ExtremumPointsVisitor : public kx2dGeometryConstVisitorParam<T>
{
public:
    using kx2dGeometryConstVisitorParam<T>::Visit;
    void Visit(const kx2dArc<T>& arc) override;
    void Visit(const kx2dLine<T>& line) override;
    void Visit(const kx2dPoint<T>& point) override;

    /// Of the last visit.
    std::vector<kxTPoint2d<T>> points;
};

} // namespace cadcam::kxSplitGeometries
