#include "kxOrvexCollisionChecker/objects/ToolPartGeometry.h"

#include "cadcam/approximations/ToolProfileOffset.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "cadcam/toolmesh/RevolveProfile.h"
#include "cadcam/toolmesh/kxRevolvedToolMeshCreator.h"
#include "cadcam/toolmesh/kxToolMeshCreator.h"
#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cadcam/tools/generic/kxGenericRevolvedTool.h"
#include "cadcam/tools/visitors/kxToolCaster.h"
#include "cadcam/tools/visitors/kxToolTypeQuery.h"
#include "cadcam/transform/kxRevolveProfileSrv.h"
#include "cc/convert/describe/kxCollGeoAdapterVisitor.h"
#include "cc/convert/tool/kxCollTool.h"
#include "kxOrvexCollisionChecker/kxOrvexCollisionCheckException.h"
#include "kxOrvexCollisionChecker/objects/ToolPartNames.h"

#include <algorithm>
#include <cmath>
#include <limits>

using namespace cadcam;

namespace
{

/// In the xz plane, from the axis upwards to the axis.
using Profile = kx3dPolyLine<double>;

constexpr double infinity = std::numeric_limits<double>::infinity();

struct Request
{
    const kxRevolvedTool& tool;
    unsigned int partMask;
    double approximationTolerance;
    double depth;
};

cc::kxCollTool BuildCollTool(const Request& request)
{
    const double depth = request.depth;
    const cc::kxTolerance precision(measures::Units::METRIC,
                                    GetPrimitivePrecision(0.2 * depth, request.approximationTolerance));
    const auto part = [&](unsigned int flag)
    { return cc::kxCollToolPartSettings(precision, -depth, -depth, -depth, (request.partMask & flag) != 0); };
    const cc::kxCollToolSettings settings(part(HOLDER_PART), part(ARBOR_PART), part(NON_CUTTING_PART),
                                          part(CUTTING_PART), part(0), 0, (request.partMask & CUTTING_PART) != 0);
    cc::kxCollTool collTool(request.tool, settings);
    collTool.SetPosition(cc::kxFrame());
    return collTool;
}

PartShapes ShapesOfPrimitives(const Request& request)
{
    const cc::kxCollTool collTool = BuildCollTool(request);
    PartShapes shapes;
    for (std::size_t index = 0; index < shapes.size(); ++index)
        cc::ToolPartToShapes(shapes[index], *collTool.GetParts()[index]);
    return shapes;
}

/// By the rules of the tool's class. They shrink part by part and bridge the slits, which is off near the seams.
Profile GetShrunkProfile(const Request& request, unsigned int parts)
{
    return kxRevolvedToolMeshCreator<double>(request.tool, request.approximationTolerance, request.depth, parts)
        .GetProfile();
}

/// The true offset of the outline.
Profile GetOffsetProfile(const Request& request, unsigned int parts)
{
    if (request.depth + 1e-12 >= request.tool.GetDiameter() / 2)
        throw kxOrvexCollisionCheckException(kxOrvexCollisionCheckException::toleranceLargerThanTool);
    const double tolerance = request.approximationTolerance;
    const Profile plain = kxRevolvedToolMeshCreator<double>(request.tool, tolerance, 0, parts).GetProfile();
    kx2dPolyLine<double> outline;
    for (const kxTPoint3d<double>& point : plain.GetPoints())
        AddPointIfDistinct(outline, {point.x, point.z});
    return ToRevolveProfile<double>(kx2dGeometryPolygonizer<double>::ToPolyLine(
        OffsetToolProfilePolyLine(outline, tolerance, request.depth, false), tolerance));
}

/// Cylinders and cones for what lies between two heights. Throws where the profile descends there.
void RevolveBetween(const Profile& profile, double bottom, double top, kx3dShapeList<double>& shapes)
{
    const std::vector<kxTPoint3d<double>>& points = profile.GetPoints();
    for (std::size_t i = 1; i < points.size(); ++i)
    {
        const kxTPoint3d<double>& from = points[i - 1];
        const kxTPoint3d<double>& to = points[i];
        const double fromHeight = std::clamp(from.z, bottom, top);
        const double toHeight = std::clamp(to.z, bottom, top);
        if (fromHeight == toHeight)
            continue;
        Profile piece;
        for (const double height : {fromHeight, toHeight})
            AddPointIfDistinct(piece, {std::lerp(from.x, to.x, (height - from.z) / (to.z - from.z)), 0, height});
        kxRevolveProfileSrv<double>::RevolveToShapes(piece, shapes);
    }
}

/// From bottom to top. A generic tool may have several cutting and non-cutting parts, in turns.
std::vector<std::pair<double, double>> GetHeightsOfPart(const kxRevolvedTool& tool, ToolPartFlag flag)
{
    std::vector<std::pair<double, double>> heights;
    kxTool::Box box;
    const auto* const generic = dynamic_cast<const kxGenericRevolvedTool*>(&tool);
    if (generic && (flag == CUTTING_PART || flag == NON_CUTTING_PART))
    {
        for (const auto& [part, base] : generic->GetShaft().GetPartPlacements(flag))
            if (part->GetSolidDefinition()->GetBoundingBox(box).IsInitialized())
                heights.emplace_back(base + box.min.z, base + box.max.z);
    }
    else if (tool.GetBoundingBox(box, flag).IsInitialized())
        heights.emplace_back(flag == CUTTING_PART ? -infinity : box.min.z, box.max.z);
    return heights;
}

/// A tool is shrunk as a whole and then cut into its parts, so that no slit opens between them. It grows part by
/// part, so that what a shoulder gains belongs to its own part.
template <Profile (*getProfile)(const Request&, unsigned int)>
PartShapes ShapesAlongProfile(const Request& request)
{
    const bool shrinks = request.depth > 0;
    // A neighbour that is built on another road may leave the seam to this part.
    const double overlap = request.partMask == ALL_TOOL_PARTS ? 0 : request.depth;
    const Profile whole = shrinks ? getProfile(request, ALL_TOOL_PARTS) : Profile();
    PartShapes shapes;
    for (std::size_t index = 0; index < shapes.size(); ++index)
    {
        const ToolPartFlag flag = namedToolParts[index].flag;
        if (!(request.partMask & flag))
            continue;
        if (!shrinks)
            RevolveBetween(getProfile(request, flag), -infinity, infinity, shapes[index]);
        else
            for (const auto& [bottom, top] : GetHeightsOfPart(request.tool, flag))
                RevolveBetween(whole, bottom - overlap, top + overlap, shapes[index]);
    }
    return shapes;
}

bool IsRevolved(const kxToolPartDefinition<double>& part)
{
    return part.GetSolidDefinition()->GetKind() == SolidKind::Revolved;
}

std::optional<PartShapes> CreateRevolvedPartShapes(const Request& request)
{
    const bool hasProfile = IsRevolved(request.tool.GetHolder()) && IsRevolved(request.tool.GetArbor());
    for (const auto road :
         {ShapesOfPrimitives, ShapesAlongProfile<GetOffsetProfile>, ShapesAlongProfile<GetShrunkProfile>})
    {
        try
        {
            return road(request);
        }
        catch (const misc::kxException&)
        {
            // The next road is tried, and after these the meshes, whose failure reaches the host.
        }
        // A profile that leaves out a part would end short of it.
        if (!hasProfile)
            break;
    }
    return std::nullopt;
}

} // namespace

