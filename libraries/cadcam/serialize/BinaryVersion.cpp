/*
 * Refuses a stream whose version lies outside the readable range, both ends of which are included.
 */
#include "cadcam/serialize/BinaryVersion.h"

#include "misc/errors/kxcadcamException.h"

#include <string>

namespace cadcam
{

void CheckBinaryVersion(std::uint32_t version)
{
    if (version >= oldestBinaryVersion && version <= newestBinaryVersion)
        return;
    const std::wstring details = L"\nFile version: " + std::to_wstring(version) + L"\nSoftware version: " +
                                 std::to_wstring(newestBinaryVersion) +
                                 L"\nPlease use a software version that is equal or newer than the file version.";
    // Only lends its code and text: the details have to be appended to the text before throwing.
    const kxcadcamException mismatch(kxcadcamException::versionMismatch);
    throw misc::kxException(mismatch.GetErrorCode(), mismatch.GetMessage() + details.c_str());
}

} // namespace cadcam
