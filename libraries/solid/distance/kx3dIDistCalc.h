/*
 * Layers class templates over the number type: an abstract root, one interface for each kind of
 * pair that adds getters of the exact types, and one base for each that stores the pair and
 * implements these getters. The bases stay abstract, as the computation is left to the classes
 * derived from them. A plain distance is by default the root of the squared one, so a calculator
 * of two meshes or of a mesh and a point need only supply GetSquaredDistance.
 */
#pragma once

#include "cadcam/geometry/space/kx3dLine.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "cadcam/mesh/kxTMesh.h"

#include <cmath>

/// What calculators of the distance between a mesh and one other thing offer, and the bases that hold the two for
/// them. A calculator refers to its two members, which must outlive it.
namespace distcalc
{

template <class T>
class kx3dIDistCalc
{
public:
    virtual ~kx3dIDistCalc() = default;

    virtual const cadcam::kx3dObject<T>& GetFirstObject() const = 0;
    virtual const cadcam::kx3dObject<T>& GetSecondObject() const = 0;
    // A squared distance of 49 gives 7. Neither call is const, so through a const reference a
    // calculator only tells what its two objects are.
    virtual T GetDistance() { return std::sqrt(GetSquaredDistance()); }
    virtual T GetSquaredDistance() = 0;
};

template <class T>
class kx3dIDistCalcMeshMesh : public kx3dIDistCalc<T>
{
public:
    virtual const cadcam::kxTMesh<T>& GetFirstMesh() const = 0;
    virtual const cadcam::kxTMesh<T>& GetSecondMesh() const = 0;
};

template <class T>
class kx3dIDistCalcMeshPoint : public kx3dIDistCalc<T>
{
public:
    virtual const cadcam::kxTMesh<T>& GetMesh() const = 0;
    virtual const cadcam::kxTPoint3d<T>& GetPoint() const = 0;
};

// The overload with a point would hide the inherited GetDistance without the using declaration. A
// derived class that overrides just one of the two hides the other again for calls through its own
// type.
template <class T>
class kx3dIDistCalcMeshLine : public kx3dIDistCalc<T>
{
public:
    using kx3dIDistCalc<T>::GetDistance;

    virtual const cadcam::kxTMesh<T>& GetMesh() const = 0;
    virtual const cadcam::kx3dLine<T>& GetLine() const = 0;
    /// Also gives the point of the line that is closest to the mesh.
    virtual T GetDistance(cadcam::kxTPoint3d<T>& closest) = 0;
};

template <class T>
class kx3dDistCalcMeshMeshBase : public kx3dIDistCalcMeshMesh<T>
{
public:
    kx3dDistCalcMeshMeshBase(const cadcam::kxTMesh<T>& first, const cadcam::kxTMesh<T>& second)
        : m_first(first), m_second(second)
    {
    }

    const cadcam::kx3dObject<T>& GetFirstObject() const override { return m_first; }
    const cadcam::kx3dObject<T>& GetSecondObject() const override { return m_second; }
    const cadcam::kxTMesh<T>& GetFirstMesh() const override { return m_first; }
    const cadcam::kxTMesh<T>& GetSecondMesh() const override { return m_second; }

private:
    // Copies of a calculator refer to the same meshes, and the references rule out assignment.
    const cadcam::kxTMesh<T>& m_first;
    const cadcam::kxTMesh<T>& m_second;
};

/// Keeps a copy of the point.
template <class T>
class kx3dDistCalcMeshPointBase : public kx3dIDistCalcMeshPoint<T>
{
public:
    kx3dDistCalcMeshPointBase(const cadcam::kxTMesh<T>& mesh, const cadcam::kxTPoint3d<T>& point)
        : m_mesh(mesh), m_point(point)
    {
    }

    const cadcam::kx3dObject<T>& GetFirstObject() const override { return m_mesh; }
    // Narrows the return type of the interface, so callers that know this class get the point
    // object without a cast.
    const cadcam::kx3dPoint<T>& GetSecondObject() const override { return m_point; }
    const cadcam::kxTMesh<T>& GetMesh() const override { return m_mesh; }
    const cadcam::kxTPoint3d<T>& GetPoint() const override { return m_point.GetPoint(); }

private:
    const cadcam::kxTMesh<T>& m_mesh;
    // The bare point is wrapped in an object because GetSecondObject has to return one. Being a
    // copy, it may outlive the argument of the constructor and does not follow later changes to
    // it; references to it end with the calculator.
    cadcam::kx3dPoint<T> m_point;
};

template <class T>
class kx3dDistCalcMeshLineBase : public kx3dIDistCalcMeshLine<T>
{
public:
    kx3dDistCalcMeshLineBase(const cadcam::kxTMesh<T>& mesh, const cadcam::kx3dLine<T>& line)
        : m_mesh(mesh), m_line(line)
    {
    }

    const cadcam::kx3dObject<T>& GetFirstObject() const override { return m_mesh; }
    const cadcam::kx3dObject<T>& GetSecondObject() const override { return m_line; }
    const cadcam::kxTMesh<T>& GetMesh() const override { return m_mesh; }
    const cadcam::kx3dLine<T>& GetLine() const override { return m_line; }

private:
    const cadcam::kxTMesh<T>& m_mesh;
    // Unlike the point above, the line is not copied: it has to stay alive, and GetLine shows
    // later changes to it.
    const cadcam::kx3dLine<T>& m_line;
};

} // namespace distcalc
