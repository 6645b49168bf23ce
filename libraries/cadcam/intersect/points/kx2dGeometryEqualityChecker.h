#pragma once

#include "cadcam/geometry/kinds/GeometryConstVisitorParam.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dLine.h"

#include <type_traits>

namespace intersect
{

/// Whether lines have the same end points, in either direction.
template <class T>
bool AreLinesEqual(const cadcam::kx2dLine<T>& a, const cadcam::kx2dLine<T>& b)
{
    return (a.GetStartPoint() == b.GetStartPoint() && a.GetEndPoint() == b.GetEndPoint()) ||
           (a.GetStartPoint() == b.GetEndPoint() && a.GetEndPoint() == b.GetStartPoint());
}
/// Whether arcs belong to one circle.
template <class T>
bool AreArcsEqual(const cadcam::kx2dArc<T>& a, const cadcam::kx2dArc<T>& b)
{
    return a.GetCenter() == b.GetCenter() && a.GetRadius() == b.GetRadius();
}

/// Tells whether a visited line or arc equals a reference of kind G, a const line or arc. Any other
/// kind throws "Not implemented".
template <class G>
class kx2dGeometryEqualityChecker
    : public cadcam::kx2dGeometryConstVisitorParam<std::remove_cvref_t<decltype(std::declval<G>().GetLength())>>
{
    using T = std::remove_cvref_t<decltype(std::declval<G>().GetLength())>;

public:
    explicit kx2dGeometryEqualityChecker(const G& reference) : m_reference(reference) {}

    using cadcam::kx2dGeometryConstVisitorParam<T>::Visit;
    void Visit(const cadcam::kx2dArc<T>& arc) override
    {
        equal = false;
        if constexpr (isArc)
            equal = AreArcsEqual(m_reference, arc);
    }
    void Visit(const cadcam::kx2dLine<T>& line) override
    {
        equal = false;
        if constexpr (!isArc)
            equal = AreLinesEqual(m_reference, line);
    }

    /// What the last visit found.
    bool equal = false;

private:
    static constexpr bool isArc = std::is_same_v<const cadcam::kx2dArc<T>, const G>;

    std::remove_const_t<G> m_reference;
};

} // namespace intersect
