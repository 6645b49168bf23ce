/*
 * Makes changed copies of flat profiles by building a 3x3 matrix for the wanted change and running
 * the contour through the transformation visitor. Polylines go to Transform2dPolyLine instead. The
 * sources stay untouched; only the trimming of horizontal ends works in place. Scaling has a
 * second step that fits the arcs to their end points.
 */
#include "cadcam/transform/ProfileTransformations.h"

#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/geometry/plane/FitArcToEnds.h"
#include "cadcam/transform/Transform2dGeometry.h"
#include "cadcam/transform/kx2dContourTransformationVisitor.h"

namespace cadcam
{

namespace
{

template <class T>
kx2dContour<T> Transform(const kx2dContour<T>& source, const kxMatrix<T, 3, 3>& matrix)
{
    return kx2dContourTransformationVisitor<T>::TransformContour(source, matrix);
}

// Factors of opposite sign mirror; two equal negative ones amount to a half turn with scaling.
template <class T>
kxMatrix<T, 3, 3> MakeScaling(T x, T y)
{
    return kxMatrix<T, 3, 3>({x, 0, 0, 0, y, 0, 0, 0, 1});
}

} // namespace

// The point (3, 2) becomes (3, -2) about the x axis and (-3, 2) otherwise. The elements keep their
// order and direction of travel, while the arcs change their sense because the determinant is -1.
template <class T>
kx2dContour<T> MirrorContour(const kx2dContour<T>& source, bool aboutXAxis)
{
    return Transform(source, aboutXAxis ? MakeScaling<T>(1, -1) : MakeScaling<T>(-1, 1));
}

// The angle takes no part in deducing T, so a contour of float accepts a double literal and
// converts it.
template <class T>
kx2dContour<T> RotateContour(const kx2dContour<T>& source, std::type_identity_t<T> angle)
{
    return Transform(source, Make2dRotationMatrix(angle));
}

template <class T>
kx2dContour<T> ScaleContour(const kx2dContour<T>& source, std::type_identity_t<T> factor)
{
    kx2dContour<T> scaled = Transform(source, MakeScaling(factor, factor));
    // Has to follow the transformation, since it works on the scaled end points.
    FitArcsToEnds(scaled);
    return scaled;
}

template <class T>
kx2dContour<T> TranslateContourX(const kx2dContour<T>& source, std::type_identity_t<T> dx)
{
    return Transform(source, Make2dTranslationMatrix<T>({dx, 0}));
}

template <class T>
kx2dContour<T> TranslateContour(const kx2dContour<T>& source, std::type_identity_t<T> dy)
{
    return Transform(source, Make2dTranslationMatrix<T>({0, dy}));
}

template <class T>
kx2dPolyLine<T> TranslatePolyLine(const kx2dPolyLine<T>& source, std::type_identity_t<T> dy)
{
    return Transform2dPolyLine(source, Make2dTranslationMatrix<T>({0, dy}));
}

// At most one element goes from either end, so a second horizontal one behind it stays.
template <class T>
void RemoveHorizontalEndSegments(kx2dContour<T>& contour)
{
    // Only the heights of the two ends count, not the shape between them: an arc that returns to
    // its starting height is horizontal here, too.
    const auto isHorizontal = [](const auto& element) {
        return std::abs(element->GetEndPoint().y - element->GetStartPoint().y) <=
               GeometryConstants<T>::relativeTolerance;
    };
    auto& elements = contour.ChangeElements();
    if (!elements.empty() && isHorizontal(elements.front()))
        elements.pop_front();
    // Asked again because the first removal may have emptied the contour: a single horizontal
    // element is taken from the front and leaves nothing to look at.
    if (!elements.empty() && isHorizontal(elements.back()))
        elements.pop_back();
}

#define KX_INSTANTIATE(T)                                                                                              \
    template kx2dContour<T> MirrorContour(const kx2dContour<T>&, bool);                                                \
    template kx2dContour<T> RotateContour(const kx2dContour<T>&, T);                                                   \
    template kx2dContour<T> ScaleContour(const kx2dContour<T>&, T);                                                    \
    template kx2dContour<T> TranslateContourX(const kx2dContour<T>&, T);                                               \
    template kx2dContour<T> TranslateContour(const kx2dContour<T>&, T);                                                \
    template kx2dPolyLine<T> TranslatePolyLine(const kx2dPolyLine<T>&, T);                                             \
    template void RemoveHorizontalEndSegments(kx2dContour<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
