// A toolpath's record: its units, its passes, its markers and its reports. Each level is the size of its
// list and then its children; sections and fits begin with their kind.

#include "cadcam/moves/helix/kxTPHelixFit.h"
#include "cadcam/moves/toolpath/kxToolPath.h"
#include "cadcam/serialize/BasicValues.h"
#include "cadcam/serialize/types/kxBICadcamTypes.h"
#include "cadcam/serialize/types/kxBOCadcamTypes.h"
#include "misc/math/SafeTrigonometry.h"
#include "misc/units/Angles.h"

namespace cadcam
{

using misc::kxAutoPointer;
using misc::kxBinInputStream;
using misc::kxBinOutputStream;

namespace
{

// The values stand in the stream as ints, written by kxBinTPSection and compared in ReadSection,
// so a changed number would make stored toolpaths unreadable.
enum class SectionTag : int
{
    Contour = 0,
    Link = 1
};

enum class FitTag : int
{
    PolyLine = 0,
    Helix = 1
};

// Each constant is the first version whose records hold the item; for lower versions the reader
// must not ask for it, or every later value would be read from the wrong place.
constexpr std::uint32_t passesSince = 32;
constexpr std::uint32_t linkKindSince = 72;
constexpr std::uint32_t unitsSince = 117;
constexpr std::uint32_t fitsSince = 359;
constexpr std::uint32_t helixAngleInRadiansAt = 377; ///< before it as a cosine, after it in degrees
constexpr std::uint32_t helixStoredSince = 536;      ///< before, it is fitted anew

/// Appends the child that the read fills.
template <class Level, class Child>
void AppendChild(Level& level, kxBICadcamTypes2& reader, kxBinInputStream& (kxBICadcamTypes2::*fill)(Child&))
{
    // The child joins the level only after it has been filled, so a read that throws leaves no
    // half-read child in the list.
    const kxAutoPointer<Child> child(new Child);
    (reader.*fill)(*child);
    level.GetContainers().push_back(child);
}

/// Appends the child that the read creates.
template <class Level, class Child>
void AppendChild(Level& level, kxBICadcamTypes2& reader, kxBinInputStream& (kxBICadcamTypes2::*create)(Child*&))
{
    // A read that takes Child*& fits both overloads, the first with a pointer type as Child; this
    // one is picked because it is the more specialised.
    Child* child = nullptr;
    (reader.*create)(child);
    level.GetContainers().push_back(kxAutoPointer<Child>(child));
}

// Brings the three stored forms of a helix angle to degrees. For 60 degrees, version 376 holds the
// cosine 0.5, version 377 holds 1.0472 radians, and version 378 holds 60, which is returned as it
// is.
double ToDegrees(double storedAngle, std::uint32_t version)
{
    if (version > helixAngleInRadiansAt)
        return storedAngle;
    return (version < helixAngleInRadiansAt ? mathdef::SafeAcos(storedAngle) : storedAngle) *
           measures::degreesPerRadian<double>;
}

} // namespace

unsigned kxBICadcamTypes::ReadListSize()
{
    return ReadValue<unsigned>(m_basic);
}

template <class List>
kxBinOutputStream& kxBOCadcamTypes::WriteList(const List& list)
{
    // Checked before the cast to unsigned, with 65536 as the limit in the short layout. A size
    // that was cut off would make the reader stop early and take the remaining children for
    // something else.
    CheckIndex(list.size(), std::size_t(1) << (m_shortLayout ? 16 : 32));
    m_basic << static_cast<unsigned>(list.size());
    // The element's type selects the overload, so this one call leads from passes through slices,
    // sections and fits down to the moves.
    for (const auto& element : list)
        *this << *element;
    return m_stream;
}

// Toolpaths, passes and slices

kxBinInputStream& kxBICadcamTypes2::ReadToolPath(kxToolPath& toolPath)
{
    // These old records are a bare list of moves; units, passes, markers and reports don't follow,
    // so nothing more may be read.
    if (m_version < passesSince)
        return ReadMoves(toolPath);
    // For versions 32 to 116 the toolpath keeps the units it came with.
    if (m_version >= unitsSince)
        toolPath.SetUnits(ReadValue<measures::Units>(m_basic), true);
    for (unsigned count = ReadListSize(); count > 0; --count)
        AppendChild(toolPath, *this, &kxBICadcamTypes2::ReadPass);
    // Markers and reports refer to moves of this toolpath, so the passes must be in place first.
    ReadMarkers(toolPath);
    return ReadMoveReports(toolPath);
}

// Has no version switches: the order here has to match the newest branch of ReadToolPath step by
// step.
kxBinOutputStream& kxBOCadcamTypes::operator<<(const kxToolPath& toolPath)
{
    *this << toolPath.GetUnits();
    WriteList(toolPath.GetContainers());
    WriteMarkers(toolPath);
    WriteMoveReports(toolPath);
    return m_stream;
}

kxBinInputStream& kxBICadcamTypes2::ReadPass(kxTPPass& pass)
{
    for (unsigned count = ReadListSize(); count > 0; --count)
        AppendChild(pass, *this, &kxBICadcamTypes2::ReadSlice);
    return m_stream;
}

kxBinOutputStream& kxBOCadcamTypes::operator<<(const kxTPPass& pass)
{
    return WriteList(pass.GetContainers());
}

kxBinInputStream& kxBICadcamTypes2::ReadSlice(kxTPSlice& slice)
{
    for (unsigned count = ReadListSize(); count > 0; --count)
        AppendChild(slice, *this, &kxBICadcamTypes2::ReadSection);
    return m_stream;
}

kxBinOutputStream& kxBOCadcamTypes::operator<<(const kxTPSlice& slice)
{
    return WriteList(slice.GetContainers());
}

// Sections

kxBinInputStream& kxBICadcamTypes2::ReadSection(kxTPSection*& section)
{
    // Owns the section until everything has been read. If the body or the attributes throw, it is
    // freed and the caller's pointer stays untouched.
    std::unique_ptr<kxTPSection> created;
    const auto tag = ReadValue<SectionTag>(m_basic);
    if (tag == SectionTag::Contour)
    {
        created = std::make_unique<kxTPContour>();
        ReadContour(*created);
    }
    else if (tag == SectionTag::Link)
    {
        // Held as a kxTPLink at first, because ReadLink also sets the link kind, which the base
        // class pointer wouldn't allow.
        auto link = std::make_unique<kxTPLink>();
        ReadLink(*link);
        created = std::move(link);
    }
    else
        throw kxcadcamException(kxcadcamException::unknownSectionType);
    // The attributes follow the body for both kinds, as the section's operator<< writes them.
    ReadExtendedAttributes(*created);
    section = created.release();
    return m_stream;
}

kxBinInputStream& kxBICadcamTypes2::ReadContour(kxTPSection& contour)
{
    // Before version 359 a contour is exactly one polyline fit without count or tag. Three moves
    // are stored as 3 and the moves; from 359 on as 1 for the fits, 0 for the tag, then 3 and the
    // moves.
    if (m_version < fitsSince)
        AppendChild(contour, *this, &kxBICadcamTypes2::ReadPolyLineFit);
    else
        for (unsigned count = ReadListSize(); count > 0; --count)
            AppendChild(contour, *this, &kxBICadcamTypes2::ReadSectionFit);
    return m_stream;
}

kxBinInputStream& kxBICadcamTypes2::ReadLink(kxTPLink& link)
{
    // A link begins with the same list of fits as a contour, and its kind comes last.
    ReadContour(link);
    if (m_version >= linkKindSince)
        link.SetLinkKind(static_cast<std::uint32_t>(ReadValue<int>(m_basic)));
    return m_stream;
}

// Finds the section's actual class through the visitor and writes the matching tag before the
// body. Being nested, it may use the writer's private WriteList and m_basic.
class kxBOCadcamTypes::kxBinTPSection final : public kxTPSVisitor
{
public:
    explicit kxBinTPSection(kxBOCadcamTypes& writer) : m_writer(writer) {}

