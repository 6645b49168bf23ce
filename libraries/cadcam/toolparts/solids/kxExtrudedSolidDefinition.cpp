/*
 * Keeps a swept solid's outline in two forms, contours and polylines, and derives either one from
 * the other when it is set. Raw contours go through CreateFromContours, which mends and closes
 * them before the constructor derives the polylines. Both forms carry the same plane offset and
 * direction, so setters and scaling have to change them together. Boxes and comparison read the
 * contours only.
 */
#include "cadcam/toolparts/solids/kxExtrudedSolidDefinition.h"

#include "cadcam/contours/pieces/ContourBuilding.h"
#include "cadcam/contours/repair/kx2dContourGapCloser.h"
#include "cadcam/geometry/generic/kxIsEqual.h"
#include "cadcam/geometry/plane/FitArcToEnds.h"
#include "cadcam/polylines/PolyLineConversion.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "cadcam/toolparts/solids/CheckOutlineNumbers.h"
#include "cadcam/transform/ProfileTransformations.h"
#include "misc/errors/kxException.h"

#include <algorithm>

namespace cadcam
{

namespace
{

/// As a share of a contour's diagonal.
constexpr double polyLineTolerance = 1e-4;
/// Of a closed polyline that encloses something.
constexpr std::size_t fewestPoints = 4;

} // namespace

template <class T>
kxExtrudedSolidDefinition<T>::kxExtrudedSolidDefinition(measures::Units units)
    : kxExtrudedSolidDefinition::kxSolidKind(units)
{
}

template <class T>
kxExtrudedSolidDefinition<T>::kxExtrudedSolidDefinition(const ContourData& contours, const kx3dPoint<T>& extrusion,
                                                        measures::Units units)
    : kxExtrudedSolidDefinition::kxSolidKind(units), m_extrusion(extrusion)
{
    SetContourData(contours);
}

template <class T>
kxExtrudedSolidDefinition<T>::kxExtrudedSolidDefinition(const PolyLineData& polyLines, const kx3dPoint<T>& extrusion,
                                                        measures::Units units)
    : kxExtrudedSolidDefinition::kxSolidKind(units), m_extrusion(extrusion)
{
    SetPolyLineData(polyLines);
}

template <class T>
kxExtrudedSolidDefinition<T>& kxExtrudedSolidDefinition<T>::operator=(const kxExtrudedSolidDefinition& other)
{
    // The copy is made before any member changes, so a failure while copying leaves this object as
    // it was, and assigning an object to itself does no harm.
    kxExtrudedSolidDefinition copy(other);
    measures::kxMeasurable::operator=(copy);
    m_contours = std::move(copy.m_contours);
    m_polyLines = std::move(copy.m_polyLines);
    m_extrusion = copy.m_extrusion;
    return *this;
}

template <class T>
kxExtrudedSolidDefinition<T>
kxExtrudedSolidDefinition<T>::CreateFromContours(const Contours& contours, T gapTolerance,
                                                 const kx3dPoint<T>& extrusion, T planeOffset,
                                                 const kx3dPoint<T>& direction, measures::Units units)
{
    ContourData data{{}, planeOffset, direction};
    // Taken by value, because the repair below rewrites the contour and the caller's must stay as
    // it is.
    for (kx2dContour<T> contour : contours)
    {
        CheckOutlineNumbers(contour);
        // Tolerance 0 lets only a contour without any gap skip the closer. An empty one has
        // nothing to mend and is dropped below.
        if (!contour.GetElements().empty() && !contour.IsContinuous(0))
            contour = kx2dContourGapCloser::CloseGaps(contour, gapTolerance, true);
        if (contour.GetElements().empty())
            continue;
        kx2dContourUtils::CloseContour(contour);
        if (!contour.IsClosed())
            throw misc::kxException(0, L"The contour is invalid, repairing it failed!");
        data.profiles.push_back(std::move(contour));
    }
    // Builds the result through the contour constructor, so SetContourData checks the mended
    // contours again and derives their polylines.
    return {data, extrusion, units};
}

template <class T>
kxExtrudedSolidDefinition<T> kxExtrudedSolidDefinition<T>::CreateFromContours(const Contours& contours, T gapTolerance,
                                                                              const kx3dPoint<T>& extrusion,
                                                                              T planeOffset, measures::Units units)
{
    return CreateFromContours(contours, gapTolerance, extrusion, planeOffset, ContourData().direction, units);
}

template <class T>
kxExtrudedSolidDefinition<T> kxExtrudedSolidDefinition<T>::CreateFromContours(const Contours& contours, T gapTolerance,
                                                                              T depth, T planeOffset,
                                                                              measures::Units units)
{
    return CreateFromContours(contours, gapTolerance, kx3dPoint<T>(0, 0, depth), planeOffset, units);
}

template <class T>
bool kxExtrudedSolidDefinition<T>::operator==(const kxExtrudedSolidDefinition& other) const
{
    const auto isEqual = [](const kx2dContour<T>& a, const kx2dContour<T>& b)
    { return kxIsEqual::IsEqual<T>(a, b, false); };
    // Profiles must agree in number and order. The polylines needn't be compared, as one form is
    // derived from the other.
    return this == &other || (this->GetUnits() == other.GetUnits() &&
                              std::ranges::equal(m_contours.profiles, other.m_contours.profiles, isEqual) &&
                              m_extrusion.GetPoint() == other.m_extrusion.GetPoint());
}

template <class T>
void kxExtrudedSolidDefinition<T>::SetContourData(const ContourData& given)
{
    ContourData contours(given);
    PolyLineData polyLines{{}, contours.planeOffset, contours.direction};
    for (kx2dContour<T>& contour : contours.profiles)
    {
        // An empty contour stays in the contour list but gets no polyline, nor does one that is
        // dropped below. The two lists can therefore differ in length, and an index into one is
        // not valid for the other.
        if (contour.GetElements().empty())
            continue;
        // Must come before the fitting and the box, which compute with these numbers.
        CheckOutlineNumbers(contour);
        FitArcsToEnds(contour);
        // Relative to the size, so that small and large profiles are divided equally finely: a
        // diagonal of 50 gives a tolerance of 0.005.
        const T tolerance = T(polyLineTolerance) * contour.GetBoundingBox().GetDiagonal();
        kx2dPolyLine<T> polyLine = kx2dGeometryPolygonizer<T>::ToPolyLine(contour, tolerance);
        if (!polyLine.IsClosed())
            polyLine.Close();
        // A closed triangle has 4 points, as its first is repeated at the end. A line there and
        // back has only 3 and encloses no area.
        if (polyLine.GetPoints().size() >= fewestPoints)
            polyLines.profiles.push_back(std::move(polyLine));
    }
    // Both members are replaced only after each contour has passed, so an exception above leaves
    // the old pair, still matching.
    m_contours = std::move(contours);
    m_polyLines = std::move(polyLines);
}

template <class T>
void kxExtrudedSolidDefinition<T>::SetPolyLineData(const PolyLineData& polyLines)
{
    // Converted before either member is touched, for the same reason as in SetContourData. The
    // polylines are then kept as given, neither closed nor filtered.
    ContourData contours{PolyLinesToContours(polyLines.profiles), polyLines.planeOffset, polyLines.direction};
    m_polyLines = PolyLineData(polyLines);
    m_contours = std::move(contours);
}

template <class T>
kx2dBoundingBox<T> kxExtrudedSolidDefinition<T>::GetProfilesBoundingBox() const
{
    kx2dBoundingBox<T> box;
    for (const kx2dContour<T>& contour : m_contours.profiles)
        box.Extend(contour.GetBoundingBox());
    return box;
}

template <class T>
kx3dBoundingBox<T>& kxExtrudedSolidDefinition<T>::GetBoundingBox(kx3dBoundingBox<T>& box) const
{
    using Point = kxTPoint3d<T>;
    box = kx3dBoundingBox<T>();
    const kx2dBoundingBox<T> section = GetProfilesBoundingBox();
    const Point& direction = m_contours.direction.GetPoint();
    if (!section.IsInitialized() || (direction.x != 1 && direction.y != 1 && direction.z != 1))
        return box;

    const auto toTool = [&](const Point& p) {
        return direction.x == 1 ? Point(p.z, p.x, p.y) : direction.y == 1 ? Point(p.x, p.z, p.y) : p;
    };
    // Two opposite corners are enough, since toTool only swaps axes and keeps boxes parallel to
    // them. Each is added at the start and at the end of the sweep. With direction Y, a section
    // from (0, 0) to (10, 5), offset 2 and extrusion (0, 0, 3), the box runs from (0, 2, 0) to
    // (10, 5, 5).
    for (const Point& corner : {Point(section.min, m_contours.planeOffset), Point(section.max, m_contours.planeOffset)})
    {
        box.Extend(toTool(corner));
        box.Extend(toTool(corner + m_extrusion.GetPoint()));
    }
    return box;
}

template <class T>
void kxExtrudedSolidDefinition<T>::Scale(measures::Units, const double& factor)
{
    if (factor == 1)
        return;
    Contours scaled;
    for (const kx2dContour<T>& contour : m_contours.profiles)
        scaled.push_back(ScaleContour(contour, T(factor)));
    m_contours.profiles = std::move(scaled);

    // Scaled in place instead of derived anew, so polylines that were set by the caller keep their
    // points.
    for (kx2dPolyLine<T>& polyLine : m_polyLines.profiles)
        for (kxTPoint2d<T>& point : polyLine.GetPoints())
            point *= T(factor);
    // One product goes to both forms, which keeps their offsets equal: 2 scaled by 25.4 is 50.8 in
    // each. The direction only names an axis and isn't scaled.
    m_polyLines.planeOffset = m_contours.planeOffset *= T(factor);
    m_extrusion = m_extrusion * T(factor);
}

template class kxExtrudedSolidDefinition<float>;
template class kxExtrudedSolidDefinition<double>;

} // namespace cadcam
