/*
 * Copies a contour through a matrix by double dispatch: each element calls the Visit for its own
 * kind, which transforms it and appends the copy to the target. The order of the elements is
 * therefore kept.
 */
#include "cadcam/transform/kx2dContourTransformationVisitor.h"

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/transform/Transform2dGeometry.h"

namespace cadcam
{

template <class T>
kx2dContour<T> kx2dContourTransformationVisitor<T>::TransformContour(const kx2dContour<T>& source,
                                                                     const kxMatrix<T, 3, 3>& matrix)
{
    kx2dContour<T> result;
    // The visitor refers to the result and doesn't own it, so the result has to be declared first
    // and outlive it.
    kx2dContourTransformationVisitor visitor(result, matrix);
    for (const auto& element : source.GetElements())
        element->AcceptConstVisitor(visitor);
    return result;
}

template <class T>
void kx2dContourTransformationVisitor<T>::Visit(const kx2dPolyLine<T>& polyLine)
{
    Append(Transform2dPolyLine(polyLine, m_matrix));
}

template <class T>
void kx2dContourTransformationVisitor<T>::Visit(const kx2dContour<T>& contour)
{
    // The nested contour is built completely by a visitor of its own before it is appended, so its
    // elements don't get into the target one by one.
    Append(TransformContour(contour, m_matrix));
}

template <class T>
void kx2dContourTransformationVisitor<T>::Visit(const kx2dArc<T>& arc)
{
    Append(Transform2dArc(arc, m_matrix));
}

template <class T>
void kx2dContourTransformationVisitor<T>::Visit(const kx2dLine<T>& line)
{
    Append(Transform2dLine(line, m_matrix));
}

template <class T>
template <class G>
void kx2dContourTransformationVisitor<T>::Append(const G& transformed)
{
    m_target.AddGeometry(misc::kxAutoPointer<G>(new G(transformed)));
}

// The member definitions are in this source file, so other scalar types need a line here and an
// extern declaration in the header.
template class kx2dContourTransformationVisitor<float>;
template class kx2dContourTransformationVisitor<double>;

} // namespace cadcam
