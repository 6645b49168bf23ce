#pragma once

#include "cadcam/geometry/algebra/kxMatrix.h"
#include "cadcam/geometry/kinds/GeometryConstVisitorParam.h"
#include "cadcam/geometry/plane/kx2dContour.h"

namespace cadcam
{

/// Appends a transformed copy of what it visits to a contour: lines, arcs, polylines and contours.
/// A point throws "Not implemented".
template <class T>
class kx2dContourTransformationVisitor : public kx2dGeometryConstVisitorParam<T>
{
public:
    /// Copies of all elements in their order.
    static kx2dContour<T> TransformContour(const kx2dContour<T>& source, const kxMatrix<T, 3, 3>& matrix);

    kx2dContourTransformationVisitor(kx2dContour<T>& target, const kxMatrix<T, 3, 3>& matrix)
        : m_target(target), m_matrix(matrix)
    {
    }

    using kx2dGeometryConstVisitorParam<T>::Visit;
    void Visit(const kx2dPolyLine<T>& polyLine) override;
    void Visit(const kx2dContour<T>& contour) override;
    void Visit(const kx2dArc<T>& arc) override;
    void Visit(const kx2dLine<T>& line) override;

private:
    template <class G>
    void Append(const G& transformed);

    kx2dContour<T>& m_target;
    kxMatrix<T, 3, 3> m_matrix;
};

extern template class kx2dContourTransformationVisitor<float>;
extern template class kx2dContourTransformationVisitor<double>;

} // namespace cadcam
