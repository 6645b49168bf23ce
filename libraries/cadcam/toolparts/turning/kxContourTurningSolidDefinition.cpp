/*
 * Keeps a holder whose outline is a contour, extended by a height. The constructor checks the
 * numbers, fits the arcs of its own copy and only then tests the shape, so the other methods start
 * from an outline that is empty or closed and simple. Equality and scaling handle the contour here
 * and leave the rest to the base class.
 */
#include "cadcam/toolparts/turning/kxContourTurningSolidDefinition.h"

#include "cadcam/geometry/generic/kxIsEqual.h"
#include "cadcam/geometry/plane/FitArcToEnds.h"
#include "cadcam/intersect/selfintersection/kx2dSelfIntersectionChecker.h"
#include "cadcam/toolparts/solids/CheckOutlineNumbers.h"
#include "cadcam/tools/ToolChecks.h"
#include "cadcam/transform/ProfileTransformations.h"

namespace cadcam
{

template <class T>
kxContourTurningSolidDefinition<T>::kxContourTurningSolidDefinition(const kx2dContour<T>& contour, T height,
                                                                    TurningHand hand, ShankKind shank,
                                                                    measures::Units units)
    : kxContourTurningSolidDefinition::kxSolidKind(hand, shank, height, units), m_contour(contour)
{
    CheckOutlineNumbers(contour);
    FitArcsToEnds(m_contour);
    // Tests the fitted copy, not the argument. An empty contour passes at once, and an open one
    // fails before the crossing test runs.
    Require(m_contour.GetElements().empty() ||
                (m_contour.IsClosed() && !kx2dSelfIntersectionChecker::IsContourSelfIntersecting(m_contour)),
            kxcadcamException::contourNotSimpleAndClosed);
}

template <class T>
kxContourTurningSolidDefinition<T>::kxContourTurningSolidDefinition(measures::Units units)
    : kxContourTurningSolidDefinition::kxSolidKind(units)
{
}

template <class T>
bool kxContourTurningSolidDefinition<T>::operator==(const kxContourTurningSolidDefinition& other) const
{
    return kxTypedExtrudedSolidDefinition<T>::operator==(other) &&
           kxIsEqual::IsEqual<T>(m_contour, other.m_contour, false);
}

template <class T>
kx3dBoundingBox<T>& kxContourTurningSolidDefinition<T>::GetBoundingBox(kx3dBoundingBox<T>& box) const
{
    const kx2dBoundingBox<T>& outline = m_contour.GetBoundingBox();
    // An outline without extents gives a default box, which replaces whatever the caller passed
    // in.
    if (!outline.IsInitialized())
        return box = kx3dBoundingBox<T>();
    // The outline's y becomes the box's z with its sign kept: 0..20 by 0..30 with height 10 gives
    // x 0..20, y 0..10 and z 0..30.
    return box = kx3dBoundingBox<T>(kxTPoint3d<T>(outline.min.x, 0, outline.min.y),
                                    kxTPoint3d<T>(outline.max.x, this->GetHeight(), outline.max.y));
}

template <class T>
void kxContourTurningSolidDefinition<T>::Scale(measures::Units units, const double& factor)
{
    // Factor 1 leaves the contour untouched, but the base still receives the units.
    if (factor != 1)
        m_contour = ScaleContour(m_contour, factor);
    kxTypedExtrudedSolidDefinition<T>::Scale(units, factor);
}

template class kxContourTurningSolidDefinition<float>;
template class kxContourTurningSolidDefinition<double>;

} // namespace cadcam
