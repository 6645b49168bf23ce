#pragma once

#include "cadcam/mesh/kxTMesh.h"

#include <cmath>
#include <numbers>
#include <vector>

/// The mesh of a surface pointAt(u, v) for u and v from 0 to 1, with two triangles for each of columns x rows squares.
/// A closed one goes round in both directions, like a torus.
template <class T = double, class PointAt>
cadcam::kxTMesh<T> MakeSurface(unsigned columns, unsigned rows, const PointAt& pointAt, bool isClosed = false)
{
    const unsigned width = isClosed ? columns : columns + 1;
    const unsigned height = isClosed ? rows : rows + 1;
    std::vector<cadcam::kxTPoint3d<T>> points;
    for (unsigned i = 0; i < width; ++i)
        for (unsigned j = 0; j < height; ++j)
            points.emplace_back(pointAt(double(i) / columns, double(j) / rows));

    const auto at = [&](unsigned i, unsigned j) { return i % width * height + j % height; };
    std::vector<cadcam::kxMeshTriangle<T>> triangles;
    for (unsigned i = 0; i < columns; ++i)
        for (unsigned j = 0; j < rows; ++j)
        {
            triangles.push_back({{at(i, j), at(i + 1, j), at(i + 1, j + 1)}});
            triangles.push_back({{at(i, j), at(i + 1, j + 1), at(i, j + 1)}});
        }
    cadcam::kxTMesh<T> mesh(std::move(points), std::move(triangles), measures::Units::METRIC);
    mesh.UpdateAllTriangleNormals();
    return mesh;
}

/// Hills and valleys 5 high and deep, with slopes of up to 25 degrees.
inline double GetWaveHeight(double x, double y)
{
    return 5.0 * std::sin(x / 11.0) * std::cos(y / 13.0);
}

/// A square of them round the origin.
inline cadcam::kxTMesh<double> MakeWaves(double size, unsigned squares)
{
    return MakeSurface(squares, squares,
                       [&](double u, double v)
                       {
                           const double x = size * (u - 0.5);
                           const double y = size * (v - 0.5);
                           return cadcam::kxTPoint3d<double>(x, y, GetWaveHeight(x, y));
                       });
}

template <class T>
cadcam::kxTMesh<T> MakeTorusMesh(double majorRadius, double minorRadius, unsigned columns, unsigned rows)
{
    const auto pointAt = [&](double u, double v)
    {
        constexpr double turn = 2.0 * std::numbers::pi;
        const double radius = majorRadius + minorRadius * std::cos(turn * v);
        return cadcam::kxTPoint3d<double>(radius * std::cos(turn * u), radius * std::sin(turn * u),
                                          minorRadius * std::sin(turn * v));
    };
    return MakeSurface<T>(columns, rows, pointAt, true);
}
