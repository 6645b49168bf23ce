/*
 * Searches step by step for a turn that shrinks a mesh's axis-aligned box. A step looks along one
 * axis, lays a rectangle of least area round the hull of the projected points, and turns about
 * that axis until the rectangle is upright. Steps are chained by matrix products, each found from
 * the points as the former one left them, while BestRotation keeps the smallest box. The result is
 * a good rotation, not a proven minimum.
 */
#include "cadcam/mesh/kxMinVolumeBoxFinder.h"

#include "misc/math/kxFloatExceptionGuard.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{

namespace
{

template <class T>
using Matrix = kxMatrix<T, 4, 4>;
template <class T>
using Points = std::vector<kxTPoint3d<T>>;

template <class T>
Points<T> Transform(Points<T> points, const Matrix<T>& matrix)
{
    for (kxTPoint3d<T>& point : points)
        point.Transform(matrix);
    return points;
}

template <class T>
bool IsNearIdentity(const Matrix<T>& matrix)
{
    const Matrix<T> identity;
    return std::equal(matrix.values.begin(), matrix.values.end(), identity.values.begin(),
                      [](T a, T b) { return std::abs(a - b) <= T(1e-5); });
}

template <class T>
class BestRotation
{
public:
    BestRotation(const Points<T>& points, T volume) : m_points(points), m_volume(volume) {}

    /// Returns the turned points.
    Points<T> Try(const Matrix<T>& rotation)
    {
        // The rotation is the whole turn from the mesh's own position, not a step from the last
        // try, since the original points are turned afresh.
        Points<T> turned = Transform(m_points, rotation);
        kx3dBoundingBox<T> box;
        for (const kxTPoint3d<T>& point : turned)
            box.Extend(point);
        // The strict comparison keeps the earlier rotation at a tie and lets no NaN volume win.
        if (box.GetVolume() < m_volume)
        {
            m_volume = box.GetVolume();
            m_rotation = rotation;
        }
        return turned;
    }

    T GetVolume() const { return m_volume; }
    const Matrix<T>& GetRotation() const { return m_rotation; }

private:
    const Points<T>& m_points;
    T m_volume;
    Matrix<T> m_rotation;
};

} // namespace

template <class T>
kxMinAreaRectangle<T> kxMinVolumeBoxFinder<T>::ProjectedMinAreaRectangle(std::size_t i, std::size_t j,
                                                                         const std::vector<kxTPoint3d<T>>& points)
{
    m_projected.clear();
    for (const kxTPoint3d<T>& point : points)
        m_projected.emplace_back(point[i], point[j]);
    ConvexHullChains(m_projected, m_lower, m_upper);
    // An edge between two nearly equal points has a direction made of rounding, so they go before
    // the rectangle is sought.
    RemoveNearDuplicateHullPoints(m_lower);
    RemoveNearDuplicateHullPoints(m_upper);
    return MinAreaRectangle(m_lower, m_upper);
}

template <class T>
kxMatrix<T, 4, 4> kxMinVolumeBoxFinder<T>::RotationFromMinAreaRectangle(std::size_t axis,
                                                                        const std::vector<kxTPoint3d<T>>& points)
{
    const std::size_t i = (axis + 1) % 3;
    const std::size_t j = (axis + 2) % 3;
    const kxMinAreaRectangle<T> rectangle = ProjectedMinAreaRectangle(i, j, points);
    Matrix<T> rotation;
    // Negated so that a NaN area gives the identity too.
    if (!(rectangle.GetArea() >= T(1e-6)))
        return rotation;
    // The rows are the rectangle's axes: with (0.6, 0.8) and (-0.8, 0.6) the point (3, 4) becomes
    // (5, 0).
    rotation(i, i) = rectangle.firstAxis.x;
    rotation(i, j) = rectangle.firstAxis.y;
    rotation(j, i) = rectangle.secondAxis.x;
    rotation(j, j) = rectangle.secondAxis.y;
    return rotation;
}

template <class T>
kxMatrix<T, 4, 4> kxMinVolumeBoxFinder<T>::FindMinVolumeRotation(const kxTMesh<T>& mesh)
{
    // A host that traps floating-point errors would stop at harmless underflows.
    const misc::kxFloatExceptionGuard guard(false);
    const Points<T>& points = mesh.GetPoints();
    const T volume = mesh.GetBoundingBox().GetVolume();
    // The square can overflow although the coordinates are finite, so a float of 1e20 is refused
    // too.
    const auto isFinite = [](const kxTPoint3d<T>& p) { return std::isfinite(p.SquaredLength()); };
    if (!std::all_of(points.begin(), points.end(), isFinite))
        return {};

    BestRotation<T> best(points, volume);
    for (std::size_t axis = 0; axis < 3; ++axis)
    {
        // About one axis after the other, then without the second.
        const std::size_t second = (axis + 1) % 3;
        const std::size_t third = (axis + 2) % 3;
        const Matrix<T> first = RotationFromMinAreaRectangle(axis, points);
        const Points<T> turned = best.Try(first);
        const Matrix<T> both = RotationFromMinAreaRectangle(second, turned) * first;
        // The inner call records the two turns and returns the points from which the third is
        // found.
        best.Try(RotationFromMinAreaRectangle(third, best.Try(both)) * both);
        // If the best is still about the identity after these tries, the search ends, the
        // remaining axes included.
        if (IsNearIdentity(best.GetRotation()))
            break;
        best.Try(RotationFromMinAreaRectangle(third, turned) * first);
    }
    // From a volume of 100 the box has to come down to 97. A volume of 0 can't be beaten, so the
    // identity from the start is returned.
    return best.GetVolume() <= T(0.97) * volume ? best.GetRotation() : Matrix<T>();
}

template class kxMinVolumeBoxFinder<float>;
template class kxMinVolumeBoxFinder<double>;

} // namespace cadcam
