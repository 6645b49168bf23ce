#pragma once

#include "cadcam/tools/kxTool.h"

namespace cadcam
{

/// Checked casts from a tool to its family or class. They return the same object, or throw kxException.
class kxToolCaster
{
public:
    static const kxRevolvedTool& CastToRevolved(const kxTool& tool);
    static const kxTypedRevolvedTool& CastToTypedRevolved(const kxTool& tool);
    static const kxGenericRevolvedTool& CastToGenericRevolved(const kxTool& tool);
    static const kxTypedExtrudedTool& CastToTypedExtruded(const kxTool& tool);
    static const kxWireTool& CastToWire(const kxTool& tool);
    static const kxGenericTool& CastToGeneric(const kxTool& tool);

    /// Whether the cast would succeed.
    static bool IsRevolved(const kxTool& tool);
    static bool IsGenericRevolved(const kxTool& tool);
    static bool IsTypedExtruded(const kxTool& tool);
};

} // namespace cadcam
