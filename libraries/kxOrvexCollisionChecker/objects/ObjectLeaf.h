#pragma once

#include "cadcam/toolparts/kxToolPartDefinition.h"
#include "solid/adapters/kxCollObject.h"

#include <map>

/// For each depth threshold, a copy of a tool that is shrunk by that depth: where it collides, the tool reaches in
/// deeper.
using DepthObjects = std::map<double, collision::ObjectPointer>;

/// What events name as a component: a mesh, a shape, a whole tool, or one part of a tool.
struct ObjectLeaf
{
    using Placement = cadcam::kxMatrix<double, 4, 4>;

    ObjectLeaf(const misc::kxstring& id, const collision::ObjectPointer& object) : id(id), object(object) {}

    /// The depth objects go along, so that checks, which run in parallel, only read them.
    void Place(const Placement& placement) const
    {
        Place(*object, placement);
        for (const auto& [depth, shrunk] : depthObjects)
            Place(*shrunk, placement);
    }

    static void Place(collision::kxCollObject<double>& object, const Placement& placement)
    {
        object.SetPlacement(placement);
        object.UpdateTransform();
    }

    misc::kxstring id;
    collision::ObjectPointer object;
    unsigned int parts = cadcam::ALL_TOOL_PARTS;
    DepthObjects depthObjects;
};
