#include "FuzzInput.h"

#include "cadcam/moves/toolpath/kxToolPath.h"
#include "cadcam/serialize/types/kxBICadcamTypes.h"
#include "cadcam/serialize/types/kxBOCadcamTypes.h"

using namespace cadcam;

namespace
{

void CopyToolPath(FuzzInput& input)
{
    kxToolPath toolPath(measures::Units::METRIC);
    kxBICadcamTypes2(input.stream, input.version, input.shortLayout, nullptr, input.wideCharacters, input.longSizes)
        .ReadToolPath(toolPath);

    misc::kxMemoryIOStream output;
    kxToolPath copy(toolPath.GetUnits());
    MustSucceed([&] { copy.DeepCopy(toolPath); });
    MustSucceed([&] { kxBOCadcamTypes(output, false) << copy; });
    static_cast<void>(copy == toolPath);
    copy.MarkDifferences(toolPath, 1, 1, 1);
    copy.MarkContourDifferences(toolPath, 1);
    copy.SetUnits(measures::Units::INCH, false);
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    return FuzzReader(data, size, CopyToolPath);
}
