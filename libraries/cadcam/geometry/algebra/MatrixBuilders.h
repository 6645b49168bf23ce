#pragma once

#include "cadcam/geometry/algebra/kxMatrix.h"
#include "cadcam/geometry/algebra/kxTPoint2d.h"

/// Matrices of translations, rotations and reflections, and the parts of placements. Angles are in
/// degrees, right-handed: counter-clockwise with the axis pointing at the viewer. Quarter and half
/// turns have exact zeros. Nothing here checks its arguments.
namespace cadcam
{

template <class T>
kxMatrix<T, 4, 4> MakeTranslationMatrix(const kxTPoint3d<T>& translation);

/// Writes the linear part alone. The axis must be of unit length.
template <class T, std::size_t N>
void SetAxisAngleRotation(const kxTPoint3d<T>& axis, double angle, kxMatrix<T, N, N>& matrix);
/// About the axis, a unit vector, through the origin. MakeRotationMatrix<T, 3> gives the linear part alone.
template <class T, std::size_t N = 4>
kxMatrix<T, N, N> MakeRotationMatrix(const kxTPoint3d<T>& axis, double angle);
/// About the line through the point along the axis, a unit vector.
template <class T>
kxMatrix<T, 4, 4> MakeRotationAboutLine(const kxTPoint3d<T>& axis, const kxTPoint3d<T>& point, T angle);
template <class T>
kxMatrix<T, 3, 3> MakeRotationX(T angle);
template <class T>
kxMatrix<T, 3, 3> MakeRotationY(T angle);
template <class T>
kxMatrix<T, 3, 3> MakeRotationZ(T angle);

/// In the plane through the point with this normal, a unit vector.
template <class T>
kxMatrix<T, 4, 4> MakeReflectionMatrix(const kxTPoint3d<T>& normal, const kxTPoint3d<T>& point = {});

/// Placements in the plane.
template <class T>
kxMatrix<T, 3, 3> Make2dTranslationMatrix(const kxTPoint2d<T>& translation);
template <class T>
kxMatrix<T, 3, 3> Make2dRotationAboutPoint(const kxTPoint2d<T>& point, T angle);
template <class T>
kxMatrix<T, 3, 3> Make2dRotationMatrix(T angle)
{
    return Make2dRotationAboutPoint<T>({}, angle);
}
/// In the line through the point with this normal of any length.
template <class T>
kxMatrix<T, 3, 3> Make2dReflectionMatrix(const kxTPoint2d<T>& normal, const kxTPoint2d<T>& point = {});

template <class T>
kxTPoint3d<T> GetTranslation(const kxMatrix<T, 4, 4>& matrix)
{
    return {matrix[3], matrix[7], matrix[11]};
}
template <class T>
void SetTranslation(kxMatrix<T, 4, 4>& matrix, const kxTPoint3d<T>& translation)
{
    matrix[3] = translation.x;
    matrix[7] = translation.y;
    matrix[11] = translation.z;
}
template <class T>
void CopyTranslation(kxMatrix<T, 4, 4>& matrix, const kxMatrix<T, 4, 4>& source)
{
    SetTranslation(matrix, GetTranslation(source));
}

/// The placement without its translation.
template <class T>
kxMatrix<T, 4, 4> GetRotationPart(const kxMatrix<T, 4, 4>& matrix);
template <class T>
kxMatrix<T, 4, 4> GetTranslationPart(const kxMatrix<T, 4, 4>& matrix)
{
    return MakeTranslationMatrix(GetTranslation(matrix));
}
/// The matrix without the first three elements of its last row.
template <class T>
kxMatrix<T, 4, 4> GetAffinePart(const kxMatrix<T, 4, 4>& matrix);

} // namespace cadcam
