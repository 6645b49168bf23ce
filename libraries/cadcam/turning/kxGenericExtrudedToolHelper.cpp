/*
 * Builds 2D insert outlines and 3D holder meshes. Diamond and trapezoid describe their corners as
 * arcs for MakeQuadrilateral and are then turned and shifted, while the drill is made of lines
 * alone. The holder functions shift the profile so that the cylinder's axis is at zero, let
 * MeshBar intersect the two and move the bar back, merge the bars and finish with PlaceInXZ.
 * Insert dimensions are checked before the formulas divide by sines and cosines.
 */
#include "cadcam/turning/kxGenericExtrudedToolHelper.h"

#include "cadcam/contours/boolean/PolygonBoolean.h"
#include "cadcam/contours/pieces/ContourBuilding.h"
#include "cadcam/contours/pieces/ElementBuilding.h"
#include "cadcam/mesh/MeshPlacement.h"
#include "cadcam/mesh/kxCylinderPolyLineIntersection.h"
#include "cadcam/tools/ToolChecks.h"
#include "cadcam/transform/kx2dTranslator.h"
#include "cadcam/turning/TurningGeometry.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>

namespace cadcam
{
namespace
{

using namespace turning;
using Mesh = kxTMesh<double>;

template <class T>
constexpr T epsilon = GeometryConstants<T>::relativeTolerance;
constexpr double unlimited = 1e308;

// Both ends are excluded because the half angle's sine is zero at 0 degrees and its cosine at 180,
// and the shapes divide by them.
template <class T>
bool IsBelowHalfTurn(const measures::kxAngleDegree<T>& angle)
{
    return angle.GetValue() > epsilon<T> && angle.GetValue() < 180 - epsilon<T>;
}

// Half the point angle lies between axis and flank, so radius 5 gives a height of 5 for 90 degrees
// and 2.89 for 120.
template <class T>
T GetPointHeight(T radius, const measures::kxAngleDegree<T>& pointAngle)
{
    return T(radius * CotDeg(pointAngle.GetValue() / 2.0));
}

template <class T>
kx2dContour<T> MakeLines(std::vector<kxTPoint2d<T>> corners)
{
    corners.push_back(corners.front());
    return kx2dContourUtils::MakeContourFromPolyLine(kx2dPolyLine<T>(std::move(corners)));
}

/// Where the outline of a quadrilateral that has grown turns round one of its corners.
template <class T>
struct Corner
{
    // The arc runs counter-clockwise from startAngle. It must end at the angle where the next
    // corner's arc begins, or the line between them isn't tangent; the four sweeps add up to 360.
    kxTPoint2d<T> center;
    T startAngle;
    T sweepAngle;
};

template <class T>
kx2dContour<T> MakeQuadrilateral(const std::array<Corner<T>, 4>& corners, T radius)
{
    // Also catches the slightly negative radius that validation lets through.
    if (radius <= epsilon<T>)
        return MakeLines<T>({corners[0].center, corners[1].center, corners[2].center, corners[3].center});
    // The arcs are made first, since the line after each needs the start of the next; the modulo
    // leads the last line back to the first arc.
    std::vector<typename kx2dContour<T>::Element> arcs;
    for (const Corner<T>& corner : corners)
        arcs.emplace_back(new kx2dArc<T>(corner.center, radius, corner.startAngle, corner.sweepAngle));
    kx2dContour<T> contour;
    for (std::size_t i = 0; i < arcs.size(); ++i)
    {
        contour.AddGeometry(arcs[i]);
        contour.AddGeometry(MakeLine(arcs[i]->GetEndPoint(), arcs[(i + 1) % arcs.size()]->GetStartPoint()));
    }
    return contour;
}

// The condition follows "assure" directly, so it has to bring its own leading space or comma.
void AssureForTrapezoid(bool isValid, const std::wstring& condition)
{
    if (!isValid)
        throw misc::kxException(0, (L"Cannot create trapezoid! Please assure" + condition + L"!").c_str());
}

// The placements passed in rely on profile x and y becoming X and Z, with the heights along Y.
Mesh MeshBar(const PolyLine& profile, double tolerance, double radius, double height1, double height2,
             const kxMatrix<double, 4, 4>& placement, measures::Units units)
{
    misc::kxAutoPointer<Mesh> mesh;
    intersect::kxCylinderPolyLineIntersection(profile, tolerance, radius, height1, height2, unlimited, unlimited)
        .GetResultingMesh(mesh);
    mesh->SetUnits(units, true);
    mesh->Transform(placement);
    return std::move(*mesh);
}

// Spreads a matrix of the plane over X and Z and leaves Y alone: m[2] and m[5] land in the X and Z
// rows of the last column.
misc::kxAutoPointer<Mesh> PlaceInXZ(Mesh holder, const kxMatrix<double, 3, 3>& m)
{
    PlaceMesh(holder,
              kxMatrix<double, 4, 4>({m[0], 0, m[1], m[2], 0, 1, 0, 0, m[3], 0, m[4], m[5], m[6], 0, m[7], m[8]}));
    return misc::kxAutoPointer<Mesh>(new Mesh(std::move(holder)));
}

} // namespace

template <class T>
kx2dContour<T> kxGenericExtrudedToolHelper<T>::CreateCircularToolContour(const T& diameter)
{
    ValidateCircularToolDiameter(diameter);
    const T radius = diameter / 2;
    kx2dContour<T> contour;
    contour.AddGeometry(typename kx2dContour<T>::Element(new kx2dArc<T>({radius, radius}, radius, 0, 360)));
    return contour;
}

template <class T>
kx2dContour<T>
kxGenericExtrudedToolHelper<T>::CreateDiamondToolContour(const T& noseRadius, const T& diameter, const Angle& noseAngle,
                                                         const Angle& rotationAngle, T translationX, T translationY)
{
    ValidateDiamondToolParameters(noseRadius, diameter, noseAngle);
    const T nose = noseAngle.GetValue();
    const T side = 180 - nose;
    const T x = diameter / 2 / CosDeg(nose / 2);
    const T y = diameter / 2 / SinDeg(nose / 2);
    kx2dContour<T> contour =
        MakeQuadrilateral<T>({Corner<T>{{0, 0}, 270 - side / 2, side}, Corner<T>{{x, y}, 360 - nose / 2, nose},
                              Corner<T>{{0, 2 * y}, 90 - side / 2, side}, Corner<T>{{-x, y}, 180 - nose / 2, nose}},
                             noseRadius);
    // The side to the right of the nose rises at 90 - nose / 2 degrees, so this lays it on +x
    // before the caller's rotation counts.
    RotateAndTranslateContour(contour, rotationAngle.GetValue() + nose / 2 - 90, translationX, translationY);
    return contour;
}

// Radius 5, length 30 and 90 degrees give the corners (5, 0), (10, 5), (10, 30), (0, 30) and (0,
// 5). Validation keeps the point's height below the length.
template <class T>
kx2dContour<T> kxGenericExtrudedToolHelper<T>::CreateDrillToolContour(const T& radius, const T& length,
                                                                      const Angle& pointAngle)
{
    ValidateDrillToolParameters(radius, length, pointAngle);
    const T point = GetPointHeight(radius, pointAngle);
    return MakeLines<T>({{radius, 0}, {2 * radius, point}, {2 * radius, length}, {0, length}, {0, point}});
}

template <class T>
kx2dContour<T> kxGenericExtrudedToolHelper<T>::CreateTrapezoid(T horizontalLength, T verticalHeight, Angle sideAngle1,
                                                               Angle sideAngle2, T cornerRadius, Angle rotationAngle,
                                                               T translationX, T translationY)
{
    const T left = sideAngle1.GetValue();
    const T right = sideAngle2.GetValue();
    AssureForTrapezoid(SinDeg(left) > epsilon<T>, L" 0 < sideAngle1 < 180");
    AssureForTrapezoid(SinDeg(right) > epsilon<T>, L" 0 < sideAngle2 < 180");
    AssureForTrapezoid(verticalHeight > epsilon<T>, L" verticalHeight > 0");
    AssureForTrapezoid(horizontalLength > epsilon<T>, L" horizontalLength > 0");
    AssureForTrapezoid(horizontalLength >= 2 * cornerRadius - epsilon<T>, L" horizontalLength >= 2 * cornerRadius");
    AssureForTrapezoid(verticalHeight >= 2 * cornerRadius - epsilon<T>, L" verticalHeight >= 2 * cornerRadius");

    // From here on the sizes are those between the arc centres. Length 20, height 10, radius 1 and
    // two angles of 45 give width 18, height 8, topLeft 8 and topRight 10.
    const T width = horizontalLength - 2 * cornerRadius;
    const T height = verticalHeight - 2 * cornerRadius;
    const T topLeft = height * T(CotDeg(left));
    const T topRight = width - height * T(CotDeg(right));
    // Keeps the sides from crossing: with 45 degrees at both ends and width 10 they meet at height
    // 5, which is allowed, and cross at 6.
    AssureForTrapezoid(topLeft - epsilon<T> <= topRight, L", that point 4 is left of point 3");
    // The third arc starts where the second ends, at 450 - right degrees; the choice keeps that
    // start below 360: 30 for right 60, 330 for right 120.
    kx2dContour<T> contour = MakeQuadrilateral<T>(
        {Corner<T>{{0, 0}, left + 90, 180 - left}, Corner<T>{{width, 0}, 270, 180 - right},
         Corner<T>{{topRight, height}, (right > 90 ? 450 : 90) - right, right}, Corner<T>{{topLeft, height}, 90, left}},
        cornerRadius);
    RotateAndTranslateContour(contour, rotationAngle.GetValue(), translationX, translationY);
    return contour;
}

// The right-hand factor acts first; in the other order the shift would be turned, too.
template <class T>
void kxGenericExtrudedToolHelper<T>::RotateAndTranslateContour(kx2dContour<T>& contour, T angle, T translationX,
                                                               T translationY)
{
    contour = kx2dContourTransformationVisitor<T>::TransformContour(
        contour, Make2dTranslationMatrix<T>({translationX, translationY}) * Make2dRotationMatrix(angle));
}

template <class T>
void kxGenericExtrudedToolHelper<T>::ValidateCircularToolDiameter(T diameter)
{
    Require(diameter > epsilon<T>, kxcadcamException::invalidCircularToolDiameter);
}

template <class T>
void kxGenericExtrudedToolHelper<T>::ValidatePolygonizingTolerance(T tolerance)
{
    Require(tolerance > epsilon<T>, kxcadcamException::invalidPolygonizingTolerance);
}

template <class T>
void kxGenericExtrudedToolHelper<T>::ValidateDiamondToolParameters(T noseRadius, T diameter, const Angle& noseAngle)
{
    Require(noseRadius >= -epsilon<T>, kxcadcamException::invalidDiamondNoseRadius);
    Require(diameter > epsilon<T>, kxcadcamException::invalidDiamondDiameter);
    Require(IsBelowHalfTurn(noseAngle), kxcadcamException::invalidDiamondNoseAngle);
}

template <class T>
void kxGenericExtrudedToolHelper<T>::ValidateDrillToolParameters(T radius, T length, const Angle& pointAngle)
{
    Require(radius > epsilon<T>, kxcadcamException::invalidDrillRadius);
    Require(length > epsilon<T>, kxcadcamException::invalidDrillLength);
    Require(IsBelowHalfTurn(pointAngle), kxcadcamException::invalidDrillAngle);
    // Comes last, since GetPointHeight relies on the angle checked above.
    Require(GetPointHeight(radius, pointAngle) + epsilon<T> < length, kxcadcamException::invalidDrillCombination);
}

// Cuts the shank's cylinder to what the profile and the shank's box have in common. An empty
// profile throws kxException, a single point the kxcadcamException of CloseProfilePolyLine.
template <class T>
auto kxGenericExtrudedToolHelper<T>::CreateRoundShankHolderWithoutHead(const PolyLine& holderProfile,
                                                                       double shankDiameter, double shankLength,
                                                                       const kxTPoint2d<T>& shankCenter,
                                                                       const kxMatrix<double, 3, 3>& placement,
                                                                       measures::Units units, double meshTolerance)
    -> MeshPointer
{
    if (holderProfile.GetPoints().empty())
        throw misc::kxException(0, L"Cannot create a holder from an empty holderProfile in "
                                   L"cadcam::kxGenericExtrudedToolHelper<T>::CreateRoundShankHolderWithoutHead");
    // Puts the shank's axis at y = 0, where box and cylinder are centred; MeshBar's placement adds
    // shankCenter.y again.
    PolyLine profile = kx2dTranslator::Translate(holderProfile, {0, -shankCenter.y});
    CloseProfilePolyLine(profile);
    const double radius = shankDiameter / 2;
    const kx2dBoundingBox<double> shank({shankCenter.x - shankLength / 2, -radius},
                                        {shankCenter.x + shankLength / 2, radius});
    const std::vector<PolyLine> pieces = BooleanOperation(
        std::vector{profile}, std::vector{kx2dContourUtils::BoxToPolyLine(shank)}, PolygonOperation::Intersection);
    Require(!pieces.empty(), kxcadcamException::emptyPolyLineHasNoEnds);

    Mesh holder(units);
    // The intersection can leave several pieces. The added tolerance keeps the bar's ends clear of
    // the cylinder's surface.
    for (const PolyLine& piece : pieces)
        holder.Merge(MeshBar(piece, meshTolerance, radius, -radius - meshTolerance, radius + meshTolerance,
                             MakeTranslationMatrix<double>({0, 0, shankCenter.y}), units));
    return PlaceInXZ(std::move(holder), placement);
}

// The head is a slice of a cylinder along X, as thick as the profile's box is high. The shank
// follows from the head's right end, or has its full length when there is no head.
template <class T>
auto kxGenericExtrudedToolHelper<T>::CreateRoundShankHolderWithHead(const PolyLine& holderProfile,
                                                                    std::int32_t headSide, double shankWidth,
                                                                    double shankLength,
                                                                    const kxTPoint2d<T>& shankCenter,
                                                                    const kxMatrix<double, 3, 3>& placement,
                                                                    measures::Units units, double meshTolerance)
    -> MeshPointer
{
    const double side = headSide == 1 ? 1 : -1;
    const double radius = shankWidth / 2;
    double shankStart = shankCenter.x - shankLength / 2;
    Mesh holder(units);
    if (!holderProfile.GetPoints().empty())
    {
        const kx2dBoundingBox<double>& box = holderProfile.GetBoundingBox();
        const double headRadius = box.GetSizeY() / 2;
        const double middle = box.min.y + headRadius;
        const double offset = GetHeadSlabOffset(radius, headRadius);
        const double clearance = shankWidth / 300; // from the centre plane
        // At the distance offset from its axis the cylinder is narrower by the sagitta on both
        // sides. Moving it by that much brings the edge nearer the shank back to the edge of the
        // box.
        const double towardsShank = (middle > shankCenter.y ? -1 : 1) * GetCircleSagitta(headRadius, offset);
        // The heights count from the cylinder's axis. The placement takes the offset off again,
        // which leaves the slab between clearance and radius + clearance on the head's side.
        holder = MeshBar(kx2dTranslator::Translate(holderProfile, {0, -middle}), meshTolerance, headRadius,
                         side * (clearance + offset), side * (radius + clearance + offset),
                         MakeTranslationMatrix<double>({0, -side * offset, middle + towardsShank}), units);
        shankStart = box.max.x;
    }

    // The far end stays put: with centre 50 and length 100 it is at 100, so a head reaching to 30
    // leaves 70.
    const double length = shankCenter.x + shankLength / 2 - shankStart;
    // On a shank shorter than its radius the slope still ends within the length.
    const double bevel = std::min(radius, length);
    const PolyLine shank = MakePolygon({{0, 0}, {bevel, bevel}, {length, bevel}, {length, -radius}, {0, -radius}});
    holder.Merge(MeshBar(shank, meshTolerance, 0, -unlimited, unlimited,
                         MakeTranslationMatrix<double>({shankStart, 0, shankCenter.y}) *
                             MakeRotationMatrix<double, 4>({1, 0, 0}, side * 90),
                         units));
    return PlaceInXZ(std::move(holder), placement);
}

template <class T>
void kxGenericExtrudedToolHelper<T>::CloseProfilePolyLine(PolyLine& polyLine)
{
    Require(polyLine.GetPoints().size() > 1, kxcadcamException::emptyPolyLineHasNoEnds);
    polyLine = MakePolygon(polyLine.GetPoints());
}

// For a head radius no smaller than the shank's, a circle of the head radius, its centre drawn
// back by this much in both directions, passes through the ends of a quarter of the shank's
// circle. Shank 10 and head 20 give 8.23, as 18.23² + 8.23² is about 20².
template <class T>
double kxGenericExtrudedToolHelper<T>::GetHeadSlabOffset(double shankRadius, double headRadius)
{
    if (shankRadius <= roundingTolerance || headRadius <= roundingTolerance)
        return 0;
    const double half = shankRadius * shankRadius / 2;
    // The max keeps the root real for a head much smaller than the shank, the abs keeps the offset
    // from going negative.
    return std::abs(std::sqrt(std::max(0.0, headRadius * headRadius - half)) - std::sqrt(half)) * std::sqrt(0.5);
}

// Radius 5 and half chord 3 give 5 - 4 = 1.
template <class T>
double kxGenericExtrudedToolHelper<T>::GetCircleSagitta(double radius, double halfChord)
{
    return std::abs(halfChord) < radius - roundingTolerance
               ? radius - std::sqrt(radius * radius - halfChord * halfChord)
               : 0;
}

// The members are defined in this .cpp, so the helper links for these two types only.
template class kxGenericExtrudedToolHelper<float>;
template class kxGenericExtrudedToolHelper<double>;

} // namespace cadcam
