/*
 * Turns a shape, mesh or geometry into a leaf by double dispatch: the object calls back the Visit
 * for its family. Shapes and geometries are passed on to a narrower creator, whose result is taken
 * over, while a mesh is built right here.
 */
#include "solid/adapters/kxCollSolidObjectCreator.h"

#include "cadcam/geometry/shapes/kx3dShape.h"
#include "cadcam/geometry/space/kx3dGeometry.h"
#include "cadcam/mesh/kxTMesh.h"
#include "misc/errors/kxException.h"

namespace solid
{

void kxCollSolidCreatorBase::RefuseCurve()
{
    throw misc::kxException(0, L"[SolidObjectCreator]: Geometry objects not implemented yet");
}

kxCollSolidObjectCreator::kxCollSolidObjectCreator(const cadcam::kx3dObject<double>& object, const Matrix& placement,
                                                   const misc::kxstring& name)
    : m_placement(placement), m_name(name)
{
    // The visit runs inside the constructor, so the placement and the name must be set before it.
    // A refused object makes the construction throw.
    object.AcceptVisitor(*this);
}

void kxCollSolidObjectCreator::Visit(const cadcam::kx3dShape<double>& shape)
{
    kxCollSolidShapeCreator creator;
    shape.AcceptVisitor(creator);
    Take(creator.GetSolidObject());
}

void kxCollSolidObjectCreator::Visit(const cadcam::kxTMesh<double>& mesh)
{
    RefuseEmptyMesh(mesh.GetTriangleCount());
    SolidShape shape = BuildShape(mesh);
    // Set before the leaf is made, because its constructor reads the placement from the shape.
    shape.placement = m_placement;
    Take(MakeSolidObject(shape));
}

void kxCollSolidObjectCreator::Visit(const cadcam::kxTOrderedPntCloud<double>&)
{
    throw misc::kxException(0, L"[kxCollSolidConverter]: kxTOrderedPntCloud not implemented yet");
}

void kxCollSolidObjectCreator::Visit(const cadcam::kx3dGeometry<double>& geometry)
{
    kxCollSolid3dGeometryCreator creator;
    geometry.AcceptConstVisitor(creator);
    Take(creator.GetSolidObject());
}

void kxCollSolidObjectCreator::Visit(const cadcam::kx2dGeometry<double>& geometry)
{
    kxCollSolid2dGeometryCreator creator;
    geometry.AcceptConstVisitor(creator);
    Take(creator.GetSolidObject());
}

void kxCollSolidObjectCreator::Take(const collision::ObjectPointer& result)
{
    // The inner creators weren't given the name, so it is set here for every family.
    result->SetName(m_name);
    m_result = result;
}

} // namespace solid
