#pragma once

#include "cadcam/serialize/tools/ToolStreams.h"
#include "cadcam/tools/kxTool.h"
#include "misc/errors/kxException.h"

#include <concepts>

namespace cadcam
{

/// Writes cutting tools and their parts to a binary stream in the newest layout, for kxBITools to read. Every write
/// returns the stream; what was written before a failure stays. A mesh that comes again is stored once.
class kxBOTools
{
public:
    /// The stream must outlive the writer.
    kxBOTools(misc::kxBinOutputStream& stream, bool shortLayout)
        : m_stream(stream), m_out{{stream, shortLayout}, {stream, shortLayout}}
    {
    }

    /// unknownToolType for a class that isn't one of the library's tools.
    misc::kxBinOutputStream& WriteTool(const kxTool& tool);
    misc::kxBinOutputStream& operator<<(const kxTool& tool) { return WriteTool(tool); }

    /// kxException: a turning tool is written as its own class, or as a kxTool.
    template <std::same_as<kxTypedExtrudedTool> Tool>
    misc::kxBinOutputStream& operator<<(const Tool&)
    {
        throw misc::kxException(0, L"kxBinOutputStream: kxTypedExtrudedTool is not supported tool");
    }

    /// Both store the solid, and not the kind of the part.
    misc::kxBinOutputStream& operator<<(const kxToolPartDefinition<double>& part)
    {
        return *this << *part.GetSolidDefinition();
    }
    misc::kxBinOutputStream& operator<<(const kxSolidDefinition<double>& solid)
    {
        m_out.WriteSolid(solid);
        return m_stream;
    }

    /// As kxBOHelper's, for the meshes of tools.
    void EndRecord(bool isKept) { m_out.frame.EndRecord(isKept); }

private:
    misc::kxBinOutputStream& m_stream;
    ToolOutput m_out;
};

} // namespace cadcam
