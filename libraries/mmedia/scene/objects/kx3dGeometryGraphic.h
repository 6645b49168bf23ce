#pragma once

#include "cadcam/geometry/space/kx3dGeometry.h"
#include "mmedia/scene/objects/kx3dGraphicObject.h"

namespace mmedia
{

/// Shows a point, a line, an arc or a polyline, unlit in the colour of its properties.
class kx3dGeometryGraphic : public kx3dGraphicObjectBase
{
public:
    explicit kx3dGeometryGraphic(const kxAutoPointer<cadcam::kx3dGeometry<float>>& geometry)
        : kx3dGraphicObjectBase(geometry), m_geometry(geometry)
    {
    }

    void AcceptVisitor(kx3dGraphicObjectVisitor& visitor) override { visitor.Visit(*this); }
    virtual kxAutoPointer<cadcam::kx3dGeometry<float>> GetGeometry() const { return m_geometry; }

private:
    kxAutoPointer<cadcam::kx3dGeometry<float>> m_geometry;
};

} // namespace mmedia
