/*
 * Offsets polylines to one side, either all by one distance or a single one by distances that
 * change with the height of its points. Input is widened to double, cleaned and turned so that the
 * wanted side is on the right, then moved to coordinates around its middle, where the offset
 * curves are made. The way back adds the origin again, narrows to T and undoes the turning, so the
 * same side flag has to go into both ends of this path.
 */
#include "cadcam/offset/kx2dPolygonOffseter.h"

#include "cadcam/contours/pieces/CheckFinite.h"
#include "cadcam/contours/pieces/QuadrantSplitter.h"
#include "cadcam/contours/repair/kxParallelSegmentsEliminator.h"
#include "cadcam/geometry/algebra/kxScaleCalculator.h"
#include "cadcam/offset/ChangingOffset.h"
#include "cadcam/offset/NarrowContour.h"
#include "cadcam/polylines/PolyLineConversion.h"
#include "cadcam/polylines/ShortSegmentRemoval.h"
#include "misc/errors/kxcadcamException.h"

#include <algorithm>
#include <limits>

namespace cadcam
{

namespace
{

using Point = OffsetCurve::Point;

/// With all its points, however near.
template <class T>
kx2dPolyLine<double> Widen(const kx2dPolyLine<T>& polyLine)
{
    kx2dPolyLine<double> wide;
    for (const kxTPoint2d<T>& point : polyLine.GetPoints())
        wide.GetPoints().push_back({point.x, point.y});
    return wide;
}

/// The way that has the wanted side on its right: without segments that are next to nothing in size, and without
/// points on straight stretches, beside which they may lie by as much as T rounds.
template <class T>
kx2dPolyLine<double> MakeWay(const kx2dPolyLine<double>& polyLine, double size, bool toRight)
{
    // The greater of two limits decides which points on straight stretches go. With a size and a
    // scale of 100, the tolerance is 1e-6; the rounding is about 2.4e-5 for float, which wins, but
    // only about 4.4e-14 for double, which doesn't.
    const double tolerance = 1e-8 * size;
    const double rounding = 2 * kxScaleCalculator<double>::GetScale(polyLine) * std::numeric_limits<T>::epsilon();
    kx2dPolyLine<double> way = RemoveShortSegments(polyLine, tolerance);
    kxParallelSegmentsEliminator::EliminateOnPolyLine(way, std::max(tolerance, rounding), false);
    auto& points = way.GetPoints();
    // Equal neighbours would leave a segment without a direction.
    points.erase(std::unique(points.begin(), points.end()), points.end());
    if (!toRight)
        way.Reverse();
    return way;
}

/// Coordinates that count from the middle of a box, where the most digits are.
class LocalFrame
{
public:
    // The rounding is that of the full coordinates, not of the local ones. A box from (1000, 0) to
    // (1010, 0) has its origin at (1005, 0), so points enter as -5 to 5, while the rounding is
    // 1015 times the epsilon.
    explicit LocalFrame(const kx2dBoundingBox<double>& box)
        : m_origin(0.5 * (box.min + box.max)),
          m_rounding((m_origin.Length() + box.GetDiagonal()) * std::numeric_limits<double>::epsilon())
    {
    }

    std::vector<Point> Enter(const kx2dPolyLine<double>& way) const
    {
        std::vector<Point> points;
        for (const Point& point : way.GetPoints())
            points.push_back(point - m_origin);
        return points;
    }

    /// A contour for each run. They go, and follow each other, as the polylines did before they became ways.
    template <class T>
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
            // Runs A and B of a way that was turned round come out as B reversed, then A reversed.
            // That takes both steps, this one for each contour and the one for the list below.
            if (!toRight)
                contour.Reverse();
            contours.push_back(std::move(contour));
        }
        if (!toRight)
            std::ranges::reverse(contours);
        return contours;
    }

private:
    Point m_origin;
    double m_rounding;
};

