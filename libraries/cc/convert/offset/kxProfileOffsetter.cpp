/*
 * Offsets the profile of a solid of revolution, with x as the radius and y as the height. An open
 * profile is joined with its mirror image to a closed section, so that the axis isn't offset like
 * a surface; the resulting pieces are cut at the axis, and their right halves are kept.
 * OffsetByExtendingLines keeps arcs and takes one distance; OffsetPolyLineProfile works with
 * chords and takes one distance for the bottom and one for the top. Both go through MakeProfiles,
 * which sharpens corners and sorts the halves by height.
 */
#include "cc/convert/offset/kxProfileOffsetter.h"

#include "cadcam/approximations/SectionThroughAxis.h"
#include "cadcam/arcs/kx2dArcsEliminator.h"
#include "cadcam/contours/repair/ContourRepair.h"
#include "cadcam/contours/repair/kxParallelSegmentsEliminator.h"
#include "cadcam/geometry/bounds/kxBoundingBoxesTree.h"
#include "cadcam/geometry/generic/kxGeometryUtils.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/offset/ContourOffset.h"
#include "cadcam/offset/kx2dPolygonOffseter.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "cadcam/transform/kx2dContourTransformationVisitor.h"
#include "cc/primitives/kxcollCoreException.h"
#include "misc/errors/kxcadcamException.h"

#include <algorithm>
#include <cmath>

