#include "kxOrvexCollisionChecker/objects/ToolPartGeometry.h"

#include "cadcam/approximations/MillForWire.h"
#include "cadcam/approximations/ToolProfileOffset.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "cadcam/toolmesh/RevolveProfile.h"
#include "cadcam/toolmesh/kxRevolvedToolMeshCreator.h"
#include "cadcam/toolmesh/kxToolMeshCreator.h"
#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cadcam/tools/revolved/MillingTools.h"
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
    const cc::kxTolerance precision(measures::Units::METRIC, std::abs(depth) <= 1e-12 ? 0.01 : 0.2 * std::abs(depth));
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
    const kxRevolvedToolMeshCreator<double> plain(request.tool, tolerance, 0, parts);
    kx2dPolyLine<double> outline;
    for (const kxTPoint3d<double>& point : plain.GetProfile().GetPoints())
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

/// A tool is shrunk as a whole and then cut into its parts, so that no slit opens between them. It grows part by
/// part, so that what a shoulder gains belongs to its own part.
template <Profile (*getProfile)(const Request&, unsigned int)>
PartShapes ShapesAlongProfile(const Request& request)
{
    const bool shrinks = request.depth > 0;
    const Profile whole = shrinks ? getProfile(request, ALL_TOOL_PARTS) : Profile();
    PartShapes shapes;
    for (std::size_t index = 0; index < shapes.size(); ++index)
    {
        const ToolPartFlag flag = namedToolParts[index].flag;
        if (!(request.partMask & flag))
            continue;
        if (!shrinks)
            RevolveBetween(getProfile(request, flag), -infinity, infinity, shapes[index]);
        else if (kxTool::Box box; request.tool.GetBoundingBox(box, flag).IsInitialized())
            RevolveBetween(whole, flag == CUTTING_PART ? -infinity : box.min.z, box.max.z, shapes[index]);
    }
    return shapes;
}

bool IsRevolved(const kxToolPartDefinition<double>& part)
{
    return dynamic_cast<const kxRevolvedSolidDefinition<double>*>(part.GetSolidDefinition().Get());
}

std::optional<PartShapes> CreateRevolvedPartShapes(const Request& request)
{
    const bool hasProfile = (!(request.partMask & HOLDER_PART) || IsRevolved(request.tool.GetHolder())) &&
                            (!(request.partMask & ARBOR_PART) || IsRevolved(request.tool.GetArbor()));
    if (!hasProfile)
        return std::nullopt;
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
    }
    return std::nullopt;
}

} // namespace

std::optional<PartShapes> CreatePartShapes(const kxTool& tool, unsigned int partMask, double approximationTolerance,
                                           double depth)
{
    if (IsWireTool(tool))
        return CreatePartShapes(MakeMillForWire<kxEndMill>(kxToolCaster::CastToWire(tool)), partMask,
                                approximationTolerance, depth);
    if (!IsRevolvedTool(tool))
        return std::nullopt;
    return CreateRevolvedPartShapes({kxToolCaster::CastToRevolved(tool), partMask, approximationTolerance, depth});
}

PartMeshes CreatePartMeshes(const kxTool& tool, unsigned int partMask, double approximationTolerance, double depth)
{
    PartMeshes meshes;
    for (std::size_t index = 0; index < meshes.size(); ++index)
        if (const ToolPartFlag flag = namedToolParts[index].flag; partMask & flag)
            meshes[index] = CreatePartMesh(tool, flag, approximationTolerance, depth);
    JoinPartMeshes(meshes, depth);
    return meshes;
}

misc::kxAutoPointer<kxTMesh<double>> CreatePartMesh(const kxTool& tool, unsigned int flag,
                                                    double approximationTolerance, double depth)
{
    // Its mesh is the cutting body, whichever part is asked for.
    if (IsSpeedShapeTool(tool) && flag != CUTTING_PART)
        return misc::kxAutoPointer(new kxTMesh<double>(tool.GetUnits()));
    kxToolMeshCreator<double> creator(approximationTolerance, depth, flag);
    tool.AcceptVisitor(creator);
    return creator.GetMesh();
}
