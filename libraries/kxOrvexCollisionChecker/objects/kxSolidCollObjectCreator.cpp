#include "kxOrvexCollisionChecker/objects/kxSolidCollObjectCreator.h"

#include "cadcam/mesh/kxMinVolumeBoxFinder.h"
#include "kxOrvexCollisionChecker/kxOrvexCollisionCheckException.h"
#include "kxOrvexCollisionChecker/objects/ToolPartNames.h"
#include "misc/text/NumberText.h"
#include "platform/ParallelFor.h"
#include "platform/Threads.h"
#include "solid/adapters/kxCollGroup.h"
#include "solid/adapters/kxCollSolidObjectFactory.h"

#include <algorithm>
#include <cmath>

using cadcam::kxTMesh;
using misc::kxAutoPointer;
using misc::kxstring;
using Object = kxSolidCollObjectCreator::Object;

namespace
{

constexpr std::size_t fewestDepthsInParallel = 30;

[[noreturn]] void ThrowNothingLeft(const kxstring& leaf)
{
    throw kxCollisionCheckFormatException(kxOrvexCollisionCheckException::toleranceLargerThanTool, leaf);
}

bool IsNearIdentity(const cadcam::kxMatrix<double, 4, 4>& matrix)
{
    return std::ranges::equal(matrix.values, cadcam::kxMatrix<double, 4, 4>().values,
                              [](double a, double b) { return std::abs(a - b) <= 1e-5; });
}

/// `make` gives the object of the part with an index, under a name, or an empty pointer.
template <class Make>
Object CreateGroupOfParts(const kxstring& name, Make make)
{
    const kxAutoPointer group(new collision::kxCollGroup<double>);
    group->SetName(name);
    for (std::size_t index = 0; index < namedToolParts.size(); ++index)
    {
        const cadcam::ToolPartFlag flag = namedToolParts[index].flag;
        if (const Object part = make(index, kxSolidCollObjectCreator::GetPartLeafId(name, flag)))
            for (const Object& leaf : collision::CollectLeaves(part))
            {
                leaf->SetPartFlags(flag);
                group->AddObject(leaf);
            }
    }
    return group->GetMembers().empty() ? nullptr : group;
}

} // namespace

ToolCollObjects kxSolidCollObjectCreator::CreateToolObjects(const Tool& tool, const kxstring& id,
                                                            double approximationTolerance, double tolerance,
                                                            bool componentsChecking, bool reportComponentsWithoutCheck,
                                                            const std::set<double>& thresholds)
{
    ToolCollObjects result;
    if (reportComponentsWithoutCheck && !componentsChecking)
        for (const auto& [parts, leaf] : GetLeafMap(tool, id, approximationTolerance, true))
            if (!CreatePartObject(tool, leaf, parts, approximationTolerance, tolerance))
                result.componentsWithoutObject.insert(leaf);

    bool isAnythingLeft = false;
    for (const auto& [parts, leafId] : GetLeafMap(tool, id, approximationTolerance, componentsChecking))
    {
        ObjectLeaf& leaf = result.leaves.emplace_back(
            leafId, CreatePartObject(tool, leafId, parts, approximationTolerance, tolerance));
        leaf.parts = parts;
        leaf.depthObjects = CreateDepthObjects(tool, leafId, parts, approximationTolerance, thresholds);
        if (leaf.object)
        {
            isAnythingLeft = true;
            continue;
        }
        leaf.object = solid::kxCollSolidObjectFactory().CreateFromShapeList({}, {});
        if (reportComponentsWithoutCheck)
            result.componentsWithoutObject.insert(leafId);
    }
    if (!isAnythingLeft)
        ThrowNothingLeft(id);
    return result;
}

Object kxSolidCollObjectCreator::CreateShapeObject(const kxAutoPointer<cadcam::kx3dShape<double>>& shape,
                                                   const kxstring& id)
{
    cadcam::kx3dShapeList<double> shapes;
    shapes.Add(shape);
    return solid::kxCollSolidObjectFactory().CreateFromShapeList(shapes, id);
}

Object kxSolidCollObjectCreator::CreateMeshObject(const kxAutoPointer<kxTMesh<float>>& mesh, const kxstring& id)
{
    const kxTMesh<float>& source = *mesh;
    for (const cadcam::kxMeshTriangle<float>& triangle : source.GetTriangles())
        for (const std::uint32_t point : triangle.points)
            CheckFinite(source.GetPoint(point));
    kxTMesh<double> copy(source.GetUnits());
    CopyMeshData(source, copy);

    // A mesh that was modelled askew gets tighter boxes when it is turned straight and placed back.
    const cadcam::kxMatrix<double, 4, 4> straighten(
        cadcam::kxMinVolumeBoxFinder<float>().FindMinVolumeRotation(source));
    if (IsNearIdentity(straighten))
        return solid::kxCollSolidObjectFactory().CreateFromObject(copy, id);
    copy.Transform(straighten);
    return solid::kxCollSolidObjectFactory().CreateFromObject(copy, straighten.GetInverse(), id);
}

