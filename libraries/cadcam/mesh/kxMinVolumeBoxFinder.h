#pragma once

#include "cadcam/mesh/ConvexHull2d.h"
#include "cadcam/mesh/kxTMesh.h"

#include <cstddef>

namespace cadcam
{

/// Looks for a rotation that gives a mesh a small axis-aligned box. It keeps its memory for the next
/// search.
template <class T>
class kxMinVolumeBoxFinder
{
public:
    /// The identity unless the box shrinks by at least 3 percent, and for a mesh with a point that
    /// isn't finite.
    kxMatrix<T, 4, 4> FindMinVolumeRotation(const kxTMesh<T>& mesh);

    /// Of the points as seen along the axis that follows the plane's two, i and j (0 for x to 2 for z).
    kxMinAreaRectangle<T> ProjectedMinAreaRectangle(std::size_t i, std::size_t j,
                                                    const std::vector<kxTPoint3d<T>>& points);
    /// The rotation about an axis that makes that rectangle upright. The identity when it has no area.
    kxMatrix<T, 4, 4> RotationFromMinAreaRectangle(std::size_t axis, const std::vector<kxTPoint3d<T>>& points);

private:
    std::vector<kxTPoint2d<T>> m_upper;
    std::vector<kxTPoint2d<T>> m_lower;
    std::vector<kxTPoint2d<T>> m_projected;
};

extern template class kxMinVolumeBoxFinder<float>;
extern template class kxMinVolumeBoxFinder<double>;

} // namespace cadcam
