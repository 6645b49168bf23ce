/*
 * Throws a text as a misc::kxException, with 0 as the first argument.
 */
#include "mmedia/scene/SceneTypes.h"

#include "misc/errors/kxException.h"

namespace mmedia
{

void ThrowViewError(const kxstring& message)
{
    throw misc::kxException(0, message);
}

} // namespace mmedia
