// An extended move attribute's record: the tag of its class, then its fields.

#include "cadcam/moves/attributes/ExtendedMoveAttributes.h"
#include "cadcam/serialize/BasicValues.h"
#include "cadcam/serialize/types/kxBICadcamTypes.h"
#include "cadcam/serialize/types/kxBOCadcamTypes.h"
#include "misc/errors/kxcadcamException.h"

namespace cadcam
{

using misc::kxBIBasicTypes;
using misc::kxBOBasicTypes;
using misc::kxstring;

namespace
{

// These numbers are stored in the streams, so they must keep their values. A new class needs a new
// number, a case in ReadAttribute and a Visit in the writer.
enum class Tag : int
{
    KeepParts = 0,
    Thread = 1,
    AdditionalInfo = 2,
    KeepPartsByLines = 3, ///< only read
    Arc = 4,
    ChuckJaws = 5,
    CustomerMove = 6,
    ShortestPathRotation = 7
};

using Point = kxTPoint3d<float>;
using Texts = std::vector<kxstring>;

/// A stream of one version.
struct Input
{
    template <class T>
    T Read()
    {
        return ReadValue<T>(basic);
    }
    /// Zero or empty in the versions that didn't store it yet.
    template <class T>
    T ReadSince(std::uint32_t first)
    {
        return version >= first ? Read<T>() : T();
    }

