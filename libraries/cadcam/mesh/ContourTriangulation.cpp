#include "cadcam/mesh/ContourTriangulation.h"

#include "cadcam/contours/ContourNesting.h"
#include "cadcam/wildmagic/Triangulation.h"

namespace cadcam
{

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
        for (const auto& [a, b, c] : WMAdapter::TriangulatePolygon(polygon))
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