namespace cc
{

namespace
{

using Contour = cadcam::kx2dContour<double>;
using PolyLine = cadcam::kx2dPolyLine<double>;
using Line = cadcam::kx2dLine<double>;
using Point = cadcam::kxTPoint2d<double>;
using Eliminator = cadcam::kxParallelSegmentsEliminator;
using ElementTree = cadcam::kxBoundingBoxesTree<cadcam::kx2dGeometry<double>>;

constexpr double tolerance = 1e-12;
constexpr double smallGap = 1e-6;
constexpr double largestGapInRun = 1e-5;

bool IsExactlyOnAxis(const Point& point)
{
    return std::abs(point.x) <= tolerance;
}

// Callers may pass points that coincide; no line comes of them.
void AddLine(Contour& contour, const Point& from, const Point& to)
{
    if ((to - from).Length() > tolerance)
        contour.AddGeometry(Contour::Element(new Line(from, to)));
}

/// The stretches without gaps.
std::vector<Contour> SplitAtGaps(const Contour& contour, double largestGap)
{
    std::vector<Contour> runs;
    for (const auto& element : contour.GetElements())
    {
        if (runs.empty() || (element->GetStartPoint() - runs.back().GetEndPoint()).Length() > largestGap)
            runs.emplace_back();
        runs.back().AddGeometry(element);
    }
    return runs;
}

/// Whether the tangents of an arc, up to their corner, keep clear of the axis and of all that doesn't join the arc.
bool HasRoom(const cadcam::kx2dGeometry<double>& arc, const Point& corner, const ElementTree& elements)
{
    cadcam::kx2dBoundingBox<double> box(arc.GetStartPoint(), arc.GetEndPoint());
    box.Extend(corner);
    bool isClear = corner.x >= 0.0;
    const auto leavesClear = [&](const cadcam::kx2dGeometry<double>& other)
    {
        // This counts on the search ending at the first false, as a later element would set
        // isClear anew. The arc is told by its address, so the tree has to hold the very elements
        // of the runs.
        return isClear = &other == &arc || (other.GetEndPoint() - arc.GetStartPoint()).Length() <= smallGap ||
                         (other.GetStartPoint() - arc.GetEndPoint()).Length() <= smallGap;
    };
    if (isClear)
        elements.Search([&](const auto& other) { return box.Overlaps(other, -smallGap); }, leavesClear);
    return isClear;
}

/// Replaces arcs of one of the runs by the tangents at their ends. When growing, those that bulge, where the corner
/// stays near: that only adds material. When shrinking, those that go round a concave corner, where it lies less than
/// twice the depth from that one.
Contour SharpenCorners(const Contour& contour, const ElementTree& elements, double offset)
{
    // An offset of 0.5 allows tangents up to 1.0, and one of -0.5 up to 0.85. At depth 1 a tangent
    // of 1.7 puts the corner hypot(1, 1.7) = 1.97 from the centre of the arc, which keeps it
    // within twice the depth.
    constexpr double longestGrowingTangent = 2.0;
    constexpr double longestShrinkingTangent = 1.7;
    Contour sharp;
    for (const auto& element : contour.GetElements())
    {
        const auto* arc = dynamic_cast<const cadcam::kx2dArc<double>*>(element.Get());
        cadcam::kx2dArcsEliminatorVisitor<double> tangents(
            offset * (offset > 0.0 ? longestGrowingTangent : -longestShrinkingTangent));
        // Going round a corner gives an arc with the depth as its radius. When shrinking, a larger
        // one belongs to the profile itself and has to stay.
        if (arc && offset != 0.0 &&
            (offset > 0.0 ? !arc->IsClockwise() : arc->IsClockwise() && arc->GetRadius() <= smallGap - offset))
            tangents.Visit(*arc);
        // Two pieces are the two tangents, and the end of the first is their corner; with any
        // other number the arc stays. The check on the size must come first, as it guards
        // pieces[0].
        if (tangents.pieces.size() != 2 || !HasRoom(*element, tangents.pieces[0]->GetEndPoint(), elements))
            tangents.pieces = {element};
        for (const auto& piece : tangents.pieces)
            sharp.AddGeometry(piece);
    }
    return sharp;
}

/// As for polylines, but arcs stay.
Contour JoinWithMirrorImage(const Contour& profile)
{
    cadcam::kxMatrix<double, 3, 3> mirror;
    mirror(0, 0) = -1.0;
    Contour image = cadcam::kx2dContourTransformationVisitor<double>::TransformContour(profile, mirror);
    // Mirroring keeps the order of the points, so the image has to be reversed to go on where the
    // profile ends. If that is at (3, 10), a line leads across to (-3, 10); an end on the axis
    // needs none.
    image.Reverse();
    Contour section = profile;
    AddLine(section, profile.GetEndPoint(), image.GetStartPoint());
    section.AppendContour(image);
    AddLine(section, image.GetEndPoint(), profile.GetStartPoint());
    return section;
}

/// The axis is no surface. What runs along it is moved out of the way, so that shrinking brings it back.
Contour PushOffAxis(const Contour& profile, double offset)
{
    Contour pushed;
    for (const auto& element : profile.GetElements())
    {
        const Point& start = element->GetStartPoint();
        const Point& end = element->GetEndPoint();
        // With an offset of -0.5, a line down the axis from height 10 to 0 is led along x = -0.5,
        // and shrinking by 0.5 brings it back to 0. An arc with both ends on the axis, such as
        // half a circle, is a real surface and stays.
        if (!IsExactlyOnAxis(start) || !IsExactlyOnAxis(end) || !dynamic_cast<const Line*>(element.Get()))
        {
            pushed.AddGeometry(element);
            continue;
        }
        AddLine(pushed, start, {offset, start.y});
        AddLine(pushed, {offset, start.y}, {offset, end.y});
        AddLine(pushed, {offset, end.y}, end);
    }
    return pushed;
}

/// What lies right of the axis, as a way that begins at the axis if the piece crosses it.
std::vector<Contour> GetRightRuns(const Contour& piece)
{
    std::vector<Contour> runs = SplitAtGaps(cadcam::CutAtAxis(piece), largestGapInRun);
    // A closed piece may begin in the midst of its right half, which then comes apart into the
    // last run and the first.
    if (runs.size() > 1 && (runs.back().GetEndPoint() - runs.front().GetStartPoint()).Length() <= largestGapInRun)
    {
        runs.back().AppendContour(runs.front());
        runs.erase(runs.begin());
    }
    return runs;
}

PolyLine GetSection(const PolyLine& profile)
{
    if (!profile.IsClosed())
        return cadcam::JoinWithMirrorImage(profile);
    // A closed profile that keeps clear of the axis is a ring and needs no mirror image.
    const bool isRing = !IsExactlyOnAxis(profile.GetBoundingBox().min);
    return isRing ? profile : cadcam::JoinWithMirrorImage(cadcam::GetHalfFromAxis(profile));
}

PolyLine ToPolygon(const Contour& run, double chordTolerance)
{
    PolyLine polygon;
    for (const auto& element : run.GetElements())
    {
        const PolyLine chords = cadcam::kx2dGeometryPolygonizer<double>::ToPolyLine(*element, chordTolerance);
        // Neighbouring elements share a point, which goes in once.
        for (const Point& point : chords.GetPoints())
            cadcam::AddPointIfDistinct(polygon, point);
    }
    return polygon;
}

/// The shrinking share of the distances first, then the growing one.
std::vector<Contour> OffsetByHeight(const PolyLine& polygon, double lower, double upper, double chordTolerance)
{
    const double height = polygon.GetBoundingBox().GetSizeY();
    const auto pass = [&](const PolyLine& source, bool grows)
    {
        // The upper distance counts as far up as the source is high, and a piece is lower than the whole.
        const double share = height > 0.0 ? source.GetBoundingBox().GetSizeY() / height : 1.0;
        // With distances 1 and 3 over a height of 10, a piece 5 high gets 1 at its bottom and 2 at
        // its top.
        const cadcam::kxOffsetGenerator<double> distances{grows, lower, std::lerp(lower, upper, share)};
        return SplitAtGaps(*cadcam::kx2dPolygonOffseter<double>(grows ? 1.0 : -1.0).Offset(source, distances),
                           largestGapInRun);
    };
    // Distances of one sign need a single pass. With -1 and 2 the section shrinks first, and then
    // each piece that is left grows on its own.
    if (lower * upper >= 0.0)
        return pass(polygon, lower + upper >= 0.0);
    std::vector<Contour> pieces;
    for (const Contour& shrunk : pass(polygon, false))
    {
        PolyLine source = ToPolygon(shrunk, chordTolerance);
        source.Close();
        std::ranges::move(pass(source, true), std::back_inserter(pieces));
    }
    return pieces;
}

void MergeCollinear(Contour& run)
{
    // A run with even the smallest gap between its elements stays as it is.
    if (run.IsContinuous(0.0))
        Eliminator::Eliminate(run, tolerance, true);
}

/// The right halves of closed pieces with sharp corners, from the lowest to the highest.
std::vector<Contour> MakeProfiles(const std::vector<Contour>& pieces, double offset)
{
    std::vector<Contour> runs, profiles;
    for (const Contour& piece : pieces)
        std::ranges::move(GetRightRuns(piece), std::back_inserter(runs));
    // The tree takes in all runs before the first is sharpened, so that an arc also finds the
    // other pieces in its way.
    ElementTree::Items elements;
    for (const Contour& run : runs)
        elements.insert(elements.end(), run.GetElements().begin(), run.GetElements().end());
    const ElementTree tree(std::move(elements));
    for (const Contour& run : runs)
        MergeCollinear(profiles.emplace_back(SharpenCorners(run, tree, offset)));
    std::ranges::stable_sort(profiles, {}, [](const Contour& profile) { return profile.GetBoundingBox().min.y; });
    return profiles;
}

} // namespace

void kxProfileOffsetter::OffsetByExtendingLines(const Contour& profile, double offset, Contour& result,
                                                double closeTolerance)
{
    if (profile.GetElements().empty())
        throw kxcadcamException(kxcadcamException::emptyContourHasNoEnds);
    Contour section = profile;
    // A closed profile may run along the axis, and that stretch mustn't shrink inwards. Growing
    // needs no such step, since what passes the axis is cut off later.
    if (!cadcam::kxGeometryUtils::IsGeometryClosed(profile, tolerance))
        section = JoinWithMirrorImage(profile);
    else if (offset < 0.0)
        section = PushOffAxis(profile, offset);
    const double largestGap = std::max(closeTolerance, tolerance);
    if (!section.IsClosed() && cadcam::kxGeometryUtils::IsGeometryClosed(section, largestGap))
        cadcam::kx2dContourUtils::CloseSmallGaps(section, largestGap);
    Eliminator::Eliminate(section, tolerance, false);

    const std::vector<Contour> profiles = MakeProfiles(cadcam::Offset2dContour(std::vector{section}, offset), offset);
    if (profiles.empty())
        result.Clear();
    // Appends to what the result already holds; it is cleared only when nothing is left of the
    // profile.
    for (const Contour& piece : profiles)
        result.AppendContour(piece);
}

void kxProfileOffsetter::OffsetPolyLineProfile(const PolyLine& profile, PolyLine& result, double lower, double upper,
                                               double joinTolerance)
{
    if (profile.GetPoints().size() < 2)
        throw kxcadcamException(kxcadcamException::emptyContourHasNoClosure);
    const PolyLine section = GetSection(profile);
    const std::vector<Contour> pieces = std::abs(lower - upper) <= tolerance
                                            ? cadcam::OffsetSection(section, upper)
                                            : OffsetByHeight(section, lower, upper, joinTolerance);
    // Corners are treated as grown if either distance grows, and otherwise by the deeper
    // shrinking: -1 and 2 give 2, while -3 and -1 give -3.
    const std::vector<Contour> profiles =
        MakeProfiles(pieces, std::max(lower, upper) > 0.0 ? std::max(lower, upper) : std::min(lower, upper));
    // Pieces without a right half are an error. No pieces at all mean that the profile has
    // vanished, and then the result becomes empty.
    if (profiles.empty() && !pieces.empty())
        throw kxcollCoreException(kxcollCoreException::profileTooShort);

    // MakeProfiles has sorted the halves, so they are joined from the bottom up.
    PolyLine joined;
    for (const Contour& half : profiles)
    {
        const PolyLine piece = ToPolygon(half, joinTolerance);
        if (piece.GetPoints().size() < 2)
            throw kxcollCoreException(kxcollCoreException::profileTooShort);
        cadcam::AppendAlongAxis(joined, piece);
    }
    if (profiles.empty())
        result = PolyLine();
    for (const Point& point : joined.GetPoints())
        cadcam::AddPointIfDistinct(result, point);
}

} // namespace cc
