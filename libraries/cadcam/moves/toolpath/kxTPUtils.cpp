/*
 * Classifies a toolpath by whether the tool keeps its orientation throughout, within each pass, or
 * not even there. GetToolpathType takes the passes one by one and separates the links at both ends
 * from the sections between them. The sections between must agree with each other, while the
 * boundary links only decide whether the whole toolpath is fixed.
 */
#include "cadcam/moves/toolpath/kxTPUtils.h"

#include "cadcam/moves/cnc/MoveTolerance.h"

#include <algorithm>
#include <optional>

namespace cadcam::kxTPUtils
{

using Vector = kxCNCMove::Vector;

bool AreAllMovesOriented(const kxTPSection& section, const Vector& orientation)
{
    // True for a section without moves.
    return std::all_of(section.begin(), section.end(),
                       [&](const MovePointer& move)
                       { return move->GetOrientation().IsTolerantEqual(orientation, moveTolerance); });
}

bool AreAllSectionsOriented(const SectionList& sections, const Vector& orientation)
{
    return std::ranges::all_of(sections,
                               [&](const auto& section) { return AreAllMovesOriented(*section, orientation); });
}

bool ContainsSection(const kxTPSection& section, const SectionList& sections)
{
    // Compares addresses, because two different sections may have equal contents.
    return std::ranges::any_of(sections, [&](const auto& listed) { return listed.Get() == &section; });
}

std::list<std::pair<bool, SectionPointer>> GetSectionKindList(const kxTPPass& pass)
{
    std::list<std::pair<bool, SectionPointer>> kinds;
    for (const auto& slice : pass.GetContainers())
        for (const SectionPointer& section : slice->GetContainers())
            kinds.emplace_back(!GetSectionInfo(*section).isLink, section);
    return kinds;
}

SectionList GetBoundaryLinks(const kxTPPass& pass)
{
    SectionList links;
    // Stops at the first contour. For link A, a contour, link B and link C the two walks give A,
    // C, B. In a pass of links alone the first walk takes them all, and the check for listed
    // sections keeps the second from adding them again.
    const auto takeLinks = [&](auto entry, auto end)
    {
        for (; entry != end && !entry->first; ++entry)
            if (!ContainsSection(*entry->second, links))
                links.push_back(entry->second);
    };
    const auto kinds = GetSectionKindList(pass);
    takeLinks(kinds.begin(), kinds.end());
    takeLinks(kinds.rbegin(), kinds.rend());
    return links;
}

ToolpathType GetToolpathType(const kxToolPath& toolPath)
{
    if (toolPath.begin() == toolPath.end())
        throw misc::kxException(0, L"kxTPUtils::GetToolpathType -> Empty toolpath provided.");

    // This first move may belong to a boundary link.
    const Vector reference = (*toolPath.begin())->GetOrientation();
    bool isFixed = true;
    std::size_t orientedPasses = 0;
    for (const auto& pass : toolPath.GetContainers())
    {
        const SectionList links = GetBoundaryLinks(*pass);
        isFixed = isFixed && AreAllSectionsOriented(links, reference);

        std::optional<Vector> orientation;
        for (const auto& [isContour, section] : GetSectionKindList(*pass))
        {
            // An empty section has no first move to read an orientation from.
            if (ContainsSection(*section, links) || section->begin() == section->end())
                continue;
            if (!orientation)
                orientation = (*section->begin())->GetOrientation();
            // A change between the boundary links rules out both fixed results, so later passes
            // don't matter.
            if (!AreAllMovesOriented(*section, *orientation))
                return TOOLPATH_VARYING_ORIENTATION;
        }
        // A pass with no moves between its boundary links has no orientation and isn't counted.
        if (orientation)
        {
            ++orientedPasses;
            isFixed = isFixed && orientation->IsTolerantEqual(reference, moveTolerance);
        }
    }
    if (isFixed)
        return TOOLPATH_FIXED_ORIENTATION;
    // Two passes at (0, 0, 1) and (1, 0, 0) are fixed per pass. A single pass with a tilted
    // boundary link counts one oriented pass and is varying.
    return orientedPasses > 1 ? TOOLPATH_FIXED_ORIENTATION_PER_PASS : TOOLPATH_VARYING_ORIENTATION;
}

} // namespace cadcam::kxTPUtils
