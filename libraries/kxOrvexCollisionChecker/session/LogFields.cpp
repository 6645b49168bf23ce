/*
 * Writes and reads the larger field kinds of a session log. Nothing in the log marks where these
 * fields begin, so each Read must take exactly what its Write put there, in the same order. Tools,
 * meshes and shapes go through the typed streams, the rest through the basic ones or as raw bytes.
 */
#include "kxOrvexCollisionChecker/session/LogFields.h"

#include "misc/errors/kxmiscException.h"

namespace session
{

namespace
{

constexpr std::uint32_t endOfLog = 2018;

} // namespace

// Most of a log is matrices, so they go in one piece.
void Matrix::Write(LogOutput& out, const Value& value)
{
    out.Write(value.values.data(), sizeof value.values);
}

Matrix::Value Matrix::Read(LogInput& in)
{
    Value value;
    // A short read means that the log ends inside the matrix, so this throws instead of returning
    // one that is half filled.
    if (in.stream.Read(value.values.data(), sizeof value.values) != sizeof value.values)
        throw kxmiscException(endOfLog);
    return value;
}

void Placement::Write(LogOutput& out, const Value& value)
{
    Fields<Id, Matrix>::Write(out, value.objectId, value.matrix);
}

Placement::Value Placement::Read(LogInput& in)
{
    // The braces make the id be read before the matrix, as it was written.
    return {Id::Read(in), Matrix::Read(in)};
}

void Tool::Write(LogOutput& out, const Value& value)
{
    // The units go ahead of the record because ReadTool needs them as an argument.
    out.types << value->GetUnits();
    out.types << *value;
}

Tool::Value Tool::Read(LogInput& in)
{
    cadcam::kxTool* tool = nullptr;
    in.types.ReadTool(tool, Plain<measures::Units>::Read(in));
    return Value(tool);
}

void Mesh::Write(LogOutput& out, const Value& value)
{
    out.types.GetGeometryWriter().WriteMesh(value);
}

Mesh::Value Mesh::Read(LogInput& in)
{
    Value value;
    in.types.GetGeometryReader().ReadFormerDoubleMesh(value);
    return value;
}

void Shape::Write(LogOutput& out, const Value& value)
{
    out.types.GetGeometryWriter().WriteOptionalShape(value);
}

Shape::Value Shape::Read(LogInput& in)
{
    Value value;
    in.types.GetGeometryReader().ReadOptionalShape(value);
    return value;
}

void ToolPartDistances::Write(LogOutput& out, const Value& value)
{
    // The flag is true for an empty pointer, and then no distances follow.
    Flag::Write(out, !value);
    if (value)
        cadcam::WriteFields(out.basic, value->holder, value->arbor, value->nonCuttingPart);
}

ToolPartDistances::Value ToolPartDistances::Read(LogInput& in)
{
    if (Flag::Read(in))
        return nullptr;
    const Value value(new kxOrvexCollisionChecker::ToolPartSafetyDistances);
    cadcam::ReadFields(in.basic, value->holder, value->arbor, value->nonCuttingPart);
    return value;
}

} // namespace session
