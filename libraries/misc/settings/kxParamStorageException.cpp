/*
 * Builds the exception's text from a prefix chosen by the type and the caller's detail in
 * brackets: Write with the detail "x" gives "Couldn't write parameter value: (x)".
 */
#include "misc/settings/kxParamStorageException.h"

namespace misc
{

namespace
{

const wchar_t* GetMessagePrefix(kxParamStorageException::Type type)
{
    switch (type)
    {
    case kxParamStorageException::Type::Open:
        return L"Couldn't open parameter storage: (";
    case kxParamStorageException::Type::Read:
        return L"Couldn't read parameter value: (";
    case kxParamStorageException::Type::Write:
        return L"Couldn't write parameter value: (";
    case kxParamStorageException::Type::Delete:
        return L"Couldn't delete parameter/section from the parameter storage: (";
    }
    // Reached by a value outside the enumerators, which a cast can produce.
    return L"Unhandled parameter storage exception: (";
}

} // namespace

kxParamStorageException::kxParamStorageException(Type type, const kxstring& detail)
    : kxTypedException(0, GetMessagePrefix(type) + detail + L")"), m_type(type), m_detail(detail)
{
}

} // namespace misc
