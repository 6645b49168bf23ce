#pragma once

#include "solid/adapters/SolidShape.h"
#include "solid/adapters/kxCollObjectVisitor.h"

namespace solid
{

/// A leaf: one shape of the convex library (an analytic solid, a mesh, a polyline), standing at
/// placement * local transform. The local transform says where the shape lies in the object.
///
/// Checks go through this family (kxColl...); solid/distance/kxSolidObject.h has the one that only measures distances.
class kxCollSolidObject : public collision::kxCollObject<double>
{
public:
    /// Without a shape; SetShape gives it one.
    kxCollSolidObject() = default;
    /// Both handles are taken over.
    kxCollSolidObject(DT_Shape* shape, DT_Object* object);
    explicit kxCollSolidObject(const SolidShape& shape);
    /// Shares the shape, with a mesh's tree, and stands at the same placement; from then on it moves by itself.
    kxCollSolidObject(const kxCollSolidObject& other);
    ~kxCollSolidObject() override;

    Pointer Clone() const override;
    void AcceptVisitor(collision::kxCollObjectVisitor<double>& visitor) override { visitor.Visit(*this); }
    void AcceptVisitor(collision::kxCollObjectVisitor<double>& visitor) const override { visitor.Visit(*this); }
    cadcam::kx3dBoundingBox<double> GetBoundingBox() const override;
    /// For a placement that isn't finite the shape stays where it is: kxSolidAdaptersException::invalidObject.
    void UpdateTransform() override;

    /// The handles are taken over. Not while a checker or a scene holds this object.
    void SetShape(DT_Shape* shape, DT_Object* object);
    void SetShape(const ShapePointer& shape, DT_Object* object);
    const ShapePointer& GetShape() const { return m_shape; }
    DT_Object* GetConvexObject() const { return m_object; }

    /// Takes effect at once.
    void SetLocalTransform(const Matrix& local);
    const Matrix& GetLocalTransform() const { return m_local; }
    /// Where the shape stands now: placement * local transform as of the last update.
    Matrix GetTransform() const;

    /// Lower for an object that was made earlier. A clone has the rank of its source.
    std::uint64_t GetRank() const { return m_rank; }

    /// Always throws kxException: this build has no viewer for it.
    [[noreturn]] void Show() const;

private:
    static std::uint64_t NextRank();

    DT_Object* m_object = nullptr;
    ShapePointer m_shape;
    Matrix m_local;
    std::uint64_t m_rank = NextRank();
};

/// A leaf whose shape is the Minkowski sum or the hull of others, which it keeps.
class kxCollSolidComplexObject : public kxCollSolidObject
{
public:
    kxCollSolidComplexObject() = default;
    explicit kxCollSolidComplexObject(const SolidShape& shape)
        : kxCollSolidObject(shape), m_components(shape.components)
    {
    }

    Pointer Clone() const override;

    void SetComponentShapes(const std::list<ShapePointer>& components) { m_components = components; }
    const std::list<ShapePointer>& GetComponentShapes() const { return m_components; }

private:
    std::list<ShapePointer> m_components;
};

/// A complex object when the shape has components, otherwise a plain one.
collision::ObjectPointer MakeSolidObject(const SolidShape& shape);

/// kxSolidAdaptersException::invalidObject for a group, and for a leaf without a shape.
const kxCollSolidObject& AsSolidObject(const collision::ObjectPointer& object);

} // namespace solid
