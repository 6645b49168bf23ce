#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/shapes/kx3dShape.h"
#include "cadcam/mesh/kxTMesh.h"
#include "cadcam/transform/kxRevolveProfileSrv.h"

namespace cadcam
{

/// The ends of its silhouettes at which a loft is closed by a fan of triangles.
enum class CapsMode : std::uint32_t
{
    None = 0,
    Start = 1,
    End = 2,
    Both = 3
};

/// Makes triangle meshes of solids of revolution and of solid shapes. A silhouette is the profile of such a solid,
/// turned to some angle about the axis; the loft joins a ring of them by strips of triangles.
template <class T>
class kxMeshFactory
{
public:
    using Point = kxTPoint3d<T>;
    using MeshPointer = misc::kxAutoPointer<kxTMesh<T>>;
    using Silhouettes = std::vector<kx3dPolyLine<T>>;

    /// kxException unless there are two or more, all with the same number of points, which isn't 0.
    static void ValidateSilhouttes(const Silhouettes& silhouettes);

    /// The loft, with the last silhouette joined to the first. The axis passes (p, q) in the other two coordinates.
    /// Without flip the faces look outwards when the ring turns counter-clockwise about the axis, whichever way an
    /// open profile runs; a closed one has to run counter-clockwise. Triangles without area are left out.
    static MeshPointer CreateMeshFromSilhouettes(measures::Units units, const Silhouettes& silhouettes, bool flip,
                                                 CapsMode caps, RevolutionAxis axis, T p, T q);

    /// The solid of a profile in the xy plane: x is the radius and y the height, except about the x axis. An open
    /// profile gets both caps and faces outwards. So does a closed one that runs counter-clockwise, or clockwise about
    /// the x axis; the other way round it faces inwards. Fewer than two points give an empty mesh. Refuses as
    /// kxRevolveProfileSrv.
    static MeshPointer CreateRevolvedMesh(measures::Units units, const kx3dPolyLine<T>& profile, T tolerance,
                                          RevolutionAxis axis);
    static MeshPointer CreateRevolvedMesh(measures::Units units, const kx2dPolyLine<T>& profile, T tolerance,
                                          RevolutionAxis axis);
    static MeshPointer CreateRevolvedMesh(measures::Units units, const kx2dContour<T>& profile, T tolerance,
                                          RevolutionAxis axis);

    /// Two triangles for each face that has an area.
    static MeshPointer CreateBoxMesh(const Point& min, const Point& max, measures::Units units);
    /// The whole surface, whatever the shape's surface mask says.
    static MeshPointer CreateShapeMesh(const kx3dShape<T>& shape, measures::Units units, T tolerance);

    /// Adds (a, c, b), or (a, b, c) with flip, if it has an area.
    static void AddTriangle(const Point& a, const Point& b, const Point& c, kxMeshArrays<T>& arrays, bool flip);

    /// Keeps the mesh of the shape that it visited last.
    class kxShapeMeshCreator : public kx3dShapeVisitor<T>
    {
    public:
        kxShapeMeshCreator(measures::Units units, T tolerance) : m_units(units), m_tolerance(tolerance) {}

        void Visit(const kxBox<T>& box) override;
        void Visit(const kxCylinder<T>& cylinder) override;
        void Visit(const kxCone<T>& cone) override;
        void Visit(const kxClosedTorus<T>& torus) override;
        void Visit(const kxTruncatedCone<T>& cone) override;
        void Visit(const kxSphere<T>& sphere) override;

        const MeshPointer& GetMesh() const { return m_mesh; }

    private:
        void Revolve(const kx2dContour<T>& profile, const kxMatrix<T, 4, 4>& placement);

        measures::Units m_units;
        T m_tolerance;
        MeshPointer m_mesh;
    };
};

extern template class kxMeshFactory<float>;
extern template class kxMeshFactory<double>;

} // namespace cadcam
