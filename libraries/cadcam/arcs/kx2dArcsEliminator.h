#pragma once

#include "cadcam/geometry/kinds/GeometryConstVisitorParam.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"

#include <vector>

namespace cadcam
{

/// Straight on from the start of an arc of up to a half circle, and straight into its end, for this length each.
/// Between them comes an arc that goes on in both.
template <class T>
std::vector<misc::kxAutoPointer<kx2dGeometry<T>>> MakeJoinedTangents(const kx2dArc<T>& arc, T length);

/// Replaces the arcs of tool profiles by the tangents at their ends, as far as the corner where these meet.
template <class T>
class kx2dArcsEliminator
{
public:
    static constexpr T noLimit = GeometryConstants<T>::noDistance;

    /// No tangent gets longer than the limit. One that would meet the other further out is joined to it by an arc.
    explicit kx2dArcsEliminator(T extensionLimit = noLimit) : m_extensionLimit(extensionLimit) {}

    /// Lines come as copies, and an arc of more than a half circle stays. So does, if wanted, one whose tangents are
    /// limited. Other elements are left out. kxException for a half circle without a limit.
    misc::kxAutoPointer<kx2dContour<T>> EliminateArcs(const misc::kxAutoPointer<kx2dContour<T>>& contour,
                                                      bool keepLimitedArcs) const;

private:
    T m_extensionLimit;
};

/// Collects what takes the place of a line or an arc.
template <class T>
class kx2dArcsEliminatorVisitor : public kx2dGeometryConstVisitorParam<T>
{
public:
    explicit kx2dArcsEliminatorVisitor(T extensionLimit)
        : kx2dGeometryConstVisitorParam<T>(IgnoreGeometry), m_extensionLimit(extensionLimit)
    {
    }

    using kx2dGeometryConstVisitorParam<T>::Visit;
    void Visit(const kx2dArc<T>& arc) override;
    void Visit(const kx2dLine<T>& line) override;

    /// Three for an arc whose tangents are limited.
    std::vector<misc::kxAutoPointer<kx2dGeometry<T>>> pieces;

private:
    T m_extensionLimit;
};

extern template class kx2dArcsEliminator<float>;
extern template class kx2dArcsEliminator<double>;
extern template class kx2dArcsEliminatorVisitor<float>;
extern template class kx2dArcsEliminatorVisitor<double>;

} // namespace cadcam
