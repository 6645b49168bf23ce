// A mesh record: its id (0 for no mesh) and, unless the id came before, the units, the points, the
// triangles (three point indices, the face normal, three normal indices) and the normals.

#include "cadcam/serialize/BasicValues.h"
#include "cadcam/serialize/geometry/kxBIHelper.h"
#include "cadcam/serialize/geometry/kxBOHelper.h"

#include <bit>
#include <limits>
#include <optional>

namespace cadcam
{

using misc::kxAutoPointer;
using misc::kxBIBasicTypes;
using misc::kxBOBasicTypes;

namespace
{

// Before, the normal has to be computed from the corners, and the count of triangles is a plain
// unsigned.
constexpr std::uint32_t faceNormalsSince = 10;
// Before, each triangle brought its own three corners instead of indices.
constexpr std::uint32_t sharedPointsSince = 101;
// Older meshes are taken as metric.
constexpr std::uint32_t unitsSince = 112;
constexpr std::uint32_t idsSince = 789;
// Since then, certain meshes that used to be stored in double are stored in float; see
// ReadFormerDoubleMesh.
constexpr std::uint32_t floatsSince = 789;
constexpr std::uint32_t cornerNormalsSince = 961;

constexpr std::uint64_t noMesh = 0;
constexpr std::int32_t noNormal = -1;
// Indices 0 to 32767 fit into 16 signed bits, which makes 32768 normals.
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
        // A stored normal follows the corners, so it can be read only after them. Otherwise, the
        // corners (0, 0, 0), (2, 0, 0) and (0, 2, 0) give (0, 0, 4), which is twice the area long.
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
            // Checked at full width before narrowing: 2^32 + 1 would turn into the innocent index
            // 1.
            CheckIndex(index, pointCount);
            point = static_cast<std::uint32_t>(index);
        }
        ReadField(in, triangle.normal);
        // The normals come after the triangles in the stream, so these indices can't be checked
        // yet; ReadMeshBody does that.
        if (version >= cornerNormalsSince)
            ReadFields(in, triangle.normals[0], triangle.normals[1], triangle.normals[2]);
    }
    return triangles;
}

/// A mesh that was built from another's triangles without its normals still has their indices. Nobody follows them.
template <class T>
std::array<std::int32_t, 3> GetExistingNormals(const kxMeshTriangle<T>& triangle, std::size_t normalCount)
{
    std::array<std::int32_t, 3> normals = triangle.normals;
    // The cast turns negative indices into huge ones, so one comparison catches both kinds. With 4
    // normals, 3 stays, while 4 and -1 become -1.
    for (std::int32_t& normal : normals)
        if (static_cast<std::uint32_t>(normal) >= normalCount)
            normal = noNormal;
    return normals;
}

/// The layout may not be able to name all normals.
template <class T>
void CheckStorable(const kxTMesh<T>& mesh, std::size_t mostNormals)
{
    for (const kxMeshTriangle<T>& triangle : mesh.GetTriangles())
    {
        for (const std::uint32_t point : triangle.points)
            CheckIndex(point, mesh.GetPoints().size());
        // Indices that lead nowhere are stored as noNormal and needn't fit the layout.
        for (const std::int32_t normal : GetExistingNormals(triangle, mesh.GetNormals().size()))
            if (normal != noNormal)
                CheckIndex(static_cast<std::uint32_t>(normal), mostNormals);
    }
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
    // The points have to come first, as their number bounds the indices of the triangles.
    ReadField(in, mesh->ChangePoints());
    mesh->ChangeTriangles() = ReadMeshTriangles<T>(in, version, mesh->GetPoints().size());
    if (version >= cornerNormalsSince)
        ReadField(in, mesh->ChangeNormals());
    // Only now is the number of normals known. For versions without corner normals it is 0 here,
    // which sets all indices to noNormal.
    for (kxMeshTriangle<T>& triangle : mesh->ChangeTriangles())
        triangle.normals = GetExistingNormals(triangle, mesh->GetNormals().size());
    return mesh;
}

