/*
 * Measures point distances to a mesh and, built on them, the largest deviation between two meshes.
 * Each finite answer leaves its closest point in a ring, from which the bound of the next search
 * is taken. The deviation walks the corners of each mesh and searches only where the last witness
 * can't rule a corner out.
 */
#include "solid/distance/kxSolidDistCalcMesh.h"

#include "cadcam/geometry/algebra/MatrixBuilders.h"

#include <algorithm>
#include <limits>

namespace solid
{

namespace
{

double GetLargestDistance(const cadcam::kxTMesh<double>& from, kxSolidDistCalcMesh& to)
{
    if (from.GetTriangleCount() == 0)
        return 0;
    Point witness;
    double largest = to.GetDistance(from.GetTrianglePoint(0, 0), witness);
    for (const auto& triangle : from.GetTriangles())
    {
        for (const std::uint32_t index : triangle.points)
        {
            // A corner is no farther from the other mesh than from the witness, which lies on that.
            const Point& corner = from.GetPoint(index);
            // With 5 as the largest so far and a witness 3 away, the corner can't raise it and the
            // search is saved. After an infinite first answer no search follows.
            if ((corner - witness).Length() > largest)
                largest = std::max(largest, to.GetDistance(corner, witness));
        }
    }
    return largest;
}

} // namespace

double kxSolidDistCalcMesh::GetDistance(const Point& point, Point& closest)
{
    m_point.SetTransformation(cadcam::MakeTranslationMatrix(point));
    Point unused;
    const double distance = FindClosestPair(m_mesh, m_point, GetBound(point), closest, unused);
    // The eleventh answer goes to index 10 % 10 = 0 and replaces the oldest.
    if (std::isfinite(distance))
        m_witnesses[m_answerCount++ % witnessLimit] = closest;
    return distance;
}

double kxSolidDistCalcMesh::GetDistance(const Point& point)
{
    Point unused;
    return GetDistance(point, unused);
}

double kxSolidDistCalcMesh::GetSquaredDistance(const Point& point)
{
    const double distance = GetDistance(point);
    return distance * distance;
}

double kxSolidDistCalcMesh::GetBound(const Point& point) const
{
    if (m_answerCount == 0)
        return m_startBound;
    // So that rounding can't put the nearest witness itself beyond the bound.
    constexpr double tolerance = 0.001;
    double nearest = std::numeric_limits<double>::infinity();
    for (std::size_t i = 0; i < std::min(m_answerCount, witnessLimit); ++i)
        nearest = std::min(nearest, (m_witnesses[i] - point).Length());
    return nearest + tolerance;
}

double kxSolidMaxDevCalcMeshMesh::GetDistance()
{
    // Both directions count: a small patch lying on a large mesh is 0 from it, while the large
    // one's corners may be far from the patch.
    return std::max(GetLargestDistance(GetFirstMesh(), m_toSecond), GetLargestDistance(GetSecondMesh(), m_toFirst));
}

double kxSolidMaxDevCalcMeshMesh::GetSquaredDistance()
{
    const double distance = GetDistance();
    return distance * distance;
}

} // namespace solid
