#pragma once

#include "cadcam/geometry/bounds/kx3dBoundingBox.h"
#include "cadcam/mesh/kxMeshArrays.h"
#include "misc/units/kxMeasurable.h"

#include <span>

namespace cadcam
{

[[noreturn]] void ThrowIndexOutside(std::size_t index, std::size_t size);

/// misc::kxIdxRangeException for an index that isn't below the size.
inline void CheckIndex(std::size_t index, std::size_t size)
{
    if (index >= size)
        ThrowIndexOutside(index, size);
}

/// Triangles over a common list of points, with units. A copy has arrays of its own; only arrays
/// that are handed in as kxAutoPointer are shared, and changes in place reach all who hold them.
/// An operation that throws leaves the mesh as it was.
template <class T>
class kxContainerMesh : public measures::kxMeasurable
{
public:
    using Point = kxTPoint3d<T>;
    using Triangle = kxMeshTriangle<T>;
    using Arrays = kxMeshArrays<T>;
    using Points = typename Arrays::Points;
    using Triangles = typename Arrays::Triangles;

    kxContainerMesh(measures::Units units, T precision);
    kxContainerMesh(Points points, Triangles triangles, measures::Units units, T precision);
    kxContainerMesh(Points points, Points normals, Triangles triangles, measures::Units units, T precision);
    /// Joins equal points.
    kxContainerMesh(const Arrays& arrays, measures::Units units);
    kxContainerMesh(const kxContainerMesh&) = default;
    kxContainerMesh(kxContainerMesh&&) = default;
    kxContainerMesh& operator=(const kxContainerMesh& other);
    kxContainerMesh& operator=(kxContainerMesh&& other);

    const Arrays& GetArrays() const { return m_arrays; }
    const std::vector<Point>& GetPoints() const { return *m_arrays.points; }
    const std::vector<Point>& GetNormals() const { return *m_arrays.normals; }
    const std::vector<Triangle>& GetTriangles() const { return *m_arrays.triangles; }
    std::size_t GetTriangleCount() const { return m_arrays.triangles->size(); }
    T GetPrecision() const { return m_arrays.precision; }

    /// These count as a change, so a mesh that several threads read is read as const. Use the
    /// references at once, don't keep them.
    std::vector<Point>& ChangePoints() { return Change(m_arrays.points); }
    std::vector<Point>& ChangeNormals() { return Change(m_arrays.normals); }
    std::vector<Triangle>& ChangeTriangles() { return Change(m_arrays.triangles); }
    std::vector<Point>& GetPoints() { return ChangePoints(); }
    std::vector<Point>& GetNormals() { return m_arrays.normals.Change(); }
    std::vector<Triangle>& GetTriangles() { return ChangeTriangles(); }

    auto GetPointsBegin() const { return GetPoints().begin(); }
    auto GetPointsBegin() { return GetPoints().begin(); }
    auto GetPointsEnd() const { return GetPoints().end(); }
    auto GetPointsEnd() { return GetPoints().end(); }
    auto GetNormalsBegin() const { return GetNormals().begin(); }
    auto GetNormalsBegin() { return GetNormals().begin(); }
    auto GetNormalsEnd() const { return GetNormals().end(); }
    auto GetNormalsEnd() { return GetNormals().end(); }

    /// Every index is checked: misc::kxIdxRangeException.
    const Point& GetPoint(std::size_t index) const
    {
        CheckIndex(index, m_arrays.points->size());
        return (*m_arrays.points)[index];
    }
    const Point& GetTrianglePoint(std::size_t triangle, std::size_t corner) const
    {
        CheckIndex(triangle, m_arrays.triangles->size());
        CheckIndex(corner, 3);
        return GetPoint((*m_arrays.triangles)[triangle].points[corner]);
    }
    const Point& GetTriangleNormal(std::size_t triangle) const
    {
        CheckIndex(triangle, m_arrays.triangles->size());
        return (*m_arrays.triangles)[triangle].normal;
    }

    void SetPointsAndTriangles(Points points, Triangles triangles);
    /// misc::kxIdxRangeException for an index outside. Takes the point by value, because it may be
    /// one of this mesh.
    void SetPoint(std::size_t index, Point point, bool updateNormals);
    virtual void Clear();

    void UpdateTriangleNormal(std::size_t triangle);
    void UpdateAllTriangleNormals();
    void UpdateNormalsAtPoint(std::uint32_t point);

    /// Becomes a mesh of these triangles in which points that agree within 1e-6 (float) or 1e-12
    /// (double) in every coordinate are one. Takes the precision over, unless there is no triangle.
    /// misc::kxException 3514 for a point that isn't finite.
    virtual void AssignUnified(const Arrays& arrays);

    /// Adds the triangles of another mesh behind its own. A point of each that agree within the
    /// precision become one, provided that both have their points in order, as AssignUnified and the
    /// merges leave them. misc::kxException 3512 for other units, 3515 for another precision.
    void Merge(const kxContainerMesh& other);
    /// The same for many; the triangles come in the order in which the meshes run out of points.
    void Merge(std::span<const kxContainerMesh* const> others);
    /// Adds another mesh as it is and recalculates the face normals of what it adds. Refuses as Merge.
    void Append(const kxContainerMesh& other);

    /// Of the points that belong to a triangle.
    kx3dBoundingBox<T> CalculateBoundingBox() const;

protected:
    void Scale(measures::Units units, const double& factor) override;
    /// Called before the points or triangles change.
    virtual void OnChange() {}

private:
    template <class Array>
    typename Array::Vector& Change(Array& array)
    {
        OnChange();
        return array.Change();
    }
    void SetArrays(Arrays arrays, T precision);
    /// Into the vectors that are there, so that those who share them see it.
    void FillArrays(Arrays arrays);
    void CheckMergeable(const kxContainerMesh& other) const;

    Arrays m_arrays;
};

extern template class kxContainerMesh<float>;
extern template class kxContainerMesh<double>;

} // namespace cadcam