// Mirrors the newest branch of ReadMeshBody. Point indices go out as counts because they are read
// with ReadSize.
template <class T>
void WriteMeshBody(kxBOBasicTypes& out, const kxTMesh<T>& mesh)
{
    const std::size_t normalCount = mesh.GetNormals().size();
    WriteFields(out, mesh.GetUnits(), mesh.GetPoints());
    WriteCount(out, mesh.GetTriangles().size());
    for (const kxMeshTriangle<T>& triangle : mesh.GetTriangles())
    {
        for (const std::uint32_t point : triangle.points)
            WriteCount(out, point);
        WriteFields(out, triangle.normal, GetExistingNormals(triangle, normalCount));
    }
    WriteField(out, mesh.GetNormals());
}

/// Tells the meshes of a stream apart, so that nobody has to keep them. The numbers of a mesh are the coefficients of a
/// polynomial over the integers modulo the prime 2^61 - 1, which is evaluated at two points that were drawn by lot. Two
/// meshes of n numbers that differ agree at n points at most. So they are taken for one with a probability of
/// (n / 2^61)^2, which is 10^-22 for a million triangles.
class Fingerprint
{
public:
    using Values = std::array<std::uint64_t, 2>;

    /// None after a NaN: what contains one equals nothing.
    std::optional<Values> GetValues() const
    {
        if (m_hasNaN)
            return std::nullopt;
        // The running values may exceed the prime by a little, so only the full remainder makes
        // equal polynomials compare equal.
        return Values{m_polynomials[0].value % prime, m_polynomials[1].value % prime};
    }

    /// Takes three numbers below the prime.
    void Add(std::uint64_t a, std::uint64_t b, std::uint64_t c)
    {
        // Three steps of Horner's rule at once: ((v * p + a) * p + b) * p + c, multiplied out to
        // need a single reduction. Each of the three products is about 2^122 at most, so the sum
        // stays below the 2^124 that Reduce takes.
        for (Polynomial& polynomial : m_polynomials)
            polynomial.value = Reduce(Product(polynomial.value) * polynomial.cube + Product(a) * polynomial.square +
                                      Product(b) * polynomial.point + c);
    }

    /// 0 and -0 are equal.
    template <class T>
    void Add(const kxTPoint3d<T>& point)
    {
        using Words = std::array<std::uint32_t, sizeof(T) / sizeof(std::uint32_t)>;
        // Words of 32 bits are below the prime, which the bits of a whole double needn't be. A
        // float gives one word, a double two.
        const auto split = [](T value) { return std::bit_cast<Words>(value == 0 ? T() : value); };
        const Words x = split(point.x), y = split(point.y), z = split(point.z);
        for (std::size_t i = 0; i < x.size(); ++i)
            Add(x[i], y[i], z[i]);
        m_hasNaN = m_hasNaN || point != point;
    }

private:
    using Product = unsigned __int128;
    static constexpr std::uint64_t prime = (std::uint64_t(1) << 61) - 1;

    /// From below 2^124 to below 2^61 + 7.
    static constexpr std::uint64_t Reduce(Product value)
    {
        // 2^61 leaves the remainder 1, so the upper bits can simply be added to the lower ones:
        // 2^61 + 5 becomes 5 + 1 = 6. The first sum stays below 2^64, and the second line folds
        // its carry back in.
        const std::uint64_t sum = static_cast<std::uint64_t>(value & prime) + static_cast<std::uint64_t>(value >> 61);
        return (sum & prime) + (sum >> 61);
    }

    // The order of the members matters, as each power is computed from those above it.
    struct Polynomial
    {
        std::uint64_t point;
        std::uint64_t square = Reduce(Product(point) * point);
        std::uint64_t cube = Reduce(Product(square) * point);
        // Starting from 0, leading zeros would leave no trace, and lists of different lengths
        // could agree.
        std::uint64_t value = 1;
    };

    std::array<Polynomial, 2> m_polynomials{Polynomial{0x0d9f7fc756d27e01}, Polynomial{0x06d9b53b64a57da1}};
    bool m_hasNaN = false;
};

