/*
 * Finds the ends of a segment by going half its length either way along the first axis of its
 * system, for the plane and for space.
 */
#include "cadcam/geodef/kxTSegment.h"

#include "misc/errors/kxException.h"

namespace geoDef
{

template <class T, class CS>
typename CS::Vector kxTSegment<T, CS>::GetCornerPoint(int corner) const
{
    if (corner != 1 && corner != 2)
        throw misc::kxException(0, L"Unknown Segment corner type.");
    const T half = this->GetBaseGeometry().GetLength() / 2;
    // A length of 10 puts corner 1 at -5 and corner 2 at 5.
    return this->ToGlobal(corner == 1 ? -half : half, 0);
}

template class kxTSegment<float, kxTAbstractCoordSystem2d<float>>;
template class kxTSegment<double, kxTAbstractCoordSystem2d<double>>;
template class kxTSegment<float, kxTAbstractCoordSystem3d<float>>;
template class kxTSegment<double, kxTAbstractCoordSystem3d<double>>;

} // namespace geoDef
