/*
 * Cuts a line or arc at the border of a cutter and records which stretches stay outside.
 * GetParametersOnPieces collects the contacts with a border made of lines and arcs; Cut gets its
 * cuts through the virtual GetIntersectionParameters and asks IsPointInside about one point
 * between each two neighbours. The border isn't crossed between neighbours, so that point speaks
 * for the whole stretch.
 */
#include "cadcam/cutters/kx2dGeometryInflatedCutter.h"

#include "cadcam/cutters/ParameterIntervals.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/intersect/points/IntersectionParameters.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "cadcam/measure/kxMinSquaredDistance.h"

#include <algorithm>

namespace intersect
{

using namespace cadcam;

template <class T>
std::vector<T>
kx2dGeometryInflatedCutter<T>::GetParametersOnPieces(const kx2dGeometry<T>& geometry,
                                                     std::initializer_list<const kx2dGeometry<T>*> pieces)
{
    const kx2dBoundingBox<T>& box = geometry.GetBoundingBox();
    const T tolerance = (box.min.Length() + box.max.Length() + 1) * GeometryConstants<T>::relativeTolerance;
    // With both ends in the list there is a stretch to test even when nothing meets the border.
    std::vector<T> parameters{0, 1};
    for (const kx2dGeometry<T>* piece : pieces)
    {
        // A half-width of 0 can shrink a side of the border to a point. That side is not
        // intersected, but its corner is still tested below.
        if (piece->GetLength() > 0)
            kxIsIntersect::GetIntersectionParameters(geometry, *piece, parameters);
        // What runs along a piece may pass the corner between two of them without meeting the next one,
        // by rounding. A cut too many does no harm.
        const kxTPoint2d<T>& corner = piece->GetStartPoint();
        T parameter;
        kxTPoint2d<T> closest;
        if (kxMinSquaredDistance::CalculateToGeometry(corner, geometry, parameter, closest) <= tolerance * tolerance)
            parameters.push_back(parameter);
    }
    // Rounding may put a contact at an end a little beyond it.
    for (T& parameter : parameters)
        parameter = std::clamp(parameter, T(0), T(1));
    // Sorted first, since std::unique drops equal neighbours only.
    std::ranges::sort(parameters);
    parameters.erase(std::unique(parameters.begin(), parameters.end()), parameters.end());
    return parameters;
}

template <class T>
template <class G>
void kx2dGeometryInflatedCutter<T>::Cut(const G& geometry)
{
    std::vector<T> kept;
    // Asked first: the middle of a side lies on the border, which a cutter such as
    // kx2dRectangleCutter counts as inside.
    if (IsOnBoundary(geometry))
        kept = {0, 1};
    else
    {
        const std::vector<T> cuts = GetIntersectionParameters(geometry);
        for (std::size_t i = 1; i < cuts.size(); ++i)
            if (!IsPointInside(kxGeometryEvaluator::GetPointFromParameter(geometry, (cuts[i - 1] + cuts[i]) / 2)))
                AddInterval(kept, cuts[i - 1], cuts[i], 0);
    }
    this->m_keptIntervals = std::move(kept);
}

template class kx2dGeometryInflatedCutter<float>;
template class kx2dGeometryInflatedCutter<double>;

} // namespace intersect
