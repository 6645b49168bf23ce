#pragma once

#include "solid/distance/kxSolidDistCalc.h"

#include <array>

namespace distcalc
{

/// Measures distances to one mesh.
template <class T>
class kx3dIDistCalcMesh
{
public:
    virtual ~kx3dIDistCalcMesh() = default;

    virtual T GetDistance(const cadcam::kxTMesh<T>& mesh) = 0;
    virtual T GetDistance(const cadcam::kx3dPolyLine<T>& polyLine) = 0;
    virtual T GetDistance(const cadcam::kx3dLine<T>& line) = 0;
    /// Also gives the closest point of the mesh.
    virtual T GetDistance(const cadcam::kxTPoint3d<T>& point, cadcam::kxTPoint3d<T>& closest) = 0;
    virtual T GetDistance(const cadcam::kxTPoint3d<T>& point) = 0;
    virtual T GetSquaredDistance(const cadcam::kxTPoint3d<T>& point) = 0;
};

template <class T>
class kx3dDistCalcMeshBase : public kx3dIDistCalcMesh<T>
{
public:
    using kx3dIDistCalcMesh<T>::GetDistance;
    T GetDistance(const cadcam::kxTPoint3d<T>& point) override { return std::sqrt(this->GetSquaredDistance(point)); }
};

} // namespace distcalc

namespace solid
{

/// The distances of many points, one near the other, to the surface of a mesh; infinite without triangles. Every
/// answer is a point of the mesh, so the last few bound the search for the next. For one thread at a time.
class kxSolidDistCalcMesh : public distcalc::kx3dDistCalcMeshBase<double>
{
public:
    /// The mesh must outlive the calculator. The bound is that of the first search, and no limit to its answer.
    explicit kxSolidDistCalcMesh(const cadcam::kxTMesh<double>& mesh, const double& startBound = defaultMaxDistance)
        : m_mesh(mesh), m_point(m_origin), m_startBound(startBound)
    {
    }

    /// All three throw "Not implemented".
    double GetDistance(const cadcam::kxTMesh<double>&) override { cadcam::ThrowNotImplemented(); }
    double GetDistance(const cadcam::kx3dPolyLine<double>&) override { cadcam::ThrowNotImplemented(); }
    double GetDistance(const cadcam::kx3dLine<double>&) override { cadcam::ThrowNotImplemented(); }

    double GetDistance(const Point& point, Point& closest) override;
    double GetDistance(const Point& point) override;
    double GetSquaredDistance(const Point& point) override;

private:
    static constexpr std::size_t witnessLimit = 10;

    double GetBound(const Point& point) const;

    kxSolidMesh m_mesh;
    cadcam::kx3dPoint<double> m_origin;
    kxSolidPoint m_point;
    double m_startBound;
    std::array<Point, witnessLimit> m_witnesses; ///< a ring
    std::size_t m_answerCount = 0;
};

/// How much two meshes differ: the largest distance from a corner of either to the surface of the other.
class kxSolidMaxDevCalcMeshMesh : public distcalc::kx3dDistCalcMeshMeshBase<double>
{
public:
    kxSolidMaxDevCalcMeshMesh(const cadcam::kxTMesh<double>& first, const cadcam::kxTMesh<double>& second)
        : kx3dDistCalcMeshMeshBase(first, second), m_toFirst(first), m_toSecond(second)
    {
    }

    double GetDistance() override;
    double GetSquaredDistance() override;

private:
    kxSolidDistCalcMesh m_toFirst;
    kxSolidDistCalcMesh m_toSecond;
};

} // namespace solid
