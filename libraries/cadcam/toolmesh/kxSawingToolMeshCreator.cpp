/*
 * Builds the blade of a chain saw as a loft, and sets the holder above it. GetOutline shrinks the
 * right half of the blade, Polygonize turns it into points of rising height, and CreateBladeMesh
 * mirrors them into four long edges. All this runs in the constructor, so unsuitable dimensions
 * throw there. GetMesh reads the tool again for the holder and merges the stored blade.
 */
#include "cadcam/toolmesh/kxSawingToolMeshCreator.h"

#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/mesh/kxMeshFactory.h"
#include "cadcam/toolmesh/ToolPartMeshes.h"
#include "cadcam/tools/PartBases.h"
#include "cadcam/tools/special/SawingTools.h"
#include "misc/errors/kxException.h"
#include "misc/math/kxFloatExceptionGuard.h"

#include <algorithm>
#include <numbers>

namespace cadcam
{

namespace
{

/// Half the width, and the height.
using Point = kxTPoint2d<double>;

constexpr double quarterTurn = std::numbers::pi / 2;
/// In offsets. Without a limit a taper that widens nearly flat would pull the top down through the whole blade.
constexpr double deepestTop = 2;

/// The right half of a blade that is shrunk by the offset: the arc of the nose, then straight from corner to corner.
struct BladeOutline
{
    Point noseCenter;
    double noseRadius;
    double noseSweep; ///< from its lowest point
    std::vector<Point> corners;
    double top;

