#include "solid/convex/tree/BoxTreeFilter.h"

namespace convex
{

namespace
{

/// What single precision may lose of a number of the given size in a few operations.
constexpr double rounding = 5e-7;

} // namespace

BoxTreeFilter::BoxTreeFilter(const PlacedShape& mesh, const DT_Convex& convex)
    : m_mesh(mesh), m_convex(convex), m_scale(_mm_set1_ps(RoundedDown(mesh.leastScale * (1 - rounding))))
{
    const Matrix rows = Transposed(mesh.inverse.basis);
    const AxisBox box = BoxOf(convex, rows);
    const AxisBox margin = BoxOf(mesh.convex, rows);
    const Vector shift = mesh.inverse.origin - mesh.complex->GetTree().GetCentre();
    for (int i = 0; i < 3; ++i)
    {
        double low = box.low[i] + margin.low[i] + shift[i];
        double high = box.high[i] + margin.high[i] + shift[i];
        // Under a placement that flattens the mesh any of it may be near.
        if (!IsCoordinate(low) || !IsCoordinate(high))
        {
            low = -std::numeric_limits<float>::max() / 4;
            high = -low;
        }
        m_low[i] = _mm_set1_ps(RoundedDown(low));
        m_high[i] = _mm_set1_ps(RoundedUp(high));
    }

    const Matrix own = OwnDirections(convex);
    const AxisBox ownBox = BoxOf(convex, own);
    const AxisBox ownMargin = BoxOf(mesh.convex, own);
    const Vector treeCentre = mesh.placement * mesh.complex->GetTree().GetCentre();
    for (int i = 0; i < 3; ++i)
    {
        const Vector axis = TransposedTimes(mesh.placement.basis, own.column[i]);
        for (int k = 0; k < 3; ++k)
            m_ownAxes[i][k] = _mm_set1_ps(static_cast<float>(axis[k]));
        const double middle = Dot(own.column[i], treeCentre);
        const double low = ownBox.low[i] + ownMargin.low[i] - middle;
        const double high = ownBox.high[i] + ownMargin.high[i] - middle;
        const double slack = RoundingAlong(axis) + rounding * std::max(std::abs(low), std::abs(high));
        m_ownLow[i] = _mm_set1_ps(RoundedDown(low - slack));
        m_ownHigh[i] = _mm_set1_ps(RoundedUp(high + slack));
    }
}

double BoxTreeFilter::RoundingAlong(const Vector& direction) const
{
    const AxisBox& box = m_mesh.complex->GetTree().GetBox();
    const Vector half = (box.high - box.low) * 0.5;
    return rounding *
           (std::abs(direction.x) * half.x + std::abs(direction.y) * half.y + std::abs(direction.z) * half.z);
}

void BoxTreeFilter::AddPlane(const Vector& direction)
{
    const double length = Length(direction);
    if (!(length > 0))
        return;
    const Vector normal = direction * (1 / length);
    const Vector local = TransposedTimes(m_mesh.placement.basis, normal);
    const Vector& centre = m_mesh.complex->GetTree().GetCentre();
    std::uint32_t hint = 0;
    const double top = Dot(normal, m_convex.centre + CoreSupport(m_convex, normal, hint)) + m_convex.radius;
    const double margin = Dot(normal, CoreSupport(m_mesh.convex, normal, hint)) + m_mesh.convex.radius;
    const double offset = top + margin - Dot(normal, m_mesh.placement.origin) - Dot(local, centre);

    Plane& plane = m_planes[m_nextPlane];
    for (int i = 0; i < 3; ++i)
        plane.normal[i] = _mm_set1_ps(static_cast<float>(local[i]));
    plane.offset = _mm_set1_ps(RoundedUp(offset + RoundingAlong(local) + rounding * std::abs(offset)));
    m_nextPlane = (m_nextPlane + 1) % planeLimit;
    m_planeCount = std::max(m_planeCount, m_nextPlane == 0 ? planeLimit : m_nextPlane);
}

__m128 BoxTreeFilter::DistanceBeyond(const Plane& plane, const BoxTreeNode& node)
{
    const __m128 zero = _mm_setzero_ps();
    __m128 sum = -plane.offset;
    for (int i = 0; i < 3; ++i)
        sum += _mm_min_ps(plane.normal[i], zero) * node.high[i] + _mm_max_ps(plane.normal[i], zero) * node.low[i];
    return sum;
}

BoxTreeBounds BoxTreeFilter::GetBounds(const BoxTreeNode& node) const
{
    const __m128 zero = _mm_setzero_ps();
    __m128 sum2 = zero;
    for (int i = 0; i < 3; ++i)
    {
        const __m128 gap = _mm_max_ps(_mm_max_ps(node.low[i] - m_high[i], m_low[i] - node.high[i]), zero);
        sum2 += gap * gap;
    }
    __m128 own2 = zero;
    const __m128 sign = _mm_set1_ps(-0.0f);
    const __m128 half = _mm_set1_ps(0.5f);
    __m128 middle[3];
    __m128 extent[3];
    for (int i = 0; i < 3; ++i)
    {
        middle[i] = (node.low[i] + node.high[i]) * half;
        extent[i] = (node.high[i] - node.low[i]) * half;
    }
    for (int i = 0; i < 3; ++i)
    {
        const __m128* axis = m_ownAxes[i];
        const __m128 at = axis[0] * middle[0] + axis[1] * middle[1] + axis[2] * middle[2];
        const __m128 reach = _mm_andnot_ps(sign, axis[0]) * extent[0] + _mm_andnot_ps(sign, axis[1]) * extent[1] +
                             _mm_andnot_ps(sign, axis[2]) * extent[2];
        const __m128 gap = _mm_max_ps(_mm_max_ps(at - reach - m_ownHigh[i], m_ownLow[i] - at - reach), zero);
        own2 += gap * gap;
    }
    const __m128 distance = _mm_max_ps(_mm_sqrt_ps(sum2) * m_scale, _mm_sqrt_ps(own2));
    __m128 least = distance;
    for (int i = 0; i < m_planeCount; ++i)
        least = _mm_max_ps(least, DistanceBeyond(m_planes[i], node));
    return {distance, least};
}

} // namespace convex
