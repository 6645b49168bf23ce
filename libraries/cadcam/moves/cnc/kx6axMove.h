#pragma once

#include "cadcam/moves/cnc/ToolFrame.h"
#include "cadcam/moves/cnc/kx5axMove.h"

namespace cadcam
{

/// A move of a machine that also turns the tool about its own axis. It stores the angle of its side
/// vector (see ToolFrame.h) and throws what the functions there throw.
class kx6axMove : public kx5axMove
{
public:
    kx6axMove() = default;
    kx6axMove(const Vector& position, const Vector& orientation, const Vector& auxPoint, const Vector& auxDirection,
              std::uint64_t auxId, bool hasAuxData, double feedRate, bool rapid, std::int32_t collisionState,
              double originalPathParameter, const Vector& side);
    /// The angle is taken unchecked.
    kx6axMove(const Vector& position, const Vector& orientation, const Vector& auxPoint, const Vector& auxDirection,
              std::uint64_t auxId, bool hasAuxData, double feedRate, bool rapid, std::int32_t collisionState,
              double originalPathParameter, double rotationAngle);
    kx6axMove(const kxCNCMove& move, const Vector& side);
    kx6axMove(const kx5axMove& move, const Vector& side);
    /// Between two moves, with a side when both have one. Between opposite orientations the axis
    /// swings through the first move's side, which it then must have (kxcadcamException 2189). It is
    /// rapid when both are; the feed of a single rapid move doesn't count.
    kx6axMove(double weightA, const kx6axMove& a, double weightB, const kx6axMove& b);

    void AcceptVisitor(kxCNCMoveVisitorSetter& visitor) override { visitor.Visit(*this); }
    void AcceptConstVisitor(kxCNCMoveVisitor& visitor) const override { visitor.Visit(*this); }

    /// The angles must be exactly equal.
    bool operator==(const kx6axMove& other) const
    {
        return kx5axMove::operator==(other) && m_rotationAngle == other.m_rotationAngle;
    }

    /// Normalises it and keeps the side as far as it is perpendicular to it. kxcadcamException 2189
    /// for a zero vector or one along the side; the move then stays as it was.
    void SetOrientation(const Vector& orientation) override;

    double GetRotationAngle() const { return m_rotationAngle; }
    void SetRotationAngle(double angle) { m_rotationAngle = angle; }
    bool HasRotationAngle() const { return m_rotationAngle != NoRotationAngle; }
    /// Zero without an angle.
    Vector GetSideVector() const;

private:
    double m_rotationAngle = NoRotationAngle;
};

} // namespace cadcam
