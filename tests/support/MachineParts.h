#pragma once

#include "solid/convex/ConvexCollision.h"

#include <array>
#include <cmath>
#include <numbers>

/// Meshes with the long, flat and parallel faces of machine parts, for the convex library. A part is modelled askew:
/// turned by an angle in degrees about an oblique axis, with its points in single precision as a host gives them.
class MachineParts
{
public:
    using Point = std::array<double, 3>;

    explicit MachineParts(double angle) : m_angle(angle * std::numbers::pi / 180) {}

    /// Where a point or direction of the straight part comes to lie.
    Point Turn(const Point& p) const
    {
        constexpr Point axis{0.8, 0.48, 0.36};
        const double along = (axis[0] * p[0] + axis[1] * p[1] + axis[2] * p[2]) * (1 - std::cos(m_angle));
        Point turned;
        for (int i = 0; i < 3; ++i)
        {
            const double across = axis[(i + 1) % 3] * p[(i + 2) % 3] - axis[(i + 2) % 3] * p[(i + 1) % 3];
            turned[i] = p[i] * std::cos(m_angle) + across * std::sin(m_angle) + axis[i] * along;
        }
        return turned;
    }

    /// The wall of a shaft or a bore about z, of 2 * sides * rings triangles.
    DT_Shape* MakeTube(double radius, double length, int sides, int rings) const
    {
        DT_Shape* mesh = DT_NewComplexShape(nullptr);
        GiveGrid(sides, rings,
                 [&](double u, double v)
                 {
                     const double angle = 2 * std::numbers::pi * u;
                     return Point{radius * std::cos(angle), radius * std::sin(angle), length * (v - 0.5)};
                 });
        DT_EndComplexShape();
        return mesh;
    }

    /// A closed block about z, from z = 0 to the height, which may be negative; of 12 * cells * cells triangles.
    DT_Shape* MakeBlock(double length, double width, double height, int cells) const
    {
        DT_Shape* mesh = DT_NewComplexShape(nullptr);
        for (int face = 0; face < 6; ++face)
        {
            GiveGrid(cells, cells,
                     [&](double u, double v)
                     {
                         Point p;
                         p[face % 3] = face / 3;
                         p[(face + 1) % 3] = u;
                         p[(face + 2) % 3] = v;
                         return Point{length * (p[0] - 0.5), width * (p[1] - 0.5), height * p[2]};
                     });
        }
        DT_EndComplexShape();
        return mesh;
    }

    /// A sheet at z = 0, of 2 * cells * cells triangles.
    DT_Shape* MakeSheet(double length, double width, int cells) const
    {
        DT_Shape* mesh = DT_NewComplexShape(nullptr);
        GiveGrid(cells, cells, [&](double u, double v) { return Point{length * (u - 0.5), width * (v - 0.5), 0}; });
        DT_EndComplexShape();
        return mesh;
    }

private:
    template <class Surface>
    void GiveGrid(int columns, int rows, const Surface& surface) const
    {
        constexpr int corners[2][3][2] = {{{0, 0}, {1, 0}, {0, 1}}, {{1, 0}, {1, 1}, {0, 1}}};
        for (int i = 0; i < 2 * columns * rows; ++i)
        {
            for (const auto& corner : corners[i % 2])
            {
                Point point = Turn(
                    surface(double(i / 2 % columns + corner[0]) / columns, double(i / 2 / columns + corner[1]) / rows));
                for (double& value : point)
                    value = static_cast<float>(value);
                DT_Vertex(point.data());
            }
            DT_End();
        }
    }

    double m_angle;
};