    void Visit(const kxTPContour& contour) override
    {
        m_writer << SectionTag::Contour;
        m_writer.WriteList(contour.GetContainers());
    }

    void Visit(const kxTPLink& link) override
    {
        m_writer << SectionTag::Link;
        m_writer.WriteList(link.GetContainers());
        m_writer.m_basic << link.GetLinkKind();
    }

private:
    kxBOCadcamTypes& m_writer;
};

kxBinOutputStream& kxBOCadcamTypes::operator<<(const kxTPSection& section)
{
    kxBinTPSection visitor(*this);
    section.AcceptVisitor(visitor);
    // The cast selects the overload for attributes; without it this operator would call itself
    // without end.
    return *this << static_cast<const kxExtendedAttributeSet&>(section);
}

// Fits

kxBinInputStream& kxBICadcamTypes2::ReadSectionFit(kxTPSectionFit*& fit)
{
    const auto tag = ReadValue<FitTag>(m_basic);
    if (tag == FitTag::PolyLine)
    {
        auto polyLine = std::make_unique<kxTPPolyLineFit>();
        ReadPolyLineFit(*polyLine);
        fit = polyLine.release();
    }
    else if (tag == FitTag::Helix)
    {
        // A kxTPHelixFit* can't be bound to the caller's reference to a base pointer, hence the
        // local one.
        kxTPHelixFit* helix = nullptr;
        ReadHelixFit(helix);
        fit = helix;
    }
    else
        throw kxcadcamException(kxcadcamException::unknownSectionType);
    return m_stream;
}

kxBinInputStream& kxBICadcamTypes2::ReadPolyLineFit(kxTPPolyLineFit& fit)
{
    return ReadMoves(fit);
}

kxBinInputStream& kxBICadcamTypes2::ReadHelixFit(kxTPHelixFit*& fit)
{
    // Only gathers the moves, which the constructors of the helix fit take as a range. The start
    // move is stored after them.
    kxTPPolyLineFit moves;
    ReadMoves(moves);
    const MovePointer start = ReadSharedMove();
    double tolerance, angle;
    if (m_version < helixStoredSince)
    {
        kxCNCMove::Vector axis;
        double bulge;
        ReadFields(m_basic, axis, bulge, tolerance, angle);
        fit = new kxTPHelixFit(start, axis, bulge, tolerance, ToDegrees(angle, m_version), moves.begin(), moves.end());
        return m_stream;
    }
    // From here on the angle is stored in degrees, so it needs no ToDegrees.
    double radius, heightPerRadian, sweep;
    HelixFrame frame;
    ReadFields(m_basic, radius, heightPerRadian, sweep, frame.origin, frame.i, frame.j, frame.k, tolerance, angle);
    // The sweep goes before the height here, while the record has the height first.
    const kxAutoPointer<Helix> helix(new Helix(frame.MakeHelix({radius, sweep, heightPerRadian})));
    fit = new kxTPHelixFit(start, helix, tolerance, angle, moves.begin(), moves.end());
    return m_stream;
}

class kxBOCadcamTypes::kxBinTPSectionFit final : public kxTPSFitVisitor
{
public:
    explicit kxBinTPSectionFit(kxBOCadcamTypes& writer) : m_writer(writer) {}

    void Visit(const kxTPPolyLineFit& fit) override
    {
        m_writer << FitTag::PolyLine;
        m_writer.WriteList(fit);
    }

    // The tag, the moves, the start move and then the fields must keep this order, in which
    // ReadSectionFit and ReadHelixFit take them.
    void Visit(const kxTPHelixFit& fit) override
    {
        const geoDef::kxTHelixBase<double>& base = fit.GetHelix()->GetBaseGeometry();
        const HelixFrame frame = HelixFrame::Of(*fit.GetHelix());
        m_writer << FitTag::Helix;
        m_writer.WriteList(fit);
        m_writer << *fit.GetStartMove();
        WriteFields(m_writer.m_basic, base.GetRadius(), base.GetHeightPerRadian(), base.GetSweepAngle(), frame.origin,
                    frame.i, frame.j, frame.k, fit.GetTolerance(), fit.GetMaximumAngle());
    }

private:
    kxBOCadcamTypes& m_writer;
};

kxBinOutputStream& kxBOCadcamTypes::operator<<(const kxTPSectionFit& fit)
{
    kxBinTPSectionFit visitor(*this);
    fit.AcceptVisitor(visitor);
    return m_stream;
}

} // namespace cadcam
