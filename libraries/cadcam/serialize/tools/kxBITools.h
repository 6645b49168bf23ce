#pragma once

#include "cadcam/serialize/tools/ToolStreams.h"
#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cadcam/tools/kxTool.h"

namespace cadcam
{

/// Reads cutting tools and their parts from a binary stream of any version. Each is built by its constructor, whose
/// errors pass through. Every read returns the stream; one that fails leaves its target as it was. Parts that were
/// stored with one mesh share it.
class kxBITools
{
public:
    /// The stream and the list, which hears what old tools lose, must outlive the reader. The switches are those of
    /// misc::kxBIBasicTypes. misc::kxException 2335 for a version that can't be read.
    kxBITools(misc::kxBinInputStream& stream, std::uint32_t version, bool shortLayout, bool wideCharacters,
              bool longSizes, LostDataList* lostData, measures::Units defaultUnits = {});

    std::uint32_t GetSupportedVersion() const { return newestBinaryVersion; }
    /// For the old records that have no units. Without default units those throw defaultUnitsNotDefined.
    void SetDefaultUnits(measures::Units units) { m_in.defaultUnits = units; }

    /// The caller owns the new tool. Where an old stream says that there is none, the pointer stays.
    misc::kxBinInputStream& ReadTool(kxTool*& tool);

    /// A record without its type number.
    template <class Tool>
    requires std::is_base_of_v<kxTool, Tool> misc::kxBinInputStream& operator>>(Tool& tool)
    {
        tool = static_cast<const Tool&>(*ReadBody(Tool::type));
        return m_stream;
    }

    template <ToolPartFlag flag>
    misc::kxBinInputStream& operator>>(kxToolPartKind<double, flag>& part)
    {
        part = m_in.ReadPart<kxToolPartKind<double, flag>>();
        return m_stream;
    }

    misc::kxBinInputStream& operator>>(misc::kxAutoPointer<kxSolidDefinition<double>>& solid);

    /// Empties a profile that crosses itself, and then returns false.
    static bool CheckProfile(kxRevolvedSolidDefinition<double>& solid);

private:
    misc::kxAutoPointer<kxTool> ReadBody(ToolType type);

    misc::kxBinInputStream& m_stream;
    ToolInput m_in;
};

} // namespace cadcam
