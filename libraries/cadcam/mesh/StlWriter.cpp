/*
 * Writes a mesh as an STL file, in text or binary form. WriteStl checks all corner indices, then
 * either streams text or settles the 80-byte header and leaves the rest to WriteBinaryStlBody.
 * That one collects the triangle count and the records in a buffer and writes them in large
 * pieces. Binary numbers pass through ToStlFloats, those of a text only on request. Failures to
 * write come out of WriteStl as one message with the path.
 */
#include "cadcam/mesh/StlWriter.h"

#include "cadcam/mesh/PointTextFile.h"
#include "misc/errors/kxException.h"
#include "misc/files/kxFileSystem.h"
#include "misc/files/kxOFStream.h"
#include "misc/streams/kxStdInputStream.h"
#include "misc/streams/kxStdOutputStream.h"

#include <cmath>
#include <limits>

namespace cadcam
{

namespace
{

constexpr std::size_t headerSize = 80;
// The normal and three corners, each of three 4-byte floats, make 48 bytes; a 16-bit field follows
// them.
constexpr std::size_t recordSize = 50;

std::string GetDefaultHeader()
{
    // Padded to the full size, because the writers take headerSize bytes from the string whatever
    // it holds.
    std::string header = "STL File";
    header.resize(headerSize, ' ');
    return header;
}

/// Empty when there is no such file. Readers take a file that starts with "solid" for text, so such
/// a header can't stay.
std::string ReadHeader(const misc::kxstring& path)
{
    if (misc::kxFileSystem::GetFileSize(path) == 0)
        return {};
    std::string header(headerSize, ' ');
    misc::kxStdInputStream(path).Read(header.data(), headerSize);
    return header.starts_with("solid") ? std::string() : header;
}

/// Values beyond a float's range end at its border, those too small for full precision become 0.
template <class T>
float ToStlFloat(T value)
{
    if constexpr (std::is_same_v<T, double>)
    {
        // The limits are tested in double, before the cast, as casting a value outside float's
        // range is undefined. For example 1e-40 becomes 0, being below the least normal float of
        // about 1.18e-38. A NaN fails both tests and stays NaN.
        constexpr float largest = GeometryConstants<float>::emptyBox;
        if (std::abs(value) > largest)
            return value > 0 ? largest : -largest;
        if (std::abs(value) < std::numeric_limits<float>::min())
            return 0;
    }
    return static_cast<float>(value);
}

template <class T>
kxTPoint3d<float> ToStlFloats(const kxTPoint3d<T>& point)
{
    return {ToStlFloat(point.x), ToStlFloat(point.y), ToStlFloat(point.z)};
}

template <class T>
void CheckCorners(const kxContainerMesh<T>& mesh)
{
    for (const kxMeshTriangle<T>& triangle : mesh.GetTriangles())
        for (const std::uint32_t point : triangle.points)
            CheckIndex(point, mesh.GetPoints().size());
}

} // namespace

template <class T>
void WriteAsciiStl(std::wostream& stream, const kxContainerMesh<T>& mesh, bool writeAsFloat)
{
    // Both ways print six digits, so the flag shows only at the ends of the range: a double of
    // 1e-40 is written as 1e-40 without it and as 0 with it.
    const auto text = [writeAsFloat](const kxTPoint3d<T>& point)
    { return writeAsFloat ? GetCoordinateText(ToStlFloats(point), 6) : GetCoordinateText(point, 6); };

    stream << L"solid ascii\n";
    for (std::size_t triangle = 0; triangle < mesh.GetTriangleCount(); ++triangle)
    {
        stream << L"  facet normal " << text(mesh.GetTriangleNormal(triangle)) << L"\n    outer loop\n";
        for (std::size_t corner = 0; corner < 3; ++corner)
            stream << L"      vertex " << text(mesh.GetTrianglePoint(triangle, corner)) << L'\n';
        stream << L"    endloop\n  endfacet\n";
    }
    stream << L"endsolid\n";
}

// Always writes the default header; WriteStl calls the body directly, since it may have a kept
// header to write.
template <class T>
void WriteBinaryStl(misc::kxBinOutputStream& stream, const kxContainerMesh<T>& mesh)
{
    stream.Write(GetDefaultHeader().data(), headerSize);
    WriteBinaryStlBody(stream, mesh);
}

template <class T>
void WriteBinaryStlBody(misc::kxBinOutputStream& stream, const kxContainerMesh<T>& mesh)
{
    // The count takes 4 bytes of the first piece, so that one is written after 999 records, with
    // 49954 bytes. Later full pieces hold 1000 records.
    constexpr std::size_t bufferSize = 1000 * recordSize;
    std::vector<char> buffer;
    buffer.reserve(bufferSize);
    // Appends a value's bytes as they lie in memory. The argument's type thus sets the file
    // layout, which is why the count and the closing field are given fixed-width types.
    const auto add = [&buffer](const auto& value)
    {
        const char* const bytes = reinterpret_cast<const char*>(&value);
        buffer.insert(buffer.end(), bytes, bytes + sizeof value);
    };

    add(static_cast<std::uint32_t>(mesh.GetTriangleCount()));
    for (std::size_t triangle = 0; triangle < mesh.GetTriangleCount(); ++triangle)
    {
        if (buffer.size() + recordSize > bufferSize)
        {
            stream.Write(buffer.data(), buffer.size());
            buffer.clear();
        }
        add(ToStlFloats(mesh.GetTriangleNormal(triangle)));
        for (std::size_t corner = 0; corner < 3; ++corner)
            add(ToStlFloats(mesh.GetTrianglePoint(triangle, corner)));
        add(std::uint16_t(0));
    }
    // Writes the remainder; for a mesh without triangles that is the count alone, 0 in four bytes.
    stream.Write(buffer.data(), buffer.size());
}

template <class T>
void WriteStl(const misc::kxFileName& file, const kxContainerMesh<T>& mesh, bool binary, bool keepExistingHeader,
              bool writeAsFloat)
{
    // Has to come before either stream is opened, or a bad index would be found with the old file
    // already overwritten.
    CheckCorners(mesh);
    const misc::kxstring path = file.GetFullPath();
    const misc::kxstring message = L"Can not use " + path + L" to write an STL file.";
    if (!binary)
    {
        misc::kxOFStream stream(path, std::ios::out | std::ios::trunc);
        if (stream)
            WriteAsciiStl(stream, mesh, writeAsFloat);
        // Closed before the test, so that an error in flushing the last text is reported too.
        stream.close();
        if (!stream)
            throw misc::kxException(0, message);
        return;
    }
    try
    {
        // The old header must be read before the new data goes over it. An empty result, whether
        // from a missing file or a "solid" header, leads to the default one.
        std::string header = keepExistingHeader ? ReadHeader(path) : std::string();
        if (header.empty())
            header = GetDefaultHeader();
        misc::kxStdBinaryStream stream(path);
        stream.Write(header.data(), headerSize);
        WriteBinaryStlBody(stream, mesh);
        // Flushed inside the try block, so that a kxException from the last bytes gets the message
        // with the path as well.
        stream.Flush();
    }
    catch (const misc::kxException& error)
    {
        throw misc::kxException(0, message, &error);
    }
}

template <class T>
void WriteStlFile(const kxContainerMesh<T>& mesh, const misc::kxstring& path)
{
    // The last flag has no effect here, as only the text branch reads it.
    WriteStl(misc::kxFileName(path), mesh, true, true, true);
}

#define KX_INSTANTIATE(T)                                                                                              \
    template void WriteStl(const misc::kxFileName&, const kxContainerMesh<T>&, bool, bool, bool);                      \
    template void WriteStlFile(const kxContainerMesh<T>&, const misc::kxstring&);                                      \
    template void WriteAsciiStl(std::wostream&, const kxContainerMesh<T>&, bool);                                      \
    template void WriteBinaryStl(misc::kxBinOutputStream&, const kxContainerMesh<T>&);                                 \
    template void WriteBinaryStlBody(misc::kxBinOutputStream&, const kxContainerMesh<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
