/*
 * Blends and turns moves that have a side vector beside the tool axis. Only the side's angle is
 * stored, so the code rebuilds the side from the angle and the current axis, works on the vectors
 * and converts back with AngleFromSideVector. An angle therefore has a meaning only with the axis
 * it was computed for, and the two must change together.
 */
#include "cadcam/moves/cnc/kx6axMove.h"

#include "cadcam/moves/cnc/MoveTolerance.h"

#include <numbers>

namespace cadcam
{

namespace
{

using Vector = kxCNCMove::Vector;

struct Frame
{
    Vector up;
    Vector side;
};

bool IsTiny(const Vector& vector)
{
    // This is the squared length, so the limit on the length itself is the square root of
    // moveTolerance.
    return vector.SquaredLength() <= moveTolerance;
}

/// The part of the side that is perpendicular to up, of unit length.
Vector MakePerpendicular(const Vector& side, const Vector& up)
{
    // Takes away the side's share along up: for up (0, 0, 1) and side (0.6, 0, 0.8) the inner
    // product is (0, -1, 0) and the result (1, 0, 0). A side along up leaves a zero vector, which
    // can't be normalised.
    return CrossProduct(up, CrossProduct(side, up).GetNormalized()).GetNormalized();
}

/// Half a turn in the plane of a's axis and side, of which the share is done.
Frame SwingThroughSide(const kx6axMove& a, const kx6axMove& b, double share)
{
    const Vector side = a.GetSideVector();
    // The pivot is perpendicular to both the axis and the side and stays fixed, so crossing the
    // new up with it carries the side along rigidly. A share of 0 gives back the first frame.
    const Vector pivot = CrossProduct(side, a.GetOrientation()).GetNormalized();
    const bool backwards = IsTiny(side + b.GetSideVector()) != (side.z < 0);
    const double angle = (backwards ? -share : share) * std::numbers::pi;
    const Vector up = (std::sin(angle) * side + std::cos(angle) * a.GetOrientation()).GetNormalized();
    return {up, CrossProduct(up, pivot).GetNormalized()};
}

/// Not yet perpendicular to up. Where the weighted sum would pass through zero, it turns about up.
Vector BlendSides(double weightA, const kx6axMove& a, double weightB, const kx6axMove& b, const Vector& up)
{
    const Vector sideA = a.GetSideVector();
    const Vector sideB = b.GetSideVector();
    if (IsTiny(sideA - sideB))
        return sideA;
    const bool opposite = IsTiny(sideA + sideB);
    // The second test finds frames whose third axes are opposite. With up (0, 0, 1), side (1, 0,
    // 0) against up (1, 0, 0), side (0, 0, 1), the halfway sum of the sides lies along the halfway
    // up, and nothing perpendicular would remain.
    if (!opposite && !IsTiny(CrossProduct(a.GetOrientation(), sideA) + CrossProduct(b.GetOrientation(), sideB)))
        return weightA * sideA + weightB * sideB;

    // Dividing by the sum makes this a share of half a turn whatever the scale of the weights: 1
    // and 3 give 135 degrees.
    const double angle = (opposite ? 1 : -1) * weightB / (weightA + weightB) * std::numbers::pi;
    const Vector start = MakePerpendicular(sideA, up);
    return std::cos(angle) * start + std::sin(angle) * CrossProduct(up, start);
}

Frame InterpolateFrames(double weightA, const kx6axMove& a, double weightB, const kx6axMove& b)
{
    if (IsTiny(a.GetOrientation() + b.GetOrientation()))
        return SwingThroughSide(a, b, weightB / (weightA + weightB));
    const Vector up = (weightA * a.GetOrientation() + weightB * b.GetOrientation()).GetNormalized();
    // The empty side becomes NoRotationAngle in the constructor that calls this.
    if (!a.HasRotationAngle() || !b.HasRotationAngle())
        return {up, {}};
    return {up, MakePerpendicular(BlendSides(weightA, a, weightB, b, up), up)};
}

} // namespace

kx6axMove::kx6axMove(const Vector& position, const Vector& orientation, const Vector& auxPoint,
                     const Vector& auxDirection, std::uint64_t auxId, bool hasAuxData, double feedRate, bool rapid,
                     std::int32_t collisionState, double originalPathParameter, const Vector& side)
    : kx6axMove(position, orientation, auxPoint, auxDirection, auxId, hasAuxData, feedRate, rapid, collisionState,
                originalPathParameter, AngleFromSideVector(orientation, side))
{
}

kx6axMove::kx6axMove(const Vector& position, const Vector& orientation, const Vector& auxPoint,
                     const Vector& auxDirection, std::uint64_t auxId, bool hasAuxData, double feedRate, bool rapid,
                     std::int32_t collisionState, double originalPathParameter, double rotationAngle)
    : kx5axMove(position, orientation, auxPoint, auxDirection, auxId, hasAuxData, feedRate, rapid, collisionState,
                originalPathParameter),
      m_rotationAngle(rotationAngle)
{
}

// The position and orientation only fill the auxiliary fields while the flag is false. A later
// SetAuxPoint would make that orientation count as the auxiliary direction.
kx6axMove::kx6axMove(const kxCNCMove& move, const Vector& side)
    : kx6axMove(kx5axMove(move, move.GetPosition(), move.GetOrientation(), 0, false), side)
{
}

kx6axMove::kx6axMove(const kx5axMove& move, const Vector& side)
    : kx5axMove(move), m_rotationAngle(AngleFromSideVector(move.GetOrientation(), side))
{
}

kx6axMove::kx6axMove(double weightA, const kx6axMove& a, double weightB, const kx6axMove& b)
{
    const Frame frame = InterpolateFrames(weightA, a, weightB, b);
    kxCNCMove::SetPosition(weightA * a.GetPosition() + weightB * b.GetPosition());
    // Stores the axis directly, as the angle for it is computed from the same frame on the next
    // line.
    kxCNCMove::SetOrientation(frame.up);
    m_rotationAngle = AngleFromSideVector(frame.up, frame.side);

    if (a.IsRapid() == b.IsRapid())
        SetFeedRate(weightA * a.GetFeedRate() + weightB * b.GetFeedRate());
    else
        SetFeedRate((a.IsRapid() ? b : a).GetFeedRate());
    SetRapid(a.IsRapid() && b.IsRapid());
    SetCollisionState(b.GetCollisionState());
    SetOriginalPathParameter(weightA * a.GetOriginalPathParameter() + weightB * b.GetOriginalPathParameter());
    InterpolateAuxData(weightA, a, weightB, b);
}

void kx6axMove::SetOrientation(const Vector& orientation)
{
    // Must be read before the axis changes, since GetSideVector combines the stored angle with the
    // current orientation.
    const Vector side = GetSideVector();
    const Vector up = orientation.GetNormalized();
    if (HasRotationAngle())
        m_rotationAngle = AngleFromSideVector(up, MakePerpendicular(side, up));
    kxCNCMove::SetOrientation(up);
}

kx6axMove::Vector kx6axMove::GetSideVector() const
{
    return HasRotationAngle() ? SideVectorFromAngle(GetOrientation(), m_rotationAngle) : Vector();
}

} // namespace cadcam
