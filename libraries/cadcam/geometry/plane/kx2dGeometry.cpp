/*
 * Raises the exception behind the default Reverse of a plane geometry.
 */
#include "cadcam/geometry/plane/kx2dGeometry.h"

#include "misc/errors/kxException.h"

namespace cadcam
{

void ThrowNotImplemented()
{
    throw misc::kxException(0, L"Not implemented");
}

} // namespace cadcam
