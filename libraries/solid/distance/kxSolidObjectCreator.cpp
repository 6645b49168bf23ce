/*
 * Chooses the solid by visiting: the constructor hands itself to the object, which calls back the
 * Visit for its kind. A shape is passed on to a second visitor that tells the shapes apart, and
 * its result is taken over.
 */
#include "solid/distance/kxSolidObjectCreator.h"

#include "cadcam/geometry/shapes/kx3dShape.h"
#include "misc/errors/kxException.h"

namespace solid
{

kxShapeObjectCreator::kxShapeObjectCreator(const cadcam::kx3dShape<double>& shape)
{
    shape.AcceptVisitor(*this);
}

kxSolidObjectCreator::kxSolidObjectCreator(const cadcam::kx3dObject<double>& object)
{
    object.AcceptVisitor(*this);
}

void kxSolidObjectCreator::Visit(const cadcam::kx3dShape<double>& shape)
{
    m_result = kxShapeObjectCreator(shape).GetSolidObject();
}

void kxSolidObjectCreator::Visit(const cadcam::kxTOrderedPntCloud<double>&)
{
    // Leaves through the constructor, so the caller gets no creator without a result.
    throw misc::kxException(0, L"[SolidObjectCreator]: Ordered point cloud object not implemented yet");
}

void kxSolidObjectCreator::Visit(const cadcam::kx3dGeometry<double>&)
{
    throw misc::kxException(0, L"[SolidObjectCreator]: Geometry objects not implemented yet");
}

} // namespace solid
