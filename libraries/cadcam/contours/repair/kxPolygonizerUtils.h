#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/space/kx3dContour.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "cadcam/polylines/kx3dGeometryPolygonizer.h"

#include <type_traits>
#include <vector>

namespace cadcam
{

/// How ContoursToPolyLines cleans a polyline.
template <class T>
struct PolyLineCleaning
{
    T chordTolerance;            ///< how far a chord may be from its arc
    T shortestSegment;           ///< shorter ones go
    bool removeParallelSegments; ///< merges segments that run along one line within the shortest length
};

/// One for each contour. Those that are nothing but a point, or run to a point and back, leave none.
template <class T>
std::vector<kx2dPolyLine<T>> ContoursToPolyLines(const std::vector<kx2dContour<T>>& contours,
                                                 const PolyLineCleaning<T>& cleaning);

/// Whether two of them meet.
template <class T>
bool AnyContoursIntersect(const std::vector<kx2dContour<T>>& contours);

class kxPolygonizerUtils
{
public:
    /// Polylines that stay within the tolerance of closed contours and don't cross, where chords would.
    /// Together they bound the same region by the even-odd rule. Contours that cross each other may be
    /// allowed to stay so. kxException when there are none.
    template <class T>
    static std::vector<kx2dPolyLine<T>>
    PolygonizeIntersectionFree(const std::vector<kx2dContour<T>>& contours, std::type_identity_t<T> tolerance,
                               bool removeParallelSegments, bool allowCrossingContours);

    // Of the plane or of space.

    /// Leaves out contours of less than two points, and groups without any other.
    template <class Contour, class T>
    static auto Polygonize(const std::vector<std::vector<Contour>>& groups, T tolerance)
    {
        using PolyLine = std::conditional_t<std::is_same_v<Contour, kx2dContour<T>>, kx2dPolyLine<T>, kx3dPolyLine<T>>;
        std::vector<std::vector<PolyLine>> result;
        for (const std::vector<Contour>& group : groups)
        {
            std::vector<PolyLine> polyLines;
            if constexpr (std::is_same_v<PolyLine, kx2dPolyLine<T>>)
                PolygonizeContours(group, polyLines, tolerance);
            else
                kx3dGeometryPolygonizer<T>::Polygonize(group, polyLines, tolerance);
            if (!polyLines.empty())
                result.push_back(std::move(polyLines));
        }
        return result;
    }

    template <class Contour>
    static std::vector<Contour> RemoveEmptyContours(std::vector<Contour> contours)
    {
        std::erase_if(contours, [](const Contour& contour) { return contour.GetElements().empty(); });
        return contours;
    }
    /// Also groups that have no other.
    template <class Contour>
    static std::vector<std::vector<Contour>> RemoveEmptyContours(std::vector<std::vector<Contour>> groups)
    {
        for (std::vector<Contour>& contours : groups)
            contours = RemoveEmptyContours(std::move(contours));
        std::erase_if(groups, [](const std::vector<Contour>& contours) { return contours.empty(); });
        return groups;
    }
};

} // namespace cadcam
