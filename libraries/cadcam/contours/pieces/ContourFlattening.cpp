/*
 * Rebuilds any geometry as a single contour of new elements, in the same or another precision. A
 * visitor goes down through contours and polylines in order and appends a point, line or arc for
 * each thing it finds at the bottom. Both public functions run the same visitor and differ in the
 * target precision and in the message thrown for an abstract curve.
 */
#include "cadcam/contours/pieces/ContourFlattening.h"

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "misc/errors/kxException.h"

#include <cmath>

namespace cadcam::kx2dContourUtils
{

namespace
{

// Equal points stay equal after the cast, which is what keeps neighbouring elements joined.
template <class D, class S>
kxTPoint2d<D> Convert(const kxTPoint2d<S>& point)
{
    return {static_cast<D>(point.x), static_cast<D>(point.y)};
}

template <class D, class S>
kx2dArc<D> Convert(const kx2dArc<S>& arc)
{
    const kxTPoint2d<D> start = Convert<D>(arc.GetStartPoint()), end = Convert<D>(arc.GetEndPoint());
    auto sweep = static_cast<D>(arc.GetSweepAngle());
    // Only a full circle ends where it starts, so rounding must not make one.
    if (std::abs(sweep) == 360 && !(start == end))
        sweep = std::nextafter(sweep, D(0));
    return kx2dArc<D>(Convert<D>(arc.GetCenter()), static_cast<D>(arc.GetRadius()), static_cast<D>(arc.GetStartAngle()),
                      sweep, start, end, GeometryConstants<D>::largestRadius);
}

/// Appends what it visits to a contour.
template <class S, class D>
class Flattener : public kx2dGeometryConstVisitor<S>
{
public:
    // Keeps a reference to the contour and the bare pointer to the message, so both must outlive
    // the visitor.
    Flattener(kx2dContour<D>& target, const wchar_t* refusal) : m_target(target), m_refusal(refusal) {}

    void Visit(const kx2dCurve<S>&) override { throw misc::kxException(0, m_refusal); }
    void Visit(const kx2dPolyLine<S>& polyLine) override
    {
        for (auto line = polyLine.LinesBegin(); line != polyLine.LinesEnd(); ++line)
            Visit(*line);
    }
    void Visit(const kx2dContour<S>& contour) override
    {
        // Elements that are contours themselves come back to this method, so nesting of any depth
        // ends up in one flat sequence in the order of travel.
        for (const auto& element : contour.GetElements())
            element->AcceptConstVisitor(*this);
    }
    void Visit(const kx2dArc<S>& arc) override
    {
        // Without a change of precision the arc is copied as it is, not rebuilt from its values.
        if constexpr (std::is_same_v<S, D>)
            Add(arc);
        else
            Add(Convert<D>(arc));
    }
    void Visit(const kx2dLine<S>& line) override
    {
        Add(kx2dLine<D>(Convert<D>(line.GetStartPoint()), Convert<D>(line.GetEndPoint())));
    }
    void Visit(const kx2dPoint<S>& point) override { Add(kx2dPoint<D>(Convert<D>(point.GetStartPoint()))); }

private:
    template <class G>
    void Add(const G& geometry)
    {
        m_target.AddGeometry(misc::kxAutoPointer<kx2dGeometry<D>>(new G(geometry)));
    }

    kx2dContour<D>& m_target;
    const wchar_t* m_refusal;
};

template <class S, class D>
kx2dContour<D> Flatten(const kx2dGeometry<S>& geometry, const wchar_t* refusal)
{
    // When the visitor throws, the half-filled contour is dropped with this function and the
    // caller gets none.
    kx2dContour<D> contour;
    Flattener<S, D> flattener(contour, refusal);
    geometry.AcceptConstVisitor(flattener);
    return contour;
}

} // namespace

template <class T>
kx2dContour<T> FlattenContour(const kx2dGeometry<T>& geometry)
{
    return Flatten<T, T>(geometry, L"Contour flattening is not implemented for abstract kx2dCurve segments.");
}

template <class S, class D>
kx2dContour<D> ConvertContourType(const kx2dGeometry<S>& geometry)
{
    return Flatten<S, D>(geometry, L"Type conversion of abstract kx2dCurve is not implemented.");
}

template kx2dContour<float> FlattenContour(const kx2dGeometry<float>&);
template kx2dContour<double> FlattenContour(const kx2dGeometry<double>&);
template kx2dContour<float> ConvertContourType<float, float>(const kx2dGeometry<float>&);
template kx2dContour<double> ConvertContourType<float, double>(const kx2dGeometry<float>&);
template kx2dContour<float> ConvertContourType<double, float>(const kx2dGeometry<double>&);
template kx2dContour<double> ConvertContourType<double, double>(const kx2dGeometry<double>&);

} // namespace cadcam::kx2dContourUtils
