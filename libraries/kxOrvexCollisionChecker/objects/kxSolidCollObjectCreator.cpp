/*
 * Builds the collision objects of a tool, shrunk by a tolerance and again by each deeper
 * threshold. CreateToolObjects settles the leaves, either the whole tool or one per part; the
 * later lists of objects follow that map's order and are matched to it by position. Solid shapes
 * are tried first, and meshes take over where shapes can't describe the tool. A null object tells
 * that nothing is left, unless the build of that leaf failed. Part flags on the inner leaves let
 * CreateDepthObjects mix parts of different depths. Single shapes and meshes take a path of their
 * own.
 */
#include "kxOrvexCollisionChecker/objects/kxSolidCollObjectCreator.h"

#include "kxOrvexCollisionChecker/kxOrvexCollisionCheckException.h"
#include "kxOrvexCollisionChecker/objects/NarrowParts.h"
#include "kxOrvexCollisionChecker/objects/ToolPartNames.h"
#include "misc/text/NumberText.h"
#include "platform/ParallelFor.h"
#include "platform/Threads.h"
#include "solid/adapters/kxCollGroup.h"
#include "solid/adapters/kxCollSolidObjectFactory.h"

#include <algorithm>
#include <bit>
#include <list>

using cadcam::kxTMesh;
using cadcam::PartsOf;
using cadcam::ToolPartFlag;
using misc::kxAutoPointer;
using misc::kxstring;
using Object = kxSolidCollObjectCreator::Object;

namespace
{

// With 29 depths CreateDepthObjects stays on one thread; with 30 it uses as many as there are
// processors.
constexpr std::size_t fewestDepthsInParallel = 30;
// Compared both with the diagonal of a mesh's box and with a point's distance from the origin.
constexpr float farthestInMachine = 1e5f;

[[noreturn]] void ThrowNothingLeft(const cadcam::kxTool& tool, const kxstring& id, double depth)
{
    // The box of the whole tool before shrinking, so that the message sets its size against the
    // depth that left nothing.
    cadcam::kxTool::Box box;
    tool.GetBoundingBox(box, cadcam::ALL_TOOL_PARTS);
    const kxstring detail = id + L", " + DescribeSize(box) + L", tolerance " + misc::ToString(depth, 4, true);
    throw kxCollisionCheckFormatException(kxOrvexCollisionCheckException::toleranceLargerThanTool, detail);
}

struct ShrunkLeaves
{
    // One for each leaf in the map's order; null where nothing is left and also where the build
    // failed, which only failedParts tells apart.
    std::vector<Object> objects;
    unsigned int failedParts = 0; ///< of which nobody knows what is left
};

/// A part that fails keeps no other from being built.
ShrunkLeaves TryCreateLeafObjects(const kxSolidCollObjectCreator::Tool& tool,
                                  const kxSolidCollObjectCreator::LeafMap& leaves, double approximationTolerance,
                                  double depth)
try
{
    return {kxSolidCollObjectCreator::CreateLeafObjects(tool, leaves, approximationTolerance, depth)};
}
catch (const misc::kxException&)
{
    // Ends the recursion: a leaf that fails alone gets a null object and its whole mask, so a leaf
    // for the whole tool reports all parts as failed.
    if (leaves.size() == 1)
        return {{nullptr}, leaves.begin()->first};
    // One exception loses the whole batch, so each leaf is built again alone. Going through the
    // map in order keeps the objects in line with their leaves.
    ShrunkLeaves result;
    for (const auto& leaf : leaves)
    {
        const ShrunkLeaves single = TryCreateLeafObjects(tool, {leaf}, approximationTolerance, depth);
        result.objects.push_back(single.objects.front());
        result.failedParts |= single.failedParts;
    }
    return result;
}

/// `make` gives the object of a part, under a name, or an empty pointer.
template <class Make>
Object CreateGroupOfParts(const kxstring& name, Make make)
{
    // The group is flat: leaves of each part's object are added directly, without the object that
    // held them.
    const kxAutoPointer group(new collision::kxCollGroup<double>);
    group->SetName(name);
    for (const ToolPartFlag part : PartsOf(cadcam::ALL_TOOL_PARTS))
        if (const Object object = make(part, kxSolidCollObjectCreator::GetPartLeafId(name, part)))
            for (const Object& leaf : collision::CollectLeaves(object))
            {
                // GetParts, GetHalfWidths and KeepParts find the parts of a finished object by
                // these flags alone.
                leaf->SetPartFlags(part);
                group->AddObject(leaf);
            }
    // Callers test for null to learn that nothing is left, so an empty group must not get out.
    return group->GetMembers().empty() ? nullptr : group;
}

/// None for an empty pointer.
unsigned int GetParts(const Object& object)
{
    unsigned int parts = 0;
    if (object)
        for (const Object& leaf : collision::CollectLeaves(object))
            parts |= leaf->GetPartFlags();
    return parts;
}

/// Half the narrower side of each part's box.
cadcam::ToolParts<double> GetHalfWidths(const Object& object)
{
    // Only X and Y count, not the length in Z: a part of 40 x 6 x 80 gives 3. A part without
    // leaves has no box and gives 0.
    cadcam::ToolParts<cadcam::kx3dBoundingBox<double>> boxes;
    for (const Object& leaf : collision::CollectLeaves(object))
        for (const ToolPartFlag part : PartsOf(leaf->GetPartFlags()))
            boxes[part].Extend(leaf->GetBoundingBox());
    return cadcam::MakeToolParts(
        [&](ToolPartFlag part)
        { return boxes[part].IsInitialized() ? std::min(boxes[part].GetSizeX(), boxes[part].GetSizeY()) / 2 : 0; });
}

/// The shrunk object, which may be empty, but with some parts as they are in the thicker one.
Object KeepParts(unsigned int parts, const Object& shrunk, const Object& thicker)
{
    // The new group refers to the leaves that exist already; nothing is built again. The two masks
    // are complements, so a leaf with a single flag comes from one side only. `thicker` must not
    // be null, `shrunk` may be.
    std::list<Object> leaves;
    const auto add = [&](const Object& object, unsigned int mask)
    {
        std::ranges::copy_if(collision::CollectLeaves(object), std::back_inserter(leaves),
                             [mask](const Object& leaf) { return (leaf->GetPartFlags() & mask) != 0; });
    };
    if (shrunk)
        add(shrunk, ~parts);
    add(thicker, parts);
    return solid::kxCollSolidObjectFactory().CreateGroup(leaves, (shrunk ? shrunk : thicker)->GetName());
}

} // namespace

