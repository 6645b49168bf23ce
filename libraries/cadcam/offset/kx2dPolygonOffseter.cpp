#include "cadcam/offset/kx2dPolygonOffseter.h"

#include "cadcam/contours/pieces/CheckFinite.h"
#include "cadcam/contours/pieces/QuadrantSplitter.h"
#include "cadcam/contours/repair/kxParallelSegmentsEliminator.h"
#include "cadcam/offset/ChangingOffset.h"
#include "cadcam/offset/NarrowContour.h"
#include "cadcam/polylines/PolyLineConversion.h"
#include "cadcam/polylines/ShortSegmentRemoval.h"
#include "misc/errors/kxcadcamException.h"

#include <algorithm>
#include <limits>
#include <ranges>

namespace cadcam
{

namespace
{

using Point = OffsetCurve::Point;

/// The way that has the wanted side on its right: without segments that are next to nothing in size, and without
/// points on straight stretches.
template <class T>
kx2dPolyLine<T> MakeWay(const kx2dPolyLine<T>& polyLine, T size, bool toRight)
{
    const T tolerance = T(1e-8) * size;
    kx2dPolyLine<T> way = RemoveShortSegments(polyLine, tolerance);
    kxParallelSegmentsEliminator::EliminateOnPolyLine(way, tolerance, false);
    auto& points = way.GetPoints();
    points.erase(std::unique(points.begin(), points.end()), points.end());
    if (!toRight)
        way.Reverse();
    return way;
}

/// Coordinates in double that count from the middle of a box, where the most digits are.
template <class T>
class LocalFrame
{
public:
    explicit LocalFrame(const kx2dBoundingBox<T>& box)
        : m_origin(0.5 * (Widen(box.min) + Widen(box.max))),
          m_rounding((m_origin.Length() + box.GetDiagonal()) * std::numeric_limits<double>::epsilon())
    {
    }

    std::vector<Point> Enter(const kx2dPolyLine<T>& way) const
    {
        std::vector<Point> points;
        for (const kxTPoint2d<T>& point : way.GetPoints())
            points.push_back(Widen(point) - m_origin);
        return points;
    }

    /// A contour for each run. They go, and follow each other, as the polylines did before they became ways.
    std::vector<kx2dContour<T>> Leave(const std::vector<std::vector<OffsetCurve>>& runs, bool toRight,
                                      bool splitArcs) const
    {
        std::vector<kx2dContour<T>> contours;
        for (const std::vector<OffsetCurve>& run : runs)
        {
            kx2dContour<double> wide;
            for (const OffsetCurve& curve : run)
                if (const auto element = MakeElement(curve, m_origin, m_rounding); element->GetLength() > 0)
                    wide.AddGeometry(element);
            kx2dContour<T> contour = NarrowContour<T>(splitArcs ? SplitContourAtQuadrantPoints(wide) : wide);
            if (contour.GetElements().empty())
                continue;
            if (!toRight)
                contour.Reverse();
            contours.push_back(std::move(contour));
        }
        if (!toRight)
            std::ranges::reverse(contours);
        return contours;
    }

private:
    static Point Widen(const kxTPoint2d<T>& point) { return {point.x, point.y}; }

    Point m_origin;
    double m_rounding;
};

template <class T>
misc::kxAutoPointer<kx2dContour<T>> Concatenate(const std::vector<kx2dContour<T>>& contours)
{
    misc::kxAutoPointer<kx2dContour<T>> result(new kx2dContour<T>);
    for (const kx2dContour<T>& contour : contours)
        result->AppendContour(contour);
    return result;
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
        // In this order what isn't a number stays.
        offsets.push_back(std::max(positive ? offset : -offset, T(0)));
    }
    return offsets;
}

template <class T>
std::vector<T> kxOffsetGenerator<T>::GenerateOffsetsFromZero(const kx2dPolyLine<T>& polyLine, T from, T to)
{
    const double top = polyLine.GetBoundingBox().max.y;
    std::vector<T> offsets;
    for (const kxTPoint2d<T>& point : polyLine.GetPoints())
        offsets.push_back(top != 0 ? T(from + (double(to) - from) * point.y / top) : from);
    return offsets;
}

template <class T, class G>
void kx2dPolygonOffseter<T, G>::CheckCrossoverHandling() const
{
    if (crossoverHandling == 0)
        throw kxcadcamException(kxcadcamException::lineCrossoverNotImplemented);
}

template <class T, class G>
std::vector<kx2dContour<T>> kx2dPolygonOffseter<T, G>::OffsetToContours(const std::vector<kx2dPolyLine<T>>& polyLines,
                                                                        T distance) const
{
    CheckCrossoverHandling();
    CheckFinite(distance);
    if (distance < 0)
        throw kxcadcamException(kxcadcamException::negativeOffsetDistance);
    if (distance <= T(1e-12))
        return PolyLinesToContours(polyLines);
    CheckFinite(polyLines);

    const auto hasPoints = std::views::filter([](const auto& polyLine) { return !polyLine.GetPoints().empty(); });
    T size = GeometryConstants<T>::noDistance;
    kx2dBoundingBox<T> box;
    for (const kx2dPolyLine<T>& polyLine : polyLines | hasPoints)
    {
        size = std::min(size, polyLine.GetBoundingBox().GetDiagonal());
        box.Extend(polyLine.GetBoundingBox());
    }
    const LocalFrame<T> frame(box);
    std::vector<std::vector<Point>> ways;
    for (const kx2dPolyLine<T>& polyLine : polyLines | hasPoints)
        ways.push_back(frame.Enter(MakeWay(polyLine, size, positiveOffset)));
    return frame.Leave(OffsetByDistance(ways, distance), positiveOffset, false);
}

template <class T, class G>
misc::kxAutoPointer<kx2dContour<T>> kx2dPolygonOffseter<T, G>::Offset(const std::vector<kx2dPolyLine<T>>& polyLines,
                                                                      T distance) const
{
    return Concatenate(OffsetToContours(polyLines, distance));
}

template <class T, class G>
misc::kxAutoPointer<kx2dContour<T>> kx2dPolygonOffseter<T, G>::Offset(const kx2dPolyLine<T>& polyLine,
                                                                      const G& generator) const
{
    CheckCrossoverHandling();
    if (polyLine.GetPoints().empty())
        return Concatenate<T>({});
    CheckFinite(polyLine);
    const T size = polyLine.GetBoundingBox().GetDiagonal();
    if (size == 0)
        throw misc::kxException(0, L"Offset undefined when input is single-point polygon");

    const kx2dPolyLine<T> way = MakeWay(polyLine, size, positiveOffset);
    const std::vector<T> distances = generator.GenerateOffsets(way);
    CheckFinite(distances);
    const LocalFrame<T> frame(way.GetBoundingBox());
    return Concatenate(
        frame.Leave(OffsetByDistances(frame.Enter(way), {distances.begin(), distances.end()}), positiveOffset, true));
}

template struct kxOffsetGenerator<float>;
template struct kxOffsetGenerator<double>;
template class kx2dPolygonOffseter<float>;
template class kx2dPolygonOffseter<double>;

} // namespace cadcam
