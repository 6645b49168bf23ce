#include "FuzzInput.h"

#include "cadcam/serialize/tools/kxBITools.h"
#include "cadcam/serialize/tools/kxBOTools.h"

using namespace cadcam;

namespace
{

void CopyTools(FuzzInput& input)
{
    LostDataList lostData;
    kxBITools reader(input.stream, input.version, input.shortLayout, input.wideCharacters, input.longSizes, &lostData,
                     measures::Units(input.choice % 3));
    misc::kxMemoryIOStream output;
    kxBOTools writer(output, false);
    while (input.stream.GetPosition() < input.stream.GetSize())
    {
        kxTool* read = nullptr;
        reader.ReadTool(read);
        const misc::kxAutoPointer<kxTool> tool(read);
        if (!tool)
            continue;
        MustSucceed([&] { writer << *tool->Clone(); });
        tool->GetPartsHeight(ALL_TOOL_PARTS);
    }
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    return FuzzReader(data, size, CopyTools);
}
