#pragma once

#include "misc/errors/kxException.h"

namespace misc
{

/// A setting or the group that it belongs to can't be used. The base's code is 0.
class kxParamStorageException : public kxTypedException<kxParamStorageException>
{
public:
    enum class Type : std::uint32_t
    {
        Open = 0,
        Read = 1,
        Write = 2,
        Delete = 3
    };

    kxParamStorageException(Type type, const kxstring& detail);

    Type GetType() const { return m_type; }
    const kxstring& GetDetail() const { return m_detail; }

private:
    Type m_type;
    kxstring m_detail;
};

} // namespace misc
