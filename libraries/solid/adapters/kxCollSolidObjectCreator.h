#pragma once

#include "solid/adapters/kxCollSolidObject.h"

/// Visitors that make a leaf of whatever they visit. Arcs, helices, contours and point clouds can't be made into one:
/// kxException. Most callers want kxCollSolidObjectFactory, which stands on these.
namespace solid
{

/// Holds what a creator has made.
class kxCollSolidCreatorBase
{
public:
    /// Empty before the first visit.
    const collision::ObjectPointer& GetSolidObject() const { return m_result; }
    DT_Object* GetConvexObject() const { return AsSolidObject(m_result).GetConvexObject(); }

protected:
    template <class Geometry>
    void Build(const Geometry& geometry)
    {
        m_result = MakeSolidObject(BuildShape(geometry));
    }
    [[noreturn]] static void RefuseCurve();

    collision::ObjectPointer m_result;
};

class kxCollSolidShapeCreator : public cadcam::kx3dShapeVisitor<double>, public kxCollSolidCreatorBase
{
public:
    explicit kxCollSolidShapeCreator(const misc::kxstring& name = {}) : m_name(name) {}

    void Visit(const cadcam::kxBox<double>& box) override { BuildNamed(box); }
    void Visit(const cadcam::kxCylinder<double>& cylinder) override { BuildNamed(cylinder); }
    void Visit(const cadcam::kxCone<double>& cone) override { BuildNamed(cone); }
    void Visit(const cadcam::kxClosedTorus<double>& torus) override { BuildNamed(torus); }
    void Visit(const cadcam::kxTruncatedCone<double>& cone) override { BuildNamed(cone); }
    void Visit(const cadcam::kxSphere<double>& sphere) override { BuildNamed(sphere); }

private:
    template <class Shape>
    void BuildNamed(const Shape& shape)
    {
        Build(shape);
        m_result->SetName(m_name);
    }

    misc::kxstring m_name;
};

class kxCollSolid3dGeometryCreator : public cadcam::kx3dGeometryConstVisitor<double>, public kxCollSolidCreatorBase
{
public:
    void Visit(const cadcam::kx3dPolyLine<double>& polyLine) override { Build(polyLine); }
    void Visit(const cadcam::kx3dContour<double>&) override { RefuseCurve(); }
    void Visit(const cadcam::kx3dHelix<double>&) override { RefuseCurve(); }
    void Visit(const cadcam::kx3dArc<double>&) override { RefuseCurve(); }
    void Visit(const cadcam::kx3dLine<double>& line) override { Build(line); }
    void Visit(const cadcam::kx3dPoint<double>& point) override { Build(point); }
};

class kxCollSolid2dGeometryCreator : public cadcam::kx2dGeometryConstVisitor<double>, public kxCollSolidCreatorBase
{
public:
    void Visit(const cadcam::kx2dCurve<double>&) override { RefuseCurve(); }
    void Visit(const cadcam::kx2dPolyLine<double>& polyLine) override { Build(polyLine); }
    void Visit(const cadcam::kx2dContour<double>&) override { RefuseCurve(); }
    void Visit(const cadcam::kx2dArc<double>&) override { RefuseCurve(); }
    void Visit(const cadcam::kx2dLine<double>& line) override { Build(line); }
    void Visit(const cadcam::kx2dPoint<double>& point) override { Build(point); }
};

/// Makes the leaf of an object of any family while it is constructed. The placement becomes the local transform of a
/// mesh; shapes and geometries stand where they say themselves.
class kxCollSolidObjectCreator : public cadcam::kx3dObjectVisitor<double>, public kxCollSolidCreatorBase
{
public:
    kxCollSolidObjectCreator(const cadcam::kx3dObject<double>& object, const Matrix& placement,
                             const misc::kxstring& name);
    kxCollSolidObjectCreator(const cadcam::kx3dObject<double>& object, const misc::kxstring& name)
        : kxCollSolidObjectCreator(object, Matrix(), name)
    {
    }

    void Visit(const cadcam::kx3dShape<double>& shape) override;
    /// kxException emptyMesh without triangles.
    void Visit(const cadcam::kxTMesh<double>& mesh) override;
    void Visit(const cadcam::kxTOrderedPntCloud<double>& cloud) override;
    void Visit(const cadcam::kx3dGeometry<double>& geometry) override;
    virtual void Visit(const cadcam::kx2dGeometry<double>& geometry);

private:
    void Take(const collision::ObjectPointer& result);

    Matrix m_placement;
    misc::kxstring m_name;
};

} // namespace solid
