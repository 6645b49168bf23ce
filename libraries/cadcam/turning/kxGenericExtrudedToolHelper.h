#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/mesh/kxTMesh.h"
#include "misc/units/AngleValues.h"

#include <cstdint>

namespace cadcam
{

/// Common inserts and holders for those who assemble a kxGenericExtrudedTool. Contours are closed and run
/// counter-clockwise. A shape is turned about the origin first, then shifted.
template <class T>
class kxGenericExtrudedToolHelper
{
public:
    using Angle = measures::kxAngleDegree<T>;
    using MeshPointer = misc::kxAutoPointer<kxTMesh<double>>;

    /// Touches both axes from the positive side.
    static kx2dContour<T> CreateCircularToolContour(const T& diameter);
    /// A rhombus round a circle of the diameter, GROWN by the nose radius. Its nose is at the origin, and before it is
    /// turned one side lies on +x.
    static kx2dContour<T> CreateDiamondToolContour(const T& noseRadius, const T& diameter, const Angle& noseAngle,
                                                   const Angle& rotationAngle, T translationX, T translationY);
    /// Seen from the side, standing on its tip at (radius, 0).
    static kx2dContour<T> CreateDrillToolContour(const T& radius, const T& length, const Angle& pointAngle);
    /// The angles are those at the left and right end of its base, and the centre of the left one's arc is the origin.
    /// Length and height include the rounding. kxException when they make no trapezoid.
    static kx2dContour<T> CreateTrapezoid(T horizontalLength, T verticalHeight, Angle sideAngle1, Angle sideAngle2,
                                          T cornerRadius, Angle rotationAngle, T translationX, T translationY);
    static void RotateAndTranslateContour(kx2dContour<T>& contour, T angle, T translationX, T translationY);

    // These throw kxcadcamException 2217 to 2225.

    static void ValidateCircularToolDiameter(T diameter);
    static void ValidatePolygonizingTolerance(T tolerance);
    static void ValidateDiamondToolParameters(T noseRadius, T diameter, const Angle& noseAngle);
    static void ValidateDrillToolParameters(T radius, T length, const Angle& pointAngle);

    // Holders with a round shank along X. Profile, centre and placement lie in the XZ plane.

    /// The shank, cut to the profile. kxcadcamException 2230 when that leaves nothing.
    static MeshPointer CreateRoundShankHolderWithoutHead(const kx2dPolyLine<double>& holderProfile,
                                                         double shankDiameter, double shankLength,
                                                         const kxTPoint2d<T>& shankCenter,
                                                         const kxMatrix<double, 3, 3>& placement, measures::Units units,
                                                         double meshTolerance);
    /// The profile, which may be empty, as a rounded slab towards +Y for head side 1, else towards -Y; and from its
    /// right end on the shank, bevelled on that side.
    static MeshPointer CreateRoundShankHolderWithHead(const kx2dPolyLine<double>& holderProfile, std::int32_t headSide,
                                                      double shankWidth, double shankLength,
                                                      const kxTPoint2d<T>& shankCenter,
                                                      const kxMatrix<double, 3, 3>& placement, measures::Units units,
                                                      double meshTolerance);

    /// Also drops repeated points. kxcadcamException 2230 without a segment.
    static void CloseProfilePolyLine(kx2dPolyLine<double>& polyLine);
    /// How far from the axis of its own cylinder the slab of a head begins.
    static double GetHeadSlabOffset(double shankRadius, double headRadius);
    /// 0 for a half chord that doesn't fit.
    static double GetCircleSagitta(double radius, double halfChord);
};

extern template class kxGenericExtrudedToolHelper<float>;
extern template class kxGenericExtrudedToolHelper<double>;

} // namespace cadcam
