/*
 * Reads and writes the parts of a tool: units, a tag for the kind of solid, and the solid's own
 * data. ReadPart takes the units and hands them to ReadSolid, whose tag picks one of the Read
 * functions; WriteSolid goes the same way through the Write overloads. The writers know one
 * layout, while the readers also accept older ones, filling in or repairing what those lack. A
 * change to what a writer puts out therefore needs a version test in its reader.
 */
#include "cadcam/geometry/kinds/KindPredicates.h"
#include "cadcam/polylines/PolyLineConversion.h"
#include "cadcam/serialize/tools/ToolStreams.h"
#include "cadcam/toolparts/ToolPartValidation.h"
#include "cadcam/toolparts/solids/kxSolidDefinitionCloner.h"

#include <algorithm>

namespace cadcam
{

namespace
{

using measures::Units;
using Contour = kx2dContour<double>;
using Solid = kxSolidDefinition<double>;
using Revolved = kxRevolvedSolidDefinition<double>;
using Extruded = kxExtrudedSolidDefinition<double>;
using Mesh = kxMeshSolidDefinition<double>;
using Turning = kxTurningSolidDefinition<double>;
using Wire = kxWireSolidDefinition<double>;
using ContourTurning = kxContourTurningSolidDefinition<double>;

// Stored as 0 to 5 in this order, so a new kind goes at the end. It also needs a case in ReadSolid
// and a place in the list in WriteSolid.
enum class SolidTag : int
{
    Revolved,
    Extruded,
    Mesh,
    Turning,
    Wire,
    ContourTurning
};

/// A part's tag is its position here.
constexpr ToolPartFlag partOfTag[] = {CUTTING_PART, NON_CUTTING_PART, ARBOR_PART, HOLDER_PART};

/// Before it, a mesh was stored without units.
constexpr std::uint32_t versionOfMeshUnits = 112;
/// Before it, profiles were stored as they were drawn.
constexpr std::uint32_t versionOfCheckedProfiles = 365;

Contour ReadContour(ToolInput& in)
{
    Contour contour;
    in.frame >> contour;
    return contour;
}

// Starts from an empty polyline each time, so it makes no difference that the frame appends for
// old versions and replaces for later ones.
kx2dPolyLine<double> ReadPolyLine(ToolInput& in)
{
    kx2dPolyLine<double> polyLine;
    in.frame >> polyLine;
    return polyLine;
}

// Revolved

/// Takes away level lines at the ends that run against the profile's sense.
void TrimOldProfile(Contour& profile)
{
    constexpr double tolerance = 1e-12;
    const auto isZero = [](double value) { return std::abs(value) <= tolerance; };
    const auto getStep = [](const kx2dGeometry<double>& element)
    { return element.GetEndPoint() - element.GetStartPoint(); };

    // Each round looks at the ends afresh and removes at most one line. With (5,0) to (0,0) to
    // (3,0) to (3,10) to (0,10), the first line is level and runs towards smaller x, so it goes;
    // the profile then starts and ends at x = 0, and the next round returns. At least one element
    // of a filled profile remains.
    while (profile.GetElements().size() >= 2)
    {
        const kx2dGeometry<double>& first = *profile.GetElements().front();
        const kx2dGeometry<double>& last = *profile.GetElements().back();
        if (kxGeometryUtils::Is2dArc(first) || kxGeometryUtils::Is2dArc(last))
            return;
        const kxTPoint2d<double> start = first.GetStartPoint();
        const kxTPoint2d<double> end = last.GetEndPoint();
        // A profile with both ends at x = 0, or one that closes on itself, needs no trimming.
        if ((isZero(start.x) && isZero(end.x)) || (isZero(start.x - end.x) && isZero(start.y - end.y)))
            return;

        // The senses are opposite: a level first line is wrong when x falls, a level last line
        // when x grows.
        if (isZero(getStep(first).y) && getStep(first).x < -tolerance)
            profile.ChangeElements().pop_front();
        else if (isZero(getStep(last).y) && getStep(last).x > tolerance)
            profile.ChangeElements().pop_back();
        else
            return;
    }
}

Revolved ReadRevolved(ToolInput& in, Units units)
{
    Contour profile = ReadContour(in);
    // Trimmed before the solid is built from it. Version 364 is the last to be trimmed.
    if (in.version < versionOfCheckedProfiles)
        TrimOldProfile(profile);
    return {profile, units};
}

void Write(ToolOutput& out, const Revolved& solid)
{
    out.Write(SolidTag::Revolved);
    out.frame.WriteContour(solid.GetProfile());
}

// Extruded

Extruded ReadExtruded(ToolInput& in, Units units)
{
    Extruded::ContourData data;
    // The layout is chosen anew for each profile, but the test gives one answer for the whole
    // input: either contours, or polylines that are converted. A count of zero leaves the list
    // empty.
    for (std::uint64_t count = in.basic.ReadSize(); count > 0; --count)
        data.profiles.push_back(in.HasOnMainLine(881) ? ReadContour(in) : PolyLineToContour(ReadPolyLine(in)));
    data.planeOffset = in.Read<double>();
    // Where no direction was stored, data keeps the one it was constructed with.
    if (in.HasOnMainLine(840))
        data.direction.SetPoint(in.Read<kxTPoint3d<double>>());
    return {data, kx3dPoint<double>(in.Read<kxTPoint3d<double>>()), units};
}

void Write(ToolOutput& out, const Extruded& solid)
{
    const Extruded::ContourData& data = solid.GetProfileData();
    out.Write(SolidTag::Extruded);
    WriteCount(out.basic, data.profiles.size());
    for (const Contour& contour : data.profiles)
        out.frame.WriteContour(contour);
    // The order is that of ReadExtruded: offset, direction, point.
    out.Write(data.planeOffset, data.direction.GetPoint(), solid.Get3dPointMember().GetPoint());
}

// Mesh

Mesh ReadMesh(ToolInput& in, Units units)
{
    Mesh::MeshPointer mesh;
    in.frame.ReadMesh(mesh);
    // The frame empties the pointer where no mesh was stored; a mesh solid can't do without one,
    // so that is an error here.
    if (!mesh)
        misc::ThrowNullPointerAccess();
    // Up to version 111 the mesh takes the units of the part that holds it.
    if (in.version < versionOfMeshUnits)
        mesh->SetUnits(units, true);
    Mesh solid(units);
    solid.SetMesh(mesh);
    return solid;
}

void Write(ToolOutput& out, const Mesh& solid)
{
    // No reader takes a solid without its mesh.
    if (!solid.GetMeshPtr())
        misc::ThrowNullPointerAccess();
    out.Write(SolidTag::Mesh);
    out.frame.WriteMesh(solid.GetMeshPtr());
}

// Turning

Turning ReadTurning(ToolInput& in, Units units)
{
    // Older records end with the tag, so nothing more may be read; the solid gets only its units.
    if (!in.HasOnMainLine(648))
        return Turning(units);
    Turning::Data data(units);
    ReadFields(in.basic, data.insertType, data.definitionType, data.shank, data.hand, data.height);
    ReadFields(in.basic, data.a, data.b, data.c, data.d, data.e, data.f, data.g, data.h, data.i);
    return Turning(data);
}

void Write(ToolOutput& out, const Turning& solid)
{
    const kxHolderDimensions<double>& data = solid.GetDimensions();
    out.Write(SolidTag::Turning, solid.GetInsertType(), solid.GetDefinitionType(), solid.GetShank(), solid.GetHand(),
              solid.GetHeight());
    out.Write(data.a, data.b, data.c, data.d, data.e, data.f, data.g, data.h, data.i);
}

// Wire

Wire ReadWire(ToolInput& in, Units units)
{
    if (!in.HasOnMainLine(836))
        return Wire(units);
    // Values in braces are evaluated from left to right, so diameter, length and the infinite flag
    // are read in the order in which they were written. Parentheses would leave that order open.
    return {in.Read<double>(), in.Read<double>(), units, in.Read<bool>()};
}

void Write(ToolOutput& out, const Wire& solid)
{
    out.Write(SolidTag::Wire, solid.GetDiameter(), solid.GetLength(), solid.IsInfinite());
}

// Contour turning

ContourTurning ReadContourTurning(ToolInput& in, Units units)
{
    if (!in.HasOnMainLine(919))
        return ContourTurning(units);
    // The braces matter here as well: four reads in one list, in the order contour, height, hand,
    // shank.
    return {ReadContour(in), in.Read<double>(), in.Read<TurningHand>(), in.Read<ShankKind>(), units};
}

void Write(ToolOutput& out, const ContourTurning& solid)
{
    out.Write(SolidTag::ContourTurning);
    out.frame.WriteContour(solid.GetContour());
    out.Write(solid.GetHeight(), solid.GetHand(), solid.GetShank());
}

// Arbors and holders

/// An old one whose profile crosses itself is dropped; any other fault is left to its tool.
template <class Part>
void DropIfCrossing(ToolInput& in, Part& part)
{
    // Only a revolved solid has a profile to check; parts with another solid stay as they are.
    const Revolved* const solid = GetSolidIf<Revolved>(*part.GetSolidDefinition());
    if (!solid)
        return;
    try
    {
        kxPartValidation<Part::flag>().Validate(solid->GetProfile());
    }
    catch (const kxcadcamException& error)
    {
        const bool isArbor = Part::flag == ARBOR_PART;
        // Validate reports by throwing. Any code but the crossing one for this kind of part is
        // swallowed, and the part stays unchanged.
        if (error.GetErrorCode() !=
            (isArbor ? kxcadcamException::invalidArborContour : kxcadcamException::invalidHolderContour))
            return;
        // The part is replaced by an empty one in the same units, and the caller learns of it
        // through Report.
        part = Part(part.GetUnits());
        in.Report(isArbor ? ToolCorrection::ArborDropped : ToolCorrection::HolderDropped);
    }
}

} // namespace

// Does nothing when the caller gave no list to collect corrections in.
void ToolInput::Report(ToolCorrection correction) const
{
    if (lostData)
        lostData->push_back({L"BinLostData", {}, static_cast<std::int32_t>(correction)});
}

Units ToolInput::GetDefaultUnits() const
{
    // A value-initialised Units stands for "not set".
    if (defaultUnits == Units{})
        throw kxcadcamException(kxcadcamException::defaultUnitsNotDefined);
    return defaultUnits;
}

// Version 24 and older stored no units and depend on the caller's default; without one, the read
// throws.
Units ToolInput::ReadUnits()
{
    return version >= 25 ? Read<Units>() : GetDefaultUnits();
}

misc::kxAutoPointer<Solid> ToolInput::ReadSolid(Units units)
{
    // Calls the reader and moves its result to the heap under its own class, which new auto
    // deduces; only the pointer is of the base type.
    const auto own = [&](auto read) { return misc::kxAutoPointer<Solid>(new auto(read(*this, units))); };
    switch (Read<SolidTag>())
    {
    case SolidTag::Revolved:
        return own(ReadRevolved);
    case SolidTag::Extruded:
        return own(ReadExtruded);
    case SolidTag::Mesh:
        return own(ReadMesh);
    case SolidTag::Turning:
        return own(ReadTurning);
    case SolidTag::Wire:
        return own(ReadWire);
    case SolidTag::ContourTurning:
        return own(ReadContourTurning);
    }
    throw kxcadcamException(kxcadcamException::unknownSolidDefinition);
}

void ToolOutput::WriteSolid(const Solid& solid)
{
    // Checked before the units go out, so a refused solid leaves no bytes behind.
    if (solid.GetKind() == SolidKind::Unknown)
        throw kxcadcamException(kxcadcamException::unknownSolidDefinition);
    Write(solid.GetUnits());
    // Compares the kind with each class in the list and casts only on a match. The qualified name
    // is needed because the member Write would hide the free overloads.
    const auto writeIfOneOf = [&]<class... Kinds>()
    { ((solid.GetKind() == Kinds::kind ? cadcam::Write(*this, static_cast<const Kinds&>(solid)) : void()), ...); };
    writeIfOneOf.operator()<Revolved, Extruded, Mesh, Turning, Wire, ContourTurning>();
}

template <class Part>
Part ToolInput::ReadPart()
{
    const Units units = ReadUnits();
    // A plain if, so the code below is compiled for cutting and non-cutting parts too and must
    // stay valid for them.
    if (Part::flag != ARBOR_PART && Part::flag != HOLDER_PART)
        return Part(*ReadSolid(units));

    // Up to version 48 an arbor or holder was a bare polyline, from 49 to 60 a bare contour, both
    // without a tag; from 61 on it is a tagged solid like the others.
    Part part = version <= 48   ? Part(Revolved(ReadPolyLine(*this), units))
                : version <= 60 ? Part(Revolved(ReadContour(*this), units))
                                : Part(*ReadSolid(units));
    if (version < versionOfCheckedProfiles)
        DropIfCrossing(*this, part);
    return part;
}

template kxHolderDefinition<double> ToolInput::ReadPart();
template kxArborDefinition<double> ToolInput::ReadPart();
template kxNonCuttingPartDefinition<double> ToolInput::ReadPart();
template kxCuttingPartDefinition<double> ToolInput::ReadPart();

misc::kxAutoPointer<kxToolPartDefinition<double>> ToolInput::ReadShaftPart()
{
    const int tag = Read<int>();
    // Must come before the lookup, as the tag is used as an index. Tags 2 and 3, arbor and holder,
    // are refused because a shaft has neither.
    if (tag != 0 && tag != 1)
        throw kxcadcamException(kxcadcamException::unknownToolPartDefinition);
    if (partOfTag[tag] == CUTTING_PART)
        return misc::kxAutoPointer(new auto(ReadPart<kxCuttingPartDefinition<double>>()));
    return misc::kxAutoPointer(new auto(ReadPart<kxNonCuttingPartDefinition<double>>()));
}

void ToolOutput::WritePartWithKind(const kxToolPartDefinition<double>& part)
{
    // The position in partOfTag is the tag: 0 for a cutting part, 2 for an arbor.
    Write(int(std::ranges::find(partOfTag, GetPartFlag(part)) - partOfTag));
    WritePart(part);
}

} // namespace cadcam
