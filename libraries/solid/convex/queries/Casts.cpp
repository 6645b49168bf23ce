#include "solid/convex/queries/Casts.h"

#include "solid/convex/queries/ConvexQueries.h"

namespace convex
{

namespace
{

/// Where a moving box begins to meet the boxes of a tree: the parameter bounds them.
class MotionFilter
{
public:
    MotionFilter(const PlacedShape& mesh, const Motion& motion)
    {
        // What single precision may lose of a coordinate in a few operations.
        constexpr double rounding = 1e-6;
        constexpr float unbounded = 1e30f;
        const Matrix rows = Transposed(mesh.inverse.basis);
        const AxisBox box = BoxOf(motion.convex, rows);
        const AxisBox& all = mesh.complex->GetTree().GetBox();
        const Vector shift = mesh.inverse * motion.source - mesh.complex->GetTree().GetCentre();
        const Vector way = mesh.inverse.basis * (motion.target - motion.source);
        for (int i = 0; i < 3; ++i)
        {
            const double slack = rounding * (all.high[i] - all.low[i] + std::abs(shift[i]) + std::abs(way[i]));
            const double low = box.low[i] + shift[i] - slack;
            const double high = box.high[i] + shift[i] + slack;
            // Under a placement that flattens the mesh it may be anywhere.
            const bool usable = IsCoordinate(low) && IsCoordinate(high) && IsCoordinate(way[i]);
            m_low[i] = _mm_set1_ps(usable ? RoundedDown(low) : -unbounded);
            m_high[i] = _mm_set1_ps(usable ? RoundedUp(high) : unbounded);
            // A box that stands still along an axis meets at once or never.
            const double speed = usable && std::abs(way[i]) > 1 / unbounded ? way[i] : 1 / unbounded;
            m_perSpeed[i] = _mm_set1_ps(static_cast<float>(1 / speed));
        }
    }

    BoxTreeBounds GetBounds(const BoxTreeNode& node) const
    {
        __m128 first = _mm_setzero_ps();
        __m128 last = _mm_set1_ps(std::numeric_limits<float>::max());
        for (int i = 0; i < 3; ++i)
        {
            const __m128 atLow = (node.low[i] - m_high[i]) * m_perSpeed[i];
            const __m128 atHigh = (node.high[i] - m_low[i]) * m_perSpeed[i];
            first = _mm_max_ps(first, _mm_min_ps(atLow, atHigh));
            last = _mm_min_ps(last, _mm_max_ps(atLow, atHigh));
        }
        const __m128 never = _mm_cmpgt_ps(first, last);
        const __m128 infinity = _mm_set1_ps(std::numeric_limits<float>::infinity());
        return {first, _mm_or_ps(_mm_and_ps(never, infinity), _mm_andnot_ps(never, first))};
    }

private:
    __m128 m_low[3];
    __m128 m_high[3];
    __m128 m_perSpeed[3];
};

/// From where it enters to where it leaves: the second is found from the other end.
bool FindPassage(const DT_Convex& element, const Motion& motion, double& entry, double& exit)
{
    Vector normal;
    double fromSource = 1;
    double fromTarget = 1;
    if (!CastConvex(element, motion.convex, motion.source, motion.target, fromSource, normal) ||
        !CastConvex(element, motion.convex, motion.target, motion.source, fromTarget, normal) ||
        fromSource + fromTarget > 1)
        return false;
    entry = fromSource;
    exit = 1 - fromTarget;
    return true;
}

} // namespace

bool FindFirstHit(const PlacedShape& shape, const Motion& motion, double& parameter, Vector& normal)
{
    if (shape.complex == nullptr)
        return CastConvex(shape.convex, motion.convex, motion.source, motion.target, parameter, normal);
    PlacedElement element(shape);
    bool hit = false;
    float limit = RoundedUp(parameter);
    shape.complex->GetTree().Search(
        MotionFilter(shape, motion), limit,
        [&](std::uint32_t i)
        {
            if (CastConvex(element.Get(i), motion.convex, motion.source, motion.target, parameter, normal))
            {
                hit = true;
                limit = RoundedUp(parameter);
            }
            return false;
        });
    return hit;
}

bool FindPassages(const PlacedShape& shape, const Motion& motion, PassageReceiver& receiver)
{
    double entry = 0;
    double exit = 0;
    if (shape.complex == nullptr)
        return FindPassage(shape.convex, motion, entry, exit) && receiver.OnPassage(0, entry, exit);
    PlacedElement element(shape);
    constexpr float limit = 1;
    return shape.complex->GetTree().Search(MotionFilter(shape, motion), limit,
                                           [&](std::uint32_t i) {
                                               return FindPassage(element.Get(i), motion, entry, exit) &&
                                                      receiver.OnPassage(element.GetNumber(i), entry, exit);
                                           });
}

} // namespace convex
