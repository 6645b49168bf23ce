#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/polylines/kx2dMultipleClosedPolyLine.h"

#include <vector>

/// For the doors of services that couldn't say what is wrong later on: kxException for what isn't a finite number, or
/// so large that its square isn't.
namespace cadcam
{

void CheckFinite(double distance);
template <class T>
void CheckFinite(const kx2dPolyLine<T>& polyLine);
template <class T>
void CheckFinite(const kx2dMultipleClosedPolyLine<T>& region);
template <class T>
void CheckFinite(const kx2dContour<T>& contour);

template <class Item>
void CheckFinite(const std::vector<Item>& items)
{
    for (const Item& item : items)
        CheckFinite(item);
}

} // namespace cadcam
