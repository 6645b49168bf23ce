/*
 * Sets up the helpers for a stream and hands each value to the reader or writer that knows its
 * layout. Points go through m_basic, contours and polylines through the geometries of their
 * precision, and shapes through its shapes. All of them work on the same stream, so the order of
 * the calls is the layout.
 */
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/serialize/BasicValues.h"
#include "cadcam/serialize/geometry/kxBIHelper.h"
#include "cadcam/serialize/geometry/kxBOHelper.h"

namespace cadcam
{

using misc::kxAutoPointer;
using misc::kxBinInputStream;
using misc::kxBinOutputStream;

namespace
{

// Before, a polyline was a bare count with bare points, without type tags.
constexpr std::uint32_t taggedPolyLinesSince = 49;

} // namespace

// The readers of both precisions share the stream, and the geometry readers also need the version
// to tell the old layouts apart.
kxBIHelper::kxBIHelper(kxBinInputStream& stream, std::uint32_t version, bool shortLayout, bool wideCharacters,
                       bool longSizes)
    : m_stream(stream), m_basic(stream, shortLayout, wideCharacters, longSizes), m_version(version),
      m_precisions(Precision<float>{{stream, version, longSizes}, kxBI3dShape<float>(stream), {}},
                   Precision<double>{{stream, version, longSizes}, kxBI3dShape<double>(stream), {}})
{
}

// Takes no version, as only the newest layout is written. The short layout is remembered because
// it limits the normals of a mesh.
kxBOHelper::kxBOHelper(kxBinOutputStream& stream, bool shortLayout)
    : m_stream(stream), m_basic(stream, shortLayout), m_shortLayout(shortLayout), m_precisions(stream, stream)
{
}

template <class T>
kxBinInputStream& kxBIHelper::operator>>(kxTPoint3d<T>& point)
{
    point = ReadValue<kxTPoint3d<T>>(m_basic);
    return m_stream;
}

template <class T>
kxBinOutputStream& kxBOHelper::WritePoint3d(const kxTPoint3d<T>& point)
{
    WriteField(m_basic, point);
    return m_stream;
}

template <class T, class Kind>
void kxBIHelper::ReadGeometry(kxBIO2dGeometry::GeometryType type, Kind& target)
{
    kxAutoPointer<kx2dGeometry<T>> geometry;
    // Holds for a single read, so it has to be set each time. The cast below relies on it: the
    // type must be the tag of Kind. If reading throws, the target keeps its content.
    In<T>().geometries.SetExpectedType(type);
    In<T>().geometries >> geometry;
    target = std::move(static_cast<Kind&>(*geometry));
}

template <class T>
kxBinInputStream& kxBIHelper::operator>>(kx2dContour<T>& contour)
{
    ReadGeometry<T>(kxBIO2dGeometry::contour, contour);
    return m_stream;
}

template <class T>
kxBinOutputStream& kxBOHelper::WriteContour(const kx2dContour<T>& contour)
{
    return In<T>().geometries << contour;
}

kxBinInputStream& kxBIHelper::operator>>(kx2dPolyLine<double>& polyLine)
{
    // The tagged record replaces the content of the polyline, while the old layout adds to it, so
    // the polyline should come in empty.
    if (m_version >= taggedPolyLinesSince)
        ReadGeometry<double>(kxBIO2dGeometry::polyLine, polyLine);
    else
        for (auto count = ReadValue<unsigned>(m_basic); count > 0; --count)
            AddPointIfDistinct(polyLine, ReadValue<kxTPoint2d<double>>(m_basic));
    return m_stream;
}

kxBinOutputStream& kxBOHelper::WritePolyLine(const kx2dPolyLine<double>& polyLine)
{
    return In<double>().geometries << polyLine;
}

template <class T>
kxBinInputStream& kxBIHelper::ReadOptionalShape(kxAutoPointer<kx3dShape<T>>& shape)
{
    // A 64-bit flag precedes the shape. Anything but 0 means that one follows; the writer uses 1.
    if (m_basic.ReadUInt64() != 0)
        return In<T>().shapes >> shape;
    // Without this, a shape from before the call would pass for the stored one.
    shape = nullptr;
    return m_stream;
}

template <class T>
kxBinOutputStream& kxBOHelper::WriteOptionalShape(const kxAutoPointer<kx3dShape<T>>& shape)
{
    m_basic << std::uint64_t(shape ? 1 : 0);
    return shape ? In<T>().shapes << *shape : m_stream;
}

// The templates are defined in this source file, so others can link only to the instances made
// here. The polyline methods exist for double alone and need none.
#define KX_INSTANTIATE(T)                                                                                              \
    template kxBinInputStream& kxBIHelper::operator>>(kxTPoint3d<T>&);                                                 \
    template kxBinInputStream& kxBIHelper::operator>>(kx2dContour<T>&);                                                \
    template kxBinInputStream& kxBIHelper::ReadOptionalShape(kxAutoPointer<kx3dShape<T>>&);                            \
    template kxBinOutputStream& kxBOHelper::WritePoint3d(const kxTPoint3d<T>&);                                        \
    template kxBinOutputStream& kxBOHelper::WriteContour(const kx2dContour<T>&);                                       \
    template kxBinOutputStream& kxBOHelper::WriteOptionalShape(const kxAutoPointer<kx3dShape<T>>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
