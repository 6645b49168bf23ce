#pragma once

#include "cadcam/serialize/BasicValues.h"
#include "cadcam/serialize/LostData.h"
#include "cadcam/serialize/geometry/kxBIHelper.h"
#include "cadcam/serialize/geometry/kxBOHelper.h"
#include "cadcam/toolparts/kxToolPartDefinition.h"

/// The two ends of a stream of tools, as the records see them, and the records of solids and parts.

namespace cadcam
{

/// What a reader changed in an old tool to make it valid.
enum class ToolCorrection : std::int32_t
{
    TaperDiameterRaised = 4,
    LollipopShoulderWidened = 19,
    LollipopFlutesLengthened = 20,
    LollipopNeckFromShoulder = 21,
    ArborDropped = 28,
    HolderDropped = 29
};

struct ToolInput
{
    misc::kxBIBasicTypes basic;
    kxBIHelper frame;
    std::uint32_t version;
    LostDataList* lostData;
    measures::Units defaultUnits;

    template <class T>
    T Read()
    {
        return ReadValue<T>(basic);
    }
    template <class... T>
    void Skip()
    {
        (Read<T>(), ...);
    }

    /// Whether the stream has what a version brought that the branched version never got.
    bool HasOnMainLine(std::uint32_t since) const { return version >= since && version != branchedBinaryVersion; }
    void Report(ToolCorrection correction) const;

    /// defaultUnitsNotDefined when there are none.
    measures::Units GetDefaultUnits() const;
    measures::Units ReadUnits();

    /// The kind and what it stores.
    misc::kxAutoPointer<kxSolidDefinition<double>> ReadSolid(measures::Units units);
    /// The units and the solid.
    template <class Part>
    Part ReadPart();
    /// The same after the kind of the part: a cutting or a non-cutting one.
    misc::kxAutoPointer<kxToolPartDefinition<double>> ReadShaftPart();
};

struct ToolOutput
{
    misc::kxBOBasicTypes basic;
    kxBOHelper frame;

    template <class... T>
    void Write(const T&... values)
    {
        WriteFields(basic, values...);
    }

    /// The units, the kind and what it stores.
    void WriteSolid(const kxSolidDefinition<double>& solid);
    void WritePart(const kxToolPartDefinition<double>& part) { WriteSolid(*part.GetSolidDefinition()); }
    void WritePartWithKind(const kxToolPartDefinition<double>& part);
};

} // namespace cadcam