/// Of all that is stored.
template <class T>
std::optional<Fingerprint::Values> GetFingerprint(const kxTMesh<T>& mesh)
{
    const std::size_t normalCount = mesh.GetNormals().size();
    Fingerprint fingerprint;
    // The counts fix where points end and triangles begin. The normals need no count: they come
    // last, and the total length affects the polynomial.
    fingerprint.Add(static_cast<std::uint64_t>(mesh.GetUnits()), mesh.GetPoints().size(), mesh.GetTriangles().size());
    for (const kxTPoint3d<T>& point : mesh.GetPoints())
        fingerprint.Add(point);
    for (const kxMeshTriangle<T>& triangle : mesh.GetTriangles())
    {
        const auto [a, b, c] = triangle.points;
        // Takes the indices as WriteMeshBody stores them, so meshes that differ only in indices
        // that lead nowhere share a record.
        const auto [u, v, w] = GetExistingNormals(triangle, normalCount);
        fingerprint.Add(a, b, c);
        // Makes 2^32 - 1 of -1. Widened to 64 bits with its sign, it would exceed the prime.
        fingerprint.Add(static_cast<std::uint32_t>(u), static_cast<std::uint32_t>(v), static_cast<std::uint32_t>(w));
        fingerprint.Add(triangle.normal);
    }
    for (const kxTPoint3d<T>& normal : mesh.GetNormals())
        fingerprint.Add(normal);
    return fingerprint.GetValues();
}

} // namespace

template <class T>
misc::kxBinInputStream& kxBIHelper::ReadMesh(kxAutoPointer<kxTMesh<T>>& mesh)
{
    // The branched version has a higher number than idsSince, but its meshes have no ids.
    if (m_version < idsSince || m_version == branchedBinaryVersion)
    {
        mesh = ReadMeshBody<T>(m_basic, m_version);
        return m_stream;
    }
    const std::uint64_t id = m_basic.ReadUInt64();
    auto& known = In<T>().meshes;
    // The body follows only the first mention of an id. For the ids 1, 1, 0, the first reads a
    // body, the second finds it in the map and the third gives no mesh.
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
    // Versions this old have no ids, so ReadMesh reads a body and stored can't be null below.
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
    const kxTMesh<T>& body = *mesh;
    // Comes before the first write, so that a mesh that is refused leaves nothing in the stream.
    CheckStorable(body, m_shortLayout ? mostNormalsInShortLayout : SIZE_MAX);
    // A mesh with a NaN has no fingerprint and is written in full each time, under a new id.
    if (const auto fingerprint = GetFingerprint(body))
    {
        // Enters the id that the increment below will hand out, so the two must stay in step:
        // after 4, the map gets 5 and 5 is written.
        const auto [known, isNew] = In<T>().meshIds.try_emplace(*fingerprint, m_lastMeshId + 1);
        if (!isNew)
            return m_basic << known->second;
    }
    m_basic << ++m_lastMeshId;
    WriteMeshBody(m_basic, body);
    return m_stream;
}

void kxBOHelper::EndRecord(bool isKept)
{
    // A dropped record takes its mesh bodies with it, so later records must not refer to them. If
    // 3 was the last kept id and the dropped record used 4 and 5, both entries go and the next new
    // mesh gets 4 again.
    if (isKept)
        m_lastKeptMeshId = m_lastMeshId;
    else if (m_lastMeshId != m_lastKeptMeshId)
    {
        const auto isDropped = [&](const auto& mesh) { return mesh.second > m_lastKeptMeshId; };
        // Both precisions draw their ids from the same counter, so both maps have to be cleared
        // before it is set back.
        std::erase_if(In<float>().meshIds, isDropped);
        std::erase_if(In<double>().meshIds, isDropped);
        m_lastMeshId = m_lastKeptMeshId;
    }
}

template misc::kxBinInputStream& kxBIHelper::ReadMesh(kxAutoPointer<kxTMesh<float>>&);
template misc::kxBinInputStream& kxBIHelper::ReadMesh(kxAutoPointer<kxTMesh<double>>&);
template misc::kxBinOutputStream& kxBOHelper::WriteMesh(const kxAutoPointer<kxTMesh<float>>&);
template misc::kxBinOutputStream& kxBOHelper::WriteMesh(const kxAutoPointer<kxTMesh<double>>&);

} // namespace cadcam
