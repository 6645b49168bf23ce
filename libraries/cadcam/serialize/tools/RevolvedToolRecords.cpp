/*
 * Reads and writes the bodies of the typed revolved tools, with one template for each direction.
 * Reading fills a parameters struct and a CommonBlock with unchecked values; an Update overload
 * then repairs what old versions stored, and only after that does Rebuild make the tool. Writing
 * knows just one layout, the newest, so a change there needs a matching version branch on the
 * reading side. Values are taken strictly in sequence: one that is left out or read too early
 * shifts those behind it.
 */
#include "cadcam/serialize/tools/ToolRecords.h"
#include "cadcam/toolparts/DefaultToolParts.h"
#include "cadcam/tools/visitors/VisitTool.h"

/// A typed revolved tool is stored as its units, its own parameters and the block that all of them have.

namespace cadcam
{

namespace
{

using measures::Units;
using Dimensions = kxTypedRevolvedTool::Dimensions;
using Shoulder = kxTypedRevolvedTool::Shoulder;

/// Before it, the tools that derive their shoulder stored a wrong one.
constexpr std::uint32_t versionOfOwnShoulders = 154;
/// Relative; what the floats of the short layout do to a length that is computed from others.
constexpr double floatRounding = 1e-4;

/// The values as they are stored, before anything checks them. The members are read in their order.
struct CommonBlock
{
    // The arbor comes after shoulderLength because ReadArbor needs that value. The two shoulder
    // fields aren't in this list, so they first take their defaults from the diameter and the
    // flute length.
    explicit CommonBlock(ToolInput& in)
        : diameter(in.Read<double>()), fluteLength(in.Read<double>()), shoulderLength(in.Read<double>()),
          arbor(ReadArbor(in, shoulderLength)), holder(ReadHolder(in))
    {
        // Here the defaults stay: a diameter of 10 and a flute length of 20 give a shoulder 10
        // wide that begins at 20. Version 130 itself has the two values, but no label before them.
        if (in.version < 130)
            return;
        // The shoulder has a label of its own, but its values are always stored in the tool's units.
        if (in.version > 130)
            in.ReadUnits();
        ReadFields(in.basic, shoulderDiameter, shoulderBaseLength);
    }

    static kxTool::Arbor ReadArbor(ToolInput& in, double shoulderLength)
    {
        if (in.version >= 23)
            return in.ReadPart<kxTool::Arbor>();
        // The old pair gives the arbor's upper end, not its length: a top of 50 with a shoulder
        // length of 30 makes a cylinder of 20.
        const auto [diameter, top] = in.Read<kxTPoint2d<double>>();
        return CreateArborFromCylinder(diameter, top - shoulderLength, in.GetDefaultUnits());
    }

    static kxTool::Holder ReadHolder(ToolInput& in)
    {
        if (in.version >= 22)
            return in.ReadPart<kxTool::Holder>();
        const auto [diameter, length] = in.Read<kxTPoint2d<double>>();
        return CreateHolderFromCylinder(diameter, length, in.GetDefaultUnits());
    }

    Dimensions ToDimensions(Units units, bool withShoulder) const
    {
        Dimensions dimensions{diameter, holder, shoulderLength, fluteLength, arbor, {}, units};
        if (withShoulder)
            dimensions.shoulder.emplace(shoulderDiameter, shoulderBaseLength, units);
        return dimensions;
    }

