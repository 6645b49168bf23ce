#pragma once

#include "cadcam/geometry/kinds/GeometryConstVisitorParam.h"
#include "misc/memory/kxAutoPointer.h"

#include <type_traits>

/// Pieces of single lines and arcs, as new geometries.
namespace cadcam::kx2dContourUtils
{

/// The piece between two distances along the geometry. Empty for a geometry without length and when both
/// lie outside. All of it comes as a copy, whatever its kind; of other kinds than lines and arcs a mere
/// piece throws "Not implemented".
///
/// When the end lies before the start, a line runs back, but an arc runs on round its circle.
template <class T>
misc::kxAutoPointer<kx2dGeometry<T>> GetSubGeometry(const kx2dGeometry<T>& geometry, std::type_identity_t<T> start,
                                                    std::type_identity_t<T> end);

} // namespace cadcam::kx2dContourUtils

namespace intersect
{

/// Makes the piece between two parameters, from 0 at the start to 1 at the end, of each line or arc that
/// it visits. It runs back when the second is the smaller. A piece of an arc that is next to straight
/// comes as a line.
template <class T>
class kx2dSubGeometryCalculator : public cadcam::kx2dGeometryConstVisitorParam<T>
{
public:
    kx2dSubGeometryCalculator(T first, T second) : m_first(first), m_second(second) {}

    using cadcam::kx2dGeometryConstVisitorParam<T>::Visit;
    void Visit(const cadcam::kx2dArc<T>& arc) override;
    void Visit(const cadcam::kx2dLine<T>& line) override;

    /// Of the last visit.
    misc::kxAutoPointer<cadcam::kx2dGeometry<T>> GetResult() const { return m_result; }

private:
    T m_first;
    T m_second;
    misc::kxAutoPointer<cadcam::kx2dGeometry<T>> m_result;
};

extern template class kx2dSubGeometryCalculator<float>;
extern template class kx2dSubGeometryCalculator<double>;

} // namespace intersect
