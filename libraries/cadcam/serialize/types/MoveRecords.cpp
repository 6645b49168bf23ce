// A move's record: its tag; position, feed, rapid flag, collision state, orientation and original path
// parameter; from five axes on the auxiliary data behind their flag; with six axes the angle.

#include "cadcam/moves/cnc/kx3axMove.h"
#include "cadcam/moves/cnc/kx6axMove.h"
#include "cadcam/serialize/BasicValues.h"
#include "cadcam/serialize/types/kxBICadcamTypes.h"
#include "cadcam/serialize/types/kxBOCadcamTypes.h"

#include <algorithm>
#include <numbers>

namespace cadcam
{

using misc::kxBinInputStream;

namespace
{

using Vector = kxCNCMove::Vector;

// Stored in the streams, so the numbers must stay. They choose the class of the move, while the
// version chooses the layout of its body.
enum class MoveTag : int
{
    PositionOnly = 0, ///< three axes, up to version 6
    FiveAxes = 1,
    ThreeAxes = 2,
    SixAxes = 3
};

// The second layout covers versions 5 and 6, the third all from 7 on. Each reader class hands
// versions below its own layout to its base class.
constexpr std::uint32_t secondLayoutSince = 5;
constexpr std::uint32_t thirdLayoutSince = 7;
constexpr std::uint32_t noLegacyValueSince = 80;
constexpr std::uint32_t auxIdSince = 91;
constexpr std::uint32_t pathParameterSince = 175;

/// Of the bodies before the third layout.
constexpr int threeAxesRecordVersion = 0;
// A five-axis body of version 5 or 6 holds two such numbers: this one first, then the 0 of the
// body inside it.
constexpr int fiveAxesRecordVersion = 2;

[[noreturn]] void ThrowUnknownMove()
{
    throw kxcadcamException(kxcadcamException::unknownMoveType);
}

// The smart pointer holds the move while its body is read, so a read that throws frees it. Only a
// complete move is released to the caller.
template <class Move, class ReadBody>
kxCNCMove* Create(const ReadBody& readBody)
{
    auto move = std::make_unique<Move>();
    readBody(*move);
    return move.release();
}

/// A float with six decimals can't hold NoRotationAngle, and holds a half turn as a little more than
/// a move allows.
double MendShortAngle(double angle)
{
    // Half a turn with six decimals is 3.141593, about 0.00000035 above pi. That lies within this
    // margin and is clamped to pi, while 3.15 is returned unchanged.
    constexpr double rounding = 1e-6;
    // Rounding can push the stored constant below its true value, so anything lower is turned back
    // into it.
    if (angle < NoRotationAngle)
        return NoRotationAngle;
    return std::abs(angle) <= std::numbers::pi + rounding ? std::clamp(angle, -std::numbers::pi, std::numbers::pi)
                                                          : angle;
}

} // namespace

// Versions 3 and 4

kxBinInputStream& kxBICadcamTypes::ReadMove(kxCNCMove*& move)
{
    // Also used for six axes, whose record has no angle in these versions and otherwise equals
    // that for five.
    const auto readFiveAxes = [this](kx5axMove& body) { Read5axMove(body); };
    const auto tag = ReadValue<MoveTag>(m_basic);
    if (tag == MoveTag::PositionOnly)
        move = Create<kx3axMove>([this](kx3axMove& body) { Read3axMove(body); });
    else if (tag == MoveTag::FiveAxes)
        move = Create<kx5axMove>(readFiveAxes);
    else if (tag == MoveTag::SixAxes)
        move = Create<kx6axMove>(readFiveAxes);
    else
        ThrowUnknownMove();
    return m_stream;
}

// The raw pointer is set only when the read succeeds, and then goes straight into the shared one.
MovePointer kxBICadcamTypes::ReadSharedMove()
{
    kxCNCMove* move = nullptr;
    ReadMove(move);
    return MovePointer(move);
}

// Checks the number at the start of an old body. Another value means that the body can't be read
// as expected, so nothing after it is touched.
void kxBICadcamTypes::ExpectRecordVersion(int version)
{
    if (ReadValue<int>(m_basic) != version)
        throw kxcadcamException(kxcadcamException::versionMismatch);
}

kxBinInputStream& kxBICadcamTypes::ReadMoveData(kxCNCMove& move)
{
    move.SetFeedRate(ReadValue<double>(m_basic));
    move.SetRapid(ReadValue<bool>(m_basic));
    // Older streams have an int between the rapid flag and the collision state. It must be read to
    // get past it, but isn't used.
    if (m_version < noLegacyValueSince)
        ReadValue<int>(m_basic);
    move.SetCollisionState(ReadValue<int>(m_basic));
    return m_stream;
}

// The common start of the bodies before version 7. It has no orientation, which Read5axMove reads
// after it.
void kxBICadcamTypes::ReadOldMoveBody(kxCNCMove& move)
{
    ExpectRecordVersion(threeAxesRecordVersion);
    move.SetPosition(ReadValue<Vector>(m_basic));
    ReadMoveData(move);
}

void kxBICadcamTypes::ReadAuxData(kx5axMove& move)
{
    // Without the flag nothing follows, and the move keeps the state it was made with.
    if (!ReadValue<bool>(m_basic))
        return;
    move.SetAuxPoint(ReadValue<Vector>(m_basic));
    move.SetAuxDirection(ReadValue<Vector>(m_basic));
    // Streams of versions below 91 have the point and the direction, but no id.
    if (m_version >= auxIdSince)
        move.SetAuxId(m_basic.ReadSize());
}

kxBinInputStream& kxBICadcamTypes::Read3axMove(kx3axMove& move)
{
    move.SetPosition(ReadValue<Vector>(m_basic));
    return m_stream;
}

kxBinInputStream& kxBICadcamTypes::Read5axMove(kx5axMove& move)
{
    ReadOldMoveBody(move);
    move.SetOrientation(ReadValue<Vector>(m_basic));
    ReadAuxData(move);
    return m_stream;
}

// Versions 5 and 6, whose tags and six-axis body have lasted

kxBinInputStream& kxBICadcamTypes1::ReadMove(kxCNCMove*& move)
{
    if (m_version < secondLayoutSince)
        return kxBICadcamTypes::ReadMove(move);
    // PositionOnly is accepted only below version 7. Its body is read by the base class, named
    // explicitly, because this class's Read3axMove would expect a whole old body instead of a mere
    // position.
    const auto tag = ReadValue<MoveTag>(m_basic);
    if (tag == MoveTag::ThreeAxes)
        move = Create<kx3axMove>([this](kx3axMove& body) { Read3axMove(body); });
    else if (tag == MoveTag::FiveAxes)
        move = Create<kx5axMove>([this](kx5axMove& body) { Read5axMove(body); });
    else if (tag == MoveTag::SixAxes)
        move = Create<kx6axMove>([this](kx6axMove& body) { Read6axMove(body); });
    else if (tag == MoveTag::PositionOnly && m_version < thirdLayoutSince)
        move = Create<kx3axMove>([this](kx3axMove& body) { kxBICadcamTypes::Read3axMove(body); });
    else
        ThrowUnknownMove();
    return m_stream;
}

kxBinInputStream& kxBICadcamTypes1::Read3axMove(kx3axMove& move)
{
    if (m_version < secondLayoutSince)
        return kxBICadcamTypes::Read3axMove(move);
    // From version 5 on a three-axis move has feed, rapid flag and collision state as well, and no
    // longer only a position.
    ReadOldMoveBody(move);
    return m_stream;
}

kxBinInputStream& kxBICadcamTypes1::Read5axMove(kx5axMove& move)
{
    // The outer number stands in front of the body that the base class reads, so it has to be
    // taken first.
    if (m_version >= secondLayoutSince)
        ExpectRecordVersion(fiveAxesRecordVersion);
    return kxBICadcamTypes::Read5axMove(move);
}

kxBinInputStream& kxBICadcamTypes1::Read6axMove(kx6axMove& move)
{
    Read5axMove(move);
    // Before version 5 the stream has no angle, and the move keeps the one it was made with.
    if (m_version >= secondLayoutSince)
    {
        const double angle = ReadValue<double>(m_basic);
        // Only the short layout rounds the angle. In the other one it is taken as it is.
        move.SetRotationAngle(m_basic.shortLayout ? MendShortAngle(angle) : angle);
    }
    return m_stream;
}

// From version 7

kxBinInputStream& kxBICadcamTypes2::ReadMoveData(kxCNCMove& move)
{
    // An old body reads its position and orientation itself, so only the fields in between are
    // left to read here.
    if (m_version < thirdLayoutSince)
        return kxBICadcamTypes1::ReadMoveData(move);
    // From version 7 on all kinds of moves share this block, so even a three-axis move stores an
    // orientation.
    move.SetPosition(ReadValue<Vector>(m_basic));
    kxBICadcamTypes1::ReadMoveData(move);
    move.SetOrientation(ReadValue<Vector>(m_basic));
    if (m_version >= pathParameterSince)
        move.SetOriginalPathParameter(ReadValue<double>(m_basic));
    return m_stream;
}

kxBinInputStream& kxBICadcamTypes2::Read3axMove(kx3axMove& move)
{
    // For three axes the shared block is the whole body.
    return m_version < thirdLayoutSince ? kxBICadcamTypes1::Read3axMove(move) : ReadMoveData(move);
}

kxBinInputStream& kxBICadcamTypes2::Read5axMove(kx5axMove& move)
{
    if (m_version < thirdLayoutSince)
        return kxBICadcamTypes1::Read5axMove(move);
    ReadMoveData(move);
    ReadAuxData(move);
    return m_stream;
}

// Writes the newest layout. The bodies are nested: six axes are those of five plus the angle, and
// five are those of three plus the auxiliary data.
class kxBOCadcamTypes::kxBinMove final : public kxCNCMoveVisitor
{
public:
    explicit kxBinMove(kxBOCadcamTypes& writer) : m_out(writer.m_basic) {}

