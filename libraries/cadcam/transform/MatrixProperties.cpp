/*
 * Tests what a 4x4 transformation does to shapes, and repairs matrices whose axes are no longer
 * perpendicular or of unit length. The tests compare elements within small absolute tolerances and
 * build on each other, from IsNear up to IsNotRigidMotion. Orthonormalize and GetRigidPart return
 * a corrected copy and leave their argument alone. Elements are stored row by row, with the axes
 * in the first three columns and the shift in the fourth.
 */
#include "cadcam/transform/MatrixProperties.h"

#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "misc/errors/kxException.h"
#include "misc/math/kxTVector3.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{

namespace
{

template <class T>
bool IsNear(T a, T b, double tolerance = 1e-6)
{
    // False when either value is NaN, so such a matrix equals nothing, not even itself.
    return std::abs(a - b) <= tolerance;
}

template <class T>
T GetRotationDeterminant(const kxMatrix<T, 4, 4>& matrix)
{
    return matrix.GetMinor(3, 3).GetDeterminant();
}

} // namespace

template <class T>
bool AreMatricesEqual(const kxMatrix<T, 4, 4>& a, const kxMatrix<T, 4, 4>& b)
{
    return std::ranges::equal(a.values, b.values, [](T left, T right) { return IsNear(left, right); });
}

template <class T>
bool HasDifferentRotation(const kxMatrix<T, 4, 4>& a, const kxMatrix<T, 4, 4>& b)
{
    return !AreMatricesEqual(GetRotationPart(a), GetRotationPart(b));
}

template <class T>
bool HasRotation(const kxMatrix<T, 4, 4>& matrix)
{
    return HasDifferentRotation(matrix, kxMatrix<T, 4, 4>());
}

template <class T>
bool IsIsometry(const kxMatrix<T, 4, 4>& matrix)
{
    // The first three elements of the bottom row, which are zero unless the matrix has a
    // perspective part.
    for (std::size_t element : {12, 13, 14})
        if (!IsNear<T>(matrix[element], 0, GeometryConstants<T>::relativeTolerance))
            return false;
    const kxMatrix<T, 3, 3> rotation = matrix.GetMinor(3, 3);
    kxMatrix<T, 3, 3> transposed = rotation;
    transposed.Transpose();
    // The product is the identity when the rows have unit length and are perpendicular. A scale of
    // 2 puts 4 on the diagonal and fails; a mirror passes, which is why IsNotRigidMotion also
    // looks at the determinant's sign.
    return std::ranges::equal((rotation * transposed).values, kxMatrix<T, 3, 3>().values,
                              [](T left, T right) { return IsNear(left, right, 1e-5); });
}

template <class T>
bool IsNotRigidMotion(const kxMatrix<T, 4, 4>& matrix)
{
    // The determinant of an isometry is 1 or -1.
    return !IsIsometry(matrix) || GetRotationDeterminant(matrix) < 0;
}

// Accepts matrices that only swap or flip axes. For each column, axes receives the row it maps to,
// counted from 1 and negative when flipped. A quarter turn about z, with rows (0, -1, 0), (1, 0,
// 0) and (0, 0, 1), gives {2, -1, 3}.
template <class T>
bool IsAxisPermutation(const kxMatrix<T, 4, 4>& matrix, std::array<std::int32_t, 3>& axes)
{
    std::array<std::int32_t, 3> found{};
    for (int row = 0; row < 3; ++row)
    {
        int marks = 0;
        for (int column = 0; column < 3; ++column)
        {
            const T element = matrix(row, column);
            if (IsNear<T>(element, 0))
                continue;
            // Zero in found means that the column is still free, which is why rows count from 1. A
            // second mark in one column ends the test.
            if (!IsNear<T>(std::abs(element), 1) || found[column] != 0)
                return false;
            found[column] = element > 0 ? row + 1 : -(row + 1);
            ++marks;
        }
        if (marks != 1)
            return false;
    }
    // Written only on success, so the caller's array is untouched when the answer is false.
    axes = found;
    return true;
}