ToolCollObjects kxSolidCollObjectCreator::CreateToolObjects(const Tool& tool, const kxstring& id,
                                                            double approximationTolerance, double tolerance,
                                                            bool componentsChecking, bool reportComponentsWithoutCheck,
                                                            const std::set<double>& thresholds)
{
    const auto create = [&](const LeafMap& leaves)
    {
        try
        {
            return CreateLeafObjects(tool, leaves, approximationTolerance, tolerance);
        }
        catch (misc::kxException& error)
        {
            // The id tells which tool failed. The plain rethrow keeps the exception's own type.
            error.GetMessageBits().emplace_back(0, id);
            throw;
        }
    };

    ToolCollObjects result;
    if (reportComponentsWithoutCheck && !componentsChecking)
    {
        // The tool is checked as a whole here, which would hide a part that shrinks to nothing.
        // The parts are therefore built once more one by one, just to find those without an
        // object.
        const LeafMap parts = GetLeafMap(tool, id, true);
        const std::vector<Object> objects = create(parts);
        auto object = objects.begin();
        for (const auto& [flag, leaf] : parts)
            if (!*object++)
                result.componentsWithoutObject.insert(leaf);
    }

    const LeafMap leaves = GetLeafMap(tool, id, componentsChecking);
    const std::vector<Object> objects = create(leaves);
    // Also true for an empty list, so a tool without any part ends here too.
    if (std::ranges::none_of(objects, [](const Object& object) { return bool(object); }))
        ThrowNothingLeft(*tool, id, tolerance);
    // Only thresholds deeper than the tolerance need objects of their own: with a tolerance of
    // 0.1, {0.05, 0.1, 0.5} leaves {0.5}.
    std::vector<DepthObjects> depthObjects = CreateDepthObjects(tool, leaves, objects, approximationTolerance,
                                                                {thresholds.upper_bound(tolerance), thresholds.end()});
    for (const auto& [parts, leafId] : leaves)
    {
        // Taken before the leaf is added, so it is the leaf's position in `objects` and
        // `depthObjects`.
        const std::size_t index = result.leaves.size();
        ObjectLeaf& leaf = result.leaves.emplace_back(leafId, objects[index]);
        leaf.parts = parts;
        leaf.depthObjects = std::move(depthObjects[index]);
        if (leaf.object)
            continue;
        // Some other leaf has an object, or the call would have thrown above. This one gets an
        // object made of no shapes in place of the null pointer.
        leaf.object = solid::kxCollSolidObjectFactory().CreateFromShapeList({}, {});
        if (reportComponentsWithoutCheck)
            result.componentsWithoutObject.insert(leafId);
    }
    return result;
}

