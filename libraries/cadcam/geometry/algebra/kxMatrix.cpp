/*
 * Computes determinants and inverses of 3x3 and 4x4 matrices by cofactors. A 4x4 determinant
 * expands into 3x3 minors, whose determinants are written out; the inverse divides the cofactors
 * by the determinant. The matrix itself is only read, and results are built in new ones.
 */
#include "cadcam/geometry/algebra/kxMatrix.h"

#include "misc/errors/kxMathException.h"

namespace cadcam
{

namespace
{

/// The determinant of what is left of a matrix without a row and a column.
template <class T>
T GetCofactor(const kxMatrix<T, 4, 4>& matrix, std::size_t row, std::size_t column)
{
    const T minor = matrix.GetMinor(row, column).GetDeterminant();
    return (row + column) % 2 == 0 ? minor : -minor;
}

// For row 0 and column 1 this is m(1, 2) * m(2, 0) - m(1, 0) * m(2, 2), the minor already negated.
template <class T>
T GetCofactor(const kxMatrix<T, 3, 3>& m, std::size_t row, std::size_t column)
{
    // Taken cyclically the indices carry the sign.
    const auto next = [](std::size_t i, std::size_t step) { return (i + step) % 3; };
    return m(next(row, 1), next(column, 1)) * m(next(row, 2), next(column, 2)) -
           m(next(row, 1), next(column, 2)) * m(next(row, 2), next(column, 1));
}

} // namespace

template <class T, std::size_t R, std::size_t C>
kxMatrix<T, 3, 3> kxMatrix<T, R, C>::GetMinor(std::size_t row, std::size_t column) const requires(R == 4)
{
    kxMatrix<T, 3, 3> minor;
    // Indices from the omitted one on skip ahead by one: without row 1, rows 0, 2 and 3 remain.
    for (std::size_t i = 0; i < 3; ++i)
        for (std::size_t j = 0; j < 3; ++j)
            minor(i, j) = (*this)(i < row ? i : i + 1, j < column ? j : j + 1);
    return minor;
}

template <class T, std::size_t R, std::size_t C>
T kxMatrix<T, R, C>::GetDeterminant() const
{
    if constexpr (R == 3)
    {
        const auto& a = values;
        return a[0] * (a[4] * a[8] - a[5] * a[7]) - a[1] * (a[3] * a[8] - a[5] * a[6]) +
               a[2] * (a[3] * a[7] - a[4] * a[6]);
    }
    else
    {
        // Always along the first row: the last cofactor of a placement is then the same sum.
        T determinant = 0;
        for (std::size_t column = 0; column < C; ++column)
            determinant += (*this)(0, column) * GetCofactor(*this, 0, column);
        return determinant;
    }
}

template <class T, std::size_t R, std::size_t C>
kxMatrix<T, R, C> kxMatrix<T, R, C>::GetInverse() const
{
    const T determinant = GetDeterminant();
    // NaN differs from 0 and needs its own test. Only an exact zero is refused, so a nearly
    // singular matrix yields huge elements.
    if (!(determinant != 0) || std::isnan(determinant))
        throw misc::kxMathException(L"Can compute inverse only for nonsingular matrices (det != 0)",
                                    misc::kxMathException::Type::ZeroDeterminant);
    kxMatrix inverse;
    // Row and column are swapped on writing, because the inverse takes the transposed cofactors.
    for (std::size_t row = 0; row < R; ++row)
        for (std::size_t column = 0; column < C; ++column)
            inverse(column, row) = GetCofactor(*this, row, column) / determinant;
    return inverse;
}

// The header declares these extern; GetMinor is left out of the 3x3 ones by its constraint.
template struct kxMatrix<float, 3, 3>;
template struct kxMatrix<double, 3, 3>;
template struct kxMatrix<float, 4, 4>;
template struct kxMatrix<double, 4, 4>;

} // namespace cadcam
