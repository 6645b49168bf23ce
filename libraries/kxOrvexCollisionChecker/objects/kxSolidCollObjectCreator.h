#pragma once

#include "cadcam/geometry/shapes/kx3dShape.h"
#include "kxOrvexCollisionChecker/objects/ObjectLeaf.h"
#include "kxOrvexCollisionChecker/objects/ToolPartGeometry.h"

#include <set>
#include <vector>

struct ToolCollObjects
{
    std::vector<ObjectLeaf> leaves;                   ///< from the tip upwards
    std::set<misc::kxstring> componentsWithoutObject; ///< parts of which nothing is left at the tolerance
};

/// Turns what a host registers into collision objects.
///
/// A tool is built for a depth: shrunk by it, so that it collides where the real one reaches in deeper. It takes the
/// first of three roads that leads through: exact shapes from its primitives, cylinders and cones along its profile,
/// or the meshes of its parts. Only the last is a surface; the others are solid.
class kxSolidCollObjectCreator
{
public:
    using Tool = misc::kxAutoPointer<const cadcam::kxTool>;
    using Object = collision::ObjectPointer;

    /// One leaf for the whole tool, or one for each part that it has. kxCollisionCheckFormatException 191 when nothing
    /// of the tool is left at the tolerance.
    static ToolCollObjects CreateToolObjects(const Tool& tool, const misc::kxstring& id, double approximationTolerance,
                                             double tolerance, bool componentsChecking,
                                             bool reportComponentsWithoutCheck, const std::set<double>& thresholds);
    static Object CreateShapeObject(const misc::kxAutoPointer<cadcam::kx3dShape<double>>& shape,
                                    const misc::kxstring& id);
    /// misc::kxException for a point that isn't finite or an index outside. Up to so many threads work on a large mesh.
    static Object CreateMeshObject(const misc::kxAutoPointer<cadcam::kxTMesh<float>>& mesh, const misc::kxstring& id,
                                   int threads = 1);

    /// The ids of the leaves, by their part flags.
    using LeafMap = std::map<unsigned int, misc::kxstring>;
    static LeafMap GetLeafMap(const Tool& tool, const misc::kxstring& id, bool perPart);

    /// Empty when nothing of the parts is left.
    static Object CreatePartObject(const Tool& tool, const misc::kxstring& leaf, unsigned int partMask,
                                   double approximationTolerance, double depth);
    /// The same for every leaf, in their order. What the parts have in common is made once.
    static std::vector<Object> CreateLeafObjects(const Tool& tool, const LeafMap& leaves, double approximationTolerance,
                                                 double depth);
    /// For each leaf, from its object at the tolerance. Parts that are too narrow for a threshold, or can't be built
    /// for it, stay as they were for the one before. Many thresholds are built in parallel.
    static std::vector<DepthObjects> CreateDepthObjects(const Tool& tool, const LeafMap& leaves,
                                                        const std::vector<Object>& objects,
                                                        double approximationTolerance,
                                                        const std::set<double>& thresholds);

    /// "T1 (Arbor Part + Holder Part)"; "T1" for all parts.
    static misc::kxstring GetPartLeafId(const misc::kxstring& id, unsigned int flags);
    /// "T1, offset 0.0100".
    static misc::kxstring GetDepthObjectName(const misc::kxstring& leaf, double depth);
    /// Both throw misc::kxException for what is no single part.
    static cadcam::ToolPartFlag ToolPartFromIndex(std::size_t index);
    static std::size_t ToolPartToIndex(unsigned int flag);

    /// Every leaf of the group carries the flag of its part. Empty when there is nothing to put in.
    static Object CreateGroupFromShapes(const PartShapes& shapes, const misc::kxstring& name);
    static Object CreateGroupFromMeshes(const PartMeshes& meshes, const misc::kxstring& name);
};
