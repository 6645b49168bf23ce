/*
 * Builds rotations from pairs of directions and samples the placements between two given ones. A
 * rotation is the product of two perpendicular frames that share the turning axis, one holding the
 * source direction and one the target. The turn onto z is the transpose of the turn away from it.
 * Interpolation blends matrix elements linearly and lets GetRigidPart straighten the result,
 * except where the blended axes have collapsed and the previous rotation is reused.
 */
#include "cadcam/transform/PlacementInterpolation.h"

#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/geometry/algebra/VectorHelpers.h"
#include "cadcam/transform/MatrixProperties.h"
#include "misc/errors/kxException.h"

#include <cmath>

namespace cadcam
{

namespace
{

/// The rotation that has these perpendicular unit vectors for its axes.
template <class T>
kxMatrix<T, 4, 4> MakeFrame(const kxTPoint3d<T>& x, const kxTPoint3d<T>& y, const kxTPoint3d<T>& z)
{
    // The elements are listed row by row, so the axes stand in the columns and (1, 0, 0) is taken
    // to x.
    return kxMatrix<T, 4, 4>({x.x, y.x, z.x, 0, x.y, y.y, z.y, 0, x.z, y.z, z.z, 0, 0, 0, 0, 1});
}

} // namespace

template <class T>
kxMatrix<T, 4, 4> MakeVectorToVectorRotation(const kxTPoint3d<T>& target, const kxTPoint3d<T>& source,
                                             const kxTPoint3d<T>& translation)
{
    const kxTPoint3d<T> to = target.GetNormalized();
    const kxTPoint3d<T> from = source.GetNormalized();
    kxTPoint3d<T> axis = GetPrecisionNormal(from, to);
    // Equal or opposite directions have no single common normal. A perpendicular of the target
    // serves for both: equal directions then give equal frames and no turn, opposite ones a half
    // turn.
    if (axis.IsZero())
        axis = to.GetOrthogonal();

    // Two frames about the axis: the turn from one to the other needs no angle.
    kxMatrix<T, 4, 4> toSource = MakeFrame(from, CrossProduct(axis, from), axis);
    // The transpose of a rotation is its inverse: this one takes the source direction to the x
    // axis, from where the target's frame takes it on.
    toSource.Transpose();
    kxMatrix<T, 4, 4> result = MakeFrame(to, CrossProduct(axis, to), axis) * toSource;
    SetTranslation(result, translation);
    return result;
}

template <class T>
void CalculateRotationToZAxis(const kxTPoint3d<T>& direction, kxMatrix<T, 4, 4>& toZ, kxMatrix<T, 4, 4>& fromZ)
{
    const kxTPoint3d<T> target = direction;
    toZ.SetIdentity();
    fromZ.SetIdentity();
    // Written as a negation so that a length that is not a number throws as well.
    if (!(target.Length() > GeometryConstants<T>::relativeTolerance))
        throw misc::kxException(0, L"Unable to calculate rotation axis");
    fromZ = MakeVectorToVectorRotation<T>(target, {0, 0, 1}, {});
    // Transposing inverts the matrix only because its translation is zero.
    toZ = fromZ;
    toZ.Transpose();
}

template <class T>
std::vector<kxMatrix<T, 4, 4>> InterpolatePlacements(const kxMatrix<T, 4, 4>& a, const kxMatrix<T, 4, 4>& b,
                                                     std::uint32_t n)
{
    std::vector<kxMatrix<T, 4, 4>> placements;
    for (std::size_t i = 0; i <= n; ++i)
    {
        // With n = 4 the values are 0, 0.25, 0.5, 0.75 and 1. For n = 0 the division would be 0 /
        // 0.
        const T t = n == 0 ? T(0) : static_cast<T>(i) / static_cast<T>(n);
        kxMatrix<T, 4, 4> between;
        for (std::size_t element = 0; element < 12; ++element)
            between[element] = std::lerp(a[element], b[element], t);
        const kxTPoint3d<T> y(between[1], between[5], between[9]), z(between[2], between[6], between[10]);
        // In a half turn about x, y runs from (0, 1, 0) to (0, -1, 0) and is zero at 0.5, so no
        // frame can be built there. The first placement has no predecessor to borrow from and goes
        // to GetRigidPart, which throws if its axes are parallel.
        if (i > 0 && CrossProduct(y, z).Length() <= GeometryConstants<T>::relativeTolerance)
        {
            placements.push_back(placements.back());
            CopyTranslation(placements.back(), between);
        }
        else
            placements.push_back(GetRigidPart(between));
    }
    return placements;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template kxMatrix<T, 4, 4> MakeVectorToVectorRotation(const kxTPoint3d<T>&, const kxTPoint3d<T>&,                  \
                                                          const kxTPoint3d<T>&);                                       \
    template void CalculateRotationToZAxis(const kxTPoint3d<T>&, kxMatrix<T, 4, 4>&, kxMatrix<T, 4, 4>&);              \
    template std::vector<kxMatrix<T, 4, 4>> InterpolatePlacements(const kxMatrix<T, 4, 4>&, const kxMatrix<T, 4, 4>&,  \
                                                                  std::uint32_t);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