Object kxSolidCollObjectCreator::CreateShapeObject(const kxAutoPointer<cadcam::kx3dShape<double>>& shape,
                                                   const kxstring& id)
{
    cadcam::kx3dShapeList<double> shapes;
    shapes.Add(shape);
    return solid::kxCollSolidObjectFactory().CreateFromShapeList(shapes, id);
}

Object kxSolidCollObjectCreator::CreateMeshObject(const kxAutoPointer<kxTMesh<float>>& mesh, const kxstring& id,
                                                  int threads)
{
    const kxTMesh<float>& source = *mesh;
    // Comes before any measuring: comparisons with NaN are false, so such a corner would pass for
    // a near one below.
    for (const cadcam::kxMeshTriangle<float>& triangle : source.GetTriangles())
        for (const std::uint32_t point : triangle.points)
            CheckFinite(source.GetPoint(point));
    const solid::kxCollSolidObjectFactory factory;
    // A wide mesh needn't be split: corners at x = -60000 and 60000 give a diagonal over the
    // limit, but each lies within it, so all triangles stay in the first pass.
    if (source.GetBoundingBox().GetDiagonal() <= farthestInMachine)
        return factory.CreateFromMesh(source, id, threads);

    // Triangles that reach out of any machine, as at a spoilt vertex, get a tree of their own: in one with the others
    // they would leave these no digits for their boxes.
    std::list<Object> parts;
    for (const bool isFar : {false, true})
    {
        // The copy keeps all points and loses only triangles, so the point indices stay valid. One
        // far corner makes the whole triangle far, and each triangle survives in just one of the
        // two passes.
        kxTMesh<float> part = source;
        std::erase_if(part.ChangeTriangles(),
                      [&](const cadcam::kxMeshTriangle<float>& triangle)
                      {
                          const auto isFarPoint = [&](std::uint32_t point)
                          { return source.GetPoint(point).Length() > farthestInMachine; };
                          return std::ranges::any_of(triangle.points, isFarPoint) != isFar;
                      });
        if (part.GetTriangleCount() > 0)
            parts.push_back(factory.CreateFromMesh(part, id, threads));
    }
    return factory.CreateGroup(parts, id);
}

auto kxSolidCollObjectCreator::GetLeafMap(const Tool& tool, const kxstring& id, bool perPart) -> LeafMap
{
    // CreateLeafObjects recognizes the undivided tool by this key.
    if (!perPart)
        return {{cadcam::ALL_TOOL_PARTS, id}};
    LeafMap leaves;
    // Parts the tool never had get no leaf and so are never reported as lost. The depth plays no
    // role here, so one map serves all depths.
    for (const ToolPartFlag part : PartsOf(cadcam::ALL_TOOL_PARTS))
        if (HasPart(*tool, part))
            leaves.emplace(part, GetPartLeafId(id, part));
    return leaves;
}

