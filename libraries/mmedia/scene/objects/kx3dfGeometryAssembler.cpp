/*
 * Visits self-drawing objects and keeps a copy of each one's model object if that is a polyline.
 */
#include "mmedia/scene/objects/kx3dfGeometryAssembler.h"

#include "mmedia/scene/objects/kx3dGraphicObject.h"

namespace mmedia
{

void kx3dfGeometryAssembler::VisitAbsentKind(kx3dGraphicObjectBase& object)
{
    try
    {
        const auto geometry = object.GetObject();
        if (const auto* polyLine = dynamic_cast<const cadcam::kx3dPolyLine<float>*>(geometry.Get()))
            m_polylines.push_back(*polyLine);
    }
    catch (...)
    {
        // Polylines gathered from earlier objects go too.
        m_polylines.clear();
    }
}

} // namespace mmedia
