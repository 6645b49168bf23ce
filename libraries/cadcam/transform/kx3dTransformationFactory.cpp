/*
 * Computes transformed copies of lines, arcs, polylines and contours under a 4x4 matrix. Points go
 * through TransformPoint, while an arc also needs its radius vectors and normal carried over and
 * is checked to still be an arc. A contour is rebuilt by sending its elements through the
 * functions for arcs and lines, so one arc that is refused makes the whole contour fail.
 */
#include "cadcam/transform/kx3dTransformationFactory.h"

#include "cadcam/geometry/kinds/ArcOrLineVisitors.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dArc.h"
#include "cadcam/geometry/space/kx3dContour.h"
#include "cadcam/geometry/space/kx3dLine.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "misc/errors/kxException.h"

#include <cmath>

namespace cadcam::kx3dTransformationFactory
{

namespace
{

[[noreturn]] void ThrowInTransform(const wchar_t* text)
{
    throw misc::kxException(0, misc::kxstring(L"cadcam::kx3dTransformationFactory::Transform: ") + text);
}

template <class T>
kxTPoint3d<T> TransformVector(kxTPoint3d<T> vector, const kxMatrix<T, 4, 4>& matrix)
{
    vector.Transform(matrix, true);
    return vector;
}

/// So that two transformed vectors run about their transformed normal as before, also in a mirror. It keeps its
/// length, or arcs that are scaled down would be left without one.
template <class T>
kxTPoint3d<T> TransformNormal(const kxTPoint3d<T>& normal, const kxMatrix<T, 4, 4>& m)
{
    // The columns of the linear part, which are the images of the x, y and z axes. Their cross
    // products carry a normal over so that it fits the images of the vectors it was the cross
    // product of. Mirroring x turns the normal (0, 0, 1) into (0, 0, -1), although the matrix
    // itself would leave that vector alone.
    const kxTPoint3d<T> x(m[0], m[4], m[8]), y(m[1], m[5], m[9]), z(m[2], m[6], m[10]);
    const kxTPoint3d<T> turned =
        normal.x * CrossProduct(y, z) + normal.y * CrossProduct(z, x) + normal.z * CrossProduct(x, y);
    const T length = turned.Length();
    // A matrix that flattens space can give a zero vector here, which is returned as it is instead
    // of being divided by its length.
    return length > 0 ? turned * (normal.Length() / length) : turned;
}

} // namespace

template <class T>
kx3dLine<T> TransformLine(const kx3dLine<T>& line, const kxMatrix<T, 4, 4>& matrix)
{
    return {TransformPoint(line.GetStartPoint(), matrix), TransformPoint(line.GetEndPoint(), matrix)};
}

template <class T>
kx3dArc<T> Transform(const kx3dArc<T>& arc, const kxMatrix<T, 4, 4>& matrix)
{
    // The elements 12 to 15 are the bottom row. The comparison is exact, so a row that is off by
    // mere rounding is refused as well.
    if (!(matrix[12] == 0 && matrix[13] == 0 && matrix[14] == 0 && matrix[15] == 1))
        ThrowInTransform(L"Only affine transformations supported");
    const kxTPoint3d<T> startVector = TransformVector(arc.GetStartVector(), matrix);
    const kxTPoint3d<T> endVector = TransformVector(arc.GetEndVector(), matrix);
    // The radii of the source may differ a little already.
    const T radius = startVector.Length();
    const T sourceRadius = arc.GetStartVector().Length();
    // An arc with a zero start vector has no ratio to measure; 1 avoids the division by zero.
    const T scale = sourceRadius > 0 ? radius / sourceRadius : T(1);
    // Twice the mismatch the source already had, scaled along, plus an allowance for rounding.
    // With source radii of 10 and 10.001 and a matrix that doubles, the first part is 0.004, while
    // the radii then differ by 0.002.
    const T tolerance = 2 * scale * std::abs(sourceRadius - arc.GetEndVector().Length()) +
                        (4 * radius + 1) * GeometryConstants<T>::relativeTolerance;
    // Stretching only x by 2 turns the vectors (10, 0, 0) and (0, 10, 0) into lengths 20 and 10,
    // which throws. The condition is negated so that NaN throws too.
    if (!(std::abs(radius - endVector.Length()) <= tolerance))
        ThrowInTransform(L"Arc can't be transformed to an arc with this matrix.");

    // The end points agree with the radii as well as they did before; next to the origin the
    // rounding of formerly large coordinates must not count as a wrong point.
    return kx3dArc<T>(TransformPoint(arc.GetCenter(), matrix), startVector, endVector,
                      TransformNormal(arc.GetNormal(), matrix), TransformPoint(arc.GetStartPoint(), matrix),
                      TransformPoint(arc.GetEndPoint(), matrix), GeometryConstants<T>::largestRadius);
}

template <class T>
kx3dPolyLine<T> TransformPolyLine(const kx3dPolyLine<T>& polyLine, const kxMatrix<T, 4, 4>& matrix)
{
    kx3dPolyLine<T> result;
    // Points are compared after the transformation, so a matrix that scales down can leave fewer
    // points than the source had.
    for (const kxTPoint3d<T>& point : polyLine.GetPoints())
        AddPointIfDistinct(result, TransformPoint(point, matrix));
    return result;
}

template <class T>
kx3dContour<T> TransformContour(const kx3dContour<T>& contour, const kxMatrix<T, 4, 4>& matrix)
{
    using Element = typename kx3dContour<T>::Element;
    kx3dContour<T> result;
    kx3dArcOrLineVisitor<T> kind;
    for (const Element& element : contour.GetElements())
    {
        element->AcceptConstVisitor(kind);
        // The visitor is reused for all elements, so this choice relies on visitedArc being null
        // for a line, also right after an arc.
        result.AddGeometry(kind.visitedArc ? Element(new kx3dArc<T>(Transform(*kind.visitedArc, matrix)))
                                           : Element(new kx3dLine<T>(TransformLine(*kind.visitedLine, matrix))));
    }
    return result;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template kx3dLine<T> TransformLine(const kx3dLine<T>&, const kxMatrix<T, 4, 4>&);                                  \
    template kx3dArc<T> Transform(const kx3dArc<T>&, const kxMatrix<T, 4, 4>&);                                        \
    template kx3dPolyLine<T> TransformPolyLine(const kx3dPolyLine<T>&, const kxMatrix<T, 4, 4>&);                      \
    template kx3dContour<T> TransformContour(const kx3dContour<T>&, const kxMatrix<T, 4, 4>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kx3dTransformationFactory