Object kxSolidCollObjectCreator::CreatePartObject(const Tool& tool, const kxstring& leaf, unsigned int partMask,
                                                  double approximationTolerance, double depth)
{
    if (!tool)
        return nullptr;
    const kxstring name = GetDepthObjectName(leaf, depth);
    // Shapes describe all parts of the mask or none: a single part that they can't describe turns
    // the whole object into meshes.
    if (const auto shapes = CreatePartShapes(*tool, partMask, approximationTolerance, depth))
        return CreateGroupFromShapes(*shapes, name);
    return CreateGroupFromMeshes(CreatePartMeshes(*tool, partMask, approximationTolerance, depth), name);
}

std::vector<Object> kxSolidCollObjectCreator::CreateLeafObjects(const Tool& tool, const LeafMap& leaves,
                                                                double approximationTolerance, double depth)
{
    if (leaves.contains(cadcam::ALL_TOOL_PARTS))
        return {CreatePartObject(tool, leaves.at(cadcam::ALL_TOOL_PARTS), cadcam::ALL_TOOL_PARTS,
                                 approximationTolerance, depth)};

    unsigned int wanted = 0;
    for (const auto& [flag, leaf] : leaves)
        wanted |= flag;
    const SeparatePartShapes shapes = CreateSeparatePartShapes(*tool, wanted, approximationTolerance, depth);
    // What stays in `wanted` needs a mesh. A part whose shape list is empty counts as described,
    // since the optional holds a value.
    for (const ToolPartFlag part : PartsOf(wanted))
        if (shapes[part])
            wanted &= ~unsigned(part);
    PartMeshes meshes;
    // Meshed in one call rather than part by part, as the pieces have to join without slits.
    if (wanted != 0)
        meshes = CreatePartMeshes(*tool, wanted, approximationTolerance, depth);

    std::vector<Object> objects;
    for (const auto& [flag, leaf] : leaves)
    {
        const ToolPartFlag part = ToolPartFromIndex(ToolPartToIndex(flag)); // throws for several
        const kxstring name = GetDepthObjectName(leaf, depth);
        // Filled for one part only, so that the group holds nothing of the other leaves.
        PartShapes ownShapes;
        PartMeshes ownMesh;
        if (shapes[part])
            ownShapes[part] = *shapes[part];
        ownMesh[part] = meshes[part];
        objects.push_back(shapes[part] ? CreateGroupFromShapes(ownShapes, name) : CreateGroupFromMeshes(ownMesh, name));
    }
    return objects;
}

std::vector<DepthObjects> kxSolidCollObjectCreator::CreateDepthObjects(const Tool& tool, const LeafMap& leaves,
                                                                       const std::vector<Object>& objects,
                                                                       double approximationTolerance,
                                                                       const std::set<double>& thresholds)
{
    // Ascending, as the set is sorted; the loop over depths below relies on it to fall back on the
    // next thinner shrinking.
    const std::vector<double> depths(thresholds.begin(), thresholds.end());
    // Starts with a null object for each leaf, which is the right result for depths that `build`
    // skips.
    std::vector<ShrunkLeaves> shrunk(depths.size(), {std::vector<Object>(leaves.size())});
    std::atomic<std::size_t> vanishedIndex = depths.size();
    const auto build = [&](std::size_t index)
    {
        // Once nothing is left at one depth, deeper ones can't leave anything either: if index 1
        // of 4 vanishes, 2 and 3 needn't be built.
        if (index > vanishedIndex)
            return;
        shrunk[index] = TryCreateLeafObjects(tool, leaves, approximationTolerance, depths[index]);
        // A failed part is null too but may well exist at that depth, so it must not stop the
        // deeper ones.
        if (shrunk[index].failedParts == 0 &&
            std::ranges::none_of(shrunk[index].objects, [](const Object& object) { return bool(object); }))
            vanishedIndex = index;
    };
    const unsigned threads = depths.size() >= fewestDepthsInParallel ? platform::GetProcessorCount() : 1;
    platform::ParallelFor(depths.size(), static_cast<int>(threads), 1, build);

    const cadcam::ToolParts<double> drawnRadii = GetRevolvedRadii(*tool);
    std::vector<DepthObjects> result(leaves.size());
    auto leafParts = leaves.begin();
    for (std::size_t leaf = 0; leaf < result.size(); ++leaf, ++leafParts)
    {
        // Carries the result from one depth to the next, beginning with the object at the
        // tolerance. A leaf without one keeps an empty list of depths.
        Object object = objects[leaf];
        if (!object)
            continue;
        // What isn't revolved may be flat. It shrinks to a sheet first, which still tells depths.
        cadcam::ToolParts<double> radii = drawnRadii, flatWidths{};
        const cadcam::ToolParts<double> halfWidths = GetHalfWidths(object);
        const bool isWhole = std::popcount(leafParts->first) > 1;
        // Each part is measured in one of two ways. A drawn radius of 10 with a half width of 25
        // counts as 25 in the whole tool, but stays 10 in a leaf of its own.
        for (const ToolPartFlag part : PartsOf(cadcam::ALL_TOOL_PARTS))
            if (radii[part] == 0)
                flatWidths[part] = halfWidths[part];
            else if (isWhole) // a recessed part's piece also holds what surrounds it
                radii[part] = std::max(radii[part], halfWidths[part]);
        for (std::size_t index = 0; index < depths.size(); ++index)
        {
            const auto& [next, failedParts] = shrunk[index];
            // The complement also sets bits that belong to no part; the mask of narrow parts drops
            // them.
            const unsigned int vanished = ~GetParts(next[leaf]);
            // A part narrow by its radius is kept even if something is left of it; the flat width
            // counts only once the part is gone.
            const unsigned int narrow =
                GetNarrowParts(radii, depths[index]) | (GetNarrowParts(flatWidths, depths[index]) & vanished);
            // The result is the thicker object of the next depth, so a part kept at several depths
            // in a row stays as it was before the first of them.
            object = KeepParts(narrow | failedParts, next[leaf], object);
            result[leaf].emplace(depths[index], object);
        }
    }
    return result;
}

