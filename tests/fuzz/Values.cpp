#include "FuzzInput.h"

#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "cadcam/serialize/types/kxBICadcamTypes.h"
#include "cadcam/serialize/types/kxBOCadcamTypes.h"
#include "cadcam/serialize/types/kxKnotVectorsUV.h"
#include "cadcam/serialize/types/kxValueMatrix.h"

using namespace cadcam;

namespace
{

void CopyValue(FuzzInput& input)
{
    using Reader = kxBICadcamTypes2;
    Reader reader(input.stream, input.version, input.shortLayout, nullptr, input.wideCharacters, input.longSizes);
    const auto copy = [&](auto read, auto value)
    {
        (reader.*read)(value);
        misc::kxMemoryIOStream output;
        MustSucceed([&] { kxBOCadcamTypes(output, input.shortLayout) << value; });
    };
    switch (input.choice)
    {
    case 0:
        return copy(&Reader::ReadKnotVectorsUV, kxKnotVectorsUV(1, 1));
    case 1:
        return copy(&Reader::ReadDoubleMatrix, kxValueMatrix<double>(1, 1));
    case 2:
        return copy(&Reader::ReadPointMatrix, kxValueMatrix<kxTPoint3d<double>>(1, 1));
    case 3:
        return copy(&Reader::ReadFourDoublesMatrix, kxValueMatrix<FourDoubles>(1, 1));
    case 4:
        return copy(&Reader::ReadPolyLine3d, kx3dPolyLine<double>());
    default:
        return copy(&Reader::ReadPoolRecordList, misc::kxMemoryPoolList<kxAxesMove>());
    }
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    return FuzzReader(data, size, CopyValue);
}
