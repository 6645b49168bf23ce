/*
 * Raises the error of CheckInitialized, so the box header needs no exception class.
 */
#include "cadcam/geometry/bounds/kxBoundingBox.h"

#include "misc/errors/kxException.h"

namespace cadcam
{

void ThrowUninitializedBox()
{
    throw misc::kxException(0, L"Uninitialized bounding box used");
}

} // namespace cadcam
