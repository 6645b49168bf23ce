// The records of moves that are given by the values of a machine's axes.

#include "cadcam/serialize/BasicValues.h"
#include "cadcam/serialize/types/kxBICadcamTypes.h"
#include "cadcam/serialize/types/kxBOCadcamTypes.h"
#include "misc/errors/kxcadcamException.h"

#include <limits>

namespace cadcam
{

using misc::kxBinInputStream;
using misc::kxBinOutputStream;

namespace
{

// Fields came into the record one by one. ReadPoolRecord compares the stream's version with these
// before it touches a field, as an older stream has no bytes for it.
constexpr std::uint32_t floatValuesSince = 133;
constexpr std::uint32_t integerSince = 204;
constexpr std::uint32_t attributesSince = 366;
constexpr std::uint32_t secondFlagSince = 417;
constexpr std::uint32_t secondTextSince = 787;
constexpr std::uint32_t thirdFlagSince = 856;

// Given to moves from streams below version 204, which don't store the integer.
constexpr int integerOfOldVersions = 8;

} // namespace

kxBinInputStream& kxBICadcamTypes2::ReadPoolRecord(kxAxesMove& move)
{
    const std::uint64_t axisCount = m_basic.ReadSize();
    // The move keeps its count in 16 bits. Without this check 65536 would become 0 in the cast,
    // while the loop below would still set 65536 values.
    if (axisCount > std::numeric_limits<std::uint16_t>::max())
        throw kxcadcamException(kxcadcamException::indexOutOfBounds);
    // Starts from a new move, so that nothing is left of the former content, such as a second text
    // that an old stream can't replace. ReadPoolRecordList relies on this.
    move = kxAxesMove(static_cast<std::uint16_t>(axisCount));
    // Below version 133 the values are doubles. They must be read in that width and are narrowed
    // only then.
    for (std::size_t axis = 0; axis < axisCount; ++axis)
        move.SetAxisValue(axis, m_version >= floatValuesSince ? ReadValue<float>(m_basic)
                                                              : float(ReadValue<double>(m_basic)));

    move.SetFirstText(ReadValue<misc::kxstring>(m_basic));
    if (m_version >= secondTextSince)
        move.SetSecondText(ReadValue<misc::kxstring>(m_basic));
    move.SetFirstFlag(ReadValue<bool>(m_basic));
    move.SetFirstReal(ReadValue<float>(m_basic));
    move.SetSecondReal(ReadValue<float>(m_basic));
    move.SetThirdReal(ReadValue<float>(m_basic));
    move.SetInteger(m_version >= integerSince ? ReadValue<int>(m_basic) : integerOfOldVersions);
    // For old versions the count is 0 and nothing is read for it.
    for (std::uint64_t count = m_version >= attributesSince ? m_basic.ReadSize() : 0; count > 0; --count)
    {
        kxExtendedMoveAttribute* attribute = nullptr;
        ReadExtendedMoveAttribute(attribute);
        // The attribute was made by the call above; the pointer takes it over.
        move.GetAttributes().push_back(misc::kxAutoPointer<kxExtendedMoveAttribute>(attribute));
    }
    // The version is tested first, so an old stream isn't read at all and the flag becomes false.
    // The same holds for the next line.
    move.SetSecondFlag(m_version >= secondFlagSince && ReadValue<bool>(m_basic));
    move.SetThirdFlag(m_version >= thirdFlagSince && ReadValue<bool>(m_basic));
    return m_stream;
}

// Writes the newest layout without looking at a version, so each new field belongs at the same
// place here and in ReadPoolRecord.
kxBinOutputStream& kxBOCadcamTypes::operator<<(const kxAxesMove& move)
{
    WriteCount(m_basic, move.GetAxisCount());
    for (const float value : move.GetAxisValues())
        m_basic << value;
    WriteFields(m_basic, move.GetFirstText(), move.GetSecondText(), move.GetFirstFlag(), move.GetFirstReal(),
                move.GetSecondReal(), move.GetThirdReal(), move.GetInteger());
    WriteCount(m_basic, move.GetAttributes().size());
    for (const auto& attribute : move.GetAttributes())
        *this << *attribute;
    WriteFields(m_basic, move.GetSecondFlag(), move.GetThirdFlag());
    return m_stream;
}

kxBinInputStream& kxBICadcamTypes2::ReadPoolRecordList(misc::kxMemoryPoolList<kxAxesMove>& moves)
{
    // One move serves the whole loop, since ReadPoolRecord replaces it each time. The list isn't
    // emptied first: new moves are appended, and those read before a failure stay.
    kxAxesMove move;
    for (std::uint64_t count = m_basic.ReadSize(); count > 0; --count)
    {
        ReadPoolRecord(move);
        moves.push_back(move);
    }
    return m_stream;
}

kxBinOutputStream& kxBOCadcamTypes::operator<<(const misc::kxMemoryPoolList<kxAxesMove>& moves)
{
    WriteCount(m_basic, moves.size());
    for (const kxAxesMove& move : moves)
        *this << move;
    return m_stream;
}

} // namespace cadcam
