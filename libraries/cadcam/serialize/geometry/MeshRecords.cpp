// A mesh record: its id (0 for no mesh) and, unless the id came before, the units, the points, the
// triangles (three point indices, the face normal, three normal indices) and the normals.

#include "cadcam/serialize/BasicValues.h"
#include "cadcam/serialize/geometry/kxBIHelper.h"
#include "cadcam/serialize/geometry/kxBOHelper.h"

#include <algorithm>
#include <limits>

namespace cadcam
{

using misc::kxAutoPointer;
using misc::kxBIBasicTypes;
using misc::kxBOBasicTypes;

namespace
{

constexpr std::uint32_t faceNormalsSince = 10;
constexpr std::uint32_t sharedPointsSince = 101;
constexpr std::uint32_t unitsSince = 112;
constexpr std::uint32_t idsSince = 789;
constexpr std::uint32_t floatsSince = 789;
constexpr std::uint32_t cornerNormalsSince = 961;

constexpr std::uint64_t noMesh = 0;
constexpr std::int32_t noNormal = -1;
constexpr std::size_t mostNormalsInShortLayout = std::size_t(std::numeric_limits<std::int16_t>::max()) + 1;

/// The oldest layouts: three corners for every triangle. Triangles without area are left out.
template <class T>
kxMeshArrays<T> ReadLooseTriangles(kxBIBasicTypes& in, std::uint32_t version)
{
    const bool hasNormals = version >= faceNormalsSince;
    kxMeshArrays<T> arrays;
    for (std::uint64_t count = hasNormals ? in.ReadSize() : ReadValue<unsigned>(in); count > 0; --count)
    {
        kxTPoint3d<T> a, b, c;
        ReadFields(in, a, b, c);
        AddMeshTriangleIfValid(arrays, a, b, c, hasNormals ? ReadValue<kxTPoint3d<T>>(in) : CrossProduct(b - a, c - a));
    }
    return arrays;
}

template <class T>
std::vector<kxMeshTriangle<T>> ReadMeshTriangles(kxBIBasicTypes& in, std::uint32_t version, std::size_t pointCount)
{
    std::vector<kxMeshTriangle<T>> triangles;
    for (std::uint64_t count = in.ReadSize(); count > 0; --count)
    {
        kxMeshTriangle<T>& triangle = triangles.emplace_back();
        for (std::uint32_t& point : triangle.points)
        {
            const std::uint64_t index = in.ReadSize();
            CheckIndex(index, pointCount);
            point = static_cast<std::uint32_t>(index);
        }
        ReadField(in, triangle.normal);
        if (version >= cornerNormalsSince)
            ReadFields(in, triangle.normals[0], triangle.normals[1], triangle.normals[2]);
    }
    return triangles;
}

template <class T>
void WriteMeshTriangles(kxBOBasicTypes& out, const std::vector<kxMeshTriangle<T>>& triangles)
{
    WriteCount(out, triangles.size());
    for (const kxMeshTriangle<T>& triangle : triangles)
    {
        for (const std::uint32_t point : triangle.points)
            WriteCount(out, point);
        WriteFields(out, triangle.normal, triangle.normals[0], triangle.normals[1], triangle.normals[2]);
    }
}

/// A mesh that was built from another's triangles without its normals still has their indices. Nobody follows them.
template <class T>
void ForgetMissingNormals(std::vector<kxMeshTriangle<T>>& triangles, std::size_t normalCount)
{
    for (kxMeshTriangle<T>& triangle : triangles)
        for (std::int32_t& normal : triangle.normals)
            if (static_cast<std::uint32_t>(normal) >= normalCount)
                normal = noNormal;
}

/// What the reader will make of the mesh. The layout may not be able to name all of its normals.
template <class T>
kxAutoPointer<kxTMesh<T>> MakeStorableCopy(const kxTMesh<T>& mesh, std::size_t mostNormals)
{
    const kxAutoPointer<kxTMesh<T>> copy(new kxTMesh<T>(mesh));
    ForgetMissingNormals(copy->ChangeTriangles(), copy->GetNormals().size());
    for (const kxMeshTriangle<T>& triangle : copy->GetTriangles())
    {
        for (const std::uint32_t point : triangle.points)
            CheckIndex(point, copy->GetPoints().size());
        for (const std::int32_t normal : triangle.normals)
            if (normal != noNormal)
                CheckIndex(static_cast<std::uint32_t>(normal), mostNormals);
    }
    return copy;
}

template <class T>
kxAutoPointer<kxTMesh<T>> ReadMeshBody(kxBIBasicTypes& in, std::uint32_t version)
{
    const kxAutoPointer<kxTMesh<T>> mesh(
        new kxTMesh<T>(version >= unitsSince ? ReadValue<measures::Units>(in) : measures::Units::METRIC));
    if (version < sharedPointsSince)
    {
        const kxMeshArrays<T> arrays = ReadLooseTriangles<T>(in, version);
        mesh->SetPointsAndTriangles(arrays.points, arrays.triangles);
        return mesh;
    }
    ReadField(in, mesh->ChangePoints());
    mesh->ChangeTriangles() = ReadMeshTriangles<T>(in, version, mesh->GetPoints().size());
    if (version >= cornerNormalsSince)
        ReadField(in, mesh->ChangeNormals());
    ForgetMissingNormals(mesh->ChangeTriangles(), mesh->GetNormals().size());
    return mesh;
}

template <class T>
void WriteMeshBody(kxBOBasicTypes& out, const kxTMesh<T>& mesh)
{
    WriteFields(out, mesh.GetUnits(), mesh.GetPoints());
    WriteMeshTriangles(out, mesh.GetTriangles());
    WriteField(out, mesh.GetNormals());
}

/// Stricter than kxTMesh::IsEqual, which doesn't look at the normals of the corners.
template <class T>
bool HaveSameBody(const kxTMesh<T>& a, const kxTMesh<T>& b)
{
    const auto same = [](const kxMeshTriangle<T>& s, const kxMeshTriangle<T>& t)
    { return s.points == t.points && s.normals == t.normals && s.normal == t.normal; };
    return a.GetUnits() == b.GetUnits() && a.GetPoints() == b.GetPoints() && a.GetNormals() == b.GetNormals() &&
           std::ranges::equal(a.GetTriangles(), b.GetTriangles(), same);
}

} // namespace

template <class T>
misc::kxBinInputStream& kxBIHelper::ReadMesh(kxAutoPointer<kxTMesh<T>>& mesh)
{
    if (m_version < idsSince || m_version == branchedBinaryVersion)
    {
        mesh = ReadMeshBody<T>(m_basic, m_version);
        return m_stream;
    }
    const std::uint64_t id = m_basic.ReadUInt64();
    auto& known = In<T>().meshes;
    if (id != noMesh && !known.contains(id))
        known.emplace(id, ReadMeshBody<T>(m_basic, m_version));
    mesh = id == noMesh ? nullptr : known.at(id);
    return m_stream;
}

misc::kxBinInputStream& kxBIHelper::ReadFormerDoubleMesh(kxAutoPointer<kxTMesh<float>>& mesh)
{
    if (m_version >= floatsSince)
        return ReadMesh(mesh);
    ReadValue<int>(m_basic); // Its own units come with the mesh.
    kxAutoPointer<kxTMesh<double>> stored;
    ReadMesh(stored);
    const kxAutoPointer<kxTMesh<float>> converted(new kxTMesh<float>(stored->GetUnits()));
    CopyMeshData(*stored, *converted);
    mesh = converted;
    return m_stream;
}

template <class T>
misc::kxBinOutputStream& kxBOHelper::WriteMesh(const kxAutoPointer<kxTMesh<T>>& mesh)
{
    if (!mesh)
        return m_basic << noMesh;
    const kxAutoPointer<kxTMesh<T>> copy = MakeStorableCopy(*mesh, m_shortLayout ? mostNormalsInShortLayout : SIZE_MAX);
    auto& known = In<T>().meshes;
    for (const auto& [id, written] : known)
        if (HaveSameBody(*written, *copy))
            return m_basic << id;

    m_basic << ++m_lastMeshId;
    WriteMeshBody(m_basic, *copy);
    known.emplace(m_lastMeshId, copy);
    return m_stream;
}

void kxBOHelper::EndRecord(bool isKept)
{
    if (isKept)
        m_lastKeptMeshId = m_lastMeshId;
    else if (m_lastMeshId != m_lastKeptMeshId)
    {
        const auto isDropped = [&](const auto& mesh) { return mesh.first > m_lastKeptMeshId; };
        std::erase_if(In<float>().meshes, isDropped);
        std::erase_if(In<double>().meshes, isDropped);
        m_lastMeshId = m_lastKeptMeshId;
    }
}

template misc::kxBinInputStream& kxBIHelper::ReadMesh(kxAutoPointer<kxTMesh<float>>&);
template misc::kxBinInputStream& kxBIHelper::ReadMesh(kxAutoPointer<kxTMesh<double>>&);
template misc::kxBinOutputStream& kxBOHelper::WriteMesh(const kxAutoPointer<kxTMesh<float>>&);
template misc::kxBinOutputStream& kxBOHelper::WriteMesh(const kxAutoPointer<kxTMesh<double>>&);

} // namespace cadcam
