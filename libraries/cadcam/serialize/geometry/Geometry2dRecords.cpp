/*
 * Stores plane geometry as tagged records: an int for the kind, then a body that depends on the
 * kind and, when reading, on the version. The operator for a pointer calls ReadRecord, which picks
 * the body's operator by the tag; contours come back to ReadRecord for each element. The operators
 * for a single kind expect the tag to be consumed already. Writing runs through the visitor
 * kxBinGeom, which writes tag and body together and visits the elements of a contour in turn.
 */
#include "cadcam/geometry/plane/FitArcToEnds.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/serialize/BasicValues.h"
#include "cadcam/serialize/BinaryVersion.h"
#include "cadcam/serialize/geometry/kxBI2dGeometry.h"
#include "cadcam/serialize/geometry/kxBO2dGeometry.h"
#include "misc/errors/kxException.h"

#include <utility>

namespace cadcam
{

using misc::kxBinInputStream;

namespace
{

constexpr std::uint32_t polyLinesCountPointsSince = 392; ///< before, they counted their segments
// Before, an arc was stored by its center, radius and angles alone.
constexpr std::uint32_t arcEndPointsSince = 914;

// Must not return: ReadRecord would go on to read a contour.
[[noreturn]] void RefuseType(int type)
{
    switch (type)
    {
    case kxBIO2dGeometry::spline:
        throw misc::kxException(0, L"Please define >> operator for spline.");
    case kxBIO2dGeometry::closedContour:
        throw misc::kxException(0, L"Please define >> operator for closed contour.");
    case kxBIO2dGeometry::ellipse:
        throw misc::kxException(0, L"Please define >> operator for ellipse.");
    case kxBIO2dGeometry::bezier:
        throw misc::kxException(0, L"Please setup a valid Bezier object.");
    // A contour that is nested too deeply also ends up here.
    default:
        throw misc::kxException(0, L"Unknown geometric type");
    }
}

} // namespace

// Whole records

template <class T>
kxBI2dGeometry<T>::kxBI2dGeometry(kxBinInputStream& stream, std::uint32_t version, bool longSizes)
    : m_stream(stream), m_basic(stream, false, false, longSizes), m_version(version)
{
}

template <class T>
kxBinInputStream& kxBI2dGeometry<T>::ReadGeometryType(int& type)
{
    return m_basic >> type;
}

template <class T>
int kxBI2dGeometry<T>::ReadTag(GeometryType expected)
{
    const int type = ReadValue<int>(m_basic);
    if (expected != anyType && type != expected)
        throw misc::kxException(0, L"Geometry type is differs from expected geometry type");
    return type;
}

template <class T>
template <class Kind>
auto kxBI2dGeometry<T>::ReadBody() -> Pointer
{
    // The static type Kind selects the operator that reads the body.
    const misc::kxAutoPointer<Kind> geometry(new Kind);
    *this >> *geometry;
    return geometry;
}

template <class T>
auto kxBI2dGeometry<T>::ReadRecord(GeometryType expected, int depth) -> Pointer
{
    const int type = ReadTag(expected);
    if (type == point)
        return ReadBody<kx2dPoint<T>>();
    if (type == line)
        return ReadBody<kx2dLine<T>>();
    if (type == arc)
        return ReadBody<kx2dArc<T>>();
    if (type == polyLine)
        return ReadBody<kx2dPolyLine<T>>();
    // The outermost record has depth 0 and each contour reads its elements one deeper, so contours
    // are accepted at depths 0 to deepestNesting - 1. This bounds the recursion, whatever the
    // stream holds.
    if (type != contour || depth >= deepestNesting)
        RefuseType(type);

    const misc::kxAutoPointer<kx2dContour<T>> chain(new kx2dContour<T>);
    ReadElements(*chain, depth + 1);
    return chain;
}

template <class T>
kxBinInputStream& kxBI2dGeometry<T>::operator>>(Pointer& geometry)
{
    // The expectation is reset before reading starts, so it doesn't linger for the next record
    // even if this one throws.
    geometry = ReadRecord(std::exchange(m_expectedType, anyType), 0);
    return m_stream;
}

template <class T>
misc::kxBinOutputStream& kxBO2dGeometry<T>::operator<<(const kx2dGeometry<T>& geometry)
{
    kxBinGeom visitor(*this);
    geometry.AcceptConstVisitor(visitor);
    return m_stream;
}

template <class T>
void kxBO2dGeometry<T>::kxBinGeom::Visit(const kx2dCurve<T>&)
{
    // Thrown before anything of the curve is written, though a contour around it has already
    // written its tag and count.
    RefuseType(bezier);
}

// Points and boxes

template <class T>
kxTPoint2d<T> kxBI2dGeometry<T>::ReadPointRecord()
{
    // The points inside lines, arcs and polylines carry a tag of their own, and a wrong one throws
    // here.
    ReadTag(point);
    return ReadValue<kxTPoint2d<T>>(m_basic);
}

template <class T>
kxBinInputStream& kxBI2dGeometry<T>::operator>>(kx2dPoint<T>& target)
{
    // Reads bare coordinates, unlike ReadPointRecord, because ReadRecord has already taken the
    // tag.
    target.SetPoint(ReadValue<kxTPoint2d<T>>(m_basic));
    return m_stream;
}

template <class T>
void kxBO2dGeometry<T>::kxBinGeom::Visit(const kx2dPoint<T>& geometry)
{
    WriteFields(m_out, point, geometry.GetPoint());
}

template <class T>
kxBinInputStream& kxBI2dGeometry<T>::operator>>(kx2dBoundingBox<T>& target)
{
    kxTPoint2d<T> corner1, corner2;
    // The corners of a box are stored without tags.
    ReadFields(m_basic, corner1, corner2);
    target = {corner1, corner2};
    return m_stream;
}

// Lines

template <class T>
kxBinInputStream& kxBI2dGeometry<T>::operator>>(kx2dLine<T>& target)
{
    // Needs its own statement: the order in which arguments are evaluated is unspecified, so two
    // reads in one call could swap the ends.
    const kxTPoint2d<T> start = ReadPointRecord();
    target.SetPoints(start, ReadPointRecord());
    return m_stream;
}

template <class T>
void kxBO2dGeometry<T>::kxBinGeom::Visit(const kx2dLine<T>& geometry)
{
    WriteFields(m_out, line, point, geometry.GetStartPoint(), point, geometry.GetEndPoint());
}

// Arcs

template <class T>
kxBinInputStream& kxBI2dGeometry<T>::operator>>(kx2dArc<T>& target)
{
    const kxTPoint2d<T> center = ReadPointRecord();
    T radius, startAngle, sweepAngle;
    ReadFields(m_basic, radius, startAngle, sweepAngle);
    // The branched version has a higher number than arcEndPointsSince but lacks the end points. So
    // 913 and 921 stop after the angles, while 920 and 922 go on to the two points.
    if (m_version < arcEndPointsSince || m_version == branchedBinaryVersion)
    {
        target = kx2dArc<T>(center, radius, startAngle, sweepAngle);
        return m_stream;
    }
    // Read ahead of the call for the same reason as the start of a line.
    const kxTPoint2d<T> start = ReadPointRecord();
    target = kx2dArc<T>(center, radius, startAngle, sweepAngle, start, ReadPointRecord());
    return m_stream;
}

template <class T>
void kxBO2dGeometry<T>::kxBinGeom::Visit(const kx2dArc<T>& geometry)
{
    // All values come from this one fitted copy, so that the center, radius and angles belong to
    // the same arc as the stored ends. The geometry itself stays as it is.
    const kx2dArc<T> stored = FitArcToEnds(geometry);
    WriteFields(m_out, arc, point, stored.GetCenter(), stored.GetRadius(), stored.GetStartAngle(),
                stored.GetSweepAngle(), point, stored.GetStartPoint(), point, stored.GetEndPoint());
}

// Polylines

template <class T>
kxBinInputStream& kxBI2dGeometry<T>::operator>>(kx2dPolyLine<T>& target)
{
    std::uint64_t count = m_basic.ReadSize();
    // Three segments have four points: an old count of 3 reads one point here and three in the
    // loop, where a newer record has a count of 4. A count of 0 means no points in both layouts.
    if (m_version < polyLinesCountPointsSince && count > 0)
        AddPointIfDistinct(target, ReadPointRecord());
    for (; count > 0; --count)
        AddPointIfDistinct(target, ReadPointRecord());
    return m_stream;
}

template <class T>
void kxBO2dGeometry<T>::kxBinGeom::Visit(const kx2dPolyLine<T>& geometry)
{
    WriteField(m_out, polyLine);
    WriteCount(m_out, geometry.GetPoints().size());
    for (const kxTPoint2d<T>& corner : geometry.GetPoints())
        WriteFields(m_out, point, corner);
}

// Contours

template <class T>
void kxBI2dGeometry<T>::ReadElements(kx2dContour<T>& target, int depth)
{
    // Each element is a whole record with its own tag and may be of another kind than its
    // neighbours.
    for (std::uint64_t count = m_basic.ReadSize(); count > 0; --count)
        target.AddGeometry(ReadRecord(anyType, depth));
}

template <class T>
kxBinInputStream& kxBI2dGeometry<T>::operator>>(kx2dContour<T>& target)
{
    // Starts at 1, as ReadRecord does for an outermost contour, so the limit on nesting is the
    // same both ways.
    ReadElements(target, 1);
    return m_stream;
}

template <class T>
void kxBO2dGeometry<T>::kxBinGeom::Visit(const kx2dContour<T>& geometry)
{
    WriteField(m_out, contour);
    WriteCount(m_out, geometry.GetElements().size());
    // Passing on the same visitor puts the records of the elements, nested contours included,
    // right behind the count.
    for (const auto& element : geometry.GetElements())
        element->AcceptConstVisitor(*this);
}

// The members are defined in this source file, so these instances are the ones others can link to.
template class kxBI2dGeometry<float>;
template class kxBI2dGeometry<double>;
template class kxBO2dGeometry<float>;
template class kxBO2dGeometry<double>;

} // namespace cadcam
