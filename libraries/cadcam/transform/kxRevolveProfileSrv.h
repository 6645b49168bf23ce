#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/shapes/kx3dShapeList.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"

#include <cstddef>
#include <vector>

namespace cadcam
{

enum class RevolutionAxis
{
    X,
    Y,
    Z
};

/// Revolves profiles into meridians or solid shapes. A profile's x is the radius, except about the
/// x axis, where its y is.
template <class T>
class kxRevolveProfileSrv
{
public:
    /// How far a chord between two meridians may leave the surface.
    explicit kxRevolveProfileSrv(T tolerance) : m_tolerance(tolerance) {}

    /// The points (x, y, 0); those that coincide with the one before them are dropped.
    static kx3dPolyLine<T> Make3dProfile(const kx2dPolyLine<T>& profile);

    static T GetMaxRadius(const kx3dPolyLine<T>& profile, RevolutionAxis axis);
    /// The number of meridians: 10 to 360. kxException when the radius or the tolerance is zero.
    std::size_t GetStepCount(const kx3dPolyLine<T>& profile, RevolutionAxis axis) const;

    /// The profile turned by an angle in radians. About the z axis its heights are in z, or in y
    /// without axialFromZ. Points that fall onto the one before them are dropped.
    static kx3dPolyLine<T> RotateProfile(const kx3dPolyLine<T>& profile, T angle, RevolutionAxis axis, bool axialFromZ);
    /// The meridians at even steps, starting with the profile itself. With checkPointCount those
    /// that lost a point are left out. kxException for more than two million points in all.
    std::vector<kx3dPolyLine<T>> RevolveToPolyLines(const kx3dPolyLine<T>& profile, bool checkPointCount,
                                                    RevolutionAxis axis, bool axialFromZ) const;

    /// Appends a cylinder or truncated cone along the z axis for each rising segment. A segment that
    /// descends throws kxcadcamException 2236, and nothing is appended.
    static void RevolveToShapes(const kx3dPolyLine<T>& profile, kx3dShapeList<T>& shapes);

private:
    T m_tolerance;
};

extern template class kxRevolveProfileSrv<float>;
extern template class kxRevolveProfileSrv<double>;

} // namespace cadcam
