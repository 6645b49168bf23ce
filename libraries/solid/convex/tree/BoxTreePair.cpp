#include "solid/convex/tree/BoxTreePair.h"

namespace convex
{

namespace
{

/// What single precision may lose of a number of the given size in a few operations.
constexpr double rounding = 1e-6;

__m128 Absolute(__m128 value)
{
    return _mm_andnot_ps(_mm_set1_ps(-0.0f), value);
}

Vector HalfSize(const PlacedShape& shape)
{
    const AxisBox& box = shape.complex->GetTree().GetBox();
    return (box.high - box.low) * 0.5;
}

/// How far the box of a mesh reaches in a direction of its own frame.
double Reach(const PlacedShape& shape, const Vector& direction)
{
    const Vector half = HalfSize(shape);
    return std::abs(direction.x) * half.x + std::abs(direction.y) * half.y + std::abs(direction.z) * half.z;
}

} // namespace

BoxTreePair::BoxTreePair(const PlacedShape& a, const PlacedShape& b)
    : m_a(a), m_b(b), m_bInA(MakeView(b, a)), m_aInB(MakeView(a, b))
{
}

BoxTreePair::View BoxTreePair::MakeView(const PlacedShape& from, const PlacedShape& into)
{
    DT_Placement between = into.inverse * from.placement;
    Vector origin = between * from.complex->GetTree().GetCentre() - into.complex->GetTree().GetCentre();
    const Matrix rows = Transposed(into.inverse.basis);
    Vector margin = BoxOf(from.convex, rows).high + BoxOf(into.convex, rows).high;
    const Matrix basisRows = Transposed(between.basis);
    for (int i = 0; i < 3; ++i)
        margin[i] += rounding * (Reach(from, basisRows.column[i]) + HalfSize(into)[i] + std::abs(origin[i]));
    const Vector* column = between.basis.column;
    if (!IsCoordinate(margin) || !IsCoordinate(origin) || !IsCoordinate(column[0] + column[1] + column[2]))
    {
        // Seen from a frame that the placement flattens, nothing is known to be apart.
        between = {};
        origin = {};
        margin = Vector{1, 1, 1} * largestCoordinate;
    }

    View view;
    for (int i = 0; i < 3; ++i)
    {
        for (int k = 0; k < 3; ++k)
            view.basis[i][k] = _mm_set1_ps(static_cast<float>(between.basis.column[k][i]));
        view.origin[i] = _mm_set1_ps(static_cast<float>(origin[i]));
        view.margin[i] = _mm_set1_ps(RoundedUp(margin[i]));
    }
    view.scale = _mm_set1_ps(RoundedDown(into.leastScale * (1 - rounding)));
    return view;
}

void BoxTreePair::AddPlane(const Vector& direction)
{
    const double length = Length(direction);
    if (!(length > 0))
        return;
    const Vector normal = direction * (1 / length);
    const Vector inA = TransposedTimes(m_a.placement.basis, normal);
    const Vector inB = TransposedTimes(m_b.placement.basis, normal);
    std::uint32_t hint = 0;
    const double margins = Dot(normal, CoreSupport(m_a.convex, normal, hint)) + m_a.convex.radius +
                           Dot(normal, CoreSupport(m_b.convex, normal, hint)) + m_b.convex.radius;
    const Vector between =
        m_a.placement * m_a.complex->GetTree().GetCentre() - m_b.placement * m_b.complex->GetTree().GetCentre();
    const double offset = margins - Dot(normal, between);
    for (int i = 0; i < 3; ++i)
    {
        m_plane.inA[i] = _mm_set1_ps(static_cast<float>(inA[i]));
        m_plane.inB[i] = _mm_set1_ps(static_cast<float>(inB[i]));
    }
    m_plane.offset = _mm_set1_ps(RoundedUp(offset + rounding * (Reach(m_a, inA) + Reach(m_b, inB) + std::abs(offset))));
    m_hasPlane = true;
}

void BoxTreePair::FindDistances(const View& view, const BoxTreeNode& from, const BoxTreeNode& into,
                                __m128 (&distances)[4])
{
    // The boxes of one node around their images in the other frame, four at once.
    const __m128 half = _mm_set1_ps(0.5f);
    __m128 centre[3];
    __m128 extent[3];
    for (int i = 0; i < 3; ++i)
    {
        centre[i] = (from.low[i] + from.high[i]) * half;
        extent[i] = (from.high[i] - from.low[i]) * half;
    }
    __m128 low[3];
    __m128 high[3];
    for (int i = 0; i < 3; ++i)
    {
        const __m128* row = view.basis[i];
        const __m128 middle = row[0] * centre[0] + row[1] * centre[1] + row[2] * centre[2] + view.origin[i];
        const __m128 size =
            Absolute(row[0]) * extent[0] + Absolute(row[1]) * extent[1] + Absolute(row[2]) * extent[2] + view.margin[i];
        low[i] = middle - size;
        high[i] = middle + size;
    }
    const __m128 zero = _mm_setzero_ps();
    for (int child = 0; child < 4; ++child)
    {
        __m128 sum2 = zero;
        for (int i = 0; i < 3; ++i)
        {
            const __m128 gap = _mm_max_ps(
                _mm_max_ps(into.low[i] - _mm_set1_ps(high[i][child]), _mm_set1_ps(low[i][child]) - into.high[i]), zero);
            sum2 += gap * gap;
        }
        distances[child] = _mm_sqrt_ps(sum2) * view.scale;
    }
}

void BoxTreePair::GetBounds(const BoxTreeNode& a, const BoxTreeNode& b, BoxTreeBounds (&bounds)[4]) const
{
    __m128 inA[4];
    __m128 inB[4];
    FindDistances(m_bInA, b, a, inA);
    FindDistances(m_aInB, a, b, inB);
    _MM_TRANSPOSE4_PS(inB[0], inB[1], inB[2], inB[3]);
    for (int i = 0; i < 4; ++i)
        bounds[i].order = bounds[i].least = _mm_max_ps(inA[i], inB[i]);
    if (!m_hasPlane)
        return;

    const __m128 zero = _mm_setzero_ps();
    __m128 lowestOfA = -m_plane.offset;
    __m128 highestOfB = zero;
    for (int i = 0; i < 3; ++i)
    {
        lowestOfA += _mm_min_ps(m_plane.inA[i], zero) * a.high[i] + _mm_max_ps(m_plane.inA[i], zero) * a.low[i];
        highestOfB += _mm_max_ps(m_plane.inB[i], zero) * b.high[i] + _mm_min_ps(m_plane.inB[i], zero) * b.low[i];
    }
    for (int i = 0; i < 4; ++i)
        bounds[i].least = _mm_max_ps(bounds[i].least, lowestOfA - _mm_set1_ps(highestOfB[i]));
}

} // namespace convex
