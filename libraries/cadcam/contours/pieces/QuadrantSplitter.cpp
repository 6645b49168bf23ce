/*
 * Cuts arcs at the multiples of 90 degrees that they pass. The arc function collects the cuts in
 * the direction of travel, with the arc's own ends first and last, and builds a piece between each
 * two neighbours. For contours, a visitor sends arcs through that function and copies lines and
 * points, appending everything in order to one new contour.
 */
#include "cadcam/contours/pieces/QuadrantSplitter.h"

#include "cadcam/geometry/algebra/kxScaleCalculator.h"
#include "cadcam/geometry/kinds/GeometryConstVisitorParam.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/measure/ArcEndDeviation.h"
#include "misc/math/FastTrigonometry.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{

namespace
{

/// Appends the pieces of what it visits to a contour.
template <class T>
class SplitterVisitor : public kx2dGeometryConstVisitorParam<T>
{
public:
    // Holds the target by reference, so the contour must outlive the visitor.
    SplitterVisitor(kx2dContour<T>& pieces, T tolerance) : m_pieces(pieces), m_tolerance(tolerance) {}

    using kx2dGeometryConstVisitorParam<T>::Visit;
    void Visit(const kx2dArc<T>& arc) override
    {
        for (const kx2dArc<T>& piece : SplitArcAtQuadrantPoints(arc, m_tolerance))
            Add(piece);
    }
    void Visit(const kx2dLine<T>& line) override { Add(line); }
    void Visit(const kx2dPoint<T>& point) override { Add(point); }

private:
    template <class G>
    void Add(const G& geometry)
    {
        m_pieces.AddGeometry(misc::kxAutoPointer<kx2dGeometry<T>>(new G(geometry)));
    }

    kx2dContour<T>& m_pieces;
    T m_tolerance;
};

} // namespace

template <class T>
std::vector<kx2dArc<T>> SplitArcAtQuadrantPoints(const kx2dArc<T>& arc, std::type_identity_t<T> tolerance)
{
    const T sweep = arc.GetSweepAngle();
    // The angles are not wrapped here, so the range is in one stretch even across 0: a start of 30
    // with a sweep of -200 runs from -170 to 30.
    const T from = std::min(arc.GetStartAngle(), arc.GetStartAngle() + sweep);
    const T to = std::max(arc.GetStartAngle(), arc.GetStartAngle() + sweep);
    const int step = sweep < 0 ? -90 : 90;

    struct Cut
    {
        T angle;
        kxTPoint2d<T> point;
    };
    std::vector<Cut> cuts{{arc.GetStartAngle(), arc.GetStartPoint()}};
    // Goes in the direction of travel, so the cuts need no sorting. A start of 30 with a sweep of
    // 200 is cut at 90 and 180, which gives pieces of 60, 90 and 50; a sweep of -200 is cut at 0
    // and -90, which gives -30, -90 and -80.
    for (int angle = -8 * step; std::abs(angle) <= 720; angle += step)
    {
        // Negative for angles outside the arc, so the same test drops those and the ones at its
        // ends.
        const T toNearerEnd = std::min(to - angle, angle - from);
        if (!(toNearerEnd > GeometryConstants<T>::relativeTolerance))
            continue;
        const T chord = 2 * arc.GetRadius() * mathdef::SinDeg(toNearerEnd / 2);
        if (std::abs(chord) > tolerance)
            cuts.push_back({T(angle), arc.GetPointAtAngle(T(angle))});
    }
    // A full circle can't be built from its equal ends.
    if (cuts.size() == 1)
        return {arc};

    cuts.push_back({arc.GetStartAngle() + sweep, arc.GetEndPoint()});
    // The first and last piece take over the arc's own end points, so the value passed on comes
    // from how far these deviate.
    const T deviation = 2 * GetArcEndDeviation(arc);
    std::vector<kx2dArc<T>> pieces;
    pieces.reserve(cuts.size() - 1);
    // Neighbouring pieces get the same cut point and so meet exactly. Only the start angle is
    // wrapped, -90 to 270; the sweep comes from the unwrapped angles and keeps its sign.
    for (std::size_t i = 1; i < cuts.size(); ++i)
        pieces.emplace_back(arc.GetCenter(), arc.GetRadius(), measures::FloorModulo<T>(cuts[i - 1].angle, 360),
                            cuts[i].angle - cuts[i - 1].angle, cuts[i - 1].point, cuts[i].point, deviation);
    return pieces;
}

template <class T>
kx2dContour<T> SplitContourAtQuadrantPoints(const kx2dContour<T>& contour, std::type_identity_t<T> tolerance)
{
    kx2dContour<T> pieces;
    SplitterVisitor<T> splitter(pieces, tolerance);
    for (const auto& element : contour.GetElements())
        element->AcceptConstVisitor(splitter);
    return pieces;
}

template <class T>
kx2dContour<T> SplitContourAtQuadrantPoints(const kx2dContour<T>& contour)
{
    return SplitContourAtQuadrantPoints(contour, kxScaleCalculator<T>::GetScale(contour) *
                                                     GeometryConstants<T>::relativeTolerance);
}

#define KX_INSTANTIATE(T)                                                                                              \
    template std::vector<kx2dArc<T>> SplitArcAtQuadrantPoints(const kx2dArc<T>&, T);                                   \
    template kx2dContour<T> SplitContourAtQuadrantPoints(const kx2dContour<T>&, T);                                    \
    template kx2dContour<T> SplitContourAtQuadrantPoints(const kx2dContour<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
