/*
 * Answers whether and when a tool primitive, at rest or on a move, meets points and triangles,
 * using a kernel shape that is round about the axis. SetPosition and SetMotion choose between the
 * two states, and SetMotion also prepares the bounds in m_sweep that the checks of a move read.
 * Cheap rejections by bounding sphere and end planes come first, and only what survives them is
 * split into simplices for the kernel. The position is meant for checks at rest, the motion and
 * sweep for checks of a move, so m_moving has to be tested before either is used.
 */
#include "cc/primitives/shapes/kxCollAnalyticGeo.h"

#include "cc/primitives/contact/TriangleSimplices.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace cc
{

namespace
{

using Point = kxFrame::Point;

/// What is nearer than this to the plane of an end lies in it.
constexpr double touching = 1e-9;

/// Whether constant + linear t + quadratic t^2 stays at or below a limit for t from 0 to 1.
bool StaysBelow(double constant, double linear, double quadratic, double limit)
{
    // The ends alone decide unless the parabola peaks between them; the negation makes NaN fail.
    if (!(constant <= limit && constant + linear + quadratic <= limit))
        return false;
    // The peak lies at t = -linear / (2 quadratic). With 0, 4 and -4 both ends are 0, but the
    // value halfway is 1.
    const bool peaksBetween = linear > 0.0 && linear < -2.0 * quadratic;
    return !peaksBetween || constant - linear * linear / (4.0 * quadratic) <= limit;
}

} // namespace

// The largest radius is the shape's extent straight away from the axis. It is read from the
// argument that is moved into m_shape, so it has to be declared before that member.
kxCollAnalyticGeo::kxCollAnalyticGeo(double bottom, double top, const kxTolerance& tolerance,
                                     std::shared_ptr<const prof::Werkzeug> shape, double subdivisionHeight)
    : m_bottom(bottom), m_top(top), m_largestRadius(shape->Support(0.0, 1.0)), m_subdivisionHeight(subdivisionHeight),
      m_tolerance(tolerance), m_shape(std::move(shape))
{
    // Builds the placement that belongs to the initial position, so the primitive can be checked
    // at rest at once.
    SetPosition(m_position);
}

void kxCollAnalyticGeo::SetPosition(const kxFrame& frame)
{
    m_placement = prof::ToolPlacement(frame.GetOrigin().GetCoordinates(), frame.GetAxis().GetCoordinates());
    m_position = frame;
    m_moving = false;
}

void kxCollAnalyticGeo::SetMotion(const kxFrameMove& move)
{
    constexpr double squaredAngleTolerance = 1e-12;
    const kxFrame& start = move.GetStart();
    const kxFrame& end = move.GetEnd();
    const Point travel = end.GetOrigin() - start.GetOrigin();
    const Point turn = end.GetAxis() - start.GetAxis();
    const double standing = GetCheckTolerances().GetPointToleranceAt(2);
    // A move that hardly shifts the origin and turns the axis by less than about 1e-6 radians
    // counts as standing at its start. Both have to be small, since a turn alone can sweep far.
    if (travel.SquaredLength() < standing * standing && turn.SquaredLength() < squaredAngleTolerance)
    {
        SetPosition(start);
        return;
    }

    // Comes before m_motion and m_moving are set, so when the kernel refuses the move they keep
    // their former values.
    m_shapeMotion = TranslateKernelFailures(
        [&]
        {
            return prof::Bewegung(start.GetOrigin().GetCoordinates(), start.GetAxis().GetCoordinates(),
                                  end.GetOrigin().GetCoordinates(), end.GetAxis().GetCoordinates(),
                                  prof::Turning::AlongChord);
        });
    m_motion = move;
    m_moving = true;

    // The axis is a(t) / |a(t)| with a(t) = axis + t turn, so its points bulge from a straight path where |a(t)| < 1,
    // most of all halfway.
    const double squaredTurn = turn.SquaredLength();
    const double middle = 0.5 * (m_bottom + m_top);
    // The length of a(t) halfway between two unit axes. A turn by 90 degrees has a squared turn of
    // 2, which gives about 0.707.
    const double shortestAxis = std::sqrt(1.0 - 0.25 * squaredTurn);
    m_sweep.start = start.GetAxisPoint(middle);
    m_sweep.travel = end.GetAxisPoint(middle) - m_sweep.start;
    const double squaredLength = m_sweep.travel.SquaredLength();
    m_sweep.perSquaredLength = squaredLength > 0.0 ? 1.0 / squaredLength : 0.0;
    // A sphere round the middle of the axis holds the whole primitive, and the second term covers
    // the bulge of its path. Heights 0 to 80 with radius 30 give 50, and a turn by 90 degrees adds
    // about 11.7.
    m_sweep.reach = std::hypot(0.5 * (m_top - m_bottom), m_largestRadius) + std::abs(middle) * (1.0 - shortestAxis);

    // A point's height above the bottom has the sign of (point - origin(t)) a(t) - bottom |a(t)|. That is at most the
    // quadratic with 1 or |a(t)|^2 in the place of |a(t)|, which lies between the two.
    const double fall = std::max(m_bottom, 0.0) * squaredTurn;
    m_sweep.axis = start.GetAxis();
    m_sweep.turn = turn;
    // These are the coefficients of t and t^2 that don't depend on the point. As |a(t)|^2 = 1 - t
    // (1 - t) squaredTurn, a positive bottom adds fall to one and takes it from the other. A
    // bottom of 10 and a squared turn of 0.04 give 0.4, which raises the bound by 0.1 halfway.
    m_sweep.rise[0] = fall - DotProduct(travel, start.GetAxis());
    m_sweep.rise[1] = -fall - DotProduct(travel, turn);
    // The quadratic bounds the height times |a(t)|, so the limit is scaled by the smallest |a(t)|
    // to hold for the whole move.
    m_sweep.touching = touching * shortestAxis;
}

bool kxCollAnalyticGeo::NeedsSubdivision(int minimumPieces) const
{
    return m_moving &&
           (minimumPieces > 1 || CountMovePieces(m_motion, m_subdivisionHeight, m_tolerance.GetTolerance() / 4.0) > 1);
}

kxDynamicPosVector kxCollAnalyticGeo::GetDynamicPositions(int minimumPieces) const
{
    if (!NeedsSubdivision(minimumPieces))
        return {};
    const int pieces = CountMovePieces(m_motion, m_subdivisionHeight, m_tolerance.GetTolerance() / 4.0);
    // The caller's minimum can only raise the number: 3 needed pieces and a minimum of 5 give 5.
    return kxDynamicPosVector(m_motion, std::max(pieces, minimumPieces));
}

// True proves that the point stays at or below the base plane during the whole move. False proves
// nothing, because the quadratic is only an upper bound.
bool kxCollAnalyticGeo::IsBelowMovingBase(const Point& point) const
{
    const Point fromOrigin = point - m_motion.GetStart().GetOrigin();
    return StaysBelow(DotProduct(fromOrigin, m_sweep.axis) - m_bottom,
                      DotProduct(fromOrigin, m_sweep.turn) + m_sweep.rise[0], m_sweep.rise[1], m_sweep.touching);
}

/// For a primitive at rest: whether the triangle lies above, below or beside the cylinder round the primitive.
bool kxCollAnalyticGeo::IsOutOfReach(const collTri& triangle) const
{
    const double radius = triangle.GetSphereRadius();
    if (radius > 0.0)
    {
        const Point center = triangle.GetSphereCenter() - m_position.GetOrigin();
        const double height = DotProduct(center, m_position.GetAxis());
        const double reach = radius + m_largestRadius;
        // By Pythagoras, the squared distance from the axis is the squared distance from the
        // origin less the squared height.
        if (height < m_bottom - radius || height > m_top + radius ||
            center.SquaredLength() - height * height > reach * reach)
            return true;
    }
    int below = 0;
    int above = 0;
    for (std::size_t i = 0; i < 3; ++i)
    {
        const double height = DotProduct(triangle.GetVertex(i) - m_position.GetOrigin(), m_position.GetAxis());
        // The ends differ on purpose in the comparison: a triangle lying in the bottom plane is
        // out of reach, while one in the top plane stays in and is left to GetSinking.
        below += height <= m_bottom + touching;
        above += height > m_top + touching;
    }
    return below == 3 || above == 3;
}

// Tells how far a triangle that lies at the top plane has to be lowered to be clearly inside, or 0
// for others. With the top at 10, a triangle flat in that plane sinks by 3e-9. The middle height
// is the limit for very flat primitives, so the triangle isn't pushed out through the bottom.
double kxCollAnalyticGeo::GetSinking(const collTri& triangle) const
{
    const auto heightOf = [&](std::size_t i)
    { return DotProduct(triangle.GetVertex(i) - m_position.GetOrigin(), m_position.GetAxis()); };
    // Beyond rounding, and beyond the rim that a cavity leaves free at its opening.
    const double inside = std::max(m_top - 3.0 * touching, 0.5 * (m_bottom + m_top));
    // One corner this low already settles it, which spares most triangles the other two heights.
    if (heightOf(0) <= inside)
        return 0.0;
    const double lowest = std::min({heightOf(0), heightOf(1), heightOf(2)});
    return lowest > inside && lowest <= m_top + touching ? lowest - inside : 0.0;
}

bool kxCollAnalyticGeo::CollidesAtRest(const collTri& triangle) const
{
    if (IsOutOfReach(triangle))
        return false;
    const double sinking = GetSinking(triangle);
    if (sinking == 0.0)
        return TouchesTriangle(triangle);
    const Point down = -sinking * m_position.GetAxis();
    const Point sunk[] = {triangle.GetVertex(0) + down, triangle.GetVertex(1) + down, triangle.GetVertex(2) + down};
    return TouchesTriangle(collTri(triangle, &sunk[0], &sunk[1], &sunk[2]));
}

bool kxCollAnalyticGeo::IsOutOfSweep(const collTri& triangle) const
{
    const double radius = triangle.GetSphereRadius();
    if (radius > 0.0)
    {
        const Point center = triangle.GetSphereCenter() - m_sweep.start;
        // The point of the straight path that is nearest to the sphere's centre. Without travel
        // the factor is 0, so t is 0 and the start is used.
        const double t = std::clamp(DotProduct(center, m_sweep.travel) * m_sweep.perSquaredLength, 0.0, 1.0);
        const double reach = radius + m_sweep.reach;
        if ((center - t * m_sweep.travel).SquaredLength() > reach * reach)
            return true;
    }
    // What lies below a plane is convex, so three corners below the base at each moment keep the
    // whole triangle there.
    return IsBelowMovingBase(triangle.GetVertex(0)) && IsBelowMovingBase(triangle.GetVertex(1)) &&
           IsBelowMovingBase(triangle.GetVertex(2));
}

kxCheckRes kxCollAnalyticGeo::CheckPointImpl(const Point& point, double t0, double t1) const
{
    if (!m_moving)
        return kxCheckRes::AtRest(ContainsPoint(point));
    if (IsBelowMovingBase(point))
        return {};
    prof::Punkt simplex(point.GetCoordinates());
    double interval[2];
    return MakeCheckRes(m_shapeMotion.CheckSimplex(*m_shape, simplex, interval, t0, t1), interval);
}

kxCheckRes kxCollAnalyticGeo::CheckTriangleImpl(const collTri& triangle, double t0, double t1) const
{
    if (!m_moving)
        return kxCheckRes::AtRest(CollidesAtRest(triangle));
    kxCheckRes result;
    // Has to follow the test for rest, because the sweep is only filled in by SetMotion.
    if (IsOutOfSweep(triangle))
        return result;
    VisitSimplices(triangle,
                   [&](prof::Simplex& simplex)
                   {
                       double interval[2];
                       if (m_shapeMotion.CheckSimplex(*m_shape, simplex, interval, t0, t1) != 0)
                           result.AddContact(interval[0], interval[1]);
                   });
    return result;
}

// Takes the contact of the simplex with the smallest distance; on a tie the first one visited
// wins. The frame comes from the caller, so the primitive's own position and motion play no part.
Point kxCollAnalyticGeo::FindContactPoint(const kxFrame& frame, const collTri& triangle) const
{
    return TranslateKernelFailures(
        [&]
        {
            const prof::ToolPlacement placement(frame.GetOrigin().GetCoordinates(), frame.GetAxis().GetCoordinates());
            Point nearest;
            double smallest = std::numeric_limits<double>::infinity();
            VisitSimplices(triangle,
                           [&](prof::Simplex& simplex)
                           {
                               Point contact;
                               const double distance =
                                   simplex.ContactToTool(placement, *m_shape, contact.GetCoordinates());
                               if (distance < smallest)
                               {
                                   smallest = distance;
                                   nearest = contact;
                               }
                           });
            return nearest;
        });
}

bool kxCollAnalyticGeo::ContainsPoint(const Point& point) const
{
    double direction[3];
    // A distance of 0 counts, so points on the surface are contained.
    return prof::Punkt(point.GetCoordinates()).DistanceToTool(m_placement, *m_shape, direction) <= 0.0;
}

bool kxCollAnalyticGeo::TouchesTriangle(const collTri& triangle) const
{
    // Most triangles have a corner in the shape, or lie beyond the shape's tangent plane next to a corner.
    const Point corners[] = {ToFrame(triangle.GetVertex(0)), ToFrame(triangle.GetVertex(1)),
                             ToFrame(triangle.GetVertex(2))};
    for (const Point& corner : corners)
    {
        Point normal;
        double distance;
        m_shape->DistanceToPoint(corner.GetCoordinates(), nullptr, nullptr, nullptr, nullptr, normal.GetCoordinates(),
                                 distance);
        if (distance <= 0.0)
            return true;
        const double lowest =
            std::min({DotProduct(normal, corners[0]), DotProduct(normal, corners[1]), DotProduct(normal, corners[2])});
        // The support is how far the shape reaches along the normal. If even the triangle's lowest
        // corner lies beyond it, a plane separates the two: a cylinder of radius 5 reaches 5
        // sideways, so a triangle starting at 5.1 is clear. Cases within the margin go on to the
        // full test.
        if (lowest > m_shape->Support(normal.z, prof::Length2d(normal.GetCoordinates())) + 2.0 * touching)
            return false;
    }

    bool touches = false;
    VisitSimplices(triangle,
                   [&](prof::Simplex& simplex)
                   {
                       double direction[3];
                       // Once one simplex touches, the short circuit spares the others their
                       // distance computation.
                       touches = touches || simplex.DistanceToTool(m_placement, *m_shape, direction) <= 0.0;
                   });
    return touches;
}

} // namespace cc
