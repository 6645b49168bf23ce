#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/mesh/kxTMesh.h"

#include <algorithm>
#include <numbers>
#include <utility>
#include <vector>

/// Whether triangles run along every edge as often in one direction as in the other, and there are any.
template <class T>
bool IsClosedSurface(const cadcam::kxTMesh<T>& mesh)
{
    std::vector<std::pair<std::uint32_t, std::uint32_t>> forth, back;
    for (const auto& triangle : mesh.GetTriangles())
        for (int i = 0; i < 3; ++i)
        {
            forth.emplace_back(triangle.points[i], triangle.points[(i + 1) % 3]);
            back.emplace_back(triangle.points[(i + 1) % 3], triangle.points[i]);
        }
    std::sort(forth.begin(), forth.end());
    std::sort(back.begin(), back.end());
    return !forth.empty() && forth == back;
}

/// By the divergence theorem: positive when a closed surface faces outwards.
template <class T>
double GetEnclosedVolume(const cadcam::kxTMesh<T>& mesh)
{
    double volume = 0;
    for (const auto& triangle : mesh.GetTriangles())
    {
        const auto corner = [&](int i) { return cadcam::kxTPoint3d<double>(mesh.GetPoint(triangle.points[i])); };
        volume += DotProduct(corner(0), CrossProduct(corner(1), corner(2))) / 6;
    }
    return volume;
}

/// Whether every face normal points to the side from which the corners run counter-clockwise.
template <class T>
bool DoNormalsFollowCorners(const cadcam::kxTMesh<T>& mesh)
{
    return std::all_of(mesh.GetTriangles().begin(), mesh.GetTriangles().end(),
                       [&](const auto& triangle)
                       {
                           const auto& [a, b, c] = triangle.points;
                           const auto normal = GetFaceNormal(mesh.GetPoint(a), mesh.GetPoint(b), mesh.GetPoint(c));
                           return DotProduct(normal, triangle.normal) > 0;
                       });
}

/// Of a counter-clockwise profile that is revolved about its y axis, as a sum of truncated cones.
template <class T>
double GetRevolvedVolume(const cadcam::kx2dPolyLine<T>& profile)
{
    double volume = 0;
    const auto& points = profile.GetPoints();
    for (std::size_t i = 1; i < points.size(); ++i)
    {
        const double a = points[i - 1].x, b = points[i].x;
        volume += std::numbers::pi / 3 * (a * a + a * b + b * b) * (points[i].y - points[i - 1].y);
    }
    return volume;
}
