/*
 * Fits lines and arcs to flat polylines. The overload for a single polyline removes repeated
 * points, has FitPieces divide the rest, and turns each piece into an element. The overload for
 * contours gathers the lines between arcs into polylines and passes them to the first.
 * Fit2dPolylines fits several polylines at once and repeats this with a smaller tolerance until
 * the results no longer intersect.
 */
#include "cadcam/arcs/kxPolyLineArcFitter.h"

#include "cadcam/arcs/ArcFit.h"
#include "cadcam/geometry/kinds/KindPredicates.h"
#include "cadcam/intersect/selfintersection/kx2dSelfIntersectionChecker.h"
#include "cadcam/measure/LengthComparison.h"
#include "cadcam/polylines/PolyLineConversion.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"

namespace cadcam
{

using namespace kxPolyLineArcFitterInternal;

kx2dContour<double> kxPolyLineArcFitter::Fit2dPolyline(const kx2dPolyLine<double>& polyLine, double tolerance) const
{
    using Element = kx2dContour<double>::Element;
    if (tolerance == 0 || polyLine.GetPoints().size() <= 4)
        return PolyLineToContour(polyLine);

    const std::vector<kxTPoint2d<double>> points = GetDistinctPoints(polyLine);
    kx2dContour<double> contour;
    std::size_t start = 0;
    // Each piece names only the index of its last point, and the next one starts there, so the
    // contour has no gaps. The indices refer to the points without repeats, not to those of the
    // polyline.
    for (const Piece& piece : FitPieces(points, tolerance, m_maxRadius, m_joinLines))
    {
        contour.AddGeometry(piece.arc ? Element(new kx2dArc<double>(*piece.arc))
                                      : Element(new kx2dLine<double>(points[start], points[piece.end])));
        start = piece.end;
    }
    return contour;
}

kx2dContour<double> kxPolyLineArcFitter::Fit2dPolyline(const kx2dContour<double>& contour, double tolerance) const
{
    if (tolerance == 0)
        return contour;
    kx2dContour<double> result;
    kx2dPolyLine<double> lines;
    // Must run before each arc and once after the last element, or lines would come out of order
    // or get lost. Between two adjacent arcs the polyline is empty and takes the short way for few
    // points.
    const auto appendLines = [&]
    {
        result.AppendContour(Fit2dPolyline(lines, tolerance));
        lines = {};
    };
    for (const auto& element : contour.GetElements())
        if (kxGeometryUtils::Is2dArc(*element))
        {
            appendLines();
            result.AddGeometry(element);
        }
        else if (kxGeometryUtils::Is2dLine(*element))
            AppendEndPointsToPolyLine(lines, *element);
        else
            ThrowUnfitted(L"Can't process anything other than arc or line");
    appendLines();
    return result;
}

std::vector<kx2dContour<double>> kxPolyLineArcFitter::Fit2dPolylines(const std::vector<kx2dPolyLine<double>>& polyLines,
                                                                     double tolerance) const
{
    // A point that comes twice would count as an intersection.
    std::vector<kx2dPolyLine<double>> distinct;
    for (const kx2dPolyLine<double>& polyLine : polyLines)
        if (!IsZeroLengthGeometry<double>(polyLine))
            distinct.emplace_back(GetDistinctPoints(polyLine));
    // Input that already intersects isn't fitted at all, since a lower tolerance can't cure that.
    // Otherwise there are up to 11 attempts, and all polylines share the tolerance of each. From
    // 0.1 it falls to about 0.0001.
    if (!kx2dSelfIntersectionChecker::IsPolyLineSelfIntersecting(distinct))
        for (int attempt = 0; attempt <= 10; ++attempt, tolerance /= 2)
        {
            std::vector<kx2dContour<double>> contours;
            for (const kx2dPolyLine<double>& polyLine : distinct)
                contours.push_back(Fit2dPolyline(polyLine, tolerance));
            if (!kx2dSelfIntersectionChecker::IsContourSelfIntersecting(contours))
                return contours;
        }
    // Built from the input itself, so polylines of zero length are passed on here, while the
    // fitted result leaves them out.
    return PolyLinesToContours(polyLines);
}

} // namespace cadcam
