#pragma once

#include "cadcam/mesh/kxContainerMesh.h"
#include "misc/files/kxFileName.h"
#include "misc/streams/kxBinStream.h"

#include <iosfwd>

namespace cadcam
{

/// Writes the triangles with the face normals that they have. A binary file can keep the header of
/// the file that it replaces; writeAsFloat rounds the numbers of a text file as a binary one needs
/// it. Throws kxException when the file can't be written, and misc::kxIdxRangeException, with the
/// file as it was, for a triangle with a point outside.
template <class T>
void WriteStl(const misc::kxFileName& file, const kxContainerMesh<T>& mesh, bool binary, bool keepExistingHeader,
              bool writeAsFloat);
/// A binary file.
template <class T>
void WriteStlFile(const kxContainerMesh<T>& mesh, const misc::kxstring& path);

template <class T>
void WriteAsciiStl(std::wostream& stream, const kxContainerMesh<T>& mesh, bool writeAsFloat);
template <class T>
void WriteBinaryStl(misc::kxBinOutputStream& stream, const kxContainerMesh<T>& mesh);
/// What follows the header.
template <class T>
void WriteBinaryStlBody(misc::kxBinOutputStream& stream, const kxContainerMesh<T>& mesh);

} // namespace cadcam
