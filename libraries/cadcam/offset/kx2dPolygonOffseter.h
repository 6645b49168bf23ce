#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <cstdint>
#include <vector>

namespace cadcam
{

/// Distances that change evenly with the height y of a profile.
template <class T>
struct kxOffsetGenerator
{
    bool positive = true; ///< which sign counts; distances of the other one become 0
    T fromOffset = 0;     ///< at height 0
    T toOffset = 0;       ///< as far above that as the profile is high

    /// Their sizes, one for each point. A profile without height has the first distance everywhere.
    std::vector<T> GenerateOffsets(const kx2dPolyLine<T>& polyLine) const;
    /// With their signs, from height 0 to the highest point. Where that is at 0, too, the first one everywhere.
    static std::vector<T> GenerateOffsetsFromZero(const kx2dPolyLine<T>& polyLine, T from, T to);
};

/// Offsets polylines, open or closed, to one side. The result is one contour of lines and arcs, which run as the
/// polylines do. Where these are open, or the offset falls apart, it has gaps. A point or distance that isn't finite
/// throws kxException.
template <class T, class G = kxOffsetGenerator<T>>
class kx2dPolygonOffseter
{
public:
    kx2dPolygonOffseter(std::int32_t positiveOffset, std::int32_t auxiliaryMode, std::int32_t crossoverHandling)
        : crossoverHandling(crossoverHandling), auxiliaryMode(auxiliaryMode), positiveOffset(positiveOffset)
    {
    }
    /// To the right for an offset that isn't negative, which is all that counts of it.
    explicit kx2dPolygonOffseter(T offset) : kx2dPolygonOffseter(offset >= 0, 1, 1) {}

    /// Every point of the result is at the distance from the polylines, and none closer; one arc goes round a corner.
    /// kxcadcamException 2181 for a negative distance. By next to nothing the segments come back as they are.
    misc::kxAutoPointer<kx2dContour<T>> Offset(const std::vector<kx2dPolyLine<T>>& polyLines, T distance) const;
    misc::kxAutoPointer<kx2dContour<T>> Offset(const kx2dPolyLine<T>& polyLine, T distance) const
    {
        return Offset(std::vector{polyLine}, distance);
    }
    /// The same, but a contour for every run without gaps.
    std::vector<kx2dContour<T>> OffsetToContours(const std::vector<kx2dPolyLine<T>>& polyLines, T distance) const;

    /// Each segment moves by the distances of its ends, across it; round a corner goes an arc of the distance there.
    /// What comes closer to a segment or a corner than the distance there is cut away. A closed polyline that doesn't
    /// cross itself gives closed runs. Arcs are split where they pass the direction of an axis. kxException for a
    /// single point.
    misc::kxAutoPointer<kx2dContour<T>> Offset(const kx2dPolyLine<T>& polyLine, const G& generator) const;

    std::int32_t crossoverHandling; ///< kxcadcamException 2180 for 0, which stands for a way that doesn't exist
    std::int32_t auxiliaryMode;     ///< has no effect
    std::int32_t positiveOffset;    ///< to the right of the way, else to its left

private:
    void CheckCrossoverHandling() const;
};

extern template struct kxOffsetGenerator<float>;
extern template struct kxOffsetGenerator<double>;
extern template class kx2dPolygonOffseter<float>;
extern template class kx2dPolygonOffseter<double>;

} // namespace cadcam
