/*
 * Builds, edits and joins triangle meshes whose points, normals and triangles lie in three
 * separate arrays. Results come in by two routes: SetArrays puts other arrays in place of the
 * mesh's own, while FillArrays swaps new contents into the vectors already there. Both announce
 * the change through OnChange before they make it. Merging and appending first compare units and
 * precision, then work on separate arrays or a copy, and touch this mesh last.
 */
#include "cadcam/mesh/kxContainerMesh.h"

#include "cadcam/mesh/MeshMerge.h"
#include "misc/errors/kxRangeException.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{

void ThrowIndexOutside(std::size_t index, std::size_t size)
{
    // The exception takes the highest allowed index, so 5 points and index 5 give 4 and 5. Without
    // the special case, size 0 would wrap around to the largest std::size_t.
    throw misc::kxIdxRangeException<std::uint64_t>(size == 0 ? 0 : size - 1, index);
}

template <class T>
kxContainerMesh<T>::kxContainerMesh(measures::Units units, T precision) : kxMeasurable(units), m_arrays(precision)
{
}

template <class T>
kxContainerMesh<T>::kxContainerMesh(Points points, Triangles triangles, measures::Units units, T precision)
    : kxContainerMesh(std::move(points), Points(), std::move(triangles), units, precision)
{
}

template <class T>
kxContainerMesh<T>::kxContainerMesh(Points points, Points normals, Triangles triangles, measures::Units units,
                                    T precision)
    : kxContainerMesh(units, precision)
{
    m_arrays.points = std::move(points);
    m_arrays.normals = std::move(normals);
    m_arrays.triangles = std::move(triangles);
}

template <class T>
kxContainerMesh<T>::kxContainerMesh(const Arrays& arrays, measures::Units units)
    : kxContainerMesh(units, Arrays::defaultPrecision)
{
    // A virtual call made during construction reaches no override of a derived class, and the
    // qualified name makes that plain. Without triangles the default precision set above stays.
    kxContainerMesh::AssignUnified(arrays);
}

template <class T>
kxContainerMesh<T>& kxContainerMesh<T>::operator=(const kxContainerMesh& other)
{
    kxMeasurable::operator=(other);
    SetArrays(other.m_arrays, other.m_arrays.precision);
    return *this;
}

template <class T>
kxContainerMesh<T>& kxContainerMesh<T>::operator=(kxContainerMesh&& other)
{
    kxMeasurable::operator=(other);
    other.OnChange();
    // The order in which the two arguments are evaluated is open, but moving the arrays only
    // copies the precision, so it can be read before or after.
    SetArrays(std::move(other.m_arrays), other.m_arrays.precision);
    return *this;
}

template <class T>
void kxContainerMesh<T>::SetArrays(Arrays arrays, T precision)
{
    OnChange();
    m_arrays = std::move(arrays);
    // Comes last, because the assignment above also brings in the precision of the arrays.
    // AssignUnified relies on this: it joins with the default precision but keeps that of its
    // input.
    m_arrays.precision = precision;
}

template <class T>
void kxContainerMesh<T>::FillArrays(Arrays arrays)
{
    // The old contents move into the parameter and are freed with it. The precision of the
    // incoming arrays is dropped; the mesh keeps its own.
    ChangePoints().swap(arrays.points.Change());
    ChangeNormals().swap(arrays.normals.Change());
    ChangeTriangles().swap(arrays.triangles.Change());
}

template <class T>
void kxContainerMesh<T>::SetPointsAndTriangles(Points points, Triangles triangles)
{
    OnChange();
    // The corner normals stay as they are, so the new triangles have to refer to those or hold -1.
    m_arrays.points = std::move(points);
    m_arrays.triangles = std::move(triangles);
}

template <class T>
void kxContainerMesh<T>::SetPoint(std::size_t index, Point point, bool updateNormals)
{
    CheckIndex(index, GetPoints().size());
    // Stored first, since the face normals are calculated from the stored coordinates.
    ChangePoints()[index] = point;
    if (updateNormals)
        UpdateNormalsAtPoint(static_cast<std::uint32_t>(index));
}

template <class T>
void kxContainerMesh<T>::Clear()
{
    ChangePoints().clear();
    ChangeNormals().clear();
    ChangeTriangles().clear();
}

template <class T>
void kxContainerMesh<T>::UpdateTriangleNormal(std::size_t triangle)
{
    // Calculated before the write, because GetTrianglePoint checks the triangle's index and the
    // access below doesn't.
    const Point normal =
        GetFaceNormal(GetTrianglePoint(triangle, 0), GetTrianglePoint(triangle, 1), GetTrianglePoint(triangle, 2));
    ChangeTriangles()[triangle].normal = normal;
}

