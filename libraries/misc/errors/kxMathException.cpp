/*
 * Builds the code and text of a math error from its type, whose number is the index into a table.
 * The table follows the order of the enum and not that of the codes, so it doesn't suit the binary
 * search of FindCodedMessage.
 */
#include "misc/errors/kxMathException.h"

#include <iterator>

namespace misc
{

namespace
{

/// By type, the last one for a type outside the list.
constexpr kxCodedMessage prefixes[] = {
    {7101, L"Division by zero: "},
    {7110, L"Matrix not square: "},
    {7103, L"Incompatible vectors: "},
    {7104, L"Incompatible matrices: "},
    {7105, L"Matrix and vector are incompatible: "},
    {7111, L"Matrix creation parameters are invalid: "},
    {7112, L"Vector creation parameters are invalid: "},
    {7113, L"Determinant is zero, cannot find matrix inverse: "},
    {7109, L"Incompatible pair of matrices for this operation: "},
    {7100, L"Undefined MATH EXCEPTION TYPE!!! Please review kxMathException: "},
};

const kxCodedMessage& GetPrefix(kxMathException::Type type)
{
    // A negative type turns into a huge index, so the single comparison below catches it too and
    // picks the last entry, 7100.
    const auto index = static_cast<std::size_t>(type);
    return prefixes[index < std::size(prefixes) ? index : std::size(prefixes) - 1];
}

} // namespace

kxMathException::kxMathException(const kxstring& detail, Type type)
    : kxTypedException(GetPrefix(type).code, GetPrefix(type).text + detail), m_type(type)
{
}

} // namespace misc
