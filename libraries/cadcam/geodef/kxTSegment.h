#pragma once

#include "cadcam/geodef/kxTGeometry.h"

namespace geoDef
{

template <class T>
class kxTSegmentBase : public kxTBaseGeometry2d<T>
{
public:
    explicit kxTSegmentBase(T length) : m_length(length) {}

    T GetLength() const { return m_length; }
    void SetLength(T length) { m_length = length; }

private:
    T m_length;
};

/// A straight piece on the first axis, with its middle on the origin.
template <class T, class CS>
class kxTSegment : public kxTPlacedGeometry<kxTGeometry2d<T, CS>, kxTSegmentBase<T>>
{
public:
    using kxTPlacedGeometry<kxTGeometry2d<T, CS>, kxTSegmentBase<T>>::kxTPlacedGeometry;

    /// Corner 1 is the start, 2 the end; any other throws kxException.
    typename CS::Vector GetCornerPoint(int corner) const;
};

extern template class kxTSegment<float, kxTAbstractCoordSystem2d<float>>;
extern template class kxTSegment<double, kxTAbstractCoordSystem2d<double>>;
extern template class kxTSegment<float, kxTAbstractCoordSystem3d<float>>;
extern template class kxTSegment<double, kxTAbstractCoordSystem3d<double>>;

} // namespace geoDef
