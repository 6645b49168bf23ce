#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include "misc/memory/kxAutoPointer.h"

namespace cadcam
{

/// The polyline in precision D. Points that coincide there with the one before them are dropped.
template <class S, class D>
misc::kxAutoPointer<kx2dPolyLine<D>> ConvertPolyLineType(const kx2dPolyLine<S>& source)
{
    misc::kxAutoPointer<kx2dPolyLine<D>> target(new kx2dPolyLine<D>);
    for (const kxTPoint2d<S>& point : source.GetPoints())
        AddPointIfDistinct(*target, {static_cast<D>(point.x), static_cast<D>(point.y)});
    return target;
}

} // namespace cadcam
