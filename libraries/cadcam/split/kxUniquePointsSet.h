#pragma once

#include "cadcam/geometry/bounds/kx2dBoundingBox.h"

#include <vector>

namespace cadcam
{

/// Points whose coordinates are made equal where they differ by no more than a tolerance. Each x, and
/// each y, takes the smallest value of its group; so points that come close become one, and points
/// that come close on one axis line up.
///
/// Points are inserted first, then the set is finalized, then it answers. A wrong order throws
/// kxException. Answers come sorted by y, then by x.
template <class T>
class kxUniquePointsSet
{
public:
    explicit kxUniquePointsSet(T tolerance) : m_tolerance(tolerance) {}

    void Insert(const kxTPoint2d<T>& point);
    void Finalize();

    /// What an inserted point has become. A point that wasn't inserted may throw, even next to one.
    kxTPoint2d<T> Find(const kxTPoint2d<T>& point) const;
    /// Those on the border are left out.
    std::vector<kxTPoint2d<T>> GetPointsInsideBox(const kx2dBoundingBox<T>& box) const;
    const std::vector<kxTPoint2d<T>>& GetAllPoints() const;

private:
    void MakeUniqueValues(std::vector<T>& values) const;
    T UnifyValue(T value, const std::vector<T>& values) const;
    void ValidateFinalization() const;

    std::vector<kxTPoint2d<T>> m_points; ///< as inserted; once finalized, unified and sorted
    bool m_finalized = false;
    T m_tolerance;
    std::vector<T> m_xValues; ///< the values that coordinates may take, ascending
    std::vector<T> m_yValues;
};

extern template class kxUniquePointsSet<float>;
extern template class kxUniquePointsSet<double>;

} // namespace cadcam