template <class T>
void kxContainerMesh<T>::UpdateAllTriangleNormals()
{
    for (std::size_t triangle = 0; triangle < GetTriangleCount(); ++triangle)
        UpdateTriangleNormal(triangle);
}

template <class T>
void kxContainerMesh<T>::UpdateNormalsAtPoint(std::uint32_t point)
{
    for (std::size_t triangle = 0; triangle < GetTriangleCount(); ++triangle)
    {
        const auto& corners = GetTriangles()[triangle].points;
        if (std::find(corners.begin(), corners.end(), point) != corners.end())
            UpdateTriangleNormal(triangle);
    }
}

template <class T>
void kxContainerMesh<T>::AssignUnified(const Arrays& arrays)
{
    if (arrays.triangles->empty())
        return Clear();
    SetArrays(UnifyMeshPoints(arrays, Arrays::defaultPrecision), arrays.precision);
}

template <class T>
void kxContainerMesh<T>::CheckMergeable(const kxContainerMesh& other) const
{
    if (GetUnits() != other.GetUnits())
        throw misc::kxException(3512, L"Could not merge two meshes with different units type");
    // Written as a negated comparison so that a precision that is not a number is refused too.
    // 0.01 and 0.02 don't go together.
    if (!(std::abs(GetPrecision() - other.GetPrecision()) <= Arrays::defaultPrecision))
        throw misc::kxException(3515, L"Could not merge two meshes with different point coordinates precision");
}

template <class T>
void kxContainerMesh<T>::Merge(const kxContainerMesh& other)
{
    CheckMergeable(other);
    if (GetPoints().empty())
    {
        // Comes before the assignment, so that whatever it throws finds this mesh unchanged.
        CheckPointIndices(other.m_arrays);
        *this = other;
    }
    else if (!other.GetPoints().empty())
    {
        const Arrays* const parts[] = {&m_arrays, &other.m_arrays};
        FillArrays(MergeMeshArrays<T>(parts, GetPrecision(), TriangleOrder::OfParts));
    }
}

template <class T>
void kxContainerMesh<T>::Merge(std::span<const kxContainerMesh* const> others)
{
    std::vector<const Arrays*> parts;
    if (!GetPoints().empty())
        parts.push_back(&m_arrays);
    const std::size_t ownParts = parts.size();
    for (const kxContainerMesh* other : others)
    {
        CheckMergeable(*other);
        if (!other->GetPoints().empty())
            parts.push_back(&other->m_arrays);
    }
    // Equal counts mean that all the others are without points, and nothing changes. The merged
    // arrays are complete before FillArrays swaps them in, so this mesh can be one of the parts.
    if (parts.size() > ownParts)
        FillArrays(MergeMeshArrays<T>(parts, GetPrecision(), TriangleOrder::OfLastPoints));
}

template <class T>
void kxContainerMesh<T>::Append(const kxContainerMesh& other)
{
    CheckMergeable(other);
    if (other.GetPoints().empty())
        return;
    // Works on a copy: the other mesh stays as it is, and a mesh can be appended to itself.
    kxContainerMesh added = other;
    added.UpdateAllTriangleNormals();
    if (GetPoints().empty())
        return SetArrays(std::move(added.m_arrays), other.GetPrecision());

    // The indices are shifted while the sizes are still those before the insertion. With 4 points
    // here, the added corners 0, 1, 2 become 4, 5, 6. Points that coincide stay separate.
    for (Triangle& triangle : added.ChangeTriangles())
    {
        for (std::uint32_t& point : triangle.points)
            point += static_cast<std::uint32_t>(GetPoints().size());
        triangle.ShiftNormals(GetNormals().size());
    }
    const auto append = [](auto& elements, const auto& more)
    { elements.insert(elements.end(), more.begin(), more.end()); };
    append(ChangePoints(), added.GetPoints());
    append(ChangeNormals(), added.GetNormals());
    append(ChangeTriangles(), added.GetTriangles());
}

template <class T>
kx3dBoundingBox<T> kxContainerMesh<T>::CalculateBoundingBox() const
{
    kx3dBoundingBox<T> box;
    // Without triangles the box stays as constructed.
    for (const Triangle& triangle : GetTriangles())
        for (const std::uint32_t point : triangle.points)
            box.Extend(GetPoint(point));
    return box;
}

template <class T>
void kxContainerMesh<T>::Scale(measures::Units, const double& factor)
{
    // Returns before ChangePoints, so OnChange isn't called for nothing.
    if (factor == 1)
        return;
    for (Point& point : ChangePoints())
        point *= static_cast<float>(factor);
}

template class kxContainerMesh<float>;
template class kxContainerMesh<double>;

} // namespace cadcam
