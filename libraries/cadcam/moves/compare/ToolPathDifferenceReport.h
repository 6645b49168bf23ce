#pragma once

#include "cadcam/moves/toolpath/kxToolPath.h"

#include <vector>

namespace cadcam
{

enum ToolPathComparison : int
{
    toolPathsEqual = 0,
    movesWithinTolerance = 1, ///< as many moves, each near one of the other
    pathsWithinTolerance = 2, ///< the same way, cut into other moves or sections
    toolPathsDifferent = 3
};

/// Categories with a status ("Eq", "Tol", "Dif", "n/a") or with the differences found.
using DifferenceReport = std::vector<std::pair<misc::kxstring, misc::kxstring>>;

/// For each difference the moves that show it, numbered in the order of their positions.
using DifferenceMap = std::map<misc::kxstring, std::vector<std::uint64_t>>;

/// Pairs the moves that have the same position and orientation, in whatever order they come, and appends
/// to the report how they differ: in their sections' attributes ("attr"), their "type", their "feed",
/// and in being part of a "link". The moves left over decide about positions ("xyz") and orientations
/// ("abc"): pair by pair when both have as many, else as kxPolyLineSnakeCompare does.
ToolPathComparison CompareToolpaths(const kxToolPath& first, const kxToolPath& second, double positionTolerance,
                                    double axisTolerance, double cosineTolerance, double axisLength,
                                    DifferenceReport& report);

/// "difference:4-7;9;" for each entry. The last number always stands alone.
misc::kxstring DifferencesToText(const DifferenceMap& differences);

} // namespace cadcam
