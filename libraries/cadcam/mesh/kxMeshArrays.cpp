/*
 * Decides which triangles get into mesh arrays under construction. AddMeshTriangleIfValid asks
 * IsValidTriangle, which turns down triangles without area and throws through CheckFinite for
 * unusable coordinates, so the arrays are changed only after both checks.
 */
#include "cadcam/mesh/kxMeshArrays.h"

#include "misc/errors/kxException.h"

#include <cmath>
#include <limits>

namespace cadcam
{

template <class T>
void CheckFinite(const kxTPoint3d<T>& point)
{
    constexpr T largest = GeometryConstants<T>::emptyBox;
    // Comparisons with a value that is not a number are false, so the negation catches it along
    // with infinity.
    if (!(std::abs(point.x) <= largest && std::abs(point.y) <= largest && std::abs(point.z) <= largest))
        throw misc::kxException(3514, L"Operation failed because meshes have infinity points");
}

template <class T>
bool IsValidTriangle(const kxMeshArrays<T>& arrays, const kxTPoint3d<T>& a, const kxTPoint3d<T>& b,
                     const kxTPoint3d<T>& c)
{
    const auto agree = [&](const kxTPoint3d<T>& p, const kxTPoint3d<T>& q)
    { return kxTPoint3d<double>(p).IsTolerantEqual(kxTPoint3d<double>(q), arrays.precision); };
    // Comes before the check for finite values: with two equal corners the triangle is left out,
    // whatever its third corner holds.
    if (agree(a, b) || agree(b, c) || agree(c, a))
        return false;
    for (const kxTPoint3d<T>* corner : {&a, &b, &c})
        CheckFinite(*corner);

    // The square of a component this large is still a normal number, so the squared length of an
    // accepted normal doesn't vanish. Corners at X 0, 1 and 2 on one line give a zero normal and
    // are refused.
    const T least = std::sqrt(std::numeric_limits<T>::min());
    const kxTPoint3d<T> normal = GetFaceNormal(a, b, c);
    return !(std::abs(normal.x) < least && std::abs(normal.y) < least && std::abs(normal.z) < least);
}

template <class T>
void AddMeshTriangleIfValid(kxMeshArrays<T>& arrays, const kxTPoint3d<T>& a, const kxTPoint3d<T>& b,
                            const kxTPoint3d<T>& c, const kxTPoint3d<T>& normal)
{
    if (!IsValidTriangle(arrays, a, b, c))
        return;
    auto& points = arrays.points.Change();
    // Read before the insertion: with 6 points present the corners become 6, 7 and 8.
    const auto first = static_cast<std::uint32_t>(points.size());
    points.insert(points.end(), {a, b, c});
    arrays.triangles.Change().push_back({{first, first + 1, first + 2}, {-1, -1, -1}, normal});
}

#define KX_INSTANTIATE(T)                                                                                              \
    template void CheckFinite(const kxTPoint3d<T>&);                                                                   \
    template bool IsValidTriangle(const kxMeshArrays<T>&, const kxTPoint3d<T>&, const kxTPoint3d<T>&,                  \
                                  const kxTPoint3d<T>&);                                                               \
    template void AddMeshTriangleIfValid(kxMeshArrays<T>&, const kxTPoint3d<T>&, const kxTPoint3d<T>&,                 \
                                         const kxTPoint3d<T>&, const kxTPoint3d<T>&);
// The templates are defined in this source file, so other files can link only against these two
// types.
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
