#pragma once

#include "cadcam/geometry/bounds/kxPublishedValue.h"
#include "cadcam/geometry/space/kx3dObject.h"

#include <cstddef>
#include <vector>

namespace cadcam
{

/// A grid of points in lines of equal length.
template <class T>
class kxTOrderedPntCloud : public kx3dObject<T>
{
public:
    using Points = std::vector<kxTPoint3d<T>>;

    /// The points line by line, a direction for each line and one for each position along the lines.
    /// kxException when their numbers disagree.
    kxTOrderedPntCloud(std::size_t lineCount, std::size_t pointsPerLine, const Points& points,
                       const Points& lineDirections, const Points& positionDirections);

    void AcceptVisitor(kx3dObjectVisitor<T>& visitor) const override { visitor.Visit(*this); }

    std::size_t GetLineCount() const { return m_lineDirections.size(); }
    std::size_t GetPointsPerLine() const { return m_positionDirections.size(); }

    /// An index outside throws misc::kxIdxRangeException.
    const kxTPoint3d<T>& GetPoint(std::size_t line, std::size_t position) const;
    const kxTPoint3d<T>& GetLineDirection(std::size_t line) const;
    const kxTPoint3d<T>& GetPositionDirection(std::size_t position) const;

    const kx3dBoundingBox<T>& GetBoundingBox() const override;

private:
    Points m_points;
    Points m_lineDirections;
    Points m_positionDirections;
    kxPublishedValue<kx3dBoundingBox<T>> m_box;
};

extern template class kxTOrderedPntCloud<float>;
extern template class kxTOrderedPntCloud<double>;

} // namespace cadcam
