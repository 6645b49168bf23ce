/*
 * Maps a geometry known only by its base class to a solid in two steps: one visitor tells meshes
 * from shapes, and the other tells the shapes apart. Each stores its choice for GetSolidObject to
 * hand out.
 */
#pragma once

#include "solid/distance/kxSolidObject.h"

/// Visitors that choose the kxSolidObject for a geometry whose kind isn't known. They do so while they are
/// constructed.
namespace solid
{

class kxShapeObjectCreator : public cadcam::kx3dShapeVisitor<double>
{
public:
    explicit kxShapeObjectCreator(const cadcam::kx3dShape<double>& shape);

    // The solid keeps a pointer to the geometry, so the box must outlive the solid and not just
    // this visitor; the same holds for the other kinds.
    void Visit(const cadcam::kxBox<double>& box) override { m_result = MakeSolid(box); }
    void Visit(const cadcam::kxCylinder<double>& cylinder) override { m_result = MakeSolid(cylinder); }
    void Visit(const cadcam::kxCone<double>& cone) override { m_result = MakeSolid(cone); }
    void Visit(const cadcam::kxClosedTorus<double>& torus) override { m_result = MakeSolid(torus); }
    void Visit(const cadcam::kxTruncatedCone<double>& cone) override { m_result = MakeSolid(cone); }
    void Visit(const cadcam::kxSphere<double>& sphere) override { m_result = MakeSolid(sphere); }

    const SolidPointer& GetSolidObject() const { return m_result; }

private:
    SolidPointer m_result;
};

/// Takes shapes and meshes; kxException for anything else.
class kxSolidObjectCreator : public cadcam::kx3dObjectVisitor<double>
{
public:
    explicit kxSolidObjectCreator(const cadcam::kx3dObject<double>& object);

    void Visit(const cadcam::kx3dShape<double>& shape) override;
    void Visit(const cadcam::kxTMesh<double>& mesh) override { m_result = MakeSolid(mesh); }
    void Visit(const cadcam::kxTOrderedPntCloud<double>& cloud) override;
    void Visit(const cadcam::kx3dGeometry<double>& geometry) override;

    // A reference into the creator: with a temporary one, copy the pointer before the statement
    // ends.
    const SolidPointer& GetSolidObject() const { return m_result; }

private:
    SolidPointer m_result;
};

} // namespace solid
