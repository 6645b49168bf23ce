#pragma once

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

namespace support
{

/// The profile of a convex solid of revolution about the z axis, from the axis at its bottom round to the axis at its
/// top, in straight pieces and outward arcs. Distances are measured piece by piece, so it knows nothing of how shapes
/// work.
class ProfileOutline
{
public:
    explicit ProfileOutline(double bottom) : m_bottom(bottom), m_end{bottom, 0.0} {}

    ProfileOutline& LineTo(double z, double r)
    {
        m_pieces.push_back({m_end, {z, r}, {0.0, 0.0}, 0.0});
        m_end = {z, r};
        return *this;
    }

    /// An arc of at most half a circle about a centre.
    ProfileOutline& ArcTo(double z, double r, double centreZ, double centreR)
    {
        m_pieces.push_back({m_end, {z, r}, {centreZ, centreR}, std::hypot(z - centreZ, r - centreR)});
        m_end = {z, r};
        return *this;
    }

    double GetBottom() const { return m_bottom; }
    double GetTop() const { return m_end.z; }

    double GetLargestRadius() const { return Support(0.0, 1.0); }

    double RadiusAt(double z) const
    {
        double radius = 0.0;
        for (const Piece& piece : m_pieces)
        {
            if (z < piece.from.z || z > piece.to.z)
                continue;
            const double height = piece.to.z - piece.from.z;
            double r = std::max(piece.from.r, piece.to.r);
            if (piece.radius > 0.0)
                r = piece.centre.r +
                    std::sqrt(std::max(0.0, piece.radius * piece.radius - std::pow(z - piece.centre.z, 2)));
            else if (height > 0.0)
                r = piece.from.r + (piece.to.r - piece.from.r) * (z - piece.from.z) / height;
            radius = std::max(radius, r);
        }
        return radius;
    }

    /// Distance of a space point from the surface, negative inside.
    double SignedDistance(const double* point) const
    {
        const Pair q = {point[2], std::hypot(point[0], point[1])};
        double distance = std::numeric_limits<double>::infinity();
        for (const Piece& piece : m_pieces)
            distance = std::min(distance, Distance(q, piece));
        const bool inside = q.z >= m_bottom && q.z <= GetTop() && q.r <= RadiusAt(q.z);
        return inside ? -distance : distance;
    }

    /// The largest component of any point of the solid along a direction, of which the axial part and the length of the
    /// radial part are given.
    double Support(double axial, double radial) const
    {
        double support = -std::numeric_limits<double>::infinity();
        for (const Piece& piece : m_pieces)
        {
            support = std::max(
                {support, piece.from.z * axial + piece.from.r * radial, piece.to.z * axial + piece.to.r * radial});
            const double length = std::hypot(axial, radial);
            const Pair crest = {piece.centre.z + piece.radius * axial / length,
                                piece.centre.r + piece.radius * radial / length};
            if (piece.radius > 0.0 && Spans(piece, crest))
                support = std::max(support, crest.z * axial + crest.r * radial);
        }
        return support;
    }

private:
    struct Pair
    {
        double z;
        double r;
    };
    struct Piece
    {
        Pair from;
        Pair to;
        Pair centre;
        double radius; ///< 0 for a straight piece
    };

    static double Cross(const Pair& origin, const Pair& a, const Pair& b)
    {
        return (a.r - origin.r) * (b.z - origin.z) - (a.z - origin.z) * (b.r - origin.r);
    }

    /// Whether a point, seen from the arc's centre, lies between the arc's ends.
    static bool Spans(const Piece& arc, const Pair& q)
    {
        return Cross(arc.centre, arc.from, q) >= 0.0 && Cross(arc.centre, q, arc.to) >= 0.0;
    }

    static double Distance(const Pair& q, const Piece& piece)
    {
        if (piece.radius > 0.0 && Spans(piece, q))
            return std::abs(std::hypot(q.z - piece.centre.z, q.r - piece.centre.r) - piece.radius);
        double share = 0.0;
        const double dz = piece.to.z - piece.from.z;
        const double dr = piece.to.r - piece.from.r;
        if (piece.radius == 0.0 && (dz != 0.0 || dr != 0.0))
            share = std::clamp(((q.z - piece.from.z) * dz + (q.r - piece.from.r) * dr) / (dz * dz + dr * dr), 0.0, 1.0);
        const double along = std::hypot(q.z - piece.from.z - share * dz, q.r - piece.from.r - share * dr);
        return piece.radius > 0.0 ? std::min(along, std::hypot(q.z - piece.to.z, q.r - piece.to.r)) : along;
    }

    double m_bottom;
    Pair m_end;
    std::vector<Piece> m_pieces;
};

inline ProfileOutline ConeOutline(double bottom, double bottomRadius, double topRadius, double height)
{
    return ProfileOutline(bottom)
        .LineTo(bottom, bottomRadius)
        .LineTo(bottom + height, topRadius)
        .LineTo(bottom + height, 0.0);
}

/// The solid between two heights of an arc, and the flat ends there.
inline ProfileOutline ArcOutline(double bottom, double top, double centerHeight, double centerRadius, double arcRadius)
{
    const auto radiusAt = [&](double z)
    { return centerRadius + std::sqrt(std::max(0.0, arcRadius * arcRadius - std::pow(z - centerHeight, 2))); };
    return ProfileOutline(bottom)
        .LineTo(bottom, radiusAt(bottom))
        .ArcTo(top, radiusAt(top), centerHeight, centerRadius)
        .LineTo(top, 0.0);
}

inline ProfileOutline LensOutline(double bottom, double profileRadius, double diameter, double flatRadius)
{
    const double cap = 0.5 * diameter - flatRadius;
    const double height = 2.0 * (profileRadius - std::sqrt(profileRadius * profileRadius - cap * cap));
    return ProfileOutline(bottom)
        .LineTo(bottom, flatRadius)
        .ArcTo(bottom + 0.5 * height, 0.5 * diameter, bottom + profileRadius, flatRadius)
        .ArcTo(bottom + height, flatRadius, bottom + height - profileRadius, flatRadius)
        .LineTo(bottom + height, 0.0);
}

/// The lowest value of a convex function between two arguments, and where it is.
template <class Function>
double MinimizeConvex(Function&& function, double low, double high, double* where = nullptr)
{
    constexpr double golden = 0.6180339887498949;
    double a = high - golden * (high - low);
    double b = low + golden * (high - low);
    double fa = function(a);
    double fb = function(b);
    for (int step = 0; step < 80 && high - low > 1e-13; ++step)
    {
        if (fa < fb)
        {
            high = b;
            b = a;
            fb = fa;
            a = high - golden * (high - low);
            fa = function(a);
        }
        else
        {
            low = a;
            a = b;
            fa = fb;
            b = low + golden * (high - low);
            fb = function(b);
        }
    }
    if (where)
        *where = fa < fb ? a : b;
    return std::min(fa, fb);
}

} // namespace support
