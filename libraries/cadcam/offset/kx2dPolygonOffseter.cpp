#include "cadcam/offset/kx2dPolygonOffseter.h"

#include "cadcam/contours/kx2dQuadrantSplitter.h"
#include "cadcam/contours/kxParallelSegmentsEliminator.h"
#include "cadcam/offset/ChangingOffset.h"
#include "cadcam/offset/NarrowContour.h"
#include "cadcam/offset/kx2dContourOffsetterImpl.h"
#include "cadcam/polylines/PolyLineConversion.h"
#include "cadcam/polylines/ShortSegmentRemoval.h"
#include "misc/errors/kxcadcamException.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{

namespace
{

/// Without segments that are next to nothing in size, and without points on straight ways.
template <class T>
kx2dPolyLine<T> Clean(const kx2dPolyLine<T>& polyLine, T size)
{
    const T tolerance = T(1e-8) * size;
    kx2dPolyLine<T> cleaned = RemoveShortSegments(polyLine, tolerance);
    kxParallelSegmentsEliminator::EliminateOnPolyLine(cleaned, tolerance, false);
    return cleaned;
}

} // namespace

template <class T>
std::vector<T> kxOffsetGenerator<T>::GenerateOffsets(const kx2dPolyLine<T>& polyLine) const
{
    const T height = polyLine.GetBoundingBox().GetSizeY();
    std::vector<T> offsets;
    for (const kxTPoint2d<T>& point : polyLine.GetPoints())
    {
        const T offset = height > 0 ? fromOffset + (toOffset - fromOffset) * point.y / height : fromOffset;
        offsets.push_back(std::max(T(0), positive ? offset : -offset));
    }
    return offsets;
}

template <class T, class G>
void kx2dPolygonOffseter<T, G>::CheckCrossoverHandling() const
{
    if (crossoverHandling == 0)
        throw kxcadcamException(2180);
}

template <class T, class G>
std::vector<kx2dContour<T>> kx2dPolygonOffseter<T, G>::OffsetToContours(const std::vector<kx2dPolyLine<T>>& polyLines,
                                                                        T distance) const
{
    CheckCrossoverHandling();
    if (!(distance >= 0))
        throw kxcadcamException(2181);
    if (distance <= T(1e-12))
        return PolyLinesToContours(polyLines);

    T size = GeometryConstants<T>::noDistance;
    for (const kx2dPolyLine<T>& polyLine : polyLines)
        size = std::min(size, polyLine.GetBoundingBox().GetDiagonal());
    std::vector<kx2dContour<T>> contours;
    for (const kx2dPolyLine<T>& polyLine : polyLines)
        contours.push_back(PolyLineToContour(Clean(polyLine, size)));
    return kx2dContourOffsetterImpl::OffsetContoursLeft(contours, positiveOffset ? -distance : distance);
}

template <class T, class G>
misc::kxAutoPointer<kx2dContour<T>> kx2dPolygonOffseter<T, G>::Offset(const std::vector<kx2dPolyLine<T>>& polyLines,
                                                                      T distance) const
{
    misc::kxAutoPointer<kx2dContour<T>> result(new kx2dContour<T>);
    for (const kx2dContour<T>& contour : OffsetToContours(polyLines, distance))
        result->AppendContour(contour);
    return result;
}

template <class T, class G>
misc::kxAutoPointer<kx2dContour<T>> kx2dPolygonOffseter<T, G>::Offset(const kx2dPolyLine<T>& polyLine,
                                                                      const G& generator) const
{
    CheckCrossoverHandling();
    misc::kxAutoPointer<kx2dContour<T>> result(new kx2dContour<T>);
    if (polyLine.GetPoints().empty())
        return result;
    const T size = polyLine.GetBoundingBox().GetDiagonal();
    if (size == 0)
        throw misc::kxException(0, L"Offset undefined when input is single-point polygon");

    kx2dPolyLine<T> way = Clean(polyLine, size);
    if (!positiveOffset)
        way.Reverse();
    // In double and near the origin, where the most digits are.
    const kxTPoint2d<double> origin(way.GetStartPoint().x, way.GetStartPoint().y);
    std::vector<kxTPoint2d<double>> points;
    for (const kxTPoint2d<T>& point : way.GetPoints())
        points.push_back(kxTPoint2d<double>(point.x, point.y) - origin);
    const std::vector<T> distances = generator.GenerateOffsets(way);
    kx2dContour<double> offset;
    for (const OffsetCurve& curve : OffsetByDistances(points, {distances.begin(), distances.end()}))
        offset.AddGeometry(MakeElement(curve, origin, 0));
    *result = NarrowContour<T>(SplitContourAtQuadrantPoints(offset));
    if (!positiveOffset)
        result->Reverse();
    return result;
}

template struct kxOffsetGenerator<float>;
template struct kxOffsetGenerator<double>;
template class kx2dPolygonOffseter<float>;
template class kx2dPolygonOffseter<double>;

} // namespace cadcam
