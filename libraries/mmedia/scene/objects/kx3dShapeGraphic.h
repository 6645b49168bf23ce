#pragma once

#include "cadcam/geometry/shapes/kxCylinder.h"
#include "cadcam/geometry/shapes/kxSphere.h"
#include "cadcam/geometry/shapes/kxTruncatedCone.h"
#include "mmedia/scene/objects/kx3dGraphicObject.h"

namespace mmedia
{

/// Shows a box, a sphere, a cylinder or a cone in its material.
template <class T>
class kx3dShapeGraphic : public kx3dGraphicObjectBase
{
public:
    /// The tolerance is the largest distance between a curved surface and its facets.
    kx3dShapeGraphic(const kxAutoPointer<cadcam::kx3dShape<T>>& shape, T tessellationTolerance)
        : kx3dGraphicObjectBase(shape), m_shape(shape), m_tessellationTolerance(tessellationTolerance)
    {
    }

    void AcceptVisitor(kx3dGraphicObjectVisitor& visitor) override { visitor.Visit(*this); }
    virtual kxAutoPointer<cadcam::kx3dShape<T>> GetShape() const { return m_shape; }
    T GetTessellationTolerance() const { return m_tessellationTolerance; }

private:
    kxAutoPointer<cadcam::kx3dShape<T>> m_shape;
    T m_tessellationTolerance;
};

/// Also keeps the shape as it was at construction, with its type.
template <template <class> class Shape, class T>
class kxKnownShapeGraphic : public kx3dShapeGraphic<T>
{
public:
    kxKnownShapeGraphic(const kxAutoPointer<Shape<T>>& shape, T tessellationTolerance)
        : kx3dShapeGraphic<T>(shape, tessellationTolerance), m_copy(*shape)
    {
    }

    const Shape<T>& GetShapeCopy() const { return m_copy; }

private:
    Shape<T> m_copy;
};

template <class T>
using kxSphereGraphic = kxKnownShapeGraphic<cadcam::kxSphere, T>;
template <class T>
using kxCylinderGraphic = kxKnownShapeGraphic<cadcam::kxCylinder, T>;
template <class T>
using kxTruncatedConeGraphic = kxKnownShapeGraphic<cadcam::kxTruncatedCone, T>;

} // namespace mmedia
