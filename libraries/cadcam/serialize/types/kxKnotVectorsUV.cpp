/*
 * Sizes a surface's two knot vectors and checks each index by which a single knot is read or set.
 */
#include "cadcam/serialize/types/kxKnotVectorsUV.h"

#include "misc/errors/kxcadcamException.h"

namespace cadcam
{

void kxKnotVectorsUV::Resize(std::size_t uCount, std::size_t vCount)
{
    // Tested before either resize, so one bad count can't leave the other direction changed.
    if (uCount == 0 || vCount == 0)
        throw kxcadcamException(kxcadcamException::emptyKnotVectors);
    m_u.resize(uCount);
    m_v.resize(vCount);
}

std::size_t kxKnotVectorsUV::Checked(std::size_t index, const std::vector<double>& knots)
{
    if (index >= knots.size())
        throw kxcadcamException(kxcadcamException::indexOutOfBounds);
    return index;
}

} // namespace cadcam
