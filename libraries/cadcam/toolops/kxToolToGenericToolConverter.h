#pragma once

#include "cadcam/tools/generic/kxGenericTool.h"

namespace cadcam
{

/// Takes any tool apart into placed parts: profiles for revolved tools, prisms for turning tools, meshes for saws and
/// optic diamonds. The result is in the tool's units. Only that of a generic tool shares anything with its source.
class kxToolToGenericToolConverter
{
public:
    /// visitNotImplemented for a speed shape.
    static misc::kxAutoPointer<kxGenericTool> Convert(const kxTool& tool);
};

} // namespace cadcam
