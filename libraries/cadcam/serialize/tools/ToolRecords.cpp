/*
 * Turns a tool into a record, which is a type number and a body, and a record back into a tool. On
 * input, ReadTool translates the number, and ReadBody finds its class and calls the Read overload
 * with the matching type_identity tag; a type that isn't listed there goes on to
 * ReadTypedRevolvedBody. On output, WriteTool visits the tool as its class and calls the Write for
 * it. The writers know only the newest layout, while the readers branch on the version. The values
 * carry no names in the stream, so their order is the whole contract between the two.
 */
#include "cadcam/serialize/tools/ToolRecords.h"

#include "cadcam/serialize/tools/kxBITools.h"
#include "cadcam/serialize/tools/kxBOTools.h"
#include "cadcam/toolmesh/kxToolPartMeshCreator.h"
#include "cadcam/toolparts/solids/CheckOutlineNumbers.h"
#include "cadcam/toolparts/solids/kxMeshSolidDefinition.h"
#include "cadcam/tools/visitors/VisitTool.h"

namespace cadcam
{

namespace
{

using measures::Units;
using Holder = kxTool::Holder;
using Arbor = kxTool::Arbor;
using CuttingPart = kxCuttingPartDefinition<double>;
using NonCuttingPart = kxNonCuttingPartDefinition<double>;
using Matrix = kxMatrix<double, 4, 4>;
using std::type_identity;

// Turning tools have no units of their own: they take those of their holder.

template <class Tool>
concept StandardInsert = requires
{
    Tool::insertType;
};

// A version that lacks the insert gives a default tool, and nothing is read. Further down the
// branches follow the stream: each Skip stands at the place where old versions had values that
// aren't used any more.
template <StandardInsert Tool>
Tool Read(ToolInput& in, type_identity<Tool>)
{
    if (!in.HasOnMainLine(Tool::insertType == InsertType::Triangle ? 595 : 601))
        return Tool(in.GetDefaultUnits());
    if (in.version < 747)
        in.ReadUnits();
    const double thickness = in.Read<double>();
    if (in.version <= 716)
        in.Skip<double, bool, int, int>();
    // Before 648 no holder is stored, so the insert type picks a default one.
    const Holder holder = in.version >= 648
                              ? in.ReadPart<Holder>()
                              : CreateDefaultTurningHolderDefinition(Tool::insertType, in.GetDefaultUnits());
    if (Tool::insertType != InsertType::Groove && in.version < 916)
        in.Skip<double>();
    return Tool(holder, thickness, ReadParameters<typename Tool::Parameters>(in));
}

template <StandardInsert Tool>
void Write(ToolOutput& out, const Tool& tool)
{
    out.Write(tool.GetThickness());
    out.WritePart(tool.GetHolder());
    WriteParameters(out, tool.GetParameters());
}

kxContourTurningTool Read(ToolInput& in, type_identity<kxContourTurningTool>)
{
    if (!in.HasOnMainLine(915))
        return kxContourTurningTool(in.GetDefaultUnits());
    kx2dContour<double> contour;
    in.frame >> contour;
    CheckOutlineNumbers(contour);
    const double thickness = in.Read<double>();
    // Versions 915 to 918 have no holder; theirs is made from a solid in the stream's default
    // units.
    const Holder holder = in.version >= 919 ? in.ReadPart<Holder>()
                                            : Holder(kxContourTurningSolidDefinition<double>(in.GetDefaultUnits()));
    return {holder, contour, thickness};
}

void Write(ToolOutput& out, const kxContourTurningTool& tool)
{
    out.frame.WriteContour(tool.GetContour());
    out.Write(tool.GetThickness());
    out.WritePart(tool.GetHolder());
}

// Optic diamonds and speed shapes

template <OneOf<kxOpticDiamondTool, kxSpeedShapeTool> Tool>
Tool Read(ToolInput& in, type_identity<Tool>)
{
    if (!in.HasOnMainLine(877))
        return {};
    const Units units = in.ReadUnits();
    // Becomes a count of 0 or 1 for ReadParameters, which then leaves out the last field;
    // maxLength gets its value below instead.
    const bool lacksLength = OneOf<Tool, kxSpeedShapeTool> && in.version < 1073;
    auto parameters = ReadParameters<typename Tool::Parameters>(in, lacksLength);
    if constexpr (OneOf<Tool, kxSpeedShapeTool>)
        if (lacksLength)
            parameters.maxLength = 2.2;
    // The braces matter: they evaluate from left to right, so the holder is read before the arbor.
    // Between parentheses the order would be open.
    return {in.ReadPart<Holder>(), in.ReadPart<Arbor>(), parameters, units};
}

template <OneOf<kxOpticDiamondTool, kxSpeedShapeTool> Tool>
void Write(ToolOutput& out, const Tool& tool)
{
    out.Write(tool.GetUnits());
    WriteParameters(out, tool.GetParameters());
    out.WritePart(tool.GetHolder());
    out.WritePart(tool.GetArbor());
}

// Wires and saws

kxWireTool Read(ToolInput& in, type_identity<kxWireTool>)
{
    const Units units = in.ReadUnits();
    const auto readSize = [&] { return in.version >= 1026 ? in.Read<double>() : in.Read<float>(); };
    // Again the braces fix the order: diameter, length, flag. A version without the flag gives an
    // infinite wire, and the || then reads nothing.
    return {readSize(), readSize(), units, !in.HasOnMainLine(599) || in.Read<bool>()};
}

void Write(ToolOutput& out, const kxWireTool& wire)
{
    out.Write(wire.GetUnits(), wire.GetDiameter(), wire.GetLength(), wire.IsInfinite());
}

kxGenericSawingTool Read(ToolInput& in, type_identity<kxGenericSawingTool>)
{
    if (in.version < 424)
        return {};
    const Units units = in.ReadUnits();
    // Stored before the holder but passed after it, so it needs a variable of its own.
    const double thickness = in.Read<double>();
    return {in.ReadPart<Holder>(), thickness, units};
}

void Write(ToolOutput& out, const kxGenericSawingTool& saw)
{
    out.Write(saw.GetUnits(), saw.GetBladeThickness());
    out.WritePart(saw.GetHolder());
}

kxChainSawTool Read(ToolInput& in, type_identity<kxChainSawTool>)
{
    // Read before the version check, so the units label of an old record is consumed, unlike in
    // the reader of the generic saw.
    const Units units = in.ReadUnits();
    if (in.version < 423)
        return {};
    kxChainSawParameters saw;
    double thickness;
    // The thickness lies amid the parameters in the stream though it isn't a member of them, which
    // is why this list and the one in Write are spelled out. Both must change together.
    ReadFields(in.basic, saw.cornerRadius, saw.cornerRadiusMode, saw.lengthCheckFlag, saw.bladeWidth, thickness,
               saw.bladeLength, saw.straightBladeLength, saw.bladeUpperWidth);
    return {in.ReadPart<Holder>(), saw, thickness, units};
}

void Write(ToolOutput& out, const kxChainSawTool& tool)
{
    const kxChainSawParameters& saw = tool.GetParameters();
    out.Write(tool.GetUnits(), saw.cornerRadius, saw.cornerRadiusMode, saw.lengthCheckFlag, saw.bladeWidth,
              tool.GetBladeThickness(), saw.bladeLength, saw.straightBladeLength, saw.bladeUpperWidth);
    out.WritePart(tool.GetHolder());
}

// Generic revolved tools

kxGenericRevolvedTool Read(ToolInput& in, type_identity<kxGenericRevolvedTool>)
{
    const Units units = in.ReadUnits();
    kxToolShaft::PartList shaft;
    // Since 260 the shaft is a counted list in which each part names its kind. Before, it was one
    // cutting part and one non-cutting part, with neither a count nor kinds.
    if (in.version >= 260)
    {
        for (std::uint64_t count = in.basic.ReadSize(); count > 0; --count)
            shaft.push_back(in.ReadShaftPart());
    }
    else
    {
        shaft.push_back(misc::kxAutoPointer(new auto(in.ReadPart<CuttingPart>())));
        shaft.push_back(misc::kxAutoPointer(new auto(in.ReadPart<NonCuttingPart>())));
    }
    const Arbor arbor = in.ReadPart<Arbor>();
    kxGenericRevolvedTool tool(in.ReadPart<Holder>(), arbor, shaft, units);
    if (in.version >= 1031)
        tool.SetText(in.Read<misc::kxstring>());
    return tool;
}

void Write(ToolOutput& out, const kxGenericRevolvedTool& tool)
{
    out.Write(tool.GetUnits());
    WriteCount(out.basic, tool.GetShaftParts().size());
    for (const kxToolShaft::PartPointer& part : tool.GetShaftParts())
        out.WritePartWithKind(*part);
    out.WritePart(tool.GetArbor());
    out.WritePart(tool.GetHolder());
    out.Write(tool.GetText());
}

// Generic extruded tools

/// For the versions in which these tools had an arbor.
Holder JoinArborAndHolder(const Arbor& arbor, const Holder& holder)
{
    // Both solids are converted to the arbor's units, so that their meshes have the same scale
    // when they are joined.
    const auto getMesh = [&](const kxToolPartDefinition<double>& part)
    {
        kxToolPartMeshCreator<double> creator(0.01, 0.01);
        part.GetSolidIn(arbor.GetUnits())->AcceptVisitor(creator);
        return creator.GetMesh();
    };
    kxTMesh<double> mesh = getMesh(arbor);
    // A mesh replaces the original solid, so it is used only if both parts have triangles. With an
    // empty arbor the holder is returned as it was; with an empty holder the arbor's own solid
    // becomes the holder.
    if (mesh.GetTriangleCount() == 0)
        return holder;
    const kxTMesh<double> holderMesh = getMesh(holder);
    if (holderMesh.GetTriangleCount() == 0)
        return Holder(*arbor.GetSolidDefinition());
    mesh.Append(holderMesh);
    return Holder(kxMeshSolidDefinition<double>(mesh));
}

kxGenericExtrudedTool Read(ToolInput& in, type_identity<kxGenericExtrudedTool>)
{
    const Units units = in.ReadUnits();
    const CuttingPart insert = in.ReadPart<CuttingPart>();
    // Versions 745 to 899 have an arbor between the cutting part and the holder; in the others the
    // holder follows at once.
    if (in.version < 745 || in.version > 899)
        return {insert, in.ReadPart<Holder>(), units};
    const Arbor arbor = in.ReadPart<Arbor>();
    return {insert, JoinArborAndHolder(arbor, in.ReadPart<Holder>()), units};
}

void Write(ToolOutput& out, const kxGenericExtrudedTool& tool)
{
    out.Write(tool.GetUnits());
    out.WritePart(tool.GetCuttingPart());
    out.WritePart(tool.GetHolder());
}

/// The branched version keeps the arbor, which only a generic tool can hold.
kxGenericTool ReadBranchedExtrudedTool(ToolInput& in)
{
    const Units units = in.ReadUnits();
    kxGenericToolParts parts;
    // One statement for each part keeps the stream's order: cutting part, arbor, holder.
    parts.cuttingParts = {PlacePart(in.ReadPart<CuttingPart>())};
    parts.arbors = {PlacePart(in.ReadPart<Arbor>())};
    parts.holders = {PlacePart(in.ReadPart<Holder>())};
    return {parts, units};
}

// Generic tools: the four counts, then the four lists.

template <class Part>
void ReadPlacements(ToolInput& in, std::uint64_t count, std::vector<kxPartPlacement<Part>>& list)
{
    for (; count > 0; --count)
    {
        // PlacePart supplies the placement, whose values are then overwritten one by one with the
        // stored ones.
        list.push_back(PlacePart(in.ReadPart<Part>()));
        for (double& value : list.back().placement->values)
            value = in.Read<double>();
    }
}

template <class Part>
void WritePlacements(ToolOutput& out, const std::vector<kxPartPlacement<Part>>& list)
{
    for (const auto& [part, placement] : list)
    {
        out.WritePart(*part);
        for (const double value : placement->values)
            out.Write(value);
    }
}

kxGenericTool Read(ToolInput& in, type_identity<kxGenericTool>)
{
    const Units units = in.ReadUnits();
    // All four are read before the first list, as nothing in a list marks its end.
    std::uint64_t counts[4];
    for (std::uint64_t& count : counts)
        count = in.basic.ReadSize();
    kxGenericToolParts parts;
    ReadPlacements(in, counts[0], parts.arbors);
    ReadPlacements(in, counts[1], parts.holders);
    ReadPlacements(in, counts[2], parts.cuttingParts);
    ReadPlacements(in, counts[3], parts.nonCuttingParts);
    return {parts, units};
}

void Write(ToolOutput& out, const kxGenericTool& tool)
{
    // Two folds, so that the counts all go out before the first list. The arguments below must
    // stay in the order that Read expects: arbors, holders, cutting parts, non-cutting parts.
    const auto writeLists = [&](const auto&... lists)
    {
        (WriteCount(out.basic, lists.size()), ...);
        (WritePlacements(out, lists), ...);
    };
    out.Write(tool.GetUnits());
    writeLists(tool.GetArbors(), tool.GetHolders(), tool.GetCuttingParts(), tool.GetNonCuttingParts());
}

// Type numbers

constexpr int noToolCode = 9999;

/// Old versions counted the tools in the order in which they came.
ToolType GetTypeOfOldCode(int code)
{
    using enum ToolType;
    // The place in the table is the stored number: 0 is BoreBar, 12 is Reamer and 38, the last, is
    // BarrelTaperMill. Moving or removing an entry, or inserting one between others, would give
    // old files the wrong tools.
    constexpr ToolType types[] = {BoreBar,
                                  BullMill,
                                  ChamferMill,
                                  CntrBore,
                                  CSink,
                                  CtrDrill,
                                  DoveMill,
                                  Drill,
                                  EndMill,
                                  FaceMill,
                                  LolMill,
                                  RadMill,
                                  Reamer,
                                  SlotMill,
                                  SpherMill,
                                  SpotDrill,
                                  TaperMill,
                                  TapLH,
                                  TapRH,
                                  GenericExtruded,
                                  BarrelMill,
                                  ConvexTipMill,
                                  GenericRevolved,
                                  Wire,
                                  GenericSawing,
                                  ChainSaw,
                                  TriangleTurning,
                                  DiamondTurning,
                                  ParallelogramTurning,
                                  SquareTurning,
                                  PentagonalTurning,
                                  RoundTurning,
                                  OctagonalTurning,
                                  HexagonalTurning,
                                  GrooveTurning,
                                  BarrelAdvancedMill,
                                  BarrelTangentMill,
                                  BarrelLensMill,
                                  BarrelTaperMill};
    Require(code >= 0 && code < std::ssize(types), kxcadcamException::unknownToolType);
    return types[code];
}

} // namespace

// On success the caller owns the tool. The pointer is set only after the whole record was read, so
// an exception leaves it unchanged. The old code for no tool leaves it unchanged too, so the
// caller has to initialize it.
misc::kxBinInputStream& kxBITools::ReadTool(kxTool*& tool)
{
    const int code = m_in.Read<int>();
    const bool isOldCode = !m_in.HasOnMainLine(698);
    if (isOldCode && code == noToolCode)
        return m_stream;

    // The branched version has old codes as well, whatever its number. A new code is the
    // enumerator's own value, and one that no class has is refused in ReadBody.
    const ToolType type = isOldCode ? GetTypeOfOldCode(code) : ToolType(code);
    if (type == ToolType::GenericExtruded && m_in.version == branchedBinaryVersion)
        tool = new kxGenericTool(ReadBranchedExtrudedTool(m_in));
    else
        tool = ReadBody(type).ReleaseOwnership();
    return m_stream;
}

// Each list expands to comparisons that return at the first match, so the typed revolved tools are
// tried only when none fits. Their function gives null for a type it doesn't know, which Require
// turns into an exception.
misc::kxAutoPointer<kxTool> kxBITools::ReadBody(ToolType type)
{
#define KX_READ(Tool)                                                                                                  \
    if (type == Tool::type)                                                                                            \
        return misc::kxAutoPointer<kxTool>(new Tool(Read(m_in, type_identity<Tool>())));
    KX_TURNING_TOOL_CLASSES(KX_READ)
    KX_OTHER_TOOL_CLASSES(KX_READ)
    KX_READ(kxSpeedShapeTool)

    const misc::kxAutoPointer<kxTool> tool = ReadTypedRevolvedBody(m_in, type);
    Require(bool(tool), kxcadcamException::unknownToolType);
    return tool;
}

// The lambda is compiled once for each class that VisitTool can pass. A tool that arrives as plain
// kxTool has no record, and the throw comes before anything is written.
misc::kxBinOutputStream& kxBOTools::WriteTool(const kxTool& anyTool)
{
    return *VisitTool(anyTool,
                      [&]<class Tool>(const Tool& tool)
                      {
                          if constexpr (std::is_same_v<Tool, kxTool>)
                              throw kxcadcamException(kxcadcamException::unknownToolType);
                          else
                          {
                              // The type's own number, never an old code. The if constexpr after
                              // it keeps the typed revolved tools away from Write, which has no
                              // overload for them here.
                              m_out.Write(Tool::type);
                              if constexpr (std::is_base_of_v<kxTypedRevolvedTool, Tool>)
                                  WriteTypedRevolvedBody(m_out, tool);
                              else
                                  Write(m_out, tool);
                          }
                          return &m_stream;
                      });
}

} // namespace cadcam
