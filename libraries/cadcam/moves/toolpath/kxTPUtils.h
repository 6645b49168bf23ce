#pragma once

#include "cadcam/moves/toolpath/kxToolPath.h"

/// How the tool is oriented along a toolpath. Orientations are the same when each coordinate agrees
/// within the moveTolerance; they aren't normalised.
namespace cadcam::kxTPUtils
{

enum ToolpathType
{
    TOOLPATH_FIXED_ORIENTATION = 1,
    TOOLPATH_FIXED_ORIENTATION_PER_PASS = 2,
    TOOLPATH_VARYING_ORIENTATION = 3
};

using SectionPointer = misc::kxAutoPointer<kxTPSection>;
using SectionList = std::list<SectionPointer>;

/// The links at either end of a pass may tilt without making it a varying one, if there are several
/// passes. misc::kxException for a toolpath without moves.
ToolpathType GetToolpathType(const kxToolPath& toolPath);

inline kxTPSection::iterator SectionBegin(const kxTPSection& section)
{
    return section.begin();
}

inline kxTPSection::iterator SectionEnd(const kxTPSection& section)
{
    return section.end();
}

bool AreAllMovesOriented(const kxTPSection& section, const kxCNCMove::Vector& orientation);
bool AreAllSectionsOriented(const SectionList& sections, const kxCNCMove::Vector& orientation);
/// Whether the list holds this very object.
bool ContainsSection(const kxTPSection& section, const SectionList& sections);

/// Every section of the pass, with whether it is a contour.
std::list<std::pair<bool, SectionPointer>> GetSectionKindList(const kxTPPass& pass);
/// The links before the first contour, then those behind the last one, from the back.
SectionList GetBoundaryLinks(const kxTPPass& pass);

} // namespace cadcam::kxTPUtils