    double diameter;
    double fluteLength;
    double shoulderLength;
    kxTool::Arbor arbor;
    kxTool::Holder holder;
    double shoulderDiameter = diameter;
    double shoulderBaseLength = fluteLength;
};

// Has to keep the order of CommonBlock's members, followed by the label and the two shoulder
// values as its constructor takes them.
void WriteCommonBlock(ToolOutput& out, const kxTypedRevolvedTool& tool)
{
    const Shoulder& shoulder = tool.GetShoulderDefinitionExtender();
    out.Write(tool.GetDiameter(), tool.GetFluteLength(), tool.GetShoulderLength());
    out.WritePart(tool.GetArbor());
    out.WritePart(tool.GetHolder());
    out.Write(shoulder.GetUnits(), shoulder.GetShoulderDiameter(), shoulder.GetShoulderBaseLength());
}

/// How many of a tool's last parameters the stream doesn't have.
std::size_t CountMissing(const ToolInput& in, ToolType type)
{
    // For CtrDrill the two conditions add up: version 800 has what 729 brought but not what 832
    // did, which gives 1. The branched version lacks both and gives 2.
    switch (type)
    {
    case ToolType::CtrDrill:
        return !in.HasOnMainLine(729) + !in.HasOnMainLine(832);
    case ToolType::Reamer:
        return !in.HasOnMainLine(823);
    case ToolType::LolMill:
        return in.version < 155;
    case ToolType::ConvexTipMill:
        return in.version < 287;
    default:
        return 0;
    }
}

// Each Update turns what an old version or the short layout stored into valid values.

void Update(ToolInput&, CommonBlock&, const auto&, Units) {}

void Update(ToolInput& in, CommonBlock& block, kxCtrDrillParameters& drill, Units)
{
    const std::size_t missing = CountMissing(in, ToolType::CtrDrill);
    if (missing >= 1)
        drill.pilotLength = drill.GetDefaultPilotLength(block.diameter);
    if (missing >= 2)
        drill.pilotDiameter = drill.GetDefaultPilotDiameter(block.diameter);
}

void Update(ToolInput& in, CommonBlock& block, kxTaperMillParameters& mill, Units)
{
    // With a corner radius of 3 and a diameter of 5, the diameter becomes 6. The negated
    // comparison also returns when a value is NaN.
    if (in.version >= 33 || !(2 * mill.cornerRadius - dimensionTolerance > block.diameter))
        return;
    block.diameter = 2 * mill.cornerRadius;
    in.Report(ToolCorrection::TaperDiameterRaised);
}

/// An upper corner of half the diameter is common, and a float may make it a hair more.
void Update(ToolInput& in, CommonBlock& block, kxBarrelTaperMillParameters& mill, Units)
{
    // For a diameter of 10 the limit is 5.0005: a radius of 5.0003 becomes 5, while 5.1 is more
    // than rounding and stays.
    if (in.basic.shortLayout && mill.upperCornerRadius <= block.diameter / 2 * (1 + floatRounding))
        mill.upperCornerRadius = std::min(mill.upperCornerRadius, block.diameter / 2);
}

void Update(ToolInput& in, CommonBlock& block, kxLolMillParameters& mill, Units units)
{
    double& neck = mill.outsideDiameter;
    if (CountMissing(in, ToolType::LolMill) > 0)
        neck = kxLolMill(block.diameter, block.holder, block.shoulderLength, block.fluteLength, block.arbor, units)
                   .GetOutsideDiameter();
    if (in.version >= 302)
        return;

    // Taken before the next step, which may make both diameters equal; the flute check below would
    // then see no shoulder.
    const bool hasShoulder = std::abs(neck - block.shoulderDiameter) > roundingTolerance;
    if (neck - roundingTolerance > block.shoulderDiameter)
    {
        block.shoulderDiameter = neck;
        in.Report(ToolCorrection::LollipopShoulderWidened);
    }
    // A diameter of 10 needs flutes of at least 5, and the shoulder's base is raised with them so
    // that it doesn't begin below their end.
    if (hasShoulder && block.diameter / 2 - roundingTolerance > block.fluteLength)
    {
        block.fluteLength = block.diameter / 2;
        block.shoulderBaseLength = std::max(block.shoulderBaseLength, block.fluteLength);
        in.Report(ToolCorrection::LollipopFlutesLengthened);
    }
    if (std::abs(neck) <= roundingTolerance)
    {
        neck = block.shoulderDiameter;
        in.Report(ToolCorrection::LollipopNeckFromShoulder);
    }
}

/// Flutes whose length follows from rounded values may end a hair above a shoulder that began at their top.
template <class Parameters>
void AllowForFloats(CommonBlock& block, const Parameters& parameters, Units units)
{
    // Works on a copy, of which only the completed flute length is used. Stored flutes of 20 that
    // complete to 20.001 are within the limit of 20.002, so a shoulder base of 20 rises to 20.001.
    // A larger difference is no rounding and changes nothing.
    Dimensions completed = block.ToDimensions(units, true);
    parameters.Complete(completed);
    if (!(completed.fluteLength <= block.fluteLength * (1 + floatRounding)))
        return;
    // A length below the stored flute length was too short before any rounding and is left as it
    // is.
    for (double* const length : {&block.shoulderBaseLength, &block.shoulderLength})
        if (*length >= block.fluteLength)
            *length = std::max(*length, completed.fluteLength);
}

template <class Tool>
Tool ReadBody(ToolInput& in)
{
    using Parameters = typename Tool::Parameters;
    if (OneOf<Tool, kxBarrelTaperMill> && in.version < 1119)
        return {};

    const Units units = in.ReadUnits();
    const double ownDiameter = OneOf<Tool, kxBarrelTangentMill> ? in.Read<double>() : 0;
    Parameters parameters = Parameters();
    // A reamer's parameters come after the common block, those of the other tools before it.
    if (!OneOf<Tool, kxReamer>)
        parameters = ReadParameters<Parameters>(in, CountMissing(in, Tool::type));
    if (OneOf<Tool, kxBarrelMill> && in.version >= 741 && in.version <= 753)
        in.Skip<double, int, int, int, double, int, double>();
    CommonBlock block(in);
    if (OneOf<Tool, kxReamer>)
        parameters = ReadParameters<Parameters>(in, CountMissing(in, Tool::type));

    if (OneOf<Tool, kxBarrelTangentMill>)
        block.diameter = ownDiameter;
    // Like the shoulder, whatever their labels say.
    if constexpr (OneOf<Tool, kxBarrelAdvancedMill>)
        parameters.SetDefinitionUnits(units, true);
    Update(in, block, parameters, units);
    if constexpr (OneOf<Tool, kxBarrelAdvancedMill, kxBarrelTangentMill, kxBarrelTaperMill>)
        if (in.basic.shortLayout)
            AllowForFloats(block, parameters, units);

    // Such a shoulder is still read, to keep the place in the stream, but isn't handed on.
    const bool hasWrongShoulder = OneOf<Tool, kxChamferMill, kxDoveMill, kxTaperMill, kxLolMill, kxBarrelMill> &&
                                  in.version < versionOfOwnShoulders;
    const bool hasNoShoulder = OneOf<Tool, kxSlotMill> && in.version < 552;
    if (hasNoShoulder)
        block.shoulderLength = block.fluteLength;
    return Tool::Rebuild(block.ToDimensions(units, !hasWrongShoulder && !hasNoShoulder), parameters);
}

// The mirror of ReadBody at the newest version. A kxBarrelTangentMill has its diameter twice, here
// and in the common block.
template <class Tool>
void WriteBody(ToolOutput& out, const Tool& tool)
{
    out.Write(tool.GetUnits());
    if (OneOf<Tool, kxBarrelTangentMill>)
        out.Write(tool.GetDiameter());
    if (!OneOf<Tool, kxReamer>)
        WriteParameters(out, tool.GetParameters());
    WriteCommonBlock(out, tool);
    if (OneOf<Tool, kxReamer>)
        WriteParameters(out, tool.GetParameters());
}

} // namespace

// The macro becomes one comparison per class, and the first match returns. A null result lets
// kxBITools::ReadBody report the unknown type.
misc::kxAutoPointer<kxTool> ReadTypedRevolvedBody(ToolInput& in, ToolType type)
{
#define KX_READ(Tool)                                                                                                  \
    if (type == Tool::type)                                                                                            \
        return misc::kxAutoPointer<kxTool>(new Tool(ReadBody<Tool>(in)));
    KX_TYPED_REVOLVED_TOOL_CLASSES(KX_READ)
    return nullptr;
}

void WriteTypedRevolvedBody(ToolOutput& out, const kxTypedRevolvedTool& tool)
{
#define KX_WRITE(Tool)                                                                                                 \
    if (tool.GetType() == Tool::type)                                                                                  \
        WriteBody(out, static_cast<const Tool&>(tool));
    KX_TYPED_REVOLVED_TOOL_CLASSES(KX_WRITE)
}

} // namespace cadcam