std::map<unsigned int, kxstring> kxSolidCollObjectCreator::GetLeafMap(const Tool& tool, const kxstring& id,
                                                                      double approximationTolerance, bool perPart)
{
    if (!perPart)
        return {{cadcam::ALL_TOOL_PARTS, id}};
    std::map<unsigned int, kxstring> leaves;
    for (const NamedToolPart& part : namedToolParts)
        if (HasPartGeometry(*tool, part.flag, approximationTolerance))
            leaves.emplace(part.flag, GetPartLeafId(id, part.flag));
    return leaves;
}

bool kxSolidCollObjectCreator::HasPartGeometry(const cadcam::kxTool& tool, unsigned int flag,
                                               double approximationTolerance)
{
    return CreatePartMesh(tool, flag, approximationTolerance, 0)->GetTriangleCount() > 0;
}

Object kxSolidCollObjectCreator::CreatePartObject(const Tool& tool, const kxstring& leaf, unsigned int partMask,
                                                  double approximationTolerance, double depth)
{
    if (!tool)
        return nullptr;
    const kxstring name = GetDepthObjectName(leaf, depth);
    if (const auto shapes = CreatePartShapes(*tool, partMask, approximationTolerance, depth))
        return CreateGroupFromShapes(*shapes, name);

    Object group = CreateGroupFromMeshes(CreatePartMeshes(*tool, partMask, approximationTolerance, depth), name);
    if (!group)
        ThrowNothingLeft(leaf);
    return group;
}

DepthObjects kxSolidCollObjectCreator::CreateDepthObjects(const Tool& tool, const kxstring& leaf, unsigned int partMask,
                                                          double approximationTolerance,
                                                          const std::set<double>& thresholds)
{
    const std::vector<double> depths(thresholds.begin(), thresholds.end());
    std::vector<Object> objects(depths.size());
    std::atomic<std::size_t> failedIndex = depths.size();
    const auto build = [&](std::size_t index)
    {
        if (index > failedIndex)
            return;
        try
        {
            objects[index] = CreatePartObject(tool, leaf, partMask, approximationTolerance, depths[index]);
        }
        catch (const misc::kxException&)
        {
            // Shrunk that far, the tool is no body any more.
        }
        if (!objects[index])
            failedIndex = index;
    };
    const unsigned threads = depths.size() >= fewestDepthsInParallel ? platform::GetProcessorCount() : 1;
    platform::ParallelFor(depths.size(), static_cast<int>(threads), 1, build);

    DepthObjects result;
    for (std::size_t index = 0; index < depths.size() && objects[index]; ++index)
        result.emplace(depths[index], objects[index]);
    return result;
}

kxstring kxSolidCollObjectCreator::GetPartLeafId(const kxstring& id, unsigned int flags)
{
    if (!id.empty() && flags == cadcam::ALL_TOOL_PARTS)
        return id;
    kxstring names;
    for (const NamedToolPart& part : namedToolParts)
        if (flags & part.flag)
            names += (names.empty() ? L"" : L" + ") + part.getName();
    return id.empty() ? names : id + L" (" + names + L")";
}

kxstring kxSolidCollObjectCreator::GetDepthObjectName(const kxstring& leaf, double depth)
{
    return leaf + L", offset " + misc::ToString(depth, 4);
}

cadcam::ToolPartFlag kxSolidCollObjectCreator::ToolPartFromIndex(std::size_t index)
{
    if (index >= namedToolParts.size())
        throw misc::kxException(0, L"Can not convert given index to ToolPartInformation!");
    return namedToolParts[index].flag;
}

std::size_t kxSolidCollObjectCreator::ToolPartToIndex(unsigned int flag)
{
    for (std::size_t index = 0; index < namedToolParts.size(); ++index)
        if (flag == static_cast<unsigned int>(namedToolParts[index].flag))
            return index;
    throw misc::kxException(0, L"Can not convert given ToolPartInformation to index!");
}

Object kxSolidCollObjectCreator::CreateGroupFromShapes(const PartShapes& shapes, const kxstring& name)
{
    return CreateGroupOfParts(name,
                              [&](std::size_t index, const kxstring& partName) {
                                  return solid::kxCollSolidObjectFactory().CreateFromShapeList(shapes[index], partName);
                              });
}

Object kxSolidCollObjectCreator::CreateGroupFromMeshes(const PartMeshes& meshes, const kxstring& name)
{
    const auto make = [&](std::size_t index, const kxstring& partName)
    {
        const bool isThere = meshes[index] && meshes[index]->GetTriangleCount() > 0;
        return isThere ? solid::kxCollSolidObjectFactory().CreateFromObject(*meshes[index], partName) : nullptr;
    };
    return CreateGroupOfParts(name, make);
}
