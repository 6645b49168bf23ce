#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <random>
#include <vector>

/// An independent account of convex solids in extended precision. All that it knows of a solid is how
/// far it reaches in a direction, which is a closed form for every kind; distances and depths found by
/// other means are proven or refuted with that alone.
namespace model
{

using Real = long double;

struct Vector
{
    Real x = 0;
    Real y = 0;
    Real z = 0;
};

inline Vector operator+(const Vector& a, const Vector& b)
{
    return {a.x + b.x, a.y + b.y, a.z + b.z};
}
inline Vector operator-(const Vector& a, const Vector& b)
{
    return {a.x - b.x, a.y - b.y, a.z - b.z};
}
inline Vector operator-(const Vector& a)
{
    return {-a.x, -a.y, -a.z};
}
inline Vector operator*(const Vector& a, Real factor)
{
    return {a.x * factor, a.y * factor, a.z * factor};
}
inline Real Dot(const Vector& a, const Vector& b)
{
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
inline Real Length(const Vector& a)
{
    return std::sqrt(Dot(a, a));
}
inline Vector Cross(const Vector& a, const Vector& b)
{
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

/// The largest dot product of a direction with a point of the solid, in its own frame.
using Reach = std::function<Real(const Vector&)>;

struct Solid
{
    Reach reach;
    std::array<Vector, 3> axes;
    Vector origin;
    Vector margin; ///< in the solid's own frame, placed with it

    Real operator()(const Vector& direction) const
    {
        const Vector own{Dot(axes[0], direction), Dot(axes[1], direction), Dot(axes[2], direction)};
        return reach(own) + Length({margin.x * own.x, margin.y * own.y, margin.z * own.z}) + Dot(origin, direction);
    }
};

/// How far b has to move along the unit direction to leave a; negative when a gap is left. The solids
/// are apart when it is negative for some direction, and then by as much at least.
inline Real Overlap(const Solid& a, const Solid& b, const Vector& direction)
{
    return a(direction) + b(-direction);
}

/// Unit vectors spread evenly over the sphere.
inline const std::vector<Vector>& Directions()
{
    static const std::vector<Vector> directions = []
    {
        std::vector<Vector> all;
        constexpr int count = 500;
        for (int i = 0; i < count; ++i)
        {
            const Real height = 1 - 2 * (i + 0.5L) / count;
            const Real across = std::sqrt(1 - height * height);
            const Real angle = 2.399963229728653322L * i;
            all.push_back({across * std::cos(angle), across * std::sin(angle), height});
        }
        return all;
    }();
    return directions;
}

/// How far the point lies outside, as far as the sampled directions tell.
inline Real DistanceOutside(const Solid& solid, const Vector& point)
{
    Real distance = 0;
    for (const Vector& direction : Directions())
        distance = std::max(distance, Dot(direction, point) - solid(direction));
    return distance;
}

/// The least of all overlaps, searched from the best of the sampled directions. What is found is never
/// less than the true depth.
inline Real FindDepth(const Solid& a, const Solid& b)
{
    constexpr std::size_t startCount = 12;
    std::vector<std::pair<Real, Vector>> starts;
    for (const Vector& direction : Directions())
        starts.emplace_back(Overlap(a, b, direction), direction);
    std::partial_sort(starts.begin(), starts.begin() + startCount, starts.end(),
                      [](const auto& s, const auto& t) { return s.first < t.first; });
    Real depth = starts[0].first;
    for (std::size_t i = 0; i < startCount; ++i)
    {
        auto [least, direction] = starts[i];
        for (Real step = 0.1L; step > 1e-7L;)
        {
            const Vector side = std::abs(direction.x) < 0.7L ? Vector{1, 0, 0} : Vector{0, 1, 0};
            const Vector u = Cross(direction, side) * (1 / Length(Cross(direction, side)));
            const Vector v = Cross(direction, u);
            bool better = false;
            for (int k = 0; k < 16 && !better; ++k)
            {
                const Vector next = direction + (u * std::cos(k * 0.4L + step) + v * std::sin(k * 0.4L + step)) * step;
                const Vector unit = next * (1 / Length(next));
                const Real overlap = Overlap(a, b, unit);
                if (overlap < least * (1 - 1e-9L))
                {
                    least = overlap;
                    direction = unit;
                    better = true;
                }
            }
            if (!better)
                step *= 0.5L;
        }
        depth = std::min(depth, least);
    }
    return depth;
}

} // namespace model
