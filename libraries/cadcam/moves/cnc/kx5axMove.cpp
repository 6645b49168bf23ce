/*
 * Builds, blends and compares moves that may carry auxiliary data, leaving position, axis and feed
 * to the base class. Blending and equality both consult m_hasAuxData first, so values stored
 * behind a false flag reach neither result.
 */
#include "cadcam/moves/cnc/kx5axMove.h"

#include "cadcam/moves/cnc/MoveTolerance.h"

namespace cadcam
{

kx5axMove::kx5axMove(const kxCNCMove& move, const Vector& auxPoint, const Vector& auxDirection, std::uint64_t auxId,
                     bool hasAuxData)
    : kxCNCMove(move), m_auxPoint(auxPoint), m_auxDirection(auxDirection), m_auxId(auxId), m_hasAuxData(hasAuxData)
{
}

kx5axMove::kx5axMove(const Vector& position, const Vector& orientation, const Vector& auxPoint,
                     const Vector& auxDirection, std::uint64_t auxId, bool hasAuxData, double feedRate, bool rapid,
                     std::int32_t collisionState, double originalPathParameter)
    : kx5axMove(kxCNCMove(position, orientation, feedRate, rapid, collisionState, originalPathParameter), auxPoint,
                auxDirection, auxId, hasAuxData)
{
}

kx5axMove::kx5axMove(double weightA, const kx5axMove& a, double weightB, const kx5axMove& b)
    : kxCNCMove(weightA, a, weightB, b)
{
    InterpolateAuxData(weightA, a, weightB, b);
}

void kx5axMove::InterpolateAuxData(double weightA, const kx5axMove& a, double weightB, const kx5axMove& b)
{
    m_hasAuxData = a.m_hasAuxData && b.m_hasAuxData;
    m_auxPoint = m_hasAuxData ? weightA * a.m_auxPoint + weightB * b.m_auxPoint : Vector();
    // The weighted direction isn't normalised: halfway between (1, 0, 0) and (0, 1, 0) it is (0.5,
    // 0.5, 0), about 0.71 long.
    m_auxDirection = m_hasAuxData ? weightA * a.m_auxDirection + weightB * b.m_auxDirection : Vector(0, 0, 1);
    // Identifiers can't be blended, so one survives only if both moves share it; 7 and 9 give 0.
    m_auxId = m_hasAuxData && a.m_auxId == b.m_auxId ? a.m_auxId : 0;
}

bool kx5axMove::operator==(const kx5axMove& other) const
{
    if (!kxCNCMove::operator==(other) || m_hasAuxData != other.m_hasAuxData)
        return false;
    // Identifiers must match exactly, while the point and the direction may differ within the
    // tolerance.
    return !m_hasAuxData || (ValuesAgree(m_auxPoint, other.m_auxPoint) &&
                             ValuesAgree(m_auxDirection, other.m_auxDirection) && m_auxId == other.m_auxId);
}

} // namespace cadcam
