#pragma once

#include "cadcam/tools/turning/kxTypedExtrudedTool.h"

#include "cadcam/geometry/plane/kx2dContour.h"

namespace cadcam
{

/// The closed outline of the tool's holder in the frame of GetCuttingPartContour, whatever its hand. Its head lies
/// under the insert. kxException for a contour turning tool whose holder is empty.
kx2dContour<double> GetHolderContour(const kxTypedExtrudedTool& tool);

} // namespace cadcam
