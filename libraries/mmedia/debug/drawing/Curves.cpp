/*
 * Turns points, curves and boxes of the geometry library into points, lines and polylines of the
 * debug viewer, with arrows and numbers as the decoration options ask. A general geometry passes
 * through VisitKind and a visitor to the overload for its kind, and a contour sends its elements
 * the same way again. Arcs become polygons within a tolerance, and flat lines are lifted to a
 * height z. Shapes end in AddBare, which converts to float and adds no decoration. Colour and
 * label numbers are shared state, so the order of calls shows in the drawing.
 */
#include "mmedia/debug/kxDebugGLView.h"

#include "cadcam/geometry/kinds/VisitKind.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/space/kx3dArc.h"
#include "cadcam/geometry/space/kx3dContour.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "cadcam/measure/LengthComparison.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "cadcam/polylines/kx2dMultipleClosedPolyLine.h"
#include "cadcam/polylines/kx3dGeometryPolygonizer.h"
#include "cadcam/transform/To3dGeometry.h"
#include "mmedia/debug/drawing/Decorations.h"
#include "mmedia/debug/kxDebugViewer.h"

namespace debugTools::kxDebugGLView
{

using namespace cadcam;
using misc::kxAutoPointer;
using mmedia::Point3d;

namespace
{

constexpr double currentPointSize = -1;

// The viewer takes floats, so large coordinates lose digits: 16777217 arrives as 16777216.
template <class T>
void AddBare(const kx3dLine<T>& line)
{
    kxDebugViewer::Instance().AddLine(
        kxAutoPointer(new kx3dLine<float>(Point3d(line.GetStartPoint()), Point3d(line.GetEndPoint()))));
}

template <class T>
void AddBare(const kx3dPolyLine<T>& polyLine)
{
    const kxAutoPointer copy(new kx3dPolyLine<float>);
    // Points are compared after the conversion, since two that differ as doubles may be equal as
    // floats.
    for (const kxTPoint3d<T>& point : polyLine.GetPoints())
        AddPointIfDistinct(*copy, Point3d(point));
    kxDebugViewer::Instance().AddPolyLine(copy);
}

// For callers that number their segments themselves. The line is added before the DecorationColor
// exists, so that only the arrow comes under it.
template <class T>
void AddWithoutNumber(const kx3dLine<T>& line)
{
    AddBare(line);
    const DecorationColor color;
    if (GetDecorationOptions().showDirection)
        AddDirectionArrow(line);
}

/// One arrow head and one number for all of a polygon of at least two points.
template <class T, template <class> class Point>
void DecorateArc(const std::vector<Point<T>>& points)
{
    // Counts from the back, so 1 is the last point. Of 9 points, the arrow runs from index 7 to
    // index 8 and the number stands at index 5, as 9 / 2 is 4. With a single point, fromEnd(2)
    // would reach before the start.
    const auto fromEnd = [&](std::size_t count) { return kxTPoint3d<T>(points[points.size() - count]); };
    const DecorationColor color;
    if (GetDecorationOptions().showDirection)
        AddDirectionArrow(kx3dLine<T>(fromEnd(2), fromEnd(1)));
    if (GetDecorationOptions().showIndices)
        AddText(std::to_wstring(TakeLabelNumber()), fromEnd(points.size() / 2));
}

template <class T>
struct kx2dDrawVisitor
{
    double tolerance;
    double z;

    void operator()(const kx2dPoint<T>& point) const { Add(point, currentPointSize); }
    void operator()(const kx2dLine<T>& line) const { Add(line, z); }
    void operator()(const kx2dArc<T>& arc) const { Add(arc, tolerance, z); }
    void operator()(const kx2dPolyLine<T>& polyLine) const { Add(polyLine, z); }
    void operator()(const kx2dContour<T>& contour) const { Add(contour, tolerance, z); }
};

template <class T>
struct kx3dDrawVisitor
{
    double tolerance;

