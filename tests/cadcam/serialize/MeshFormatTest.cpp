/*
 * Checks how meshes are written and read, and above all how a writer replaces a repeated mesh by a
 * number. WriteMesh starts a record with an id: 0 for no mesh, the next free number for a new
 * mesh, or an earlier number with nothing after it. Reader and writer thus keep state across calls
 * and must see the records in the same order. MakeTriangle and TriangleRecord are the same mesh as
 * an object and as bytes. Most tests compare the two, while one checks the ids against a plain
 * search on random meshes.
 */
#include "cadcam/serialize/geometry/kxBIHelper.h"
#include "cadcam/serialize/geometry/kxBOHelper.h"
#include "misc/errors/kxRangeException.h"
#include "support/Bytes.h"
#include "support/Exceptions.h"
#include "support/Random.h"

#include <malloc.h>

#include <algorithm>
#include <limits>

using namespace cadcam;
using measures::Units;
using misc::kxAutoPointer;
using misc::kxMemoryIOStream;

namespace
{

template <class T>
kxAutoPointer<kxTMesh<T>> MakeTriangle()
{
    const kxAutoPointer<kxTMesh<T>> mesh(new kxTMesh<T>(Units::INCH));
    mesh->ChangePoints() = {{0, 2, 0}, {0, 0, 0}, {1, 0, 0}};
    mesh->ChangeNormals() = {{0, 0, 1}};
    // A triangle holds point indices, one normal index for each corner and its own normal. The
    // index -1 marks a corner without a normal.
    mesh->ChangeTriangles() = {{{1, 2, 0}, {0, -1, 0}, {0, 0, 2}}};
    return mesh;
}

/// That triangle in any version that shares points, with T for its numbers and Int for its ints.
template <class T, class Int = int>
Bytes TriangleRecord(std::uint32_t version, Count lastPoint = 0, Int lastNormal = 0)
{
    const auto p = [](T x, T y, T z) { return Bytes::Of(x, y, z); };
    // The id came with version 789 but is missing in 921, the units came with 112 and the normals
    // with 961. The last corner's point and normal can be set, so that other tests can damage the
    // record.
    return Bytes::Of(Bytes::If(version >= 789 && version != 921, Count(1)), Bytes::If(version >= 112, Int(2)), Count(3),
                     p(0, 2, 0), p(0, 0, 0), p(1, 0, 0), Count(1), Count(1), Count(2), lastPoint, p(0, 0, 2),
                     Bytes::If(version >= 961, Int(0), Int(-1), lastNormal, Count(1), p(0, 0, 1)));
}

template <class T>
Bytes Write(const kxAutoPointer<kxTMesh<T>>& mesh, bool shortLayout)
{
    kxMemoryIOStream stream;
    kxBOHelper(stream, shortLayout).WriteMesh(mesh);
    return Bytes::In(stream);
}

template <class T = float>
kxAutoPointer<kxTMesh<T>> Read(const Bytes& bytes, std::uint32_t version = 2003, bool shortLayout = false)
{
    kxMemoryIOStream stream = bytes.ToStream();
    kxAutoPointer<kxTMesh<T>> mesh;
    kxBIHelper(stream, version, shortLayout, true, true).ReadMesh(mesh);
    EXPECT_TRUE(IsAtEnd(stream));
    return mesh;
}

template <class T>
void ExpectRecord(bool shortLayout, const Bytes& record)
{
    EXPECT_EQ(Write(MakeTriangle<T>(), shortLayout), record);
    EXPECT_EQ(Write(Read<T>(record, 2003, shortLayout), shortLayout), record);
}

TEST(MeshFormat, StoresBothPrecisionsInBothLayouts)
{
    ExpectRecord<float>(false, TriangleRecord<float>(2003));
    ExpectRecord<double>(false, TriangleRecord<double>(2003));
    ExpectRecord<float>(true, TriangleRecord<float, short>(2003));
    // In the short layout doubles are stored as floats and ints as 16-bit numbers. The triangle
    // survives this because its coordinates are small whole numbers.
    ExpectRecord<double>(true, TriangleRecord<float, short>(2003));
}

TEST(MeshFormat, StoresEqualMeshesOnce)
{
    const auto mesh = MakeTriangle<float>();
    kxMemoryIOStream stream;
    kxBOHelper writer(stream, false);
    writer.WriteMesh(mesh);
    // This is another object with the same content, so only the id 1 is written. The empty pointer
    // after it gives 0.
    writer.WriteMesh(MakeTriangle<float>());
    writer.WriteMesh(kxAutoPointer<kxTMesh<float>>());
    EXPECT_EQ(Bytes::In(stream), Bytes::Of(TriangleRecord<float>(2003), Count(1), Count(0)));
    // The same object changes after it was stored. Comparing addresses would wrongly yield id 1
    // again.
    mesh->ChangeNormals()[0].z = -1;
    writer.WriteMesh(mesh);
    mesh->SetUnits(Units::METRIC, true);
    writer.WriteMesh(mesh);

    stream.SetPosition(0);
    kxBIHelper reader(stream, 2003, false, true, true);
    // All the targets share one mesh at first. Reading has to give each a mesh of its own record,
    // or none for id 0, and not write into the shared one.
    std::vector read(5, mesh);
    for (auto& target : read)
        reader.ReadMesh(target);
    EXPECT_EQ(read[0], read[1]);
    EXPECT_FALSE(read[2]);
    EXPECT_EQ(read[0]->GetNormals()[0].z, 1);
    EXPECT_EQ(read[3]->GetNormals()[0].z, -1);
    EXPECT_EQ(read[4]->GetUnits(), Units::METRIC);
}

/// Of few values, so that equal ones come often.
template <class T>
kxAutoPointer<kxTMesh<T>> MakeSmallMesh(Random& random)
{
    const auto point = [&]
    {
        // Nine draws in ten use just the first three values, and the tenth uses all nine, so NaN
        // comes up about once in 90. The 0 and -0 compare equal although their bytes differ, while
        // NaN equals nothing, so a mesh with a NaN must be stored anew each time.
        const T values[] = {0, -T(0), 1, 1, 1, 1, 1, 1, std::numeric_limits<T>::quiet_NaN()};
        const auto number = [&] { return values[random.Integer(0, random.Integer(0, 9) == 0 ? 8 : 2)]; };
        return kxTPoint3d<T>(number(), 1, number());
    };
    const kxAutoPointer<kxTMesh<T>> mesh(new kxTMesh<T>(random.Integer(0, 3) == 0 ? Units::INCH : Units::METRIC));
    mesh->ChangePoints() = {point(), {}};
    mesh->ChangeNormals().resize(random.Integer(0, 1));
    const auto corner = [&] { return std::uint32_t(random.Integer(0, 1)); };
    // Gives one or two triangles. The normal index 7 is out of range and counts as none, and index
    // 0 has a normal only if the mesh drew one.
    for (int i = random.Integer(0, 1); i >= 0; --i)
        mesh->ChangeTriangles().push_back({{0, corner(), corner()}, {random.Integer(-1, 0), 7, -1}, point()});
    return mesh;
}

/// Number by number. A normal that isn't there counts as none.
template <class T>
bool AreEqual(const kxTMesh<T>& a, const kxTMesh<T>& b)
{
    const auto same = [&](const kxMeshTriangle<T>& s, const kxMeshTriangle<T>& t)
    {
        // There is at most one normal. Without it all corner indices mean none and can't make a
        // difference, but with it 0 and -1 do.
        const bool haveNormals = a.GetNormals().size() == 1;
        return s.points == t.points && s.normal == t.normal && (!haveNormals || s.normals == t.normals);
    };
    return a.GetUnits() == b.GetUnits() && a.GetPoints() == b.GetPoints() && a.GetNormals() == b.GetNormals() &&
           std::ranges::equal(a.GetTriangles(), b.GetTriangles(), same);
}

template <class T>
void ExpectIdsOfFirstEqual()
{
    Random random(1);
    kxMemoryIOStream stream;
    kxBOHelper writer(stream, false);
    std::vector<kxAutoPointer<kxTMesh<T>>> different;
    int repeated = 0;
    for (int i = 0; i < 2000; ++i)
    {
        const auto mesh = MakeSmallMesh<T>(random);
        const auto equal = std::ranges::find_if(different, [&](const auto& other) { return AreEqual(*other, *mesh); });
        // Ids count the different meshes from 1. With four known, a repeat of the second gets 2
        // and a new one gets 5.
        const Count id = 1 + (equal - different.begin());
        const std::uint64_t start = stream.GetSize();
        writer.WriteMesh(mesh);
        Count written = 0;
        stream.SetPosition(start);
        stream.Read(&written, sizeof written);
        ASSERT_EQ(written, id) << i;
        ASSERT_EQ(stream.GetSize() == start + sizeof id, equal != different.end()) << i;
        // Reading the id back moved the stream, so it must return to the end before the next mesh
        // is written.
        stream.SetPosition(stream.GetSize());
        repeated += equal != different.end();
        if (equal == different.end())
            different.push_back(mesh);
    }
    // Makes sure that the random meshes really gave both repeats and new ones. Otherwise the
    // checks above would prove little.
    EXPECT_GT(repeated, 500);
    EXPECT_GT(different.size(), 100u);
}

TEST(MeshFormat, AMeshIsStoredAnewUnlessAllOfItEqualsAnother)
{
    ExpectIdsOfFirstEqual<float>();
    ExpectIdsOfFirstEqual<double>();
}

TEST(MeshFormat, AWriterKeepsNoMesh)
{
    struct Nowhere : misc::kxBinOutputStream
    {
        void Write(const void*, std::uint64_t) override {}
    } nowhere;
    kxBOHelper writer(nowhere, false);
    const auto mesh = MakeTriangle<float>();
    mesh->ChangePoints().resize(10'000);
    const auto before = mallinfo2();
    for (int i = 0; i < 100; ++i)
    {
        // Each round changes one more point, so none of the 100 meshes equals an earlier one. With
        // 10,000 points of three floats each takes at least 120 KB, so keeping them would need
        // some 12 MB against the 1 MB allowed below.
        mesh->ChangePoints()[i].x += 1;
        writer.WriteMesh(mesh);
    }
    const auto after = mallinfo2();
    // The sum counts blocks in the heap and those mapped on their own, since large arrays can end
    // up in either.
    EXPECT_LT(after.uordblks + after.hblkhd, before.uordblks + before.hblkhd + 1'000'000);
}

TEST(MeshFormat, AMeshOfADroppedRecordIsStoredAnew)
{
    kxMemoryIOStream stream;
    kxBOHelper writer(stream, false);
    writer.WriteMesh(MakeTriangle<float>());
    // Ids given out before this call stay valid. Those given out after it last only if their
    // record is kept too.
    writer.EndRecord(true);
    const Bytes kept = Bytes::In(stream);
    writer.WriteMesh(MakeTriangle<double>());
    const Bytes record = Bytes::In(stream);

    // Passing false takes back the id of the double mesh. The stream is then cut back to match, so
    // the same mesh must produce the same bytes again, id included.
    writer.EndRecord(false);
    stream = kept.ToStream();
    stream.SetPosition(kept.size());
    writer.WriteMesh(MakeTriangle<double>());
    EXPECT_EQ(Bytes::In(stream), record);
    // The float mesh belongs to the record that was kept, so its id 1 still holds.
    writer.WriteMesh(MakeTriangle<float>());
    EXPECT_EQ(Bytes::In(stream), Bytes::Of(record, Count(1)));
}

TEST(MeshFormat, CornersWithoutTheirNormalHaveNone)
{
    // One past the only normal, a negative number other than -1, and a very large index. Both the
    // writer and the reader turn each of them into -1.
    for (const int missing : {1, -2, 1 << 30})
    {
        const auto mesh = MakeTriangle<float>();
        mesh->ChangeTriangles()[0].normals[2] = missing;
        EXPECT_EQ(Write(mesh, false), TriangleRecord<float>(2003, 0, -1));
        EXPECT_EQ(Read(TriangleRecord<float>(2003, 0, missing))->GetTriangles()[0].normals[2], -1);
    }
}

TEST(MeshFormat, ReadsOldVersions)
{
    const auto expected = MakeTriangle<float>();
    for (const std::uint32_t version : {101, 111, 112, 788, 789, 921, 960, 961})
    {
        const auto mesh = Read(TriangleRecord<float>(version), version);
        // Before version 112 no units are stored and metric is assumed. Passing true changes the
        // label and leaves the numbers alone.
        expected->SetUnits(version >= 112 ? Units::INCH : Units::METRIC, true);
        EXPECT_TRUE(mesh->IsEqual(*expected)) << version;
        EXPECT_EQ(mesh->GetTriangles()[0].normals[0], version >= 961 ? 0 : -1);
    }

    expected->SetUnits(Units::METRIC, true);
    const Bytes origin = Bytes::Of(0.f, 0.f, 0.f), normal = Bytes::Of(0.f, 0.f, 2.f);
    // The speck has three equal corners and no area. Both old forms store it ahead of the real
    // triangle, and it must vanish on reading.
    const Bytes corners = Bytes::Of(origin, 1.f, 0.f, 0.f, 0.f, 2.f, 0.f), speck = Bytes::Of(origin, origin, origin);
    // Version 9 has a 32-bit count and no normals, so the normal comes from the corners: (1, 0, 0)
    // cross (0, 2, 0) is (0, 0, 2). Versions 10 and 100 store a 64-bit count and a normal after
    // each triangle.
    EXPECT_TRUE(Read(Bytes::Of(2u, speck, corners), 9)->IsEqual(*expected));
    for (const std::uint32_t version : {10, 100})
        EXPECT_TRUE(Read(Bytes::Of(Count(2), speck, normal, corners, normal), version)->IsEqual(*expected));
}

TEST(MeshFormat, RefusesDamagedRecords)
{
    using IndexError = misc::kxIdxRangeException<std::uint64_t>;
    // Index 3 is the first one past the three points. The other would turn into a valid 0 if it
    // were cut to 32 bits before the check.
    for (const Count point : {Count(3), Count(1) << 32})
        EXPECT_THROW(Read(TriangleRecord<float>(2003, point)), IndexError);
    EXPECT_CODE(Read(Bytes::Of(Count(1), 3)), 2141);
    EXPECT_CODE(Read(Bytes::Of(Count(1), 1, ~Count(0), 1.f)), 2018);

    // The id of a mesh that failed doesn't stand for half a mesh afterwards.
    kxMemoryIOStream stream = Bytes::Of(Count(1), 3, TriangleRecord<float>(2003)).ToStream();
    kxBIHelper reader(stream, 2003, false, true, true);
    kxAutoPointer<kxTMesh<float>> mesh;
    EXPECT_CODE(reader.ReadMesh(mesh), 2141);
    EXPECT_FALSE(mesh);
    reader.ReadMesh(mesh);
    EXPECT_EQ(mesh->GetTriangleCount(), 1u);

    const auto torn = MakeTriangle<double>();
    // The writer checks indices as well, so a mesh that could not be read back isn't stored.
    torn->ChangeTriangles()[0].points[1] = 3;
    EXPECT_THROW(Write(torn, false), IndexError);

    mesh->ChangeNormals().resize(40000);
    // This index is valid for 40000 normals but exceeds 32767, the most that the 16-bit numbers of
    // the short layout can hold.
    mesh->ChangeTriangles()[0].normals[0] = 39999;
    EXPECT_THROW(Write(mesh, true), IndexError);
}

} // namespace