kxstring kxSolidCollObjectCreator::GetPartLeafId(const kxstring& id, unsigned int flags)
{
    // Without an id even the whole tool is named by its parts, joined by " + "; otherwise they
    // follow the id in brackets.
    if (!id.empty() && flags == cadcam::ALL_TOOL_PARTS)
        return id;
    kxstring names;
    for (const ToolPartFlag part : PartsOf(flags))
        names += (names.empty() ? L"" : L" + ") + GetToolPartName(part);
    return id.empty() ? names : id + L" (" + names + L")";
}

kxstring kxSolidCollObjectCreator::GetDepthObjectName(const kxstring& leaf, double depth)
{
    return leaf + L", offset " + misc::ToString(depth, 4);
}

// The inverse of ToolPartToIndex; an index that belongs to no part throws.
ToolPartFlag kxSolidCollObjectCreator::ToolPartFromIndex(std::size_t index)
{
    for (const ToolPartFlag part : PartsOf(cadcam::ALL_TOOL_PARTS))
        if (cadcam::GetToolPartIndex(part) == index)
            return part;
    throw misc::kxException(0, L"Can not convert given index to ToolPartInformation!");
}

std::size_t kxSolidCollObjectCreator::ToolPartToIndex(unsigned int flag)
{
    // The whole mask must equal one part, so a combination of flags or 0 throws.
    for (const ToolPartFlag part : PartsOf(flag))
        if (flag == unsigned(part))
            return cadcam::GetToolPartIndex(part);
    throw misc::kxException(0, L"Can not convert given ToolPartInformation to index!");
}

Object kxSolidCollObjectCreator::CreateGroupFromShapes(const PartShapes& shapes, const kxstring& name)
{
    return CreateGroupOfParts(name,
                              [&](ToolPartFlag part, const kxstring& partName) {
                                  return solid::kxCollSolidObjectFactory().CreateFromShapeList(shapes[part], partName);
                              });
}

Object kxSolidCollObjectCreator::CreateGroupFromMeshes(const PartMeshes& meshes, const kxstring& name)
{
    const auto make = [&](ToolPartFlag part, const kxstring& partName)
    {
        // A part may have no mesh at all or one without triangles; both add nothing to the group.
        const bool isThere = meshes[part] && meshes[part]->GetTriangleCount() > 0;
        return isThere ? solid::kxCollSolidObjectFactory().CreateFromObject(*meshes[part], partName) : nullptr;
    };
    return CreateGroupOfParts(name, make);
}
