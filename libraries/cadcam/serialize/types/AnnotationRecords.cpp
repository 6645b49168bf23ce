// What hangs on the parts of a toolpath: the attributes of sections, the markers and reports of moves.

#include "cadcam/moves/toolpath/kxToolPath.h"
#include "cadcam/serialize/BasicValues.h"
#include "cadcam/serialize/types/kxBICadcamTypes.h"
#include "cadcam/serialize/types/kxBOCadcamTypes.h"

#include <algorithm>

namespace cadcam
{

using misc::kxAutoPointer;
using misc::kxBinInputStream;
using misc::kxBinOutputStream;

namespace
{

// Each value is the first version whose streams hold that group. For an older stream the reader
// returns without taking a byte, so a wrong value here would shift everything that is read
// afterwards.
constexpr std::uint32_t attributesSince = 280;
constexpr std::uint32_t markersSince = 283;
constexpr std::uint32_t reportsSince = 1000;
constexpr std::uint32_t lastReportPartSince = 1097;

// All counts and values of markers are read through here, so that any failure reaches the caller
// as one of the two marker errors of kxcadcamException.
std::uint64_t ReadMarkerSize(misc::kxBIBasicTypes& in)
{
    constexpr std::uint32_t tooWideFor32Bits = 2157;
    try
    {
        return in.ReadSize();
    }
    catch (const misc::kxException& error)
    {
        // Only this code gets an error of its own. Any other kxException is passed along inside
        // cannotReadMarkers, so its details aren't lost.
        if (error.GetErrorCode() == tooWideFor32Bits)
            throw kxcadcamException(kxcadcamException::markersNeed64Bits);
        throw kxcadcamException(kxcadcamException::cannotReadMarkers, &error);
    }
    catch (const std::exception&)
    {
        throw kxcadcamException(kxcadcamException::cannotReadMarkers);
    }
}

} // namespace

// Attributes: a count, then for each its id, the full width of its type and its value

kxBinInputStream& kxBICadcamTypes2::ReadExtendedAttributes(kxExtendedAttributeSet& attributes)
{
    if (m_version < attributesSince)
        return m_stream;
    // The highest id taken so far. As it starts at 0, only ids above 0 can be set.
    int lastId = 0;
    for (std::uint64_t count = m_basic.ReadSize(); count > 0; --count)
    {
        const int id = ReadValue<int>(m_basic);
        std::uint64_t length = m_basic.ReadSize();
        // The short layout stores the full widths, too: only its type tells how long a value is there.
        if (!attributes.IsDeclared(id) || (id <= lastId && !m_basic.shortLayout))
        {
            // Skipped byte by byte, since the length is all that is needed to reach the next
            // attribute.
            for (; length > 0; --length)
                ReadValue<unsigned char>(m_basic);
            continue;
        }
        // The declaration supplies a value of the right type. The visit reads into the alternative
        // it holds, so the declared type decides how many bytes are taken.
        auto [declaredId, name, value] = attributes.GetDeclaration(id);
        std::visit([this](auto& typed) { m_basic >> typed; }, value);
        // In the short layout an id that doesn't rise gets this far, because its value had to be
        // read to move the stream on. It is dropped here: of the ids 3, 5, 4 only 3 and 5 are set.
        if (id > lastId)
            attributes.SetAttribute(declaredId, value);
        // The maximum keeps a dropped id from lowering the bar. After 3, 5, 4 it is still 5, so
        // another 5 is dropped as well.
        lastId = std::max(lastId, id);
    }
    return m_stream;
}

// The count and the loop use the same test, so they agree. The reader sets only ids that rise from
// above 0, so the declarations must be in that order for each attribute to come back. The stored
// width is the size in memory, in both layouts.
kxBinOutputStream& kxBOCadcamTypes::operator<<(const kxExtendedAttributeSet& attributes)
{
    const auto isSet = [&](const auto& declaration) { return attributes.HasAttribute(declaration.id); };
    WriteCount(m_basic, static_cast<std::uint64_t>(std::ranges::count_if(attributes.declarations, isSet)));
    for (const auto& declaration : attributes.declarations)
        if (isSet(declaration))
            std::visit([&](auto value) { WriteFields(m_basic, declaration.id, std::uint64_t(sizeof value), value); },
                       attributes.GetAttribute(declaration.id));
    return m_stream;
}

// Markers: how many moves have some, then for each of these their count, the move's original path
// parameter, and the value and kind of each marker

kxBinInputStream& kxBICadcamTypes2::ReadMarkers(kxToolPath& toolPath)
{
    if (m_version < markersSince)
        return m_stream;
    // The search for each marked move goes on from the last one found and never back, so the
    // records must follow the order of the toolpath, whose moves must be there already.
    kxToolPath::iterator position = toolPath.begin();
    for (std::uint64_t moves = ReadMarkerSize(m_basic); moves > 0; --moves)
    {
        std::uint64_t count = ReadMarkerSize(m_basic);
        const double parameter = ReadValue<double>(m_basic);
        // The comparison is exact: the parameter must be read back as the very number that the
        // move holds.
        position = std::find_if(position, toolPath.end(),
                                [&](const MovePointer& move) { return move->GetOriginalPathParameter() == parameter; });
        // Markers attached before the failure stay on the toolpath.
        if (position.IsAtEnd())
            throw misc::kxException(0, L"Error in markers deserialization: marker not found!");
        for (; count > 0; --count)
        {
            // The value comes before the kind, so the marker is made first and gets its kind
            // afterwards.
            const kxAutoPointer<kxGenericMarker> marker(new kxGenericMarker(ReadMarkerSize(m_basic)));
            marker->SetKind(static_cast<std::uint32_t>(ReadValue<int>(m_basic)));
            // A marker of this kind has only a placeholder in the stream. It is read to keep the
            // position, but not attached.
            if (marker->GetKind() != kxGenericMarker::objectKind)
                toolPath.AttachMarker(position, marker);
        }
    }
    return m_stream;
}

// The moves have to come in toolpath order, as ReadMarkers only searches forwards.
void kxBOCadcamTypes::WriteMarkers(const kxToolPath& toolPath)
{
    // Stored instead of the value of an object marker. The marker is still written, so that the
    // count before it holds.
    constexpr std::uint64_t inPlaceOfObject = 0;
    const kxToolPath::MarkedMoves marked = toolPath.GetAllMarkers();
    WriteCount(m_basic, marked.size());
    for (const auto& [move, markers] : marked)
    {
        WriteCount(m_basic, markers.size());
        m_basic << move->GetOriginalPathParameter();
        for (const auto& marker : markers)
            WriteFields(m_basic,
                        marker->GetKind() == kxGenericMarker::objectKind ? inPlaceOfObject : marker->GetValue(),
                        marker->GetKind());
    }
}

// Reports: whether there are any, their count, then for each the number of its move and its parts

kxBinInputStream& kxBICadcamTypes2::ReadMoveReports(kxToolPath& toolPath)
{
    if (m_version < reportsSince)
        return m_stream;
    // Cleared before the flag is read, so a stream without reports leaves none behind. Versions
    // below 1000 leave the mapper as it is.
    toolPath.GetMoveReportsMapper().Clear();
    if (!ReadValue<bool>(m_basic))
        return m_stream;
    kxToolPath::iterator position = toolPath.begin();
    // The number of the move at position; the two advance together. For the ordinals 2 and 5 the
    // loop takes two steps, then three.
    int reached = 0;
    for (std::uint64_t count = m_basic.ReadSize(); count > 0; --count)
    {
        const int ordinal = ReadValue<int>(m_basic);
        kxMoveReport report;
        ReadMoveReport(report);
        for (; reached < ordinal && !position.IsAtEnd(); ++reached)
            ++position;
        // Fails for an ordinal behind the last one, such as 2 after 4, and for one past the end:
        // with three moves, ordinal 3 stops at the end.
        if (reached != ordinal || position.IsAtEnd())
            throw kxcadcamException(kxcadcamException::indexOutOfBounds);
        toolPath.GetMoveReportsMapper().AttachReport(position, report);
    }
    return m_stream;
}

void kxBOCadcamTypes::WriteMoveReports(const kxToolPath& toolPath)
{
    const kxMoveReportsToolPathMapper& reports = toolPath.GetMoveReportsMapper();
    // This flag speaks for the mapper, not for the toolpath. It can be true with a count of 0
    // after it, which the reader handles as an empty loop.
    m_basic << !reports.IsEmpty();
    if (reports.IsEmpty())
        return;

    // The mapper's own count includes moves that have left the toolpath.
    const auto isReported = [&](const MovePointer& move) { return reports.HasReport(move); };
    WriteCount(m_basic, static_cast<std::uint64_t>(std::count_if(toolPath.begin(), toolPath.end(), isReported)));
    // Counts all moves, with a report or without, since the reader steps through the toolpath move
    // by move.
    std::size_t ordinal = 0;
    for (const MovePointer& move : toolPath)
    {
        if (isReported(move))
        {
            // The ordinal is stored as an int. The bound is 32768 in the short layout and
            // otherwise 2 to the power of 31, so that the cast below keeps the number.
            CheckIndex(ordinal, std::size_t(1) << (m_shortLayout ? 15 : 31));
            m_basic << static_cast<int>(ordinal);
            *this << reports.GetReport(move);
        }
        ++ordinal;
    }
}

kxBinInputStream& kxBICadcamTypes2::ReadMoveReport(kxMoveReport& report)
{
    // The type of the part is deduced from the reading method. Each part follows a flag of its
    // own; where that is false, nothing more is read and the report's part stays as it was.
    const auto readPart = [&]<class Part>(kxBinInputStream& (kxBICadcamTypes2::*read)(Part&), auto set)
    {
        if (!ReadValue<bool>(m_basic))
            return;
        // The part is handed to the report only after it has been read in full.
        const kxAutoPointer<Part> part(new Part);
        (this->*read)(*part);
        (report.*set)(part);
    };
    // The order of these calls is the layout of the record and must match the writer's.
    readPart(&kxBICadcamTypes2::ReadReportPart1, &kxMoveReport::SetValuePair);
    readPart(&kxBICadcamTypes2::ReadReportPart2, &kxMoveReport::SetValue1);
    readPart(&kxBICadcamTypes2::ReadReportPart3, &kxMoveReport::SetValue2);
    readPart(&kxBICadcamTypes2::ReadReportPart4, &kxMoveReport::SetMarker);
    readPart(&kxBICadcamTypes2::ReadReportPart5, &kxMoveReport::SetValue3);
    // Older streams lack even the flag of this part, so it must not be asked for.
    if (m_version >= lastReportPartSince)
        readPart(&kxBICadcamTypes2::ReadReportPart6, &kxMoveReport::SetValue4);
    return m_stream;
}

// Writes all six flags, also for parts that are missing, because the reader expects each of them.
kxBinOutputStream& kxBOCadcamTypes::operator<<(const kxMoveReport& report)
{
    const auto writePart = [this](const auto& part)
    {
        m_basic << static_cast<bool>(part);
        if (part)
            *this << *part;
    };
    writePart(report.GetValuePair());
    writePart(report.GetValue1());
    writePart(report.GetValue2());
    writePart(report.GetMarker());
    writePart(report.GetValue3());
    writePart(report.GetValue4());
    return m_stream;
}

kxBinInputStream& kxBICadcamTypes2::ReadReportPart1(kxMoveReport::ValuePair& part)
{
    ReadFields(m_basic, part.first, part.second);
    return m_stream;
}

kxBinOutputStream& kxBOCadcamTypes::operator<<(const kxMoveReport::ValuePair& part)
{
    WriteFields(m_basic, part.first, part.second);
    return m_stream;
}

} // namespace cadcam
