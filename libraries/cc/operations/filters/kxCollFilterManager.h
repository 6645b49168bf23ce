#pragma once

#include "cc/operations/filters/CollFilterIf.h"

#include <array>

namespace cc
{

class CollOptMesh;

/// One filter for each part of a tool, so that each remembers where its own part collided.
class kxCollFilterManager
{
public:
    /// Cutting part, non-cutting part, arbor, holder, extender: the order of kxCollTool::GetParts.
    using Filters = std::array<misc::kxAutoPointer<CollFilterIf>, 5>;

    explicit kxCollFilterManager(Filters filters) : m_filters(std::move(filters)) {}
    /// With box-based filters on a mesh, which must outlive them.
    explicit kxCollFilterManager(const CollOptMesh& mesh);

    CollFilterIf& GetFilter(std::size_t part) const { return *m_filters[part]; }
    void ClearMarks();

private:
    Filters m_filters;
};

} // namespace cc