template <class T>
misc::kxAutoPointer<kx2dContour<T>> Concatenate(const std::vector<kx2dContour<T>>& contours)
{
    // An empty list gives an empty contour, not null.
    misc::kxAutoPointer<kx2dContour<T>> result(new kx2dContour<T>);
    for (const kx2dContour<T>& contour : contours)
        result->AppendContour(contour);
    return result;
}

} // namespace

// One offset for each point, linear in y: from 1 to 3 over a height of 10, a point at y = 5 gets
// 2. A flat polyline has fromOffset everywhere. When positive is false the sign is flipped before
// negative values are raised to 0.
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

// Here y is related to the top of the box instead of its height, and results may be negative. From
// 1 to 3 with the top at 10, y = 5 gives 2 and y = -10 gives -1. A top at 0 gives from everywhere,
// which avoids the division.
template <class T>
std::vector<T> kxOffsetGenerator<T>::GenerateOffsetsFromZero(const kx2dPolyLine<T>& polyLine, T from, T to)
{
    const double top = polyLine.GetBoundingBox().max.y;
    std::vector<T> offsets;
    for (const kxTPoint2d<T>& point : polyLine.GetPoints())
        offsets.push_back(top != 0 ? T(from + (double(to) - from) * point.y / top) : from);
    return offsets;
}

// Comes first in the offsets, so that 0 is refused even for empty input.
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
    // Has to precede the comparisons, which are all false for NaN. The side comes from
    // positiveOffset, never from the sign of the distance.
    CheckFinite(distance);
    if (distance < 0)
        throw kxcadcamException(kxcadcamException::negativeOffsetDistance);
    if (distance <= T(1e-12))
        return PolyLinesToContours(polyLines);
    CheckFinite(polyLines);

    std::vector<kx2dPolyLine<double>> wide;
    double size = GeometryConstants<double>::noDistance;
    kx2dBoundingBox<double> box;
    for (const kx2dPolyLine<T>& polyLine : polyLines)
        if (!polyLine.GetPoints().empty())
        {
            wide.push_back(Widen(polyLine));
            // The smallest polyline sets the tolerance for all: with diagonals of 1000 and 1 it is
            // 1e-8, as 1e-5 might take away details of the small one. The box spans them all,
            // since they share one frame.
            size = std::min(size, wide.back().GetBoundingBox().GetDiagonal());
            box.Extend(wide.back().GetBoundingBox());
        }
    const LocalFrame frame(box);
    std::vector<std::vector<Point>> ways;
    for (const kx2dPolyLine<double>& polyLine : wide)
        ways.push_back(frame.Enter(MakeWay<T>(polyLine, size, positiveOffset)));
    return frame.Leave<T>(OffsetByDistance(ways, distance), positiveOffset, false);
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
    const kx2dPolyLine<double> wide = Widen(polyLine);
    // Points that all coincide are down to one here, which has no direction to offset from.
    const kx2dPolyLine<double> way = MakeWay<T>(wide, wide.GetBoundingBox().GetDiagonal(), positiveOffset);
    if (way.GetPoints().size() < 2)
        throw misc::kxException(0, L"Offset undefined when input is single-point polygon");

    // In float, a distance that comes down to 0 can miss it by more than counts as nothing.
    const kxOffsetGenerator<double> wideGenerator{generator.positive, generator.fromOffset, generator.toOffset};
    // Taken from the finished way, so that there is one distance for each remaining point, in the
    // same order even after a reversal. It must not be the entered points, because the offsets
    // depend on y as it was before the origin was subtracted.
    const std::vector<double> distances = wideGenerator.GenerateOffsets(way);
    CheckFinite(distances);
    const LocalFrame frame(way.GetBoundingBox());
    return Concatenate(frame.Leave<T>(OffsetByDistances(frame.Enter(way), distances), positiveOffset, true));
}

// The templates are defined in this file, so other files can link only the types named here.
template struct kxOffsetGenerator<float>;
template struct kxOffsetGenerator<double>;
template class kx2dPolygonOffseter<float>;
template class kx2dPolygonOffseter<double>;

} // namespace cadcam
