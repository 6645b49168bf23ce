#pragma once

#include "cadcam/volumex/kxVolumex.h"
#include "misc/text/kxstring.h"

#include <memory>

namespace cadcam
{

/// Loads the sibling simulation library and owns one of its objects. The library itself is never unloaded: contours
/// and exceptions that it has made may outlive this.
class kxVolumexLibrary
{
public:
    static constexpr const wchar_t* standardName = L"kxVolumex.dll";

    /// kxException when the library or an entry point is missing, when it was built incompatibly, and when it makes no
    /// object. With a debug argument it makes its debug object.
    explicit kxVolumexLibrary(const misc::kxstring& name = standardName, void* debugArgument = nullptr);

    kxVolumex& GetObject() const { return *m_object; }

private:
    std::unique_ptr<kxVolumex, void (*)(kxVolumex*)> m_object{nullptr, nullptr};
};

} // namespace cadcam
