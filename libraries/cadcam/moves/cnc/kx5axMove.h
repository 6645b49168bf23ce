#pragma once

#include "cadcam/moves/cnc/kxCNCMove.h"

namespace cadcam
{

/// A move of a machine that tilts the tool. It may carry auxiliary data: a point, a direction and
/// an identifier (0 for none), which count only once the point is set.
class kx5axMove : public kxCNCMove
{
public:
    kx5axMove() = default;
    explicit kx5axMove(const kxCNCMove& move) : kxCNCMove(move) {}
    kx5axMove(const kxCNCMove& move, const Vector& auxPoint, const Vector& auxDirection, std::uint64_t auxId,
              bool hasAuxData);
    kx5axMove(const Vector& position, const Vector& orientation, const Vector& auxPoint, const Vector& auxDirection,
              std::uint64_t auxId, bool hasAuxData, double feedRate, bool rapid, std::int32_t collisionState,
              double originalPathParameter);
    /// Between two moves; with auxiliary data when both have them.
    kx5axMove(double weightA, const kx5axMove& a, double weightB, const kx5axMove& b);

    void AcceptVisitor(kxCNCMoveVisitorSetter& visitor) override { visitor.Visit(*this); }
    void AcceptConstVisitor(kxCNCMoveVisitor& visitor) const override { visitor.Visit(*this); }

    bool operator==(const kx5axMove& other) const;

    bool HasAuxData() const { return m_hasAuxData; }
    const Vector& GetAuxPoint() const { return m_auxPoint; }
    void SetAuxPoint(const Vector& point)
    {
        m_auxPoint = point;
        m_hasAuxData = true;
    }
    const Vector& GetAuxDirection() const { return m_auxDirection; }
    void SetAuxDirection(const Vector& direction) { m_auxDirection = direction; }
    std::uint64_t GetAuxId() const { return m_auxId; }
    void SetAuxId(std::uint64_t id) { m_auxId = id; }

protected:
    void InterpolateAuxData(double weightA, const kx5axMove& a, double weightB, const kx5axMove& b);

private:
    Vector m_auxPoint;
    Vector m_auxDirection;
    std::uint64_t m_auxId = 0;
    bool m_hasAuxData = false;
};

} // namespace cadcam