template <class T>
double GetGuardedDeterminant(const kxMatrix<T, 4, 4>& matrix)
{
    const double determinant = GetRotationDeterminant(matrix);
    // The negated comparison also catches NaN. A scale of 0.005 on all axes gives 1.25e-7 and is
    // refused.
    if (!(std::abs(determinant) > 1e-6))
        throw misc::kxException(0, L"The homogenous matrix is bad.");
    return determinant;
}

template <class T>
kxMatrix<T, 4, 4> Orthonormalize(const kxMatrix<T, 4, 4>& matrix)
{
    // Called for its exception: dependent columns can't be made into three perpendicular axes.
    GetGuardedDeterminant(matrix);

    struct Axis
    {
        // Remembers where the vector came from, since sorting changes the order.
        std::size_t column;
        mathdef::kxTVector3<T> vector;
        T skew = 0;
    };
    std::array<Axis, 3> axes;
    for (std::size_t column = 0; column < 3; ++column)
        axes[column] = {column, {matrix(0, column), matrix(1, column), matrix(2, column)}};
    for (Axis& axis : axes)
        for (const Axis& other : axes)
            if (axis.column != other.column)
                axis.skew += std::abs(axis.vector.Dot(other.vector));
    // The axis that is closest to perpendicular to the others goes first. Columns (1, 0, 0), (0.1,
    // 1, 0) and (0, 0, 1) have skews 0.1, 0.1 and 0, so the order is z, x, y; the stable sort
    // keeps x before y.
    std::ranges::stable_sort(axes, {}, &Axis::skew);
    mathdef::kxTVector3<T>::Orthonormalize(axes[0].vector, axes[1].vector, axes[2].vector);

    kxMatrix<T, 4, 4> result = GetAffinePart(matrix);
    for (const Axis& axis : axes)
        for (int row = 0; row < 3; ++row)
            result(row, axis.column) = axis.vector[row];
    return result;
}

template <class T>
kxMatrix<T, 4, 4> GetRigidPart(const kxMatrix<T, 4, 4>& m)
{
    // Keeps the direction of z, takes x perpendicular to the old y and z, and derives y from both.
    // The old x is never read, so the result is right-handed even for a mirror: with x flipped,
    // the identity's axes come out. The old y and z must not be zero or parallel, or x has no
    // direction.
    const kxTPoint3d<T> z = kxTPoint3d<T>(m[2], m[6], m[10]).GetNormalized();
    const kxTPoint3d<T> x = CrossProduct({m[1], m[5], m[9]}, z).GetNormalized();
    const kxTPoint3d<T> y = CrossProduct(z, x);
    return kxMatrix<T, 4, 4>({x.x, y.x, z.x, m[3], x.y, y.y, z.y, m[7], x.z, y.z, z.z, m[11], 0, 0, 0, 1});
}

#define KX_INSTANTIATE(T)                                                                                              \
    template bool AreMatricesEqual(const kxMatrix<T, 4, 4>&, const kxMatrix<T, 4, 4>&);                                \
    template bool HasDifferentRotation(const kxMatrix<T, 4, 4>&, const kxMatrix<T, 4, 4>&);                            \
    template bool HasRotation(const kxMatrix<T, 4, 4>&);                                                               \
    template bool IsIsometry(const kxMatrix<T, 4, 4>&);                                                                \
    template bool IsNotRigidMotion(const kxMatrix<T, 4, 4>&);                                                          \
    template bool IsAxisPermutation(const kxMatrix<T, 4, 4>&, std::array<std::int32_t, 3>&);                           \
    template double GetGuardedDeterminant(const kxMatrix<T, 4, 4>&);                                                   \
    template kxMatrix<T, 4, 4> Orthonormalize(const kxMatrix<T, 4, 4>&);                                               \
    template kxMatrix<T, 4, 4> GetRigidPart(const kxMatrix<T, 4, 4>&);
// The template bodies are in this source file, so other files can link only against the element
// types listed here.
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
