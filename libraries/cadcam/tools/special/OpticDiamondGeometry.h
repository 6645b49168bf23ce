#pragma once

#include "cadcam/geometry/algebra/kxMatrix.h"
#include "cadcam/measure/kxPlane.h"

#include <array>
#include <optional>

/// The surfaces that bound an optic diamond. Its tip is the origin and Z points up the tool. Angles are in radians. An
/// offset moves every face inwards.

namespace cadcam
{

/// The cone or cylinder under the cutting edge: the points at radius + slope * u from the axis, u along the axis.
template <class T>
struct kxOpticDiamondClearanceSurface
{
    kxTPoint3d<T> noseCenter; ///< on the axis, at u = 0, and in the rake plane
    kxTPoint3d<T> axis;
    kxTPoint3d<T> reference; ///< across the axis, towards the tip; angles count from it
    T radius = 0;
    T slope = 0;
    T cosine = 1; ///< of the cone's half angle
};

template <class T>
struct kxClearanceSurfacePoint
{
    kxTPoint3d<T> point;
    kxTPoint3d<T> generator; ///< along the surface
    kxTPoint3d<T> normal;    ///< outwards, not of unit length
};

template <class T>
using kxOpticDiamondPlaneSet = std::array<kxPlane<T>, 11>;

template <class T>
void ResetOpticDiamondPlanes(kxOpticDiamondPlaneSet<T>& planes)
{
    planes.fill({{0, 0, 1}, 0});
}

/// Positions in a plane set.
struct OpticDiamondPlane
{
    enum : std::size_t
    {
        Front,
        Back,
        NegativeSide,
        PositiveSide,
        Top,
        Rake,
        NoseCenter,
        Generator, ///< through the line along which the negative flank touches the clearance surface
        NegativeFlank,
        PositiveFlank,
        Cut
    };
};

template <class T>
kxOpticDiamondClearanceSurface<T> BuildOpticDiamondClearanceSurface(T radius, bool conical, T clearance, T rake);

template <class T>
kxClearanceSurfacePoint<T> EvaluateClearanceSurface(const kxOpticDiamondClearanceSurface<T>& surface, T angle,
                                                    T offset);

/// Q with (p, 1) Q (p, 1) zero on the surface and negative inside. It isn't symmetric.
template <class T>
kxMatrix<T, 4, 4> BuildClearanceSurfaceQuadric(const kxOpticDiamondClearanceSurface<T>& surface, T offset);

/// The first point along the direction, if there is one.
template <class T>
std::optional<kxTPoint3d<T>> IntersectLineWithQuadric(const kxMatrix<T, 4, 4>& quadric, const kxTPoint3d<T>& direction,
                                                      const kxTPoint3d<T>& start);

template <class T>
kxOpticDiamondPlaneSet<T> BuildOpticDiamondPlanes(T includedAngle, T length, T width, T thickness, T rake, T clearance,
                                                  bool cutPlaneTurned, const kxOpticDiamondClearanceSurface<T>& surface,
                                                  T offset);

} // namespace cadcam