    void operator()(const kx3dPoint<T>& point) const { Add(point, currentPointSize); }
    void operator()(const kx3dLine<T>& line) const { Add(line); }
    // Goes by a name of its own: among the overloads defined here, Add would pick the one for
    // kx3dGeometry, which visits the arc again without end.
    void operator()(const kx3dArc<T>& arc) const { AddArc(arc, tolerance); }
    void operator()(const kx3dPolyLine<T>& polyLine) const { Add(polyLine); }
    void operator()(const kx3dContour<T>& contour) const { Add(contour, tolerance); }
};

} // namespace

template <class T>
void Add(const kxTPoint3d<T>& point, double pointSize)
{
    SetPointSize(pointSize);
    kxDebugViewer::Instance().AddPoint(kxAutoPointer(new kx3dPoint<float>(Point3d(point))));
}

template <class T>
void Add(const kx3dPoint<T>& point, double pointSize)
{
    Add(point.GetPoint(), pointSize);
}

template <class T>
void Add(const kxTPoint2d<T>& point, double pointSize)
{
    Add(kxTPoint3d<T>(point), pointSize);
}

template <class T>
void Add(const kx2dPoint<T>& point, double pointSize)
{
    Add(point.GetPoint(), pointSize);
}

// The tolerance matters only to arcs, alone or within a contour; the other kinds are drawn as they
// are.
template <class T>
void Add(const kx3dGeometry<T>& geometry, double tolerance)
{
    VisitKind(geometry, kx3dDrawVisitor<T>{tolerance});
}

template <class T>
void Add(const kx3dLine<T>& line)
{
    AddWithoutNumber(line);
    if (!GetDecorationOptions().showIndices)
        return;
    const DecorationColor color;
    // A number is taken only when it is shown, so lines drawn without labels leave no gaps in the
    // count.
    AddIndexLabel(line, TakeLabelNumber());
}

template <class T>
void Add(const kx3dPolyLine<T>& polyLine)
{
    if (polyLine.GetPoints().empty())
        return;
    // Comes before the DecorationColor, so that the polyline keeps the caller's colour. Its
    // segments are numbered one by one, unlike those of an arc.
    AddBare(polyLine);
    const DecorationColor color;
    if (GetDecorationOptions().showDirection)
        AddDirectionArrows(polyLine.GetPoints());
    if (GetDecorationOptions().showIndices)
        AddSegmentNumbers(polyLine.GetPoints());
}

// The pointer is dereferenced at once, so it mustn't be null.
void Add(const kxAutoPointer<kx3dPolyLine<float>>& polyLine)
{
    Add(*polyLine);
}

// Each element is decorated by itself, so a contour of two lines and an arc takes three numbers.
// An empty contour draws nothing.
template <class T>
void Add(const kx3dContour<T>& contour, double tolerance)
{
    for (const auto& element : contour.GetElements())
        Add(*element, tolerance);
}

template <class T>
void Add(const kx3dBoundingBox<T>& box)
{
    // The bits of a corner say along which of x, y and z it has the maximum.
    constexpr std::pair<int, int> edges[] = {{0b001, 0b011}, {0b011, 0b111}, {0b111, 0b101}, {0b101, 0b001},
                                             {0b110, 0b100}, {0b100, 0b000}, {0b000, 0b010}, {0b010, 0b110},
                                             {0b111, 0b110}, {0b000, 0b001}, {0b011, 0b010}, {0b100, 0b101}};
    const auto corner = [&](int bits)
    {
        // For a box from (0, 0, 0) to (2, 3, 4), the bits 0b101 give the corner (2, 0, 4). The two
        // ends of an edge differ in a single bit, which makes it parallel to an axis.
        const auto side = [&](int axis) { return bits & axis ? box.max : box.min; };
        return kxTPoint3d<T>(side(0b100).x, side(0b010).y, side(0b001).z);
    };
    // Each edge is a line with decorations of its own, so a box takes 12 numbers when they are
    // shown.
    for (const auto& [from, to] : edges)
        Add(kx3dLine<T>(corner(from), corner(to)));
}

template <class T>
void AddArc(const kx3dGeometry<T>& arc, double tolerance)
{
    kx3dPolyLine<T> polygon;
    kx3dGeometryPolygonizer<T>::Polygonize(arc, polygon, T(tolerance));
    // DecorateArc needs two points. A polygon of one point is still handed to the viewer, but
    // without arrow or number.
    if (polygon.GetPoints().size() >= 2)
        DecorateArc(polygon.GetPoints());
    if (!polygon.GetPoints().empty())
        AddBare(polygon);
}

template <class T>
void AddVector(const kxTPoint3d<T>& start, const kxTPoint3d<T>& vector)
{
    const kx3dLine<T> line(start, start + vector);
    Add(line);
    // Add draws an arrow only if the options ask for it. This one is added regardless, so that a
    // vector always shows where it points.
    AddDirectionArrow(line);
}

template <class T>
void AddCoordinateAxes(T x, T y, T z)
{
    // The lines overwrite the slot of SaveColor, so the caller's colour is kept apart.
    struct CallersColor
    {
        mmedia::RgbColor color = kxDebugViewer::Instance().GetColor();
        ~CallersColor() { kxDebugViewer::Instance().SetColor(color); }
    } const callersColor;

    const kxTPoint3d<T> lengths(x, y, z);
    for (std::size_t axis = 0; axis < 3; ++axis)
    {
        // Serves as direction and as colour: the y axis is drawn with (0, 1, 0), and with a length
        // of 6 it ends at (0, 6, 0). This relies on the other two coordinates starting at zero. A
        // negative length turns the axis round.
        kxTPoint3d<T> unit;
        unit[axis] = 1;
        SetColor(unit.x, unit.y, unit.z);
        Add(kx3dLine<T>({}, unit * lengths[axis]));
    }
}

template <class T>
void Add(const kx2dGeometry<T>& geometry, double tolerance, double z)
{
    VisitKind(geometry, kx2dDrawVisitor<T>{tolerance, z});
}

template <class T>
void Add(const kx2dLine<T>& line, double z)
{
    Add(To3dLine(line, T(z)));
}

template <class T>
void Add(const kx2dArc<T>& arc, double tolerance, double z)
{
    const kx2dPolyLine<T> polygon = kx2dGeometryPolygonizer<T>::ToPolyLine(arc, T(tolerance));
    // Nothing at all is drawn for fewer than two points, whereas AddArc still passes on a single
    // one.
    if (polygon.GetPoints().size() < 2)
        return;
    DecorateArc(polygon.GetPoints());
    // The lines go in bare, because the arc has its one arrow and one number already.
    for (auto line = polygon.LinesBegin(); line != polygon.LinesEnd(); ++line)
        AddBare(To3dLine(*line, T(z)));
}

template <class T>
void Add(const kx2dPolyLine<T>& polyLine, double z)
{
    // Each segment becomes a line of its own in the viewer, with its own arrow, where the overload
    // for space adds one polyline. The numbers follow together at the end.
    for (auto line = polyLine.LinesBegin(); line != polyLine.LinesEnd(); ++line)
        AddWithoutNumber(To3dLine(*line, T(z)));
    const DecorationColor color;
    if (GetDecorationOptions().showIndices)
        AddSegmentNumbers(polyLine.GetPoints());
}

template <class T>
void Add(const kx2dMultipleClosedPolyLine<T>& polyLines, double z)
{
    for (const kx2dPolyLine<T>& polyLine : polyLines.GetContours())
        Add(polyLine, z);
}

void Add(const std::vector<kx2dPolyLine<double>>& polyLines, double z)
{
    for (const kx2dPolyLine<double>& polyLine : polyLines)
        Add(polyLine, z);
}

// The first of the pair is the height that all of its polylines share.
void Add(const std::pair<double, std::vector<kx2dPolyLine<double>>>& polyLinesAtZ)
{
    Add(polyLinesAtZ.second, polyLinesAtZ.first);
}

template <class T>
void Add(const kx2dContour<T>& contour, double tolerance, double z)
{
    // A contour without length is drawn as a line from its start to itself, so that it still goes
    // to the viewer, with a number if these are shown. Emptiness is tested first, as an empty
    // contour has no start point to use.
    if (!contour.GetElements().empty() && IsZeroLengthGeometry<T>(contour))
        return Add(kx2dLine<T>(contour.GetStartPoint(), contour.GetStartPoint()), z);
    for (const auto& element : contour.GetElements())
        Add(*element, tolerance, z);
}

void Add(const std::pair<double, std::vector<kx2dContour<double>>>& contoursAtZ, double tolerance)
{
    for (const kx2dContour<double>& contour : contoursAtZ.second)
        Add(contour, tolerance, contoursAtZ.first);
}

template <class T>
void Add(const kx2dBoundingBox<T>& box, double z)
{
    // The first corner is repeated to close the outline: a box from (0, 0) to (2, 3) runs through
    // (0, 3), (2, 3) and (2, 0) back to (0, 0), in four lines from five entries.
    const kxTPoint2d<T> corners[] = {box.min, {box.min.x, box.max.y}, box.max, {box.max.x, box.min.y}, box.min};
    for (std::size_t i = 1; i < std::size(corners); ++i)
        Add(kx2dLine<T>(corners[i - 1], corners[i]), z);
}

// The templates are defined in this source file, so other files can link only to what is
// instantiated here, for float and double. A new template overload needs a row of its own, or
// calls from elsewhere fail at link time.
#define KX_INSTANTIATE(T)                                                                                              \
    template void Add(const kxTPoint3d<T>&, double);                                                                   \
    template void Add(const kx3dPoint<T>&, double);                                                                    \
    template void Add(const kxTPoint2d<T>&, double);                                                                   \
    template void Add(const kx2dPoint<T>&, double);                                                                    \
    template void Add(const kx3dGeometry<T>&, double);                                                                 \
    template void Add(const kx3dLine<T>&);                                                                             \
    template void Add(const kx3dPolyLine<T>&);                                                                         \
    template void Add(const kx3dContour<T>&, double);                                                                  \
    template void Add(const kx3dBoundingBox<T>&);                                                                      \
    template void AddArc(const kx3dGeometry<T>&, double);                                                              \
    template void AddVector(const kxTPoint3d<T>&, const kxTPoint3d<T>&);                                               \
    template void AddCoordinateAxes(T, T, T);                                                                          \
    template void Add(const kx2dGeometry<T>&, double, double);                                                         \
    template void Add(const kx2dLine<T>&, double);                                                                     \
    template void Add(const kx2dArc<T>&, double, double);                                                              \
    template void Add(const kx2dPolyLine<T>&, double);                                                                 \
    template void Add(const kx2dMultipleClosedPolyLine<T>&, double);                                                   \
    template void Add(const kx2dContour<T>&, double, double);                                                          \
    template void Add(const kx2dBoundingBox<T>&, double);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)

} // namespace debugTools::kxDebugGLView
