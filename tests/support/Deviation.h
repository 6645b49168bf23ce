#pragma once

#include "cadcam/geometry/kinds/KindPredicates.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "support/RandomGeometry.h"

#include <algorithm>
#include <cmath>

/// How far the samples of a geometry lie from another one at most. Both are of the plane or of space.
template <class From, class To>
double GetDeviation(const From& from, const To& to, int perPart = 20)
{
    using T = cadcam::ScalarOf<To>;
    const auto narrow = [](const auto& sample)
    {
        if constexpr (requires { sample.z; })
            return cadcam::kxTPoint3d<T>(sample);
        else
            return cadcam::kxTPoint2d<T>(T(sample.x), T(sample.y));
    };
    double largest = 0;
    for (const auto& sample : Sample(from, perPart).points)
        largest =
            std::max(largest, std::sqrt(double(cadcam::kxMinSquaredDistance::CalculateToGeometry(narrow(sample), to))));
    return largest;
}
template <class A, class B>
double GetMutualDeviation(const A& a, const B& b, int perPart = 20)
{
    return std::max(GetDeviation(a, b, perPart), GetDeviation(b, a, perPart));
}

/// What rounding may add to the distance between geometries of this size.
template <class T>
double GetRounding(double size)
{
    return 20 * size * double(cadcam::GeometryConstants<T>::relativeTolerance);
}

template <class Contour>
int CountArcs(const Contour& contour)
{
    using Arc = typename cadcam::SpaceOf<Contour>::Arc;
    return static_cast<int>(std::ranges::count_if(contour.GetElements(), [](const auto& element)
                                                  { return cadcam::kxGeometryUtils::IsGeometry<Arc>(*element); }));
}
