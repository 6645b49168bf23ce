#pragma once

#include "cadcam/geometry/kx2dArc.h"
#include "cadcam/geometry/kx2dLine.h"
#include "cadcam/geometry/kxGeometryConstVisitorParam.h"

#include <type_traits>

namespace intersect
{

/// Lines are equal when they have the same end points, in either direction.
template <class T>
bool AreGeometriesEqual(const cadcam::kx2dLine<T>& a, const cadcam::kx2dLine<T>& b)
{
    return (a.GetStartPoint() == b.GetStartPoint() && a.GetEndPoint() == b.GetEndPoint()) ||
           (a.GetStartPoint() == b.GetEndPoint() && a.GetEndPoint() == b.GetStartPoint());
}
/// Arcs are equal when they belong to one circle.
template <class T>
bool AreGeometriesEqual(const cadcam::kx2dArc<T>& a, const cadcam::kx2dArc<T>& b)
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
    void Visit(const cadcam::kx2dArc<T>& arc) override { Compare(arc); }
    void Visit(const cadcam::kx2dLine<T>& line) override { Compare(line); }

    /// What the last visit found.
    bool equal = false;

private:
    template <class Visited>
    void Compare(const Visited& visited)
    {
        if constexpr (std::is_same_v<Visited, std::remove_const_t<G>>)
            equal = AreGeometriesEqual(m_reference, visited);
        else
            equal = false;
    }

    std::remove_const_t<G> m_reference;
};

} // namespace intersect
