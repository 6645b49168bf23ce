#pragma once

#include "misc/errors/kxException.h"

namespace mmedia
{

/// The system has refused a step of setting up or switching an OpenGL context. The code is the system's.
class kxServiceInitializationException : public misc::kxTypedException<kxServiceInitializationException>
{
public:
    kxServiceInitializationException(std::uint32_t code, const misc::kxstring& reason)
        : kxTypedException(code, L"Service initialization error: " + reason), m_reason(reason)
    {
    }

    const misc::kxstring& GetReason() const { return m_reason; }

private:
    misc::kxstring m_reason;
};

} // namespace mmedia
