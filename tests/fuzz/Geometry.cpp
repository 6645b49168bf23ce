#include "FuzzInput.h"

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/serialize/geometry/kxBIHelper.h"
#include "cadcam/serialize/geometry/kxBOHelper.h"

using namespace cadcam;

namespace
{

template <class T>
void CopyContour(kxBIHelper& reader, kxBOHelper& writer)
{
    kx2dContour<T> contour;
    reader >> contour;
    MustSucceed([&] { writer.WriteContour(contour); });
    kx2dContour<T>(contour).GetBoundingBox();
}

void CopyPolyLine(kxBIHelper& reader, kxBOHelper& writer)
{
    kx2dPolyLine<double> polyLine;
    reader >> polyLine;
    MustSucceed([&] { writer.WritePolyLine(polyLine); });
}

template <class T>
void CopyShape(kxBIHelper& reader, kxBOHelper& writer)
{
    misc::kxAutoPointer<kx3dShape<T>> shape;
    reader.ReadOptionalShape(shape);
    MustSucceed([&] { writer.WriteOptionalShape(shape); });
    shape->GetBoundingBox();
}

template <class T>
void CopyMesh(kxBIHelper& reader, kxBOHelper& writer)
{
    misc::kxAutoPointer<kxTMesh<T>> mesh;
    reader.ReadMesh(mesh);
    if (mesh)
        MustSucceed([&] { mesh->GetBoundingBox(); });
    writer.WriteMesh(mesh);
}

void CopyRecords(FuzzInput& input)
{
    constexpr void (*copies[])(kxBIHelper&, kxBOHelper&) = {CopyContour<float>, CopyContour<double>, CopyPolyLine,
                                                            CopyShape<float>,   CopyShape<double>,   CopyMesh<float>,
                                                            CopyMesh<double>};
    kxBIHelper reader(input.stream, input.version, input.shortLayout, input.wideCharacters, input.longSizes);
    misc::kxMemoryIOStream output;
    kxBOHelper writer(output, input.shortLayout);
    while (input.stream.GetPosition() < input.stream.GetSize())
        copies[input.choice % std::size(copies)](reader, writer);
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    return FuzzReader(data, size, CopyRecords);
}
