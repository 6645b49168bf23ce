/*
 * Stores a grid of points as one flat list, line after line, and checks each index before reading.
 * The two direction lists also carry the grid's size: their lengths are the line count and the
 * points per line.
 */
#include "cadcam/geometry/space/kxTOrderedPntCloud.h"

#include "misc/errors/kxRangeException.h"

namespace cadcam
{

namespace
{

template <class T>
const T& GetChecked(const std::vector<T>& values, std::size_t index)
{
    // The exception is given the last valid index; for an empty list 0 stands in, as size() - 1
    // would wrap round.
    if (index >= values.size())
        throw misc::kxIdxRangeException<std::uint64_t>(values.empty() ? 0 : values.size() - 1, index);
    return values[index];
}

} // namespace

template <class T>
kxTOrderedPntCloud<T>::kxTOrderedPntCloud(std::size_t lineCount, std::size_t pointsPerLine, const Points& points,
                                          const Points& lineDirections, const Points& positionDirections)
    : m_points(points), m_lineDirections(lineDirections), m_positionDirections(positionDirections)
{
    // The counts may come from outside: with these two checked first their product can't overflow.
    if (lineDirections.size() != lineCount || positionDirections.size() != pointsPerLine ||
        points.size() != lineCount * pointsPerLine)
        throw misc::kxException(0, L"The points of an ordered point cloud must fill its lines.");
}

template <class T>
const kxTPoint3d<T>& kxTOrderedPntCloud<T>::GetPoint(std::size_t line, std::size_t position) const
{
    GetLineDirection(line);
    GetPositionDirection(position);
    return m_points[line * GetPointsPerLine() + position];
}

template <class T>
const kxTPoint3d<T>& kxTOrderedPntCloud<T>::GetLineDirection(std::size_t line) const
{
    return GetChecked(m_lineDirections, line);
}

template <class T>
const kxTPoint3d<T>& kxTOrderedPntCloud<T>::GetPositionDirection(std::size_t position) const
{
    return GetChecked(m_positionDirections, position);
}

template <class T>
const kx3dBoundingBox<T>& kxTOrderedPntCloud<T>::GetBoundingBox() const
{
    return m_box.Get(
        [this]
        {
            kx3dBoundingBox<T> box;
            // The points are fixed by the constructor, so the box can't go out of date.
            for (const kxTPoint3d<T>& point : m_points)
                box.Extend(point);
            return box;
        });
}

template class kxTOrderedPntCloud<float>;
template class kxTOrderedPntCloud<double>;

} // namespace cadcam
