/*
 * Builds matrices that act on column vectors, with the translation in the last column, so in a
 * product the rightmost factor applies first. Angles are in degrees, and positive ones turn
 * counter-clockwise. Several functions change only part of a newly made matrix and so depend on a
 * default kxMatrix being the identity. Space takes 4x4 matrices for anything with a translation,
 * the plane 3x3 ones. Axes and normals in space must have unit length, as nothing here normalises
 * them.
 */
#include "cadcam/geometry/algebra/MatrixBuilders.h"

#include "misc/math/FastTrigonometry.h"

namespace cadcam
{

using mathdef::CosDeg;
using mathdef::SinDeg;

template <class T>
kxMatrix<T, 4, 4> MakeTranslationMatrix(const kxTPoint3d<T>& translation)
{
    kxMatrix<T, 4, 4> matrix;
    SetTranslation(matrix, translation);
    return matrix;
}

// Rodrigues' formula. An axis that isn't a unit vector would scale and distort as well as rotate.
template <class T, std::size_t N>
void SetAxisAngleRotation(const kxTPoint3d<T>& axis, double angle, kxMatrix<T, N, N>& matrix)
{
    const T c = static_cast<T>(CosDeg(angle));
    const T s = static_cast<T>(SinDeg(angle));
    const T k = 1 - c;
    const auto [x, y, z] = axis;
    // The axis (0, 0, 1) and 90 degrees give c = 0, s = 1 and k = 1, hence the rows (0, -1, 0),
    // (1, 0, 0), (0, 0, 1), which take x to y.
    const T rows[3][3] = {{c + x * x * k, x * y * k - z * s, x * z * k + y * s},
                          {x * y * k + z * s, c + y * y * k, y * z * k - x * s},
                          {x * z * k - y * s, y * z * k + x * s, c + z * z * k}};
    // In a 4x4 matrix the last row and column stay as they were, so a translation already there
    // survives.
    for (std::size_t row = 0; row < 3; ++row)
        for (std::size_t column = 0; column < 3; ++column)
            matrix(row, column) = rows[row][column];
}

template <class T, std::size_t N>
kxMatrix<T, N, N> MakeRotationMatrix(const kxTPoint3d<T>& axis, double angle)
{
    kxMatrix<T, N, N> matrix;
    SetAxisAngleRotation(axis, angle, matrix);
    return matrix;
}

template <class T>
kxMatrix<T, 4, 4> MakeRotationAboutLine(const kxTPoint3d<T>& axis, const kxTPoint3d<T>& point, T angle)
{
    // Moves the point to the origin, turns, and moves it back, so the line through the point stays
    // fixed. Half a turn about the z direction through (1, 0, 0) takes the origin to (-1, 0, 0),
    // then (1, 0, 0), and finally (2, 0, 0).
    return MakeTranslationMatrix(point) * MakeRotationMatrix(axis, angle) * MakeTranslationMatrix(-point);
}

template <class T>
kxMatrix<T, 3, 3> MakeRotationX(T angle)
{
    const T c = CosDeg(angle), s = SinDeg(angle);
    // The elements are listed row by row. A positive angle takes y towards z.
    return kxMatrix<T, 3, 3>({1, 0, 0, 0, c, -s, 0, s, c});
}

template <class T>
kxMatrix<T, 3, 3> MakeRotationY(T angle)
{
    const T c = CosDeg(angle), s = SinDeg(angle);
    // The minus sits below the diagonal, unlike in the other two, because a positive turn about y
    // takes z towards x.
    return kxMatrix<T, 3, 3>({c, 0, s, 0, 1, 0, -s, 0, c});
}

template <class T>
kxMatrix<T, 3, 3> MakeRotationZ(T angle)
{
    const T c = CosDeg(angle), s = SinDeg(angle);
    return kxMatrix<T, 3, 3>({c, -s, 0, s, c, 0, 0, 0, 1});
}

template <class T>
kxMatrix<T, 4, 4> MakeReflectionMatrix(const kxTPoint3d<T>& normal, const kxTPoint3d<T>& point)
{
    kxMatrix<T, 4, 4> matrix;
    for (std::size_t row = 0; row < 3; ++row)
        for (std::size_t column = 0; column < 3; ++column)
            matrix(row, column) -= 2 * normal[row] * normal[column];
    // Shifts the mirrored points so that those on the plane stay put. For the normal (0, 0, 1) and
    // a point at height 5, z becomes 10 - z, and 7 goes to 3.
    SetTranslation(matrix, 2 * DotProduct(normal, point) * normal);
    return matrix;
}

template <class T>
kxMatrix<T, 3, 3> Make2dTranslationMatrix(const kxTPoint2d<T>& translation)
{
    return kxMatrix<T, 3, 3>({1, 0, translation.x, 0, 1, translation.y, 0, 0, 1});
}

template <class T>
kxMatrix<T, 3, 3> Make2dRotationAboutPoint(const kxTPoint2d<T>& p, T angle)
{
    const T c = CosDeg(angle), s = SinDeg(angle);
    // The last column is p minus the rotated p, the product of shift, turn and shift back written
    // out. For p = (1, 0) and 90 degrees it is (1, -1), which is where the origin ends up.
    return kxMatrix<T, 3, 3>({c, -s, p.x - c * p.x + s * p.y, s, c, p.y - s * p.x - c * p.y, 0, 0, 1});
}

template <class T>
kxMatrix<T, 3, 3> Make2dReflectionMatrix(const kxTPoint2d<T>& normal, const kxTPoint2d<T>& point)
{
    const auto [a, b] = normal;
    const T d = DotProduct(normal, point);
    // The normal may have any length but 0, since its squared length is divided out below. The
    // normal (0, 2) and the point (0, 3) give d = 6 and a second row of 0, -4, 24, which becomes
    // 0, -1, 6: y = 5 goes to 1.
    kxMatrix<T, 3, 3> matrix({b * b - a * a, -2 * a * b, 2 * a * d, -2 * a * b, a * a - b * b, 2 * b * d, 0, 0, 1});
    // Whoever applies the matrix reads the first two rows only, so they carry no weight.
    for (std::size_t element = 0; element < 6; ++element)
        matrix[element] /= normal.SquaredLength();
    return matrix;
}

template <class T>
kxMatrix<T, 4, 4> GetRotationPart(const kxMatrix<T, 4, 4>& matrix)
{
    // Translation and bottom row come from this new matrix. The 3x3 block is copied as it is, so
    // any scaling in it stays.
    kxMatrix<T, 4, 4> part;
    for (std::size_t row = 0; row < 3; ++row)
        for (std::size_t column = 0; column < 3; ++column)
            part(row, column) = matrix(row, column);
    return part;
}

template <class T>
kxMatrix<T, 4, 4> GetAffinePart(const kxMatrix<T, 4, 4>& matrix)
{
    kxMatrix<T, 4, 4> part = matrix;
    // These are the first three elements of the bottom row. The last one, element 15, keeps its
    // value.
    part[12] = part[13] = part[14] = 0;
    return part;
}

// Callers get only what is listed here, so a rotation about an axis exists for sizes 3 and 4
// alone.
#define KX_INSTANTIATE(T)                                                                                              \
    template kxMatrix<T, 4, 4> MakeTranslationMatrix(const kxTPoint3d<T>&);                                            \
    template void SetAxisAngleRotation(const kxTPoint3d<T>&, double, kxMatrix<T, 3, 3>&);                              \
    template void SetAxisAngleRotation(const kxTPoint3d<T>&, double, kxMatrix<T, 4, 4>&);                              \
    template kxMatrix<T, 3, 3> MakeRotationMatrix<T, 3>(const kxTPoint3d<T>&, double);                                 \
    template kxMatrix<T, 4, 4> MakeRotationMatrix<T, 4>(const kxTPoint3d<T>&, double);                                 \
    template kxMatrix<T, 4, 4> MakeRotationAboutLine(const kxTPoint3d<T>&, const kxTPoint3d<T>&, T);                   \
    template kxMatrix<T, 3, 3> MakeRotationX(T);                                                                       \
    template kxMatrix<T, 3, 3> MakeRotationY(T);                                                                       \
    template kxMatrix<T, 3, 3> MakeRotationZ(T);                                                                       \
    template kxMatrix<T, 4, 4> MakeReflectionMatrix(const kxTPoint3d<T>&, const kxTPoint3d<T>&);                       \
    template kxMatrix<T, 3, 3> Make2dTranslationMatrix(const kxTPoint2d<T>&);                                          \
    template kxMatrix<T, 3, 3> Make2dRotationAboutPoint(const kxTPoint2d<T>&, T);                                      \
    template kxMatrix<T, 3, 3> Make2dReflectionMatrix(const kxTPoint2d<T>&, const kxTPoint2d<T>&);                     \
    template kxMatrix<T, 4, 4> GetRotationPart(const kxMatrix<T, 4, 4>&);                                              \
    template kxMatrix<T, 4, 4> GetAffinePart(const kxMatrix<T, 4, 4>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
