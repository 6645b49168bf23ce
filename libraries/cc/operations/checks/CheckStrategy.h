#pragma once

#include "cc/convert/tool/kxCollTool.h"
#include "cc/operations/filters/kxCollFilterManager.h"
#include "cc/operations/mesh/CollOptMesh.h"
#include "cc/primitives/shapes/kxCollMesh.h"

namespace cc
{

/// What all ways of checking a tool against a mesh have in common. They walk the tool's parts from the tip upwards, ask
/// each part's filter for the triangles nearby, and check the part's primitives against those. A mesh primitive checks
/// itself instead, and is alone in its vector.
///
/// A strategy changes the tool's placement and the filters, so it belongs to one thread at a time.
class CheckStrategy
{
public:
    using FilterManager = misc::kxAutoPointer<kxCollFilterManager>;

    /// The mesh is that of the filters and must outlive the strategy.
    CheckStrategy(const CollOptMesh& mesh, const FilterManager& filters) : m_mesh(mesh), m_filters(filters) {}

protected:
    enum class Wanted
    {
        FirstPart,
        AllParts
    };

    /// The mask of the parts of a placed tool that collide. collides(primitive, filter of its part) tells it for all
    /// primitives but meshes.
    template <class Collides>
    std::uint32_t FindParts(kxCollTool& tool, Wanted wanted, const Collides& collides) const
    {
        std::uint32_t mask = 0;
        const auto parts = tool.GetParts();
        for (std::size_t i = 0; i < parts.size() && (mask == 0 || wanted == Wanted::AllParts); ++i)
            if (parts[i]->active && IsPartColliding(*parts[i], m_filters->GetFilter(i), collides))
                mask |= 1u << i;
        return mask;
    }

    /// Whether a primitive collides with a triangle of the query that the filter has been set to.
    bool TouchesFiltered(const kxCollPrimitiveGeo& primitive, CollFilterIf& filter) const;

    const CTriang& GetCurrent(CollFilterIf& filter) const { return m_mesh.GetTriangles()[filter.GetCurrent()]; }
    /// Null for other kinds.
    static kxCollMesh* AsMesh(kxCollPrimitiveGeo& primitive);

    const CollOptMesh& m_mesh;
    FilterManager m_filters;

private:
    template <class Collides>
    static bool IsPartColliding(kxCollToolPart& part, CollFilterIf& filter, const Collides& collides)
    {
        for (kxPrimitiveVector& vector : part.vectors)
            for (const auto& primitive : vector)
                if (kxCollMesh* mesh = AsMesh(*primitive); mesh ? mesh->Check().collides : collides(*primitive, filter))
                    return true;
        return false;
    }
};

} // namespace cc
