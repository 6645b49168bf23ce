/*
 * Turns meshes, simple solids and whole tools into float copies on the heap and hands them to the
 * viewer, which gives them the current properties. A mesh is either rebuilt triangle by triangle
 * or drawn as outlines through the polyline overload of Add. A tool is first meshed in its own
 * coordinates, then moved to its place, and from there takes the same path as any other mesh. As
 * everything is copied, the caller's objects may change or go away afterwards.
 */
#include "mmedia/debug/kxDebugGLView.h"

#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/shapes/kxCylinder.h"
#include "cadcam/geometry/shapes/kxSphere.h"
#include "cadcam/geometry/shapes/kxTruncatedCone.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "cadcam/toolmesh/kxToolMeshCreator.h"
#include "cadcam/toolparts/kxToolPartDefinition.h"
#include "cadcam/tools/kxTool.h"
#include "mmedia/debug/kxDebugViewer.h"

#include <numbers>

namespace debugTools::kxDebugGLView
{

using namespace cadcam;
using misc::kxAutoPointer;
using mmedia::Point3d;

namespace
{

template <class T>
void AppendTriangle(kxMeshArrays<float>& arrays, const kxTPoint3d<T>& a, const kxTPoint3d<T>& b, const kxTPoint3d<T>& c)
{
    // The corners become float before the normal is computed, so the normal and the validity test
    // belong to the triangle as it is stored. The order of the corners decides which side is the
    // front.
    const Point3d p(a), q(b), r(c);
    AddMeshTriangleIfValid(arrays, p, q, r, GetFaceNormal(p, q, r));
}

void AddMesh(const kxMeshArrays<float>& arrays, measures::Units units, bool showOrientation)
{
    kxDebugViewer::Instance().AddMesh(kxAutoPointer(new kxTMesh<float>(kxContainerMesh<float>(arrays, units))),
                                      showOrientation);
}

template <class T>
void AddWireframe(const kxTMesh<T>& mesh)
{
    for (std::size_t i = 0; i < mesh.GetTriangleCount(); ++i)
    {
        kx3dPolyLine<T> outline;
        // The first corner comes again at the end to close the outline. Corners that coincide with
        // the one before are left out, so a collapsed triangle gives a shorter polyline. An edge
        // shared by two triangles is drawn twice.
        for (const std::size_t corner : {0, 1, 2, 0})
            AddPointIfDistinct(outline, mesh.GetTrianglePoint(i, corner));
        Add(outline);
    }
}

/// Takes the z axis into the direction by the shortest way, and the opposite way about x. Without a direction the tool
/// stands upright.
template <class T>
kxMatrix<T, 4, 4> GetToolPlacement(const kxTPoint3d<T>& position, const kxTPoint3d<T>& direction)
{
    // Computed in double even for float tools. A zero direction stays zero here instead of
    // failing, and then both arguments of atan2 are 0, which gives the angle 0.
    const kxTPoint3d<double> unit = kxTPoint3d<double>(direction).GetNormalizedOrZero();
    const kxTPoint3d<double> hinge = CrossProduct({0, 0, 1}, unit);
    // The hinge's length is the sine of the angle and unit.z its cosine, so atan2 covers 0 to 180
    // degrees and stays accurate near both ends. The direction (1, 0, 0) gives the hinge (0, 1, 0)
    // and 90 degrees; (0, 0, -1) gives no hinge but 180 degrees, for which the x axis steps in.
    const double degrees = std::atan2(hinge.Length(), unit.z) * 180 / std::numbers::pi;
    const kxTPoint3d<T> axis = hinge.Length() > 0 ? kxTPoint3d<T>(hinge.GetNormalized()) : kxTPoint3d<T>(1, 0, 0);
    kxMatrix<T, 4, 4> placement = MakeRotationMatrix(axis, degrees);
    // Set after the rotation is built, so the position itself isn't turned: the tool's own origin
    // lands exactly there.
    SetTranslation(placement, position);
    return placement;
}

} // namespace

template <class T>
void AddTriangle(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b, const kxTPoint3d<T>& c)
{
    kxMeshArrays<float> arrays;
    AppendTriangle(arrays, a, b, c);
    // Bare points carry no unit, but a mesh has to have one.
    AddMesh(arrays, measures::Units::METRIC, true);
}

template <class T>
void Add(const kxTMesh<T>& mesh, bool wireframe, bool showOrientation)
{
    // Outlines have no faces, so showOrientation has no effect on this path.
    if (wireframe)
        return AddWireframe(mesh);
    kxMeshArrays<float> arrays;
    for (std::size_t i = 0; i < mesh.GetTriangleCount(); ++i)
        AppendTriangle(arrays, mesh.GetTrianglePoint(i, 0), mesh.GetTrianglePoint(i, 1), mesh.GetTrianglePoint(i, 2));
    AddMesh(arrays, mesh.GetUnits(), showOrientation);
}

template <class T>
void Add(const kxCylinder<T>& cylinder)
{
    kxDebugViewer::Instance().AddCylinder(
        kxAutoPointer(new kxCylinder<float>(Point3d(cylinder.GetCenter1()), float(cylinder.GetRadius()),
                                            Point3d(cylinder.GetCenter2()), cylinder.GetSurfaceMask())));
}

void Add(const kxAutoPointer<kxCylinder<float>>& cylinder)
{
    // The pointer is dereferenced and must not be null. The template makes its own copy, so the
    // viewer doesn't share the caller's cylinder.
    Add(*cylinder);
}

template <class T>
void Add(const kxSphere<T>& sphere)
{
    kxDebugViewer::Instance().AddSphere(
        kxAutoPointer(new kxSphere<float>(Point3d(sphere.GetCenter()), float(sphere.GetRadius()))));
}

template <class T>
void Add(const kxTruncatedCone<T>& cone)
{
    kxDebugViewer::Instance().AddTruncatedCone(kxAutoPointer(
        new kxTruncatedCone<float>(Point3d(cone.GetCenter1()), float(cone.GetRadius1()), Point3d(cone.GetCenter2()),
                                   float(cone.GetRadius2()), cone.GetSurfaceMask())));
}

template <class T>
void Add(const kxTool& tool, const kxTPoint3d<T>& position, const kxTPoint3d<T>& axis, double tolerance,
         bool colourParts)
{
    // With the default gradient these are blue, cyan, green and yellow, in this order.
    constexpr std::pair<ToolPartFlag, double> colorFractions[] = {
        {CUTTING_PART, 0.8}, {NON_CUTTING_PART, 0.6}, {ARBOR_PART, 0.4}, {HOLDER_PART, 0.2}};
    if (!colourParts)
        return AddTool(tool, position, axis, tolerance, ALL_TOOL_PARTS & ~HOLDER_PART);
    // A mesh is drawn in one colour, so each part is meshed and added by itself, after its colour
    // has been set.
    for (const auto& [part, fraction] : colorFractions)
    {
        SetColorByFraction(fraction);
        AddTool(tool, position, axis, tolerance, part);
    }
}

template <class T>
void AddTool(const kxTool& tool, const kxTPoint3d<T>& position, const kxTPoint3d<T>& direction, double tolerance,
             std::uint32_t partMask)
{
    kxToolMeshCreator<T> creator(T(tolerance), 0, partMask);
    // The visit builds the mesh, so it has to come before GetMesh.
    tool.AcceptVisitor(creator);
    const kxAutoPointer<kxTMesh<T>> mesh = creator.GetMesh();
    // The mesh is moved in place before Add copies it; a later move wouldn't reach the copy in the
    // viewer.
    mesh->Transform(GetToolPlacement(position, direction));
    Add(*mesh, false, false);
}

#define KX_INSTANTIATE(T)                                                                                              \
    template void AddTriangle(const kxTPoint3d<T>&, const kxTPoint3d<T>&, const kxTPoint3d<T>&);                       \
    template void Add(const kxTMesh<T>&, bool, bool);                                                                  \
    template void Add(const kxCylinder<T>&);                                                                           \
    template void Add(const kxSphere<T>&);                                                                             \
    template void Add(const kxTruncatedCone<T>&);                                                                      \
    template void Add(const kxTool&, const kxTPoint3d<T>&, const kxTPoint3d<T>&, double, bool);                        \
    template void AddTool(const kxTool&, const kxTPoint3d<T>&, const kxTPoint3d<T>&, double, std::uint32_t);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)

} // namespace debugTools::kxDebugGLView
