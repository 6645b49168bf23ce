#pragma once

#include "cadcam/moves/compare/kxTPIndexedContour.h"

/// Finds the moves that cut where another toolpath doesn't, by their positions alone. It doesn't matter
/// where a closed contour starts or which way a contour runs. They get a
/// kxToolPathVisualDifferenceMarker; links are not compared.
namespace cadcam
{

/// Pairs the contours in their order; of those left over every move differs. A move that has an entry in
/// its map keeps it as it is.
void CompareContourLists(const IndexedContours& first, const IndexedContours& second, double tolerance,
                         MarkerMap& firstMarkers, MarkerMap& secondMarkers);

/// Pairs the contours of either toolpath forwards and backwards, and appends the marks of the pairing
/// with the fewest to those that are there.
void MarkToolPathContourDifferences(const kxToolPath& first, const kxToolPath& second, double tolerance,
                                    MarkerMap& firstMarkers, MarkerMap& secondMarkers);

} // namespace cadcam
