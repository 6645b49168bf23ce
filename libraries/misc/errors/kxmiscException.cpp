/*
 * Gives an error code its text from a fixed table. The constructor takes the code and, if there is
 * one, the exception behind it; FindCodedMessage supplies the text, and the base class copies the
 * earlier exception's code and message along with its causes.
 */
#include "misc/errors/kxmiscException.h"

namespace
{

// Must stay in ascending order of code, because the search halves it: a new entry goes to its
// place by number, or codes may no longer be found. 2150, for example, lands on 2157, doesn't
// match and gets the fallback text. The texts from 7100 to 7113 are separate from the prefixes in
// kxMathException, so a change to one leaves the other as it is.
constexpr misc::kxCodedMessage messages[] = {
    {2018, L"Unexpected end of binary log stream!"},
    {2149, L"Unexpected end of output stream!"},
    {2157, L"Conversion from 64-bit data to 32-bit data failed"},
    {2576, L"Conversion from value to string failed"},
    {2578, L"String too big. It can not be stored"},
    {2579, L"Conversion from string to value failed"},
    {3600, L"The requested message doesn't exist!"},
    {3601, L"The requested file couldn't be loaded!"},
    {3602, L"Failed to unload the resource file!"},
    {3603, L"Failed locking specified resource!"},
    {3604, L"Failed loading specified resource!"},
    {3605, L"The requested resource was not found!"},
    {3606, L"Invalid entry found while parsing custom resource KXMSGMAP!"},
    {3607, L"Resource dll is not initialized!"},
    {5503, L"No container available, insertion failed."},
    {6000, L"USER_BREAK"},
    {6252, L"Parser not implemented!"},
    {6253, L"Unknown keyword!"},
    {7100, L"Undefined MATH EXCEPTION TYPE!!! Please review kxMathException"},
    {7101, L"Division by zero exception"},
    {7103, L"Incompatible vectors"},
    {7104, L"Incompatible matrices"},
    {7105, L"Matrix and vector are incompatible"},
    {7109, L"Incompatible pair of matrices for this operation"},
    {7110, L"Matrix not square"},
    {7111, L"Matrix creation parameters are invalid"},
    {7112, L"Vector creation parameters are invalid"},
    {7113, L"Determinant is zero, cannot find matrix inverse"},
    {8000, L"Unrecognized action string"},
    {8001, L"The given action string is already employed"},
    {8002, L"Given action was not found in action string sheet"},
    {8003, L"No action string found for given file keyword"},
    {8004, L"No keyword found for given action string"},
    {8005, L"A keyword was already assigned for the given action string"},
    {8006, L"Value is out of range"},
    {8007, L"UTF-8 encoding is not supported"},
    {10008, L"Unknown file format."},
    {10009, L"Duplicate message IDs found during string table generation for resource dll."},
    {10011, L"Index out of bounds"},
    {10012, L"Unexpected end of input stream!"},
    {10013, L"Conversion to ascii failed"},
};

} // namespace

// A code without an entry is still kept, so GetErrorCode and HasErrorCode tell it even though the
// text is only the general one.
kxmiscException::kxmiscException(std::uint32_t code, const misc::kxException* previous)
    : kxTypedException(code, misc::FindCodedMessage(messages, code, L"Unknown error."), previous)
{
}
