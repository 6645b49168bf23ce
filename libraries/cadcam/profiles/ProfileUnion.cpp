/*
 * Unites two profiles that overlap into one outline. The inputs are widened to double, closed and
 * compared as polylines, which decides whether they are kept apart, one absorbs the other, or a
 * boolean union runs. The union is stripped of holes, gets arcs back if it lost them, and is
 * normalized. The returned flag tells whether the result is connected. When it is false, the
 * output holds both inputs one after the other.
 */
#include "cadcam/arcs/kxPolyLineArcFitter.h"
#include "cadcam/contours/boolean/PolygonBoolean.h"
#include "cadcam/contours/nesting/ContourOrientation.h"
#include "cadcam/contours/pieces/ContourFlattening.h"
#include "cadcam/contours/repair/kx2dContourGapCloser.h"
#include "cadcam/geometry/algebra/Areas.h"
#include "cadcam/intersect/regions/FigureContact.h"
#include "cadcam/intersect/regions/PartsInRegion.h"
#include "cadcam/intersect/regions/PointLocation.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "cadcam/profiles/ProfileSupport.h"
#include "cadcam/profiles/kxRevolvedProfileComposition.h"
#include "cadcam/profiles/kxRevolvedProfileNormalization.h"
#include "cadcam/profiles/kxRevolvedProfileValidation.h"

#include <algorithm>

namespace cadcam::kxRevolvedProfileComposition
{

using kx2dContourUtils::ConvertContourType;
using namespace kxRevolvedProfileValidation;
using namespace profiles;

namespace
{

using Contour = kx2dContour<double>;

constexpr double smallestArea = 1e-12;
constexpr double boundaryWidth = 1e-12;

bool KeepApart(const Contour& first, const Contour& second, Contour& out, const std::wstring& parts)
{
    Warn(L"kxRevolvedProfileComposition::CombineOverlappingProfiles", L"unconnected profile with " + parts);
    out.AppendContour(first);
    out.AppendContour(second);
    return false;
}

/// The second profile has no area.
bool Swallow(const Contour& profile, const Contour& degenerate, bool isInside, Contour& out)
{
    // A part without area adds nothing to a region it lies in, so it is dropped there. Outside it
    // is kept, at the price of an unconnected result.
    if (!isInside)
        return KeepApart(profile, degenerate, out, L"degenerated part");
    out.AppendContour(profile);
    return true;
}

/// Into an empty contour.
bool Combine(const Contour& a, const Contour& b, Contour& out, double tolerance)
{
    if (IsEmpty(a) || IsEmpty(b))
    {
        out.AppendContour(IsEmpty(a) ? b : a);
        return true;
    }
    // Lives until the return, so a nested Combine that the preparation or the final Normalize
    // leads to on this thread counts one deeper.
    const RecursionGuard guard;
    // Copies, because the preparation can add closing lines. The originals are what KeepApart and
    // Swallow hand out, without those lines.
    std::vector<Contour> closedA{a};
    std::vector<Contour> closedB{b};
    PrepareForComposition(closedA.front(), tolerance);
    PrepareForComposition(closedB.front(), tolerance);
    const kx2dPolyLine<double> outlineA = ToClosedPolyLine(closedA.front());
    const kx2dPolyLine<double> outlineB = ToClosedPolyLine(closedB.front());
    if (guard.IsTooDeep() || !PolyLinesOverlap(outlineA, outlineB))
        return KeepApart(a, b, out, L"disjoint parts");
    // Written as a negation so that an area of NaN counts as degenerate too. The degenerate one
    // goes second into Swallow, hence the swapped order.
    if (!(GetArea(outlineA) > smallestArea))
        return Swallow(b, a, kxIsIntersect::IsSomeOfPolyLineIn(outlineA, outlineB), out);
    if (!(GetArea(outlineB) > smallestArea))
        return Swallow(a, b, kxIsIntersect::IsSomeOfPolyLineIn(outlineB, outlineA), out);

    std::vector<Contour> regions = UniteProfiles(closedA, closedB, tolerance);
    // The holes: cavities that the two enclose are filled.
    std::erase_if(regions, [](const Contour& region) { return kx2dContourUtils::IsCounterClockwise(region); });
    // Regions that touch in a point stay two.
    if (regions.size() > 1)
        return KeepApart(a, b, out, L"disjoint parts");
    // If nothing is left, out stays empty and the result still counts as connected.
    if (regions.empty())
        return true;
    Contour& united = regions.front();
    // Arcs are fitted again just where an input had some and the union has none. A profile of
    // straight lines keeps its corners.
    if ((ContainsArcs(a) || ContainsArcs(b)) && !ContainsArcs(united))
        united = RefitArcs(united, tolerance);
    kxRevolvedProfileNormalization::Normalize(united, tolerance);
    out = std::move(united);
    return true;
}

} // namespace

template <class T>
bool CombineOverlappingProfiles(const kx2dContour<T>& a, const kx2dContour<T>& b, kx2dContour<T>& out,
                                std::type_identity_t<T> tolerance)
{
    // A result of its own, since out may be the same object as a, as it is when a composite is
    // extended in place.
    Contour combined;
    const bool isConnected =
        Combine(ConvertContourType<T, double>(a), ConvertContourType<T, double>(b), combined, tolerance);
    out = ConvertContourType<double, T>(combined);
    return isConnected;
}

std::vector<Contour> UniteProfiles(const std::vector<Contour>& a, const std::vector<Contour>& b, double tolerance)
{
    return BooleanOperation(a, b, PolygonOperation::Union, tolerance);
}

kx2dPolyLine<double> ToClosedPolyLine(const Contour& contour)
{
    kx2dPolyLine<double> polyLine = kx2dGeometryPolygonizer<double>::ToPolyLine(contour, polygonizingTolerance);
    // Area and inside tests need a closed outline.
    if (!polyLine.IsClosed())
        polyLine.Close();
    return polyLine;
}

bool PolyLinesOverlap(const kx2dPolyLine<double>& a, const kx2dPolyLine<double>& b)
{
    // The boxes come first as the cheap way out. The start points find an outline that lies wholly
    // within the other, where no segments cross and one point speaks for the rest. The crossing
    // test settles what remains.
    return a.GetBoundingBox().Overlaps(b.GetBoundingBox()) &&
           (GetPointLocation(a.GetStartPoint(), b, boundaryWidth) == PointLocation::Inside ||
            GetPointLocation(b.GetStartPoint(), a, boundaryWidth) == PointLocation::Inside ||
            kxIsIntersect::CheckPolyLines(a, b));
}

template <class T>
kx2dContour<T> RefitArcs(const kx2dContour<T>& contour, std::type_identity_t<T> tolerance)
{
    const Contour wide = ConvertContourType<T, double>(contour);
    // The first argument follows the size of the contour: a box of 6 by 8 has a diagonal of 10 and
    // gives 5.
    const kxPolyLineArcFitter fitter(wide.GetBoundingBox().GetDiagonal() / 2, true);
    return ConvertContourType<double, T>(
        kx2dContourGapCloser::CloseGaps(fitter.Fit2dPolyline(wide, tolerance), tolerance, true));
}

#define KX_INSTANTIATE(T)                                                                                              \
    template bool CombineOverlappingProfiles(const kx2dContour<T>&, const kx2dContour<T>&, kx2dContour<T>&, T);        \
    template kx2dContour<T> RefitArcs(const kx2dContour<T>&, T);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kxRevolvedProfileComposition
