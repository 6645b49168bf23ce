#pragma once

#include "cadcam/contours/kx2dContourFlattening.h"
#include "cadcam/geometry/kx2dArc.h"
#include "cadcam/geometry/kxArcOrLineVisitors.h"

#include <cmath>
#include <type_traits>
#include <utility>

namespace cadcam
{

/// Gives a contour the precision T. Elements that shrink to points there are left out.
template <class T>
kx2dContour<T> NarrowContour(kx2dContour<double> contour)
{
    if constexpr (std::is_same_v<T, double>)
        return contour;
    else
    {
        kx2dContour<T> narrow = kx2dContourUtils::ConvertContourType<double, T>(contour);
        std::erase_if(narrow.ChangeElements(),
                      [](const auto& element)
                      {
                          const kx2dArc<T>* arc = FindArc(*element);
                          return element->GetStartPoint() == element->GetEndPoint() &&
                                 !(arc && std::abs(arc->GetSweepAngle()) == 360);
                      });
        return narrow;
    }
}

} // namespace cadcam