    // A reference, so the copies of Input that are passed around all move the same stream on.
    kxBIBasicTypes& basic;
    std::uint32_t version;
};

// A line is stored as its two end points, so the list is read as pairs of points and then
// converted.
kxKeepPartsAttribute::Lines ReadLines(Input in)
{
    kxKeepPartsAttribute::Lines lines;
    for (const auto& [start, end] : in.Read<std::vector<std::array<Point, 2>>>())
        lines.emplace_back(start, end);
    return lines;
}

kxKeepPartsAttribute ReadKeepPartsByLines(Input in)
{
    // Flag and name go into locals because they come before the lines in the stream, but after
    // them in the constructor.
    const auto flag = in.Read<bool>();
    const auto name = in.Read<kxstring>();
    return {ReadLines(in), name, flag};
}

kxKeepPartsAttribute ReadKeepParts(Input in)
{
    // The name and the flag came before the lines: a stream of version 450 has the first two, but
    // no lines.
    constexpr std::uint32_t nameSince = 427, linesSince = 477;
    const auto flag = in.ReadSince<bool>(nameSince);
    const auto name = in.ReadSince<kxstring>(nameSince);
    const auto points = in.Read<kxKeepPartsAttribute::Points>();
    return {points, in.version >= linesSince ? ReadLines(in) : kxKeepPartsAttribute::Lines(), name, flag};
}

// ReadLines takes the lines as a list of point pairs, which is why a count and then two points for
// each are written. What was read as KeepPartsByLines is stored under KeepParts, with no points.
void Write(kxBOBasicTypes& out, const kxKeepPartsAttribute& attribute)
{
    WriteFields(out, Tag::KeepParts, attribute.GetFlag(), attribute.GetName(), attribute.GetPoints());
    WriteCount(out, attribute.GetLines().size());
    for (const kx3dLine<float>& line : attribute.GetLines())
        WriteFields(out, line.GetStartPoint(), line.GetEndPoint());
}

kxThreadAttribute ReadThread(Input in)
{
    constexpr std::uint32_t flagFrom = 370, flagUpTo = 474;
    kxThreadAttribute attribute;
    attribute.SetParameter1(in.Read<double>());
    attribute.SetParameter2(in.Read<double>());
    // Streams of versions 370 to 474, both included, hold a flag here. It is read and dropped,
    // only to reach the next value; the writer doesn't store it.
    if (in.version >= flagFrom && in.version <= flagUpTo)
        in.Read<bool>();
    return attribute;
}

void Write(kxBOBasicTypes& out, const kxThreadAttribute& attribute)
{
    WriteFields(out, Tag::Thread, attribute.GetParameter1(), attribute.GetParameter2());
}

kxAdditionalInfoAttribute ReadAdditionalInfo(Input in)
{
    kxAdditionalInfoAttribute attribute;
    // Each inner list becomes one group again, in the order of the stream.
    for (const Texts& group : in.Read<std::vector<Texts>>())
        attribute.AddInfo(group);
    return attribute;
}

void Write(kxBOBasicTypes& out, const kxAdditionalInfoAttribute& attribute)
{
    WriteFields(out, Tag::AdditionalInfo, std::vector<Texts>(attribute.begin(), attribute.end()));
}

kxArcAttribute ReadArc(Input in)
{
    // The later fields came one at a time. In version 500 the first flag and value are read, while
    // the second flag is false and the second value 0, without a byte taken for them.
    constexpr std::uint32_t flag1Since = 458, value1Since = 498, flag2Since = 645, value2Since = 773;
    kxArcAttribute attribute;
    attribute.SetFirstPoint(in.Read<Point>());
    attribute.SetSecondPoint(in.Read<Point>());
    attribute.SetFlag1(in.ReadSince<bool>(flag1Since));
    attribute.SetValue1(in.ReadSince<float>(value1Since));
    attribute.SetFlag2(in.ReadSince<bool>(flag2Since));
    attribute.SetValue2(in.ReadSince<float>(value2Since));
    return attribute;
}

void Write(kxBOBasicTypes& out, const kxArcAttribute& attribute)
{
    WriteFields(out, Tag::Arc, attribute.GetFirstPoint(), attribute.GetSecondPoint(), attribute.GetFlag1(),
                attribute.GetValue1(), attribute.GetFlag2(), attribute.GetValue2());
}

/// One with a name has neither names nor a text.
kxChuckJawsStateChangeAttribute ReadChuckJaws(Input in)
{
    constexpr std::uint32_t nameSince = 905;
    // All five fields are read before the kind is chosen, because the stream holds them in either
    // case.
    const auto names = in.Read<Texts>();
    const auto state = static_cast<std::uint32_t>(in.Read<int>());
    const auto text = in.Read<kxstring>();
    const auto name = in.ReadSince<kxstring>(nameSince);
    const auto number = static_cast<std::uint32_t>(in.ReadSince<int>(nameSince));
    // The name decides. With one, the names and the text just read are dropped; without one, the
    // number is.
    if (!name.empty())
        return {name, state, number};
    kxChuckJawsStateChangeAttribute attribute(names, state);
    attribute.SetText(text);
    return attribute;
}

// Stores all fields for both kinds, as the reader takes them unconditionally from version 905 on.
void Write(kxBOBasicTypes& out, const kxChuckJawsStateChangeAttribute& attribute)
{
    WriteFields(out, Tag::ChuckJaws, attribute.GetNames(), attribute.GetState(), attribute.GetText(),
                attribute.GetName(), attribute.GetNumber());
}

kxShortestPathRotationAttribute ReadShortestPathRotation(Input in)
{
    constexpr std::uint32_t namesSince = 793;
    // Before version 793 the record is only its tag, and the list of names stays empty.
    return kxShortestPathRotationAttribute(in.ReadSince<Texts>(namesSince));
}

void Write(kxBOBasicTypes& out, const kxShortestPathRotationAttribute& attribute)
{
    WriteFields(out, Tag::ShortestPathRotation, attribute.GetNames());
}

// The caller owns the new attribute. It is created from the finished result of its reader, so a
// read that throws leaves no object behind.
kxExtendedMoveAttribute* ReadAttribute(Input in)
{
    switch (in.Read<Tag>())
    {
    case Tag::KeepParts:
        return new auto(ReadKeepParts(in));
    case Tag::Thread:
        return new auto(ReadThread(in));
    case Tag::AdditionalInfo:
        return new auto(ReadAdditionalInfo(in));
    case Tag::KeepPartsByLines:
        return new auto(ReadKeepPartsByLines(in));
    case Tag::Arc:
        return new auto(ReadArc(in));
    case Tag::ChuckJaws:
        return new auto(ReadChuckJaws(in));
    case Tag::CustomerMove:
        // This class has no fields: its tag is the whole record.
        return new kxCustomerMoveAttribute;
    case Tag::ShortestPathRotation:
        return new auto(ReadShortestPathRotation(in));
    }
    // Reached by a tag that has no case above. The length of such a record isn't known, so it
    // can't be skipped.
    throw kxcadcamException(kxcadcamException::unknownMoveType);
}

} // namespace

misc::kxBinInputStream& kxBICadcamTypes2::ReadExtendedMoveAttribute(kxExtendedMoveAttribute*& attribute)
{
    // Assigned only after the read has succeeded; on an error the caller's pointer keeps its
    // value.
    attribute = ReadAttribute({m_basic, m_version});
    return m_stream;
}

// Finds the class of an attribute by double dispatch and picks the matching Write, which puts the
// tag before the fields.
class kxBOCadcamTypes::kxBinExtendedMoveAttributeVisitor final : public kxExtendedMoveAttributeVisitor
{
public:
    explicit kxBinExtendedMoveAttributeVisitor(kxBOCadcamTypes& writer) : m_out(writer.m_basic) {}

    void Visit(const kxShortestPathRotationAttribute& attribute) override { Write(m_out, attribute); }
    void Visit(const kxCustomerMoveAttribute&) override { WriteField(m_out, Tag::CustomerMove); }
    void Visit(const kxChuckJawsStateChangeAttribute& attribute) override { Write(m_out, attribute); }
    void Visit(const kxArcAttribute& attribute) override { Write(m_out, attribute); }
    void Visit(const kxThreadAttribute& attribute) override { Write(m_out, attribute); }
    void Visit(const kxAdditionalInfoAttribute& attribute) override { Write(m_out, attribute); }
    void Visit(const kxKeepPartsAttribute& attribute) override { Write(m_out, attribute); }
    // For a class without a Visit of its own. It throws before anything of the attribute is
    // written.
    void Visit(const kxExtendedMoveAttribute&) override
    {
        throw kxcadcamException(kxcadcamException::unknownAttributeType);
    }

private:
    kxBOBasicTypes& m_out;
};

misc::kxBinOutputStream& kxBOCadcamTypes::operator<<(const kxExtendedMoveAttribute& attribute)
{
    kxBinExtendedMoveAttributeVisitor visitor(*this);
    attribute.AcceptVisitor(visitor);
    return m_stream;
}

} // namespace cadcam
