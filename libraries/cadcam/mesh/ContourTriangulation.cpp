#include "cadcam/mesh/ContourTriangulation.h"

#include "cadcam/contours/nesting/ContourNesting.h"
#include "cadcam/wildmagic/Triangulation.h"

#include <algorithm>

namespace cadcam
{

namespace
{

template <class T>
bool IsFlat(const WMAdapter::Triangle2d<T>& corners)
{
    // Rounding depends on the corner from which it is seen.
    const auto& [a, b, c] = corners;
    return CrossProduct(b - a, c - a) == 0 || CrossProduct(c - b, a - b) == 0 || CrossProduct(a - c, b - c) == 0;
}

/// Exchanges the long edge of a triangle without area for the other diagonal of it and its neighbour there. False when
/// that has no area either.
template <class T>
bool FlipLongEdge(WMAdapter::Triangle2d<T>& flat, std::vector<WMAdapter::Triangle2d<T>>& triangles)
{
    for (int turn = 0; turn < 2 && DotProduct(flat[0] - flat[1], flat[2] - flat[1]) >= 0; ++turn)
        std::ranges::rotate(flat, flat.begin() + 1);
    const auto [from, middle, to] = flat;
    for (WMAdapter::Triangle2d<T>& neighbour : triangles)
        for (int i = 0; i < 3; ++i)
            if (neighbour[i] == from && neighbour[(i + 1) % 3] == to && !IsFlat(neighbour))
            {
                const kxTPoint2d<T> apex = neighbour[(i + 2) % 3];
                flat = {from, middle, apex};
                neighbour = {middle, to, apex};
                return true;
            }
    return false;
}

/// Ear clipping cuts off corners that lie on one line, too. Leaving such an ear out would put its middle corner into
/// the edge of another triangle, and a solid with that face would not be closed.
template <class T>
std::vector<WMAdapter::Triangle2d<T>> WithoutFlatEars(std::vector<WMAdapter::Triangle2d<T>> triangles)
{
    constexpr int mostRounds = 32;
    for (int round = 0, flips = 1; flips > 0 && round < mostRounds; ++round)
    {
        flips = 0;
        for (WMAdapter::Triangle2d<T>& triangle : triangles)
            flips += IsFlat(triangle) && FlipLongEdge(triangle, triangles);
    }
    return triangles;
}

} // namespace

template <class T>
kxTMesh<T> TriangulateOutlines(const std::vector<kx2dPolyLine<T>>& outlines, std::type_identity_t<T> level,
                               measures::Units units, bool isReversed, CoordinatePlane plane)
{
    const auto parents = kx2dContourUtils::GetNestingParents(outlines, false);
    const auto depths = kx2dContourUtils::GetNestingDepths(parents);
    const auto children = kx2dContourUtils::GetNestingChildren(parents);

    kxMeshArrays<T> triangles;
    for (std::size_t i = 0; i < outlines.size(); ++i)
    {
        if (depths[i] % 2 == 1)
            continue;
        std::vector<kx2dPolyLine<T>> polygon{outlines[i]};
        for (const std::size_t hole : children[i])
            polygon.push_back(outlines[hole]);
        for (const auto& [a, b, c] : WithoutFlatEars(WMAdapter::TriangulatePolygon(polygon)))
        {
            const kxTPoint3d<T> first = ExtrusionPointTo3d(a, level, plane);
            const kxTPoint3d<T> second = ExtrusionPointTo3d(isReversed ? c : b, level, plane);
            const kxTPoint3d<T> third = ExtrusionPointTo3d(isReversed ? b : c, level, plane);
            AddMeshTriangleIfValid(triangles, first, second, third, GetFaceNormal(first, second, third));
        }
    }
    kxTMesh<T> mesh(units);
    mesh.AssignUnified(triangles);
    return mesh;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template kxTMesh<T> TriangulateOutlines(const std::vector<kx2dPolyLine<T>>&, T, measures::Units, bool,             \
                                            CoordinatePlane);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
