/*
 * Checks STL files in text and binary form, and text files of points, by reading back what was
 * written to a temporary folder. The binary checks rest on the layout of 80 bytes of header, 4 of
 * count and 50 for each triangle. A file already at the destination plays a part, as its header
 * may be kept and its content must survive when the mesh turns out to be invalid. Point files are
 * judged by the numbers that come back out of the text.
 */
#include "cadcam/mesh/StlWriter.h"
#include "cadcam/mesh/PointTextFile.h"
#include "cadcam/mesh/kxTMesh.h"
#include "misc/files/kxIFStream.h"
#include "support/Exceptions.h"
#include "support/Meshes.h"
#include "support/Random.h"
#include "support/TemporaryFolder.h"

#include <cmath>
#include <cstring>

using namespace cadcam;

namespace
{

constexpr auto metric = measures::Units::METRIC;

template <class T>
kxTMesh<T> OneTriangle(const Corners<T>& corners, const kxTPoint3d<T>& normal)
{
    return {std::vector<kxTPoint3d<T>>(corners.begin(), corners.end()),
            std::vector<kxMeshTriangle<T>>{{{0, 1, 2}, {-1, -1, -1}, normal}}, metric};
}

/// The numbers of the only triangle of a binary file.
std::vector<float> ReadNumbers(const std::string& bytes)
{
    // Three numbers for the normal and nine for the corners make 48 bytes, which follow the first
    // 84. Two more bytes end the record, hence 134 in all.
    std::vector<float> numbers(12);
    EXPECT_EQ(bytes.size(), 134u);
    std::memcpy(numbers.data(), bytes.data() + 84, 48);
    return numbers;
}

// 8 characters and 72 blanks fill the 80 bytes of the header.
const std::string defaultHeader = "STL File" + std::string(72, ' ');

} // namespace

TEST(StlWriter, WritesText)
{
    const TemporaryFolder folder;
    // The values show the six significant digits of the text: 123456789 becomes 1.23457e+08. The
    // normal of length 2 has to be written as it is, not scaled to 1.
    const auto mesh = OneTriangle<double>({{{0.5, 1, 1.5e6}, {1e-7, 1.0 / 3, -2}, {123456789, 1e-300, 0}}}, {0, 0, 2});
    const std::string expected = "solid ascii\r\n"
                                 "  facet normal 0 0 2\r\n"
                                 "    outer loop\r\n"
                                 "      vertex 0.5 1 1.5e+06\r\n"
                                 "      vertex 1e-07 0.333333 -2\r\n"
                                 "      vertex 1.23457e+08 1e-300 0\r\n"
                                 "    endloop\r\n"
                                 "  endfacet\r\n"
                                 "endsolid\r\n";
    WriteStl(misc::kxFileName(folder("a.stl")), mesh, false, false, false);
    EXPECT_EQ(folder.Read("a.stl"), expected);

    // With the last argument set, 1e-300 is expected as 0, since it is far below what a float can
    // hold.
    WriteStl(misc::kxFileName(folder("a.stl")), mesh, false, false, true);
    EXPECT_NE(folder.Read("a.stl").find("vertex 1.23457e+08 0 0\r\n"), std::string::npos);
    // A mesh without triangles still gives a complete file, and nothing of the longer one before
    // it may remain.
    WriteStl(misc::kxFileName(folder("a.stl")), kxTMesh<float>(metric), false, false, true);
    EXPECT_EQ(folder.Read("a.stl"), "solid ascii\r\nendsolid\r\n");
}

TEST(StlWriter, WritesBinaryRecords)
{
    const TemporaryFolder folder;
    // 4e38 exceeds the greatest float, about 3.4e38, and is expected as 3e38 with its sign instead
    // of infinity. 1e-300 becomes 0, while the NaN of the normal passes through.
    const auto mesh = OneTriangle<double>({{{1e-300, 4e38, -4e38}, {1, 0.1, -2}, {3, 4, 5}}}, {0, 0, NAN});
    WriteStlFile(mesh, folder("a.stl"));
    const std::string bytes = folder.Read("a.stl");
    // The count is stored with its lowest byte first. The explicit length of 4 is needed because
    // the string would otherwise end at the first zero byte.
    EXPECT_EQ(bytes.substr(0, 84), defaultHeader + std::string("\1\0\0\0", 4));
    EXPECT_EQ(bytes.substr(132), std::string(2, '\0'));
    const std::vector<float> numbers = ReadNumbers(bytes);
    EXPECT_TRUE(std::isnan(numbers[2]));
    EXPECT_EQ(std::vector<float>(numbers.begin() + 3, numbers.end()),
              (std::vector<float>{0, 3e38f, -3e38f, 1, 0.1f, -2, 3, 4, 5}));

    WriteStlFile(kxTMesh<float>(metric), folder("a.stl"));
    EXPECT_EQ(folder.Read("a.stl"), defaultHeader + std::string(4, '\0'));
}

