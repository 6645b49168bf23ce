/*
 * Clips a point's height profile to a range of heights. The derived motion supplies pieces on
 * which the height only rises or only falls; each is cut where it crosses a bound, and neighbours
 * that meet within the range are joined.
 */
#include "cc/prof/motion/Motion.h"

#include "cc/prof/ProfMath.h"

#include <algorithm>

namespace prof
{

int Motion::HeightRangeIntervals(const double* point, double t0, double t1, double low, double high,
                                 HeightInterval* intervals) const
{
    constexpr double tolerance = 1e-9;

    double parameters[maxHeightPieces + 1];
    double heights[maxHeightPieces + 1];
    const int pieces = HeightProfile(point, t0, t1, parameters, heights);
    int count = 0;
    for (int i = 0; i < pieces; ++i)
    {
        const double from = heights[i];
        const double to = heights[i + 1];
        // What touches the range only at a bound, from outside, isn't in it.
        if (std::max(from, to) <= low + tolerance
                ? std::min(from, to) < low - tolerance
                : std::min(from, to) >= high - tolerance && std::max(from, to) > high + tolerance)
            continue;
        // Where the height passes a bound, or the piece's end when it stays within the range there.
        const auto boundary = [&](int end, double& parameter, double& height)
        {
            parameter = parameters[end];
            height = heights[end];
            if (height >= low - tolerance && height <= high + tolerance)
                return;
            // The test above has dropped pieces that don't reach past this bound, so the height
            // differences at the piece's ends have opposite signs and bracket one root. With a
            // range of 0 to 10, a piece from -5 to 15 is entered at height 0 and left at 10.
            height = height < low ? low : high;
            parameter = FindRoot([&](double t) { return HeightAt(point, t) - height; }, parameters[i], from - height,
                                 parameters[i + 1], to - height, tolerance, 1e-12);
        };
        HeightInterval piece;
        boundary(i, piece.entry, piece.entryHeight);
        boundary(i + 1, piece.exit, piece.exitHeight);
        // Exact equality works because both pieces copy the same parameter when their shared end
        // lies in the range.
        if (count > 0 && intervals[count - 1].exit == piece.entry)
        {
            intervals[count - 1].exit = piece.exit;
            intervals[count - 1].exitHeight = piece.exitHeight;
        }
        else
            intervals[count++] = piece;
    }
    return count;
}

} // namespace prof
