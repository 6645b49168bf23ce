/*
 * Builds collision objects from lines, plane geometry, solids, meshes and shape lists, and
 * combines two convex leaves into a new one. Solids and 3d geometry end in the CreateFromObject
 * that takes a placement, while 2d geometry and float meshes have their own ways. Shape lists
 * become one leaf per shape, which CreateGroup then gathers. Minkowski sum and hull share Combine,
 * which checks both operands, chooses the placement of the result and has CombineShapes build the
 * geometry in that frame.
 */
#include "solid/adapters/kxCollSolidObjectFactory.h"

#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/geometry/space/kx3dGeometry.h"
#include "cadcam/mesh/kxTMesh.h"
#include "cadcam/transform/MatrixProperties.h"
#include "misc/text/NumberText.h"
#include "solid/adapters/ConvexValues.h"
#include "solid/adapters/kxCollGroup.h"
#include "solid/adapters/kxCollSolidObjectCreator.h"
#include "solid/adapters/kxSolidAdaptersException.h"
#include "solid/convex/shapes/DT_Shape.h"

namespace solid
{

using collision::ObjectPointer;

namespace
{

// Decides where the operands' placements go: for a hull they enter the geometry itself, for a sum
// only the placement of the result carries them.
enum class Combination
{
    MinkowskiSum,
    Hull
};

// The product applies the object's local transform first and the given placement after it. A shape
// in any state but Convex is refused, because only then is shape.convex used.
convex::OwnedConvex ConvexOf(const kxCollSolidObject& object, const Matrix& placement)
{
    const DT_Shape& shape = *object.GetShape()->Get();
    if (shape.state != DT_Shape::State::Convex)
        throw kxSolidAdaptersException(kxSolidAdaptersException::notConvex);
    return convex::MakePlaced(shape.convex, ToPlacement(placement * object.GetLocalTransform()));
}

/// In the frame of the placement, which has the rotation of both objects and the sum of their translations.
convex::OwnedConvex CombineShapes(const kxCollSolidObject& a, const kxCollSolidObject& b, Combination combination,
                                  const Matrix& placement)
{
    // No placements here: with a common rotation R, (R*p + s) + (R*q + t) = R*(p + q) + (s + t),
    // and R and s + t are already in the result's placement. For objects at x = 2 and x = 3, the
    // local points 1 and 1 give 2, which the placement at 5 brings to 7 = 3 + 4.
    if (combination == Combination::MinkowskiSum)
        return convex::MakeMinkowski(ConvexOf(a, {}), ConvexOf(b, {}));
    // A hull has to stay where its operands stand, although its placement has the sum of their
    // translations. The inverse makes up for that: unrotated objects at x = 2 and x = 3 lie at -3
    // and -2 in the frame at 5, and so at 2 and 3 again in the world.
    const Matrix fromWorld = placement.GetInverse();
    return convex::MakeHull(ConvexOf(a, fromWorld * a.GetPlacement()), ConvexOf(b, fromWorld * b.GetPlacement()));
}

ObjectPointer Combine(const ObjectPointer& first, const ObjectPointer& second, Combination combination)
{
    const kxCollSolidObject& a = AsSolidObject(first);
    const kxCollSolidObject& b = AsSolidObject(second);
    // The result has a single rotation, taken from the first object, and the sum is built without
    // looking at either one. With different rotations it would come out wrong.
    if (cadcam::HasDifferentRotation(a.GetPlacement(), b.GetPlacement()))
        throw kxSolidAdaptersException(kxSolidAdaptersException::rotated);
    // The copy brings the common rotation, so that only the translation has to be replaced.
    Matrix placement = a.GetPlacement();
    cadcam::SetTranslation(placement, GetTranslation(a.GetPlacement()) + GetTranslation(b.GetPlacement()));

    const DT_Shape shape{DT_Shape::State::Convex, CombineShapes(a, b, combination, placement), nullptr};
    const ObjectPointer result =
        MakeSolidObject({OwnShape(DT_Shapes::Create(shape)), {}, {a.GetShape(), b.GetShape()}});
    result->SetPlacement(placement);
    result->UpdateTransform();
    // A flag that either operand has is set in the result: 1 and 4 give 5.
    result->SetPartFlags(a.GetPartFlags() | b.GetPartFlags());
    result->SetName(a.GetName() + L" + " + b.GetName());
    return result;
}

} // namespace

ObjectPointer kxCollSolidObjectFactory::CreateFrom3dGeometry(const cadcam::kx3dGeometry<double>& geometry,
                                                             const misc::kxstring& name) const
{
    return CreateFromObject(geometry, name);
}

ObjectPointer kxCollSolidObjectFactory::CreateFrom2dGeometry(const cadcam::kx2dGeometry<double>& geometry,
                                                             const misc::kxstring& name) const
{
    kxCollSolid2dGeometryCreator creator;
    // The geometry calls the creator back, which makes the object during this visit. It can be
    // fetched and named only afterwards.
    geometry.AcceptConstVisitor(creator);
    creator.GetSolidObject()->SetName(name);
    return creator.GetSolidObject();
}

ObjectPointer kxCollSolidObjectFactory::CreateFromObject(const cadcam::kx3dObject<double>& object,
                                                         const Matrix& placement, const misc::kxstring& name) const
{
    return kxCollSolidObjectCreator(object, placement, name).GetSolidObject();
}

ObjectPointer kxCollSolidObjectFactory::CreateFromObject(const cadcam::kx3dObject<double>& object,
                                                         const misc::kxstring& name) const
{
    return CreateFromObject(object, Matrix(), name);
}

ObjectPointer kxCollSolidObjectFactory::CreateFromMesh(const cadcam::kxTMesh<float>& mesh, const misc::kxstring& name,
                                                       int threads) const
{
    // Comes first, so that no shape is built for a mesh without triangles.
    RefuseEmptyMesh(mesh.GetTriangleCount());
    const ObjectPointer object = MakeSolidObject(BuildShape(mesh, threads));
    object->SetName(name);
    return object;
}

ObjectPointer kxCollSolidObjectFactory::CreateGroup(const std::list<ObjectPointer>& objects,
                                                    const misc::kxstring& name) const
{
    const misc::kxAutoPointer group(new collision::kxCollGroup<double>);
    group->SetName(name);
    // An empty list gives a group without members.
    for (const ObjectPointer& object : objects)
        group->AddObject(object);
    return group;
}

ObjectPointer kxCollSolidObjectFactory::CreateFromShapeList(const cadcam::kx3dShapeList<double>& shapes,
                                                            const misc::kxstring& name) const
{
    std::list<ObjectPointer> leaves;
    for (const auto& shape : shapes)
    {
        // The leaf isn't in the list yet, hence the 1: with two leaves made, the third shape gets
        // " 3". A single shape gets no number.
        const misc::kxstring number =
            shapes.GetSize() == 1 ? misc::kxstring() : L" " + misc::ToString(leaves.size() + 1);
        leaves.push_back(CreateFromObject(*shape, name + L" [shape" + number + L"]"));
    }
    return CreateGroup(leaves, name);
}

ObjectPointer kxCollSolidObjectFactory::CreateMinkowskiSum(const ObjectPointer& first,
                                                           const ObjectPointer& second) const
{
    return Combine(first, second, Combination::MinkowskiSum);
}

ObjectPointer kxCollSolidObjectFactory::CreateHull(const ObjectPointer& first, const ObjectPointer& second) const
{
    return Combine(first, second, Combination::Hull);
}

void CreateCollSolidObjectFactory(misc::kxAutoPointer<collision::kxCollObjectFactory<double>>& factory)
{
    factory = misc::kxAutoPointer(new kxCollSolidObjectFactory);
}

} // namespace solid