TEST(StlWriter, WritesEveryTriangleOfALargeMesh)
{
    const TemporaryFolder folder;
    kxMeshArrays<float> arrays;
    // The first x of each triangle is its own number, so a lost, doubled or misplaced record shows
    // up at its position.
    constexpr std::uint32_t count = 12345;
    for (std::uint32_t i = 0; i < count; ++i)
        AddTriangle<float>(arrays, {{{float(i), 0, 0}, {0, 1, 0}, {0, 0, 1}}});
    WriteStlFile(kxTMesh<float>(kxContainerMesh<float>(arrays, metric)), folder("a.stl"));
    const std::string bytes = folder.Read("a.stl");
    ASSERT_EQ(bytes.size(), 84 + 50 * count);
    for (std::uint32_t i = 0; i < count; ++i)
    {
        float x = 0;
        // Skips the 12 bytes of the normal to reach the first x. The records are 50 bytes long and
        // thus not aligned for floats, so the value is copied out.
        std::memcpy(&x, bytes.data() + 84 + 50 * i + 12, sizeof x);
        ASSERT_EQ(x, float(i));
    }
}

TEST(StlWriter, KeepsTheHeaderThatReadersUnderstand)
{
    const TemporaryFolder folder;
    const std::string own = "made by hand" + std::string(68, '.');
    // An existing header is kept and, if short, filled up with blanks to 80 characters. One that
    // begins with "solid" is replaced, because readers take that word for the start of a text
    // file; an empty file gets the default too.
    const struct
    {
        std::string existing;
        std::string header;
    } cases[] = {
        {own + "the rest of the file goes", own},
        {"solid" + own, defaultHeader},
        {"short", "short" + std::string(75, ' ')},
        {"", defaultHeader},
    };
    const kxTMesh<float> mesh(kxContainerMesh<float>(MakeCube<float>({0, 0, 0}, 1), metric));
    for (const auto& expected : cases)
    {
        folder.Write("a.stl", expected.existing);
        WriteStlFile(mesh, folder("a.stl"));
        EXPECT_EQ(folder.Read("a.stl").substr(0, 80), expected.header);
        EXPECT_EQ(folder.Read("a.stl").size(), 84u + 50 * 12);
    }
    // The same header that was kept above is now replaced, as the fourth argument is false.
    folder.Write("a.stl", own);
    WriteStl(misc::kxFileName(folder("a.stl")), mesh, true, false, true);
    EXPECT_EQ(folder.Read("a.stl").substr(0, 80), defaultHeader);
}

TEST(StlWriter, ReportsWhatItCannotWrite)
{
    const TemporaryFolder folder;
    kxTMesh<float> mesh(kxContainerMesh<float>(MakeCube<float>({0, 0, 0}, 1), metric));
    for (const bool binary : {false, true})
    {
        // The folder does not exist, so the file cannot even be opened. The full device can be
        // opened and fails only once data is written out, yet the message has to be the same.
        const misc::kxstring missing = folder("missing/a.stl");
        EXPECT_MESSAGE(WriteStl(misc::kxFileName(missing), mesh, binary, true, true),
                       L"Can not use " + missing + L" to write an STL file.");
        // A device that is always full.
        EXPECT_MESSAGE(WriteStl(misc::kxFileName(L"\\dev\\full"), mesh, binary, true, true),
                       L"Can not use \\dev\\full to write an STL file.");
    }
    // The cube has eight points, so index 8 is one too many. The old content survives only if this
    // is noticed before the file is opened for writing.
    mesh.ChangeTriangles()[3].points[0] = 8;
    folder.Write("a.stl", "old");
    EXPECT_THROW(WriteStlFile(mesh, folder("a.stl")), misc::kxException);
    EXPECT_EQ(folder.Read("a.stl"), "old");
}

TEST(PointTextFile, GivesTheSameValuesBack)
{
    const TemporaryFolder folder;
    Random random(1);
    std::vector<kxTPoint3d<double>> points;
    for (int i = 0; i < 100; ++i)
        points.push_back(random.Point3d<double>(std::pow(10, random.Integer(-20, 20))));
    // The values span about forty powers of ten and are compared exactly, for which a double can
    // need 17 significant digits.
    WritePolyLineToTextFile(kx3dPolyLine<double>(points), folder("a.txt"));
    std::istringstream text(folder.Read("a.txt"));
    for (const auto& point : points)
    {
        kxTPoint3d<double> read;
        text >> read.x >> read.y >> read.z;
        EXPECT_EQ(read, point);
    }

    // Here x and y below 1e-10 in size are written as 0, while 1e-10 itself and the small z of
    // 9e-11 stay. Unlike the polyline, this list has just six digits.
    WritePointList<double>({{-1, 9e-11, 9e-11}, {-9e-11, 1e-10, 1.0 / 3}}, folder("b.txt"));
    misc::kxIFStream file(folder("b.txt"));
    std::wstring line;
    std::getline(file, line);
    EXPECT_EQ(line, L"-1 0 9e-11");
    std::getline(file, line);
    EXPECT_EQ(line, L"0 1e-10 0.333333");
    EXPECT_THROW(WritePointList<float>({{}}, folder("missing/b.txt")), misc::kxException);
}
