/*
 * Turns a net into polylines and hands them to the debug viewer. For a whole net it walks around
 * the cells, sorts the points into one bundle per row and one per column, and draws a bundle as a
 * single line, so that an edge shared by two cells isn't drawn twice. The versions for a half-edge
 * and a cell do without bundles and draw the points as they come. Points are read through
 * GetPoints, which follows the direction of the half-edge.
 */
#include "mmedia/debug/net/NetDrawing.h"

#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"

#include <algorithm>
#include <map>
#include <set>

namespace debugTools::kxDebugGLView
{

using namespace cadcam;
using namespace confspace;

namespace
{

template <class T>
using Net = kxNetSquare<kxNetKernel<T>>;
/// The points of the rows by their y, or of the columns by their x.
template <class T>
using Bundle = std::map<T, std::vector<kxTPoint3d<T>>>;

template <class T>
std::vector<kxTPoint3d<T>> GetPoints(const Net<T>& net, kxHalfEdgeHandle halfEdge)
{
    std::vector<kxTPoint3d<T>> points;
    for (auto [point, end] = net.GetEdgePoints(halfEdge, false); point != end; ++point)
        points.push_back(net.GetPoint(*point));
    return points;
}

template <class T, class Action>
void ForEachHalfEdge(const Net<T>& net, const kxSquareBoundary& boundary, const Action& action)
{
    kxHalfEdgeHandle halfEdge = boundary.top;
    for (int i = 0; i < boundary.count; ++i, halfEdge = net.NextHalfEdge(halfEdge).first)
        action(halfEdge);
}

template <class T, class Order>
void AddBundle(Bundle<T>& bundle, const kxTPoint3d<T>& offset, const Order& order)
{
    for (auto& [key, points] : bundle)
    {
        // The cells deliver the points out of order, and a corner up to four times. Sorting makes
        // the copies neighbours, so that AddPointIfDistinct can drop them.
        std::ranges::sort(points, {}, order);
        kx3dPolyLine<T> polyLine;
        for (const kxTPoint3d<T>& point : points)
            AddPointIfDistinct(polyLine, point + offset);
        Add(polyLine);
    }
}

} // namespace

template <class T>
void Add(const Net<T>& net, double minZ, double pointSize, const kxTPoint3d<T>& offset)
{
    const auto raise = [&](const kxTPoint3d<T>& p) { return kxTPoint3d<T>(p.x, p.y, std::max(p.z, T(minZ))); };
    // The keys are compared exactly. That works because the inner points of an edge take their
    // fixed coordinate unchanged from its start knot.
    Bundle<T> rows, columns;
    // By its middle a segment is known again from the neighbouring cell.
    std::set<std::array<T, 3>> visited;
    const auto collect = [&](kxHalfEdgeHandle halfEdge)
    {
        const std::vector<kxTPoint3d<T>> points = GetPoints(net, halfEdge);
        // The four half-edges of a cell start at its four corners, so the first points cover them
        // all.
        const kxTPoint3d<T> corner = raise(points[0]);
        if (pointSize != 0)
            Add(corner + offset, pointSize);
        rows[corner.y].push_back(corner);
        columns[corner.x].push_back(corner);

        const bool isRow = std::abs(points[1].y - corner.y) <= GeometryConstants<T>::relativeTolerance;
        // The neighbouring cell runs through a shared edge in reverse, but the sum of two points
        // is the same in either order. So the middle is already in visited, and an inner point
        // goes in once.
        for (std::size_t i = 1; i < points.size(); ++i)
            if (const kxTPoint3d<T> middle = (points[i - 1] + points[i]) / 2;
                visited.insert({middle.x, middle.y, middle.z}).second)
                (isRow ? rows[points[i].y] : columns[points[i].x]).push_back(raise(points[i]));
    };
    for (auto cell = net.SquaresBegin(); cell != net.SquaresEnd(); ++cell)
        ForEachHalfEdge(net, {.top = *cell}, collect);

    AddBundle(rows, offset, [](const kxTPoint3d<T>& point) { return point.x; });
    AddBundle(columns, offset, [](const kxTPoint3d<T>& point) { return -point.y; });
}

template <class T>
void Add(kxHalfEdgeHandle halfEdge, const Net<T>& net, double dz, double pointSize)
{
    kx3dPolyLine<T> polyLine;
    for (kxTPoint3d<T> point : GetPoints(net, halfEdge))
    {
        point.z += T(dz);
        if (pointSize != 0)
            Add(point, pointSize);
        AddPointIfDistinct(polyLine, point);
    }
    Add(polyLine);
}

template <class T>
void Add(kxSquareHandle cell, const Net<T>& net, double dz, double pointSize)
{
    // This gives four separate polylines. With a point size a corner is drawn twice, as the end of
    // one half-edge and the start of the next.
    ForEachHalfEdge(net, net.GetSquareBoundary(cell),
                    [&](kxHalfEdgeHandle halfEdge) { Add(halfEdge, net, dz, pointSize); });
}

#define KX_INSTANTIATE(T)                                                                                              \
    template void Add(const Net<T>&, double, double, const kxTPoint3d<T>&);                                            \
    template void Add(kxHalfEdgeHandle, const Net<T>&, double, double);                                                \
    template void Add(kxSquareHandle, const Net<T>&, double, double);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)

} // namespace debugTools::kxDebugGLView
