#pragma once

#include "cadcam/geometry/plane/kx2dGeometry.h"
#include "cadcam/serialize/geometry/kxBIO2dGeometry.h"
#include "misc/memory/kxAutoPointer.h"
#include "misc/streams/kxBIBasicTypes.h"

namespace cadcam
{

/// Reads geometry of the plane from a binary stream, in the precision in which it was written.
/// Every read returns the stream. Splines, ellipses, closed contours and Bezier curves have a tag,
/// but are refused with misc::kxException, as unknown tags are.
template <class T>
class kxBI2dGeometry : public kxBIO2dGeometry
{
public:
    /// The stream must outlive the reader.
    kxBI2dGeometry(misc::kxBinInputStream& stream, std::uint32_t version, bool longSizes);

    /// A whole record. The pointer changes only when all of it could be read.
    misc::kxBinInputStream& operator>>(misc::kxAutoPointer<kx2dGeometry<T>>& geometry);
    /// The next whole record, and only that, is refused unless it has this tag.
    void SetExpectedType(GeometryType type) { m_expectedType = type; }

    misc::kxBinInputStream& ReadGeometryType(int& type);

    /// Bodies, which follow the tag.
    misc::kxBinInputStream& operator>>(kx2dPoint<T>& target);
    misc::kxBinInputStream& operator>>(kx2dLine<T>& target);
    misc::kxBinInputStream& operator>>(kx2dArc<T>& target);
    /// Appends, and leaves out points that coincide with the one before.
    misc::kxBinInputStream& operator>>(kx2dPolyLine<T>& target);
    /// Appends.
    misc::kxBinInputStream& operator>>(kx2dContour<T>& target);
    /// Two corners in any order, without tags.
    misc::kxBinInputStream& operator>>(kx2dBoundingBox<T>& target);

private:
    using Pointer = misc::kxAutoPointer<kx2dGeometry<T>>;

    int ReadTag(GeometryType expected);
    kxTPoint2d<T> ReadPointRecord();
    Pointer ReadRecord(GeometryType expected, int depth);
    void ReadElements(kx2dContour<T>& target, int depth);
    template <class Kind>
    Pointer ReadBody();

    misc::kxBinInputStream& m_stream;
    misc::kxBIBasicTypes m_basic;
    std::uint32_t m_version;
    GeometryType m_expectedType = anyType;
};

extern template class kxBI2dGeometry<float>;
extern template class kxBI2dGeometry<double>;

} // namespace cadcam