    // A turn of 0 is the lowest point, and a quarter turn the outermost one, level with the
    // centre.
    Point GetNosePoint(double turn) const { return noseCenter + noseRadius * Point(std::sin(turn), -std::cos(turn)); }
};

/// Whether the flanks leave the nose along its tangents, in place of running up straight before they taper.
bool HasTangentFlanks(const kxChainSawTool& saw)
{
    return saw.GetLengthCheckFlag() != 0;
}

double GetHalfWidth(const kxChainSawTool& saw)
{
    const double half = saw.GetBladeWidth() / 2;
    // In mode 1 the blade is at least as wide as its nose: width 10 with corner radius 6 gives 6,
    // not 5.
    return saw.GetCornerRadiusMode() == 1 ? std::max(saw.GetCornerRadius(), half) : half;
}

/// Between the taper and the blade's axis; positive where the blade narrows upwards.
double GetFlankAngle(const kxChainSawTool& saw)
{
    const double narrowing = GetHalfWidth(saw) - saw.GetBladeUpperWidth() / 2;
    if (!HasTangentFlanks(saw))
    {
        const double taperLength = saw.GetBladeLength() - saw.GetStraightBladeLength();
        return taperLength > 0 ? std::atan(narrowing / taperLength) : 0;
    }
    // The flank is the tangent from the upper corner to the nose circle, and toUpperCorner runs
    // from that circle's centre. Its lean towards the axis and the angle between it and the
    // tangent add up. With radius 5, narrowing 5 and length 15 the corner is 10 straight above the
    // centre: asin(5 / 10) + 0 = 30 degrees. A corner inside the circle has no tangent.
    const double radius = saw.GetCornerRadius();
    const Point toUpperCorner(radius - narrowing, saw.GetBladeLength() - radius);
    if (radius > toUpperCorner.Length())
        throw misc::kxException(
            0, L" Tool can not be constructed. The upper tool width is to small for the choosen tool height. ");
    return std::asin(radius / toUpperCorner.Length()) + std::atan2(-toUpperCorner.x, toUpperCorner.y);
}

BladeOutline GetOutline(const kxChainSawTool& saw, double offset, double extension)
{
    const double length = saw.GetBladeLength();
    const double halfWidth = GetHalfWidth(saw), upperHalfWidth = saw.GetBladeUpperWidth() / 2;
    // An offset beyond the corner radius leaves a sharp corner.
    const double corner = std::max(saw.GetCornerRadius(), offset);
    // The lowest point is at the height of the offset in either case. Radius 2 and offset 0.5 give
    // a centre at 2 and a nose radius of 1.5; offset 3 gives a centre at 3 and radius 0.
    BladeOutline outline{{halfWidth - corner, corner}, corner - offset, quarterTurn, {}, length - offset + extension};

    if (saw.GetCornerRadius() >= length)
    {
        // The arc reaches the top before a quarter turn, so it stops at that height: radius 10,
        // length 5 and no offset give acos(0.5), or 60 degrees. An extension goes straight up from
        // there.
        outline.noseSweep = std::acos(std::clamp((corner - length + offset) / outline.noseRadius, -1.0, 1.0));
        outline.corners = {{outline.GetNosePoint(outline.noseSweep).x, outline.top}};
        return outline;
    }
    const double angle = GetFlankAngle(saw);
    // An extended blade that doesn't widen upwards loses its taper and keeps its full width to the
    // top.
    if (extension > 0 && halfWidth >= upperHalfWidth)
    {
        outline.corners = {{halfWidth - offset, outline.top}};
        return outline;
    }
    // The arc turns on past the quarter by the flank angle, so that it ends in the direction of
    // the flank.
    if (HasTangentFlanks(saw))
        outline.noseSweep += angle;
    else
        outline.corners.push_back({halfWidth - offset, saw.GetStraightBladeLength() - offset * std::tan(angle)});
    if (extension > 0)
        outline.corners.push_back({upperHalfWidth - offset, length});
    else
        outline.top = length - offset * std::min(std::tan((quarterTurn - angle) / 2), deepestTop);
    outline.corners.push_back({upperHalfWidth - offset, outline.top});
    return outline;
}

/// From the bottom upwards. Dimensions that contradict each other can't make it descend or pass the top.
std::vector<Point> Polygonize(const BladeOutline& outline, double tolerance)
{
    // Radius 5 and tolerance 0.01 give steps of about 0.127, so a quarter turn takes 13. With
    // radius 0 the quotient is infinite and the clamp makes the step half a turn; the equal points
    // that follow are dropped below.
    const double step = 2 * std::acos(std::clamp(1 - tolerance / outline.noseRadius, 0.0, 1.0));
    const int stepCount = static_cast<int>(std::clamp(std::ceil(outline.noseSweep / step), 2.0, 1e5));
    std::vector<Point> points;
    for (int i = 0; i <= stepCount; ++i)
        points.push_back(outline.GetNosePoint(outline.noseSweep * i / stepCount));
    points.insert(points.end(), outline.corners.begin(), outline.corners.end());

    std::vector<Point> rising{points.front()};
    for (Point point : points)
    {
        const Point last = rising.back();
        // A segment that crosses the top is cut there: from (4, 8) to (2, 12) with the top at 10
        // it ends in (3, 10).
        if (point.y > outline.top && last.y < outline.top)
            point = last + (point - last) * ((outline.top - last.y) / (point.y - last.y));
        // A smaller rise would be lost in float, and leave triangles without area.
        const double least = last.y * (1 + GeometryConstants<float>::relativeTolerance);
        // Once a point lies at the top, least is no longer below it and nothing more is added.
        if (point.y > least && least < outline.top)
            rising.push_back({point.x, std::min(point.y, outline.top)});
    }
    return rising;
}

template <class T>
misc::kxAutoPointer<kxTMesh<T>> CreateBladeMesh(const kxChainSawTool& saw, double tolerance, double offset,
                                                double extension)
{
    if (!(tolerance > GeometryConstants<T>::relativeTolerance))
        throw misc::kxException(0, L" Profile Tolerance must be greater than zero. ");
    const BladeOutline outline = GetOutline(saw, offset, extension);
    const double halfThickness = saw.GetBladeThickness() / 2 - offset;
    if (!(halfThickness >= 0))
        throw misc::kxException(0, L" Blade thickness is not big enough for the coll det tolernace.");
    const auto isInside = [](const Point& point) { return point.x >= 0; };
    // The outline starts at the height of the offset, so the top must be above that. A negative x
    // would make the right half overlap its mirror image.
    if (!(outline.top > offset && isInside(outline.noseCenter) && std::ranges::all_of(outline.corners, isInside)))
        throw misc::kxException(0, L" Lower/ upper blade width is not big enough for the coll det tolernace.");

    // The blade is the loft of its four long edges.
    const std::vector<Point> points = Polygonize(outline, tolerance);
    std::vector<kx3dPolyLine<T>> edges;
    // The sides go round the blade, so that neighbouring edges bound one face; another order would
    // loft across the diagonals. All four have the same number of points at the same heights.
    for (const Point& side : {Point(1, -1), Point(1, 1), Point(-1, 1), Point(-1, -1)})
    {
        auto& edge = edges.emplace_back().GetPoints();
        for (const Point& point : points)
            edge.emplace_back(T(side.x * point.x), T(side.y * halfThickness), T(point.y));
    }
    return kxMeshFactory<T>::CreateMeshFromSilhouettes(saw.GetUnits(), edges, false, CapsMode::Both, RevolutionAxis::Z,
                                                       0, 0);
}

} // namespace

template <class T>
kxSawingToolMeshCreator<T>::kxSawingToolMeshCreator(const kxSawingTool& tool, T tolerance, T offset,
                                                    std::uint32_t partMask, T extension)
    : m_tool(tool), m_tolerance(tolerance), m_offset(offset), m_extension(extension), m_partMask(partMask)
{
    // The nose radius is 0 where the offset reaches the corner radius, and Polygonize divides by
    // it. The guard lives until the constructor ends and so spans that division.
    const misc::kxFloatExceptionGuard silence(false);
    const auto* const saw = dynamic_cast<const kxChainSawTool*>(&tool);
    if (!saw)
        throw misc::kxException(0, L"kxSawingToolMeshCreator: Not implemented!");
    // Built whatever the part mask says, so a blade that can't be made throws even if only the
    // holder is wanted.
    m_blade = CreateBladeMesh<T>(*saw, tolerance, offset, extension);
}

template <class T>
misc::kxAutoPointer<kxTMesh<T>> kxSawingToolMeshCreator<T>::GetMesh()
{
    misc::kxAutoPointer<kxTMesh<T>> mesh(new kxTMesh<T>(m_tool.GetUnits()));
    if (m_partMask & HOLDER_PART)
    {
        const kxSolidDefinition<double>& holder = *m_tool.GetHolder().GetSolidDefinition();
        // The holder rises with the lengthened blade.
        const auto placement = MakeTranslationMatrix<T>({0, 0, T(GetHolderBase(m_tool)) + m_extension});
        *mesh = CreatePlacedPartMesh(holder, m_tool.GetUnits(), placement, m_offset, m_tolerance);
        // Set only when the holder is selected. The base class depends on T, so its member is
        // found only through this.
        this->m_isMeshGenerated = mesh->GetTriangleCount() > 0 && holder.GetKind() != SolidKind::Mesh;
    }
    // Comes after the holder, whose assignment replaces the whole mesh.
    if (m_partMask & CUTTING_PART)
        mesh->Merge(*m_blade);
    return mesh;
}

template class kxSawingToolMeshCreator<float>;
template class kxSawingToolMeshCreator<double>;

} // namespace cadcam
