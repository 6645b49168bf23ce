#pragma once

#include "cadcam/contours/pieces/ContourFlattening.h"
#include "cadcam/contours/pieces/ElementBuilding.h"
#include "cadcam/geometry/kinds/ArcOrLineVisitors.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <type_traits>
#include <utility>
#include <vector>

namespace cadcam
{

/// Gives a contour the precision T. Elements that shrink to points there are left out. An arc that T can't tell from
/// its chord becomes that: its rounded ends might have changed places, which reads as a full circle.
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
        for (auto& element : narrow.ChangeElements())
            if (const kx2dArc<T>* arc = FindArc(*element))
            {
                const T turn = std::abs(arc->GetSweepAngle()) * measures::radiansPerDegree<T>;
                const T scale = std::max(std::abs(arc->GetCenter().x), std::abs(arc->GetCenter().y)) + arc->GetRadius();
                if (turn * arc->GetLength() / 8 <= scale * std::numeric_limits<T>::epsilon() / 2 &&
                    arc->GetStartPoint() != arc->GetEndPoint())
                    element = MakeLine(arc->GetStartPoint(), arc->GetEndPoint());
            }
        return narrow;
    }
}

/// Leaves out slivers of which nothing is left, or a line there and back.
template <class T>
std::vector<kx2dContour<T>> NarrowContours(std::vector<kx2dContour<double>> contours)
{
    std::vector<kx2dContour<T>> result;
    for (kx2dContour<double>& contour : contours)
    {
        kx2dContour<T> narrow = NarrowContour<T>(std::move(contour));
        const auto& elements = narrow.GetElements();
        if (!elements.empty() &&
            (elements.size() > 2 || !narrow.IsClosed() || FindArc(*elements.front()) || FindArc(*elements.back())))
            result.push_back(std::move(narrow));
    }
    return result;
}

} // namespace cadcam
