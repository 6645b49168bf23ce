/*
 * Blends and compares the data common to all moves and names compensation types.
 */
#include "cadcam/moves/cnc/kxCNCMove.h"

#include "cadcam/moves/cnc/MoveTolerance.h"

namespace cadcam
{

kxCNCMove::kxCNCMove(const Vector& position, const Vector& orientation, double feedRate, bool rapid,
                     std::int32_t collisionState, double originalPathParameter)
    : m_position(position), m_orientation(orientation), m_collisionState(collisionState), m_feedRate(feedRate),
      m_originalPathParameter(originalPathParameter), m_rapid(rapid)
{
}

// The weights aren't divided by their sum, so they should add up to 1: 0.25 and 0.75 put x = 0 and
// x = 8 at 6. The compensation type isn't taken over and starts as MOVE_NORMAL.
kxCNCMove::kxCNCMove(double weightA, const kxCNCMove& a, double weightB, const kxCNCMove& b)
    : kxCNCMove(weightA * a.m_position + weightB * b.m_position,
                (weightA * a.m_orientation + weightB * b.m_orientation).GetNormalized(), b.m_feedRate, b.m_rapid,
                b.m_collisionState, weightA * a.m_originalPathParameter + weightB * b.m_originalPathParameter)
{
}

bool kxCNCMove::operator==(const kxCNCMove& other) const
{
    return ValuesAgree(m_position, other.m_position) && ValuesAgree(m_orientation, other.m_orientation) &&
           ValuesAgree(m_feedRate, other.m_feedRate) && m_rapid == other.m_rapid &&
           m_collisionState == other.m_collisionState &&
           ValuesAgree(m_originalPathParameter, other.m_originalPathParameter);
}

misc::kxstring GetCompensationTypeName(kxCNCMove::CompensationType type)
{
    constexpr const wchar_t* names[] = {L"MOVE_INVALID", L"MOVE_NORMAL", L"MOVE_COMPENSATION", L"MOVE_OFFSET"};
    // The unsigned cast lets one test catch both ends, as -1 becomes 4294967295. The value then
    // serves as index, so the names must stay in the order of the enumerators.
    if (static_cast<std::uint32_t>(type) >= std::size(names))
        throw misc::kxException(0, L"String not found");
    return names[type];
}

} // namespace cadcam
