#pragma once

#include "cadcam/geometry/algebra/kxTPoint3d.h"

#include <array>
#include <cstddef>

namespace cadcam
{

/// Row-major square matrix that acts on column vectors: in a product A * B the matrix B acts first.
/// A placement (4x4) keeps its translation in the fourth column and has the last row (0, 0, 0, 1).
/// A 3x3 matrix is the linear part of one, or a placement in the plane.
template <class T, std::size_t R, std::size_t C>
struct kxMatrix
{
    static_assert(R == C, "the library has no other matrices");

    std::array<T, R * C> values{};

    constexpr kxMatrix() { SetIdentity(); }
    /// In reading order.
    constexpr explicit kxMatrix(const std::array<T, R * C>& values) : values(values) {}
    template <class U>
    constexpr explicit kxMatrix(const kxMatrix<U, R, C>& other)
    {
        for (std::size_t i = 0; i < R * C; ++i)
            values[i] = static_cast<T>(other.values[i]);
    }

    constexpr bool operator==(const kxMatrix&) const = default;

    constexpr T& operator()(std::size_t row, std::size_t column) { return values[C * row + column]; }
    constexpr T operator()(std::size_t row, std::size_t column) const { return values[C * row + column]; }
    constexpr T& operator[](std::size_t element) { return values[element]; }
    constexpr T operator[](std::size_t element) const { return values[element]; }

    constexpr void SetIdentity()
    {
        values.fill(0);
        for (std::size_t i = 0; i < R; ++i)
            (*this)(i, i) = 1;
    }

    constexpr void Transpose()
    {
        for (std::size_t row = 1; row < R; ++row)
            for (std::size_t column = 0; column < row; ++column)
                std::swap((*this)(row, column), (*this)(column, row));
    }

    constexpr kxMatrix Multiply(const kxMatrix& other) const
    {
        kxMatrix result;
        for (std::size_t row = 0; row < R; ++row)
            for (std::size_t column = 0; column < C; ++column)
            {
                T sum = 0;
                for (std::size_t i = 0; i < C; ++i)
                    sum += (*this)(row, i) * other(i, column);
                result(row, column) = sum;
            }
        return result;
    }
    constexpr kxMatrix operator*(const kxMatrix& other) const { return Multiply(other); }
    constexpr kxMatrix& operator*=(const kxMatrix& other) { return *this = Multiply(other); }

    constexpr std::array<T, R> MultiplyVector4(const std::array<T, R>& vector) const requires(R == 4)
    {
        std::array<T, R> result{};
        for (std::size_t row = 0; row < R; ++row)
            for (std::size_t i = 0; i < C; ++i)
                result[row] += (*this)(row, i) * vector[i];
        return result;
    }

    /// What is left without the row and the column.
    kxMatrix<T, 3, 3> GetMinor(std::size_t row, std::size_t column) const requires(R == 4);

    T GetDeterminant() const;
    /// misc::kxMathException 7113 for a singular matrix. The inverse of a placement is a placement
    /// again, its last row exactly (0, 0, 0, 1).
    kxMatrix GetInverse() const;
};

extern template struct kxMatrix<float, 3, 3>;
extern template struct kxMatrix<double, 3, 3>;
extern template struct kxMatrix<float, 4, 4>;
extern template struct kxMatrix<double, 4, 4>;

} // namespace cadcam
