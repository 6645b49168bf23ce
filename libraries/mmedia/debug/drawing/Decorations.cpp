/*
 * Builds arrow heads and numbers beside line segments out of ordinary cylinders, cones and texts,
 * so they land in the current group and colour. The functions for point lists walk the segments
 * and hand each one to the function for a single line; geometry of the plane is lifted into space
 * first. The options and the label number are shared by the whole program, and of these two just
 * the number is atomic.
 */
#include "mmedia/debug/drawing/Decorations.h"

#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/geometry/shapes/kxCylinder.h"
#include "cadcam/geometry/shapes/kxTruncatedCone.h"
#include "cadcam/geometry/space/kx3dLine.h"
#include "cadcam/transform/To3dGeometry.h"

#include <atomic>
#include <string>

namespace debugTools::kxDebugGLView
{

using namespace cadcam;

namespace
{

constinit kxDecorationOptions decorationOptions;
constinit std::atomic<std::uint64_t> labelCounter = 1;

/// As a line in space, with its number from 1.
template <class T, template <class> class Point, class Action>
void ForEachSegment(const std::vector<Point<T>>& points, const Action& action)
{
    // Counting from 1 means that an empty list or a single point yields no call, without a size()
    // - 1 that would wrap around. Three points give the segments 1 and 2.
    for (std::size_t i = 1; i < points.size(); ++i)
        action(kx3dLine<T>(kxTPoint3d<T>(points[i - 1]), kxTPoint3d<T>(points[i])), i);
}

constexpr auto addArrow = [](const auto& segment, std::uint64_t) { AddDirectionArrow(segment); };
constexpr auto addNumber = [](const auto& segment, std::uint64_t number) { AddIndexLabel(segment, number); };

} // namespace

kxDecorationOptions& GetDecorationOptions()
{
    // A reference to the shared options, so a change made through it holds for later drawing
    // without a call of SetDecorationOptions.
    return decorationOptions;
}

void SetDecorationOptions(const kxDecorationOptions& options)
{
    decorationOptions = options;
}

std::uint64_t TakeLabelNumber()
{
    // The value before the increment is returned, so the first caller gets 1 and two threads can't
    // get the same number.
    return labelCounter++;
}

template <class T>
void AddDirectionArrow(const kx3dLine<T>& line)
{
    constexpr T radius = 3;
    constexpr T coneLength = 16;
    constexpr T wholeLength = T(18.4);
    const kxTPoint3d<T>& tip = line.GetEndPoint();
    const kxTPoint3d<T> direction = (tip - line.GetStartPoint()).GetNormalized();
    // On a line from x = 0 to x = 100 the shaft runs from 81.6 to 84 and the cone from there to
    // its point at 100. On a line shorter than 18.4 the arrow reaches back beyond the start.
    const kxTPoint3d<T> base = tip - coneLength * direction;
    Add(kxCylinder<T>(tip - wholeLength * direction, radius, base));
    Add(kxTruncatedCone<T>(base, radius, tip, 0));
}

template <class T>
void AddDirectionArrow(const kx2dLine<T>& line)
{
    AddDirectionArrow(To3dLine(line));
}

template <class T>
void AddDirectionArrows(const std::vector<kxTPoint3d<T>>& points)
{
    ForEachSegment(points, addArrow);
}

template <class T>
void AddDirectionArrows(const std::vector<kxTPoint2d<T>>& points)
{
    ForEachSegment(points, addArrow);
}

template <class T>
void AddIndexLabel(const kx3dLine<T>& line, std::uint64_t number)
{
    AddText(std::to_wstring(number), (line.GetStartPoint() + line.GetEndPoint()) / 2);
}

template <class T>
void AddIndexLabel(const kx2dLine<T>& line, std::uint64_t number)
{
    AddIndexLabel(To3dLine(line), number);
}

template <class T>
void AddSegmentNumbers(const std::vector<kxTPoint3d<T>>& points)
{
    ForEachSegment(points, addNumber);
}

template <class T>
void AddSegmentNumbers(const std::vector<kxTPoint2d<T>>& points)
{
    ForEachSegment(points, addNumber);
}

// The templates are defined here and not in the header, so other files can link just the types
// listed below.
#define KX_INSTANTIATE(T, Line, Point)                                                                                 \
    template void AddDirectionArrow(const Line<T>&);                                                                   \
    template void AddDirectionArrows(const std::vector<Point<T>>&);                                                    \
    template void AddIndexLabel(const Line<T>&, std::uint64_t);                                                        \
    template void AddSegmentNumbers(const std::vector<Point<T>>&);
KX_INSTANTIATE(float, kx2dLine, kxTPoint2d)
KX_INSTANTIATE(float, kx3dLine, kxTPoint3d)
KX_INSTANTIATE(double, kx2dLine, kxTPoint2d)
KX_INSTANTIATE(double, kx3dLine, kxTPoint3d)

} // namespace debugTools::kxDebugGLView
