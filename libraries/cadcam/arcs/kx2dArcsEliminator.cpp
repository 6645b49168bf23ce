/*
 * Replaces arcs by straight lines along the tangents at their ends. EliminateArcs sends each
 * element of a contour through a visitor of its own and appends the pieces that the visitor
 * collected. For an arc the visitor compares the distance to the corner of the tangents with the
 * extension limit, and chooses between the arc itself, two lines that meet in the corner, and two
 * shorter lines with an arc between them. MakeJoinedTangents builds this last form. The number of
 * pieces matters: three of them tell EliminateArcs that the limit took effect.
 */
#include "cadcam/arcs/kx2dArcsEliminator.h"

#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/measure/kx2dGeometryTangentCalc.h"
#include "misc/errors/kxException.h"
#include "misc/units/Angles.h"

#include <cmath>

namespace cadcam
{

namespace
{

template <class T>
using Element = misc::kxAutoPointer<kx2dGeometry<T>>;

template <class T>
Element<T> MakeLine(const kxTPoint2d<T>& start, const kxTPoint2d<T>& end)
{
    return Element<T>(new kx2dLine<T>(start, end));
}

// In radians and without the sign, so that both directions of turn are treated alike. It is the
// angle at the centre between an end of the arc and the corner of the tangents, which makes the
// distance to the corner the radius times its tangent.
template <class T>
T GetHalfTurn(const kx2dArc<T>& arc)
{
    return std::abs(arc.GetSweepAngle()) / 2 * measures::radiansPerDegree<T>;
}

/// Of length 1.
template <class T>
kxTPoint2d<T> GetStartDirection(const kx2dArc<T>& arc)
{
    return kx2dGeometryTangentCalc<T>::GetDirection(arc, 0).GetNormalized();
}

} // namespace

template <class T>
std::vector<Element<T>> MakeJoinedTangents(const kx2dArc<T>& arc, T length)
{
    const T halfTurn = GetHalfTurn(arc);
    const kxTPoint2d<T> onward = GetStartDirection(arc);
    // Reversed, because this line is laid out from the end of the arc back towards the corner.
    const kxTPoint2d<T> back = -kx2dGeometryTangentCalc<T>::GetDirection(arc, 1).GetNormalized();
    const kxTPoint2d<T> from = arc.GetStartPoint() + length * onward;
    const kxTPoint2d<T> to = arc.GetEndPoint() + length * back;
    // The closer to the corner the arc begins, the smaller it is.
    const T share = 1 - length * std::cos(halfTurn) / (std::sin(halfTurn) * arc.GetRadius());
    // The radius shrinks in proportion to the distance left to the corner. For a quarter circle of
    // radius 10 the corner is 10 away; a length of 4 gives a share of 0.6 and so a radius of 6.
    // For a half circle the cosine is 0, the share is 1, and the arc is just moved on.
    const kxTPoint2d<T> center = from + share * (arc.GetCenter() - arc.GetStartPoint());
    return {MakeLine(arc.GetStartPoint(), from), Element<T>(new kx2dArc<T>(center, from, to, arc.IsClockwise())),
            MakeLine(to, arc.GetEndPoint())};
}

template <class T>
void kx2dArcsEliminatorVisitor<T>::Visit(const kx2dArc<T>& arc)
{
    constexpr T tolerance = GeometryConstants<T>::relativeTolerance;
    const kxTPoint2d<T> onward = GetStartDirection(arc);
    const T halfTurn = GetHalfTurn(arc);
    const T cosine = std::cos(halfTurn);
    // Here the tangents are parallel and have no corner, and the division by the cosine further
    // down would fail or give a huge distance.
    const bool isHalfCircle = std::abs(cosine) <= tolerance;
    if (isHalfCircle && m_extensionLimit == kx2dArcsEliminator<T>::noLimit)
        throw misc::kxException(0, L"Parallel lines with no extension limit found");
    const T toCorner = isHalfCircle ? 0 : arc.GetRadius() * std::sin(halfTurn) / cosine;
    // A negative limit asks for a joining arc even where the tangents leave no room for one.
    const bool hasNoRoom = m_extensionLimit < 0 && (toCorner == 0 || std::abs(toCorner + m_extensionLimit) <=
                                                                         1e3 * tolerance * arc.GetRadius());
    if (!isHalfCircle && (cosine < 0 || hasNoRoom))
        pieces = {Element<T>(new kx2dArc<T>(arc))};
    else if (isHalfCircle || m_extensionLimit < toCorner * (1 - tolerance))
        pieces = MakeJoinedTangents(arc, std::abs(m_extensionLimit));
    else
    {
        const kxTPoint2d<T> corner = arc.GetStartPoint() + toCorner * onward;
        pieces = {MakeLine(arc.GetStartPoint(), corner), MakeLine(corner, arc.GetEndPoint())};
    }
}

template <class T>
void kx2dArcsEliminatorVisitor<T>::Visit(const kx2dLine<T>& line)
{
    pieces = {Element<T>(new kx2dLine<T>(line))};
}

template <class T>
misc::kxAutoPointer<kx2dContour<T>>
kx2dArcsEliminator<T>::EliminateArcs(const misc::kxAutoPointer<kx2dContour<T>>& contour, bool keepLimitedArcs) const
{
    misc::kxAutoPointer<kx2dContour<T>> result(new kx2dContour<T>);
    for (const Element<T>& element : contour->GetElements())
    {
        // A new visitor for each element, so that no pieces are left from the one before. For
        // kinds that it ignores the list stays empty and nothing is added.
        kx2dArcsEliminatorVisitor<T> visitor(m_extensionLimit);
        element->AcceptConstVisitor(visitor);
        // The original element is added here, not a copy. The visitor has run by then, so a half
        // circle without a limit throws even when limited arcs are to be kept.
        if (keepLimitedArcs && visitor.pieces.size() == 3)
            result->AddGeometry(element);
        else
            for (const Element<T>& piece : visitor.pieces)
                result->AddGeometry(piece);
    }
    return result;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template std::vector<Element<T>> MakeJoinedTangents(const kx2dArc<T>&, T);                                         \
    template class kx2dArcsEliminator<T>;                                                                              \
    template class kx2dArcsEliminatorVisitor<T>;
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