double GetPrimitivePrecision(double wanted, double approximationTolerance)
{
    constexpr double usual = 0.01;
    if (std::abs(wanted) > 1e-12)
        return std::abs(wanted);
    return approximationTolerance > 0 ? std::min(usual, approximationTolerance) : usual;
}

std::optional<PartShapes> CreatePartShapes(const kxTool& tool, unsigned int partMask, double approximationTolerance,
                                           double depth)
{
    if (!IsRevolvedTool(tool))
        return std::nullopt;
    return CreateRevolvedPartShapes({kxToolCaster::CastToRevolved(tool), partMask, approximationTolerance, depth});
}

PartMeshes CreatePartMeshes(const kxTool& tool, unsigned int partMask, double approximationTolerance, double depth)
{
    const auto isWanted = [&](std::size_t index) { return (partMask & namedToolParts[index].flag) != 0; };
    PartMeshes meshes;
    for (std::size_t index = 0; index < meshes.size(); ++index)
    {
        try
        {
            meshes[index] = CreatePartMesh(tool, namedToolParts[index].flag, approximationTolerance, depth);
        }
        catch (const misc::kxException&)
        {
            // The others only tell where the slits are.
            if (isWanted(index))
                throw;
        }
    }
    // The top of a saw's blade drops by up to twice the depth.
    JoinPartMeshes(meshes, IsSawingTool(tool) ? 1.5 * depth : depth);
    for (std::size_t index = 0; index < meshes.size(); ++index)
        if (!isWanted(index))
            meshes[index] = nullptr;
    return meshes;
}

misc::kxAutoPointer<kxTMesh<double>> CreatePartMesh(const kxTool& tool, unsigned int flag,
                                                    double approximationTolerance, double depth)
{
    kxToolMeshCreator<double> creator(approximationTolerance, depth, flag);
    tool.AcceptVisitor(creator);
    return creator.GetMesh();
}
