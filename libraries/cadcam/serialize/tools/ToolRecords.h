#pragma once

#include "cadcam/serialize/tools/ToolStreams.h"
#include "cadcam/tools/revolved/BarrelMills.h"

/// The body of a tool's record: what follows its type number. A tool's own parameters are stored as its list of
/// fields has them, so only what differs from that is spelled out. For the sources of this folder.

namespace cadcam
{

/// Nothing for a type that isn't one of them.
misc::kxAutoPointer<kxTool> ReadTypedRevolvedBody(ToolInput& in, ToolType type);
void WriteTypedRevolvedBody(ToolOutput& out, const kxTypedRevolvedTool& tool);

template <class Value>
void ReadParameter(ToolInput& in, Value& value)
{
    ReadFields(in.basic, value);
}

template <class Value>
void WriteParameter(ToolOutput& out, const Value& value)
{
    out.Write(value);
}

template <class Way>
void ReadParameter(ToolInput& in, kxBarrelDefinition<Way>& definition)
{
    const measures::Units units = in.ReadUnits();
    definition = {in.Read<Way>(), in.Read<double>(), units};
}

template <class Way>
void WriteParameter(ToolOutput& out, const kxBarrelDefinition<Way>& definition)
{
    out.Write(definition.GetUnits(), definition.GetType(), definition.GetValue());
}

/// Old versions lack the last fields of some tools; those stay 0, or what the struct starts with.
template <class Parameters>
Parameters ReadParameters(ToolInput& in, std::size_t missing = 0)
{
    Parameters parameters = Parameters();
    std::size_t left = std::tuple_size_v<decltype(Parameters::fields)>;
    field::ForEach<Parameters>(
        [&](const auto& each)
        {
            if (left-- > missing && each.isStored)
                ReadParameter(in, parameters.*each.member);
        });
    return parameters;
}

template <class Parameters>
void WriteParameters(ToolOutput& out, const Parameters& parameters)
{
    field::ForEach<Parameters>(
        [&](const auto& each)
        {
            if (each.isStored)
                WriteParameter(out, parameters.*each.member);
        });
}

} // namespace cadcam
