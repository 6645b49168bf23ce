#pragma once

namespace mmedia
{

class kx3dGeometryGraphic;
class kx3dGraphicObjectBase;
class kxContainerObject;
class kxMeshGraphic;
class kxOrderedPntCloudGraphic;
template <class T>
class kx3dArcGraphic;
template <class T>
class kx3dShapeGraphic;

class kx3dGraphicObjectVisitor
{
public:
    virtual ~kx3dGraphicObjectVisitor() = default;

    virtual void Visit(kxContainerObject& container) = 0;
    /// For objects of a client's own making, which draw themselves. The library has none.
    virtual void VisitAbsentKind(kx3dGraphicObjectBase& object) = 0;
    virtual void Visit(kx3dShapeGraphic<float>& shape) = 0;
    virtual void Visit(kx3dGeometryGraphic& geometry) = 0;
    virtual void Visit(kxMeshGraphic& mesh) = 0;
    virtual void Visit(kxOrderedPntCloudGraphic& cloud) = 0;
    virtual void Visit(kx3dArcGraphic<float>& arc) = 0;
};

/// Tells the kind of the object that accepts it. An arc graphic sets nothing.
struct kxGraficObjectTypeGetter : kx3dGraphicObjectVisitor
{
    bool IsPointCloud = false;
    bool IsMesh = false;
    bool IsGeometry = false;
    bool IsShape = false;
    bool IsSecondKind = false;
    bool IsContainer = false;

    void Visit(kxContainerObject&) override { IsContainer = true; }
    void VisitAbsentKind(kx3dGraphicObjectBase&) override { IsSecondKind = true; }
    void Visit(kx3dShapeGraphic<float>&) override { IsShape = true; }
    void Visit(kx3dGeometryGraphic&) override { IsGeometry = true; }
    void Visit(kxMeshGraphic&) override { IsMesh = true; }
    void Visit(kxOrderedPntCloudGraphic&) override { IsPointCloud = true; }
    void Visit(kx3dArcGraphic<float>&) override {}
};

} // namespace mmedia
