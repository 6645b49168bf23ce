/*
 * Computes the faces of an optic diamond from its angles and sizes. The clearance surface comes
 * first, as a cone or cylinder placed so that it passes through the tip at the origin. From it
 * follow the points and normals where the flanks touch it, its quadric form for intersecting
 * lines, and the plane set, whose order must match OpticDiamondPlane. Nothing is checked here, so
 * callers must keep the angles away from where the cosines vanish.
 */
#include "cadcam/tools/special/OpticDiamondGeometry.h"

#include <cmath>

namespace cadcam
{

template <class T>
kxOpticDiamondClearanceSurface<T> BuildOpticDiamondClearanceSurface(T radius, bool conical, T clearance, T rake)
{
    // The distance from the tip to the nose center, chosen so that the tip is exactly the radius
    // away from the axis. A cone's axis runs along X, so only the rake counts; a cylinder's axis
    // is itself tilted by the clearance.
    const T distance = radius / std::cos(conical ? rake : clearance + rake);
    const kxTPoint3d<T> noseCenter(-distance * std::sin(rake), 0, distance * std::cos(rake));
    const T sine = std::sin(clearance);
    const T cosine = std::cos(clearance);
    if (!conical)
        return {noseCenter, {cosine, 0, -sine}, {-sine, 0, -cosine}, radius, 0, 1};
    const T slope = std::tan(clearance);
    // The radius is meant at the tip, x = 0, and is carried back to u = 0. For radius 1, a rake of
    // 30 degrees and a clearance of 45, the nose center has x = -0.577 and the radius there is
    // 0.423.
    return {noseCenter, {1, 0, 0}, {0, 0, -1}, radius + noseCenter.x * slope, slope, cosine};
}

// The point lies at u = 0, and positive angles turn from the tip towards +Y. An offset across the
// surface shortens the radius by more than itself on a cone: with a half angle of 60 degrees, an
// offset of 1 takes off 2.
template <class T>
kxClearanceSurfacePoint<T> EvaluateClearanceSurface(const kxOpticDiamondClearanceSurface<T>& surface, T angle, T offset)
{
    const kxTPoint3d<T> outwards =
        std::cos(angle) * surface.reference + std::sin(angle) * CrossProduct(surface.axis, surface.reference);
    return {surface.noseCenter + (surface.radius - offset / surface.cosine) * outwards,
            surface.axis + surface.slope * outwards, outwards - surface.slope * surface.axis};
}

template <class T>
kxMatrix<T, 4, 4> BuildClearanceSurfaceQuadric(const kxOpticDiamondClearanceSurface<T>& surface, T offset)
{
    // v² + w² - (radius + slope u)² over (u, v, w, 1).
    const T radius = surface.radius - offset / surface.cosine;
    // Only some entries are set; the terms v² and w² rely on the ones on the diagonal of a new
    // matrix.
    kxMatrix<T, 4, 4> local;
    local(0, 0) = -surface.slope * surface.slope;
    // The whole mixed term stands in one entry instead of half in each of two, which makes the
    // matrix asymmetric.
    local(3, 0) = -2 * radius * surface.slope;
    local(3, 3) = -radius * radius;

    const kxTPoint3d<T> axes[] = {surface.axis, CrossProduct(surface.axis, surface.reference), -surface.reference};
    kxMatrix<T, 4, 4> toLocal;
    for (std::size_t row = 0; row < 3; ++row)
    {
        for (std::size_t column = 0; column < 3; ++column)
            toLocal(row, column) = axes[row][column];
        toLocal(row, 3) = -DotProduct(axes[row], surface.noseCenter);
    }
    // With p mapped to local coordinates by toLocal, the form becomes p · (transposed * local *
    // toLocal) · p. A copy is needed because both matrices enter the product.
    kxMatrix<T, 4, 4> transposed = toLocal;
    transposed.Transpose();
    return transposed * local * toLocal;
}

template <class T>
std::optional<kxTPoint3d<T>> IntersectLineWithQuadric(const kxMatrix<T, 4, 4>& quadric, const kxTPoint3d<T>& direction,
                                                      const kxTPoint3d<T>& start)
{
    using Vector = std::array<T, 4>;
    const auto form = [&](const Vector& left, const Vector& right)
    {
        const Vector image = quadric.MultiplyVector4(right);
        return left[0] * image[0] + left[1] * image[1] + left[2] * image[2] + left[3] * image[3];
    };
    // The last component is 0 for a direction, so that translations don't act on it, and 1 for a
    // point.
    const Vector along{direction.x, direction.y, direction.z, 0};
    const Vector from{start.x, start.y, start.z, 1};
    const T a = form(along, along);
    // Both orders are summed because the quadric isn't symmetric; doubling one of them would give
    // a wrong coefficient.
    const T b = form(along, from) + form(from, along);
    const T c = form(from, from);

    // The equation is linear here and has one solution, or none that can be singled out if b is 0
    // too.
    if (a == 0)
        return b == 0 ? std::nullopt : std::optional(start - c / b * direction);
    const T middle = -b / a / 2;
    const T discriminant = middle * middle - c / a;
    // Negated so that NaN also ends without a point.
    if (!(discriminant >= 0))
        return std::nullopt;
    // The smaller parameter, which may be negative and so lie behind the start. For a = 1, b = -6,
    // c = 8 the middle is 3, the discriminant 1 and the result 2.
    return start + (middle - std::sqrt(discriminant)) * direction;
}

template <class T>
kxOpticDiamondPlaneSet<T> BuildOpticDiamondPlanes(T includedAngle, T length, T width, T thickness, T rake, T clearance,
                                                  bool cutPlaneTurned, const kxOpticDiamondClearanceSurface<T>& surface,
                                                  T offset)
{
    const auto plane = MakePlaneFromNormalAndPoint<T>;
    const kxTPoint3d<T>& nose = surface.noseCenter;
    const kxTPoint3d<T> rakeNormal(std::cos(rake), 0, std::sin(rake));
    const kxTPoint3d<T> cutNormal(-std::sin(clearance), std::cos(clearance), 0);
    const kxClearanceSurfacePoint<T> negative = EvaluateClearanceSurface(surface, -includedAngle, offset);
    const kxClearanceSurfacePoint<T> positive = EvaluateClearanceSurface(surface, includedAngle, offset);
    return {plane({1, 0, 0}, {nose.x - offset, 0, 0}),
            plane({-1, 0, 0}, {nose.x - thickness + offset, 0, 0}),
            plane({0, -1, 0}, {0, -width / 2 + offset, 0}),
            plane({0, 1, 0}, {0, width / 2 - offset, 0}),
            plane({0, 0, 1}, {0, 0, length - offset}),
            plane(rakeNormal, nose - offset * rakeNormal),
            plane({0, 0, 1}, {0, 0, nose.z + offset * std::tan(-rake / 2)}),
            plane({negative.generator.z, 0, -negative.generator.x}, negative.point),
            plane(negative.normal, negative.point),
            plane(positive.normal, positive.point),
            cutPlaneTurned ? plane(cutNormal, -offset * cutNormal) : plane({0, 1, 0}, {})};
}

// The templates are defined in this source file, so other files can link only the types
// instantiated here. A new template that others call needs its own line in the macro.
#define KX_INSTANTIATE(T)                                                                                              \
    template kxOpticDiamondClearanceSurface<T> BuildOpticDiamondClearanceSurface(T, bool, T, T);                       \
    template kxClearanceSurfacePoint<T> EvaluateClearanceSurface(const kxOpticDiamondClearanceSurface<T>&, T, T);      \
    template kxMatrix<T, 4, 4> BuildClearanceSurfaceQuadric(const kxOpticDiamondClearanceSurface<T>&, T);              \
    template std::optional<kxTPoint3d<T>> IntersectLineWithQuadric(const kxMatrix<T, 4, 4>&, const kxTPoint3d<T>&,     \
                                                                   const kxTPoint3d<T>&);                              \
    template kxOpticDiamondPlaneSet<T> BuildOpticDiamondPlanes(T, T, T, T, T, T, bool,                                 \
                                                               const kxOpticDiamondClearanceSurface<T>&, T);

KX_INSTANTIATE(float)
KX_INSTANTIATE(double)

} // namespace cadcam
