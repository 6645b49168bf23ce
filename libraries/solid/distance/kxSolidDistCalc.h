#pragma once

#include "solid/distance/kx3dIDistCalc.h"
#include "solid/distance/kxSolidObject.h"

namespace solid
{

/// How far apart a calculator expects things to be at most, until it is told otherwise.
constexpr double defaultMaxDistance = 1e6;

/// The distance from a mesh's surface to another member, by the convex library; infinite for a mesh without
/// triangles. The first query reads the members, so later changes to them aren't seen. For one thread at a time.
template <class Base>
class kxSolidDistCalc : public Base
{
public:
    kxSolidDistCalc(const kxSolidDistCalc&) = delete;

    using Base::GetDistance;
    double GetDistance() override
    {
        Point unused;
        return Measure(unused);
    }
    double GetSquaredDistance() override
    {
        const double distance = GetDistance();
        return distance * distance;
    }

    /// Only a hint: a distance within it is found faster.
    double GetMaxDistance() const { return m_maxDistance; }
    /// Returns the former one.
    double SetMaxDistance(double distance) { return std::exchange(m_maxDistance, distance); }

protected:
    template <class Second>
    kxSolidDistCalc(const cadcam::kxTMesh<double>& mesh, const Second& second) : Base(mesh, second), m_meshSolid(mesh)
    {
    }

    virtual kxSolidObject& GetSecondSolid() = 0;

    double Measure(Point& onSecond)
    {
        Point onMesh;
        return FindClosestPair(m_meshSolid, GetSecondSolid(), m_maxDistance, onMesh, onSecond);
    }

private:
    kxSolidMesh m_meshSolid;
    double m_maxDistance = defaultMaxDistance;
};

class kxSolidDistCalcMeshMesh : public kxSolidDistCalc<distcalc::kx3dDistCalcMeshMeshBase<double>>
{
public:
    kxSolidDistCalcMeshMesh(const cadcam::kxTMesh<double>& first, const cadcam::kxTMesh<double>& second)
        : kxSolidDistCalc(first, second), m_solid(second)
    {
    }

private:
    kxSolidObject& GetSecondSolid() override { return m_solid; }

    kxSolidMesh m_solid;
};

class kxSolidDistCalcMeshPoint : public kxSolidDistCalc<distcalc::kx3dDistCalcMeshPointBase<double>>
{
public:
    kxSolidDistCalcMeshPoint(const cadcam::kxTMesh<double>& mesh, const Point& point)
        : kxSolidDistCalc(mesh, point), m_solid(GetSecondObject())
    {
    }

private:
    kxSolidObject& GetSecondSolid() override { return m_solid; }

    kxSolidPoint m_solid;
};

class kxSolidDistCalcMeshLineSegment : public kxSolidDistCalc<distcalc::kx3dDistCalcMeshLineBase<double>>
{
public:
    kxSolidDistCalcMeshLineSegment(const cadcam::kxTMesh<double>& mesh, const cadcam::kx3dLine<double>& line)
        : kxSolidDistCalc(mesh, line), m_solid(line)
    {
    }

    using kxSolidDistCalc::GetDistance;
    double GetDistance(Point& closest) override { return Measure(closest); }

private:
    kxSolidObject& GetSecondSolid() override { return m_solid; }

    kxSolidLineSegment m_solid;
};

} // namespace solid
