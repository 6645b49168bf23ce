#pragma once

#include "misc/errors/kxException.h"

namespace misc
{

/// Errors of vectors and matrices: the type's text followed by a detail.
class kxMathException final : public kxTypedException<kxMathException>
{
public:
    enum class Type
    {
        DivisionByZero = 0,
        MatrixNotSquare = 1,
        IncompatibleVectors = 2,
        IncompatibleMatrices = 3,
        IncompatibleMatrixAndVector = 4,
        InvalidMatrixParameters = 5,
        InvalidVectorParameters = 6,
        ZeroDeterminant = 7,
        IncompatibleMatrixPair = 8
    };

    kxMathException(const kxstring& detail, Type type);

    Type GetType() const { return m_type; }

private:
    Type m_type;
};

} // namespace misc
