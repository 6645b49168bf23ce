/*
 * Groups consecutive lines into one contour each and gives every arc a contour of its own, in a
 * single pass that remembers the kind of the previous element and whether a run has its contour
 * yet. Lines of 5 and 3, an arc and a line of 2 give three contours.
 */
#include "cadcam/contours/pieces/HomogeneousContours.h"

#include "cadcam/geometry/kinds/KindPredicates.h"
#include "misc/errors/kxException.h"

namespace cadcam::kx2dContourUtils
{

template <class Contour>
std::vector<Contour> SplitOnHomogeneousContours(const Contour& contour)
{
    using Space = SpaceOf<Contour>;
    std::vector<Contour> result;
    bool isBehindLine = false;
    bool isRunOpen = false;
    for (const auto& element : contour.GetElements())
    {
        const bool isArc = kxGeometryUtils::IsGeometry<typename Space::Arc>(*element);
        if (!isArc && !kxGeometryUtils::IsGeometry<typename Space::Line>(*element))
            throw misc::kxException(0,
                                    L"cadcam::kx2dContourUtils::SplitOnHomogeneousContours: Unexpected geometry type.");
        const bool continuesRun = isBehindLine && !isArc;
        isBehindLine = !isArc;
        // The length is checked only here, so a short line within a run is kept and the run stays
        // connected. An arc that is left out still ends the run before it.
        if (!continuesRun)
        {
            isRunOpen = false;
            if (!(element->GetLength() > GeometryConstants<ScalarOf<Contour>>::relativeTolerance))
                continue;
        }
        if (!isRunOpen)
            result.emplace_back();
        isRunOpen = true;
        result.back().AddGeometry(element);
    }
    return result;
}

template std::vector<kx2dContour<float>> SplitOnHomogeneousContours(const kx2dContour<float>&);
template std::vector<kx2dContour<double>> SplitOnHomogeneousContours(const kx2dContour<double>&);
template std::vector<kx3dContour<float>> SplitOnHomogeneousContours(const kx3dContour<float>&);
template std::vector<kx3dContour<double>> SplitOnHomogeneousContours(const kx3dContour<double>&);

} // namespace cadcam::kx2dContourUtils
