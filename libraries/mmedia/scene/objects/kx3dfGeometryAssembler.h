#pragma once

#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "mmedia/scene/objects/kx3dGraphicObjectVisitor.h"

#include <list>

namespace mmedia
{

/// Collects copies of the polylines of the objects that draw themselves. It passes over all other
/// kinds. An error empties the collection and goes no further.
class kx3dfGeometryAssembler : public kx3dGraphicObjectVisitor
{
public:
    using Polylines = std::list<cadcam::kx3dPolyLine<float>>;

    const Polylines& GetPolylines() const { return m_polylines; }

    void Visit(kxContainerObject&) override {}
    void VisitAbsentKind(kx3dGraphicObjectBase& object) override;
    void Visit(kx3dShapeGraphic<float>&) override {}
    void Visit(kx3dGeometryGraphic&) override {}
    void Visit(kxMeshGraphic&) override {}
    void Visit(kxOrderedPntCloudGraphic&) override {}
    void Visit(kx3dArcGraphic<float>&) override {}

private:
    Polylines m_polylines;
};

} // namespace mmedia
