#pragma once

#include "cadcam/geometry/shapes/kx3dShape.h"
#include "misc/memory/kxAutoPointer.h"
#include "misc/streams/kxBIBasicTypes.h"

namespace cadcam
{

/// Reads solid shapes from a binary stream, in the precision in which they were written. A record is
/// a tag and a body, the same in every version and layout. Every read returns the stream; one that
/// fails leaves its target as it was. Values are checked as far as the shape's constructor does.
template <class T>
class kxBI3dShape
{
public:
    /// The stream must outlive the reader.
    explicit kxBI3dShape(misc::kxBinInputStream& stream) : m_stream(stream), m_basic(stream, false, false, true) {}

    /// A whole record; misc::kxException for an unknown tag.
    misc::kxBinInputStream& operator>>(misc::kxAutoPointer<kx3dShape<T>>& shape);

    misc::kxBinInputStream& ReadShapeType(int& type);

    /// Bodies, which follow the tag.
    misc::kxBinInputStream& operator>>(kx3dPoint<T>& point);
    misc::kxBinInputStream& operator>>(kxBox<T>& box);
    misc::kxBinInputStream& operator>>(kxSphere<T>& sphere);
    misc::kxBinInputStream& operator>>(kxCylinder<T>& cylinder);
    misc::kxBinInputStream& operator>>(kxCone<T>& cone);
    misc::kxBinInputStream& operator>>(kxTruncatedCone<T>& cone);
    misc::kxBinInputStream& operator>>(kxClosedTorus<T>& torus);

private:
    template <class Shape>
    misc::kxBinInputStream& ReadBody(misc::kxAutoPointer<kx3dShape<T>>& shape);

    misc::kxBinInputStream& m_stream;
    misc::kxBIBasicTypes m_basic;
};

extern template class kxBI3dShape<float>;
extern template class kxBI3dShape<double>;

} // namespace cadcam