    void Visit(const kxCNCMove&) override { ThrowUnknownMove(); }
    void Visit(const kx3axMove& move) override { WriteThreeAxes(MoveTag::ThreeAxes, move); }
    void Visit(const kx5axMove& move) override { WriteFiveAxes(MoveTag::FiveAxes, move); }
    void Visit(const kx6axMove& move) override
    {
        // The tag is passed down, since the innermost method writes it before everything else.
        WriteFiveAxes(MoveTag::SixAxes, move);
        m_out << move.GetRotationAngle();
    }

private:
    // The order after the tag must match ReadMoveData of kxBICadcamTypes2, path parameter
    // included.
    void WriteThreeAxes(MoveTag tag, const kxCNCMove& move)
    {
        WriteFields(m_out, tag, move.GetPosition(), move.GetFeedRate(), move.IsRapid(), move.GetCollisionState(),
                    move.GetOrientation(), move.GetOriginalPathParameter());
    }

    void WriteFiveAxes(MoveTag tag, const kx5axMove& move)
    {
        WriteThreeAxes(tag, move);
        // Written even when false, because the reader expects the flag for each move with five or
        // six axes.
        m_out << move.HasAuxData();
        if (move.HasAuxData())
            WriteFields(m_out, move.GetAuxPoint(), move.GetAuxDirection(), move.GetAuxId());
    }

    misc::kxBOBasicTypes& m_out;
};

misc::kxBinOutputStream& kxBOCadcamTypes::operator<<(const kxCNCMove& move)
{
    kxBinMove visitor(*this);
    move.AcceptConstVisitor(visitor);
    return m_stream;
}

} // namespace cadcam
