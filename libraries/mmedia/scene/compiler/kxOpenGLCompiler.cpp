/*
 * Issues OpenGL commands by double dispatch: a graphic object calls back the Visit for its kind, a
 * container sends its members through the same visitor, and shape and geometry graphics pass on
 * what they hold, which comes back to a further Visit. Commands take effect in the order of the
 * visits, so state set for one object reaches the next unless it is put back.
 */
#include "mmedia/scene/compiler/kxOpenGLCompiler.h"

#include "cadcam/geometry/shapes/kxCone.h"
#include "cadcam/geometry/space/kx3dLine.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "misc/errors/kxException.h"
#include "mmedia/scene/OpenGL.h"
#include "mmedia/scene/objects/kx3dArcGraphic.h"
#include "mmedia/scene/objects/kx3dGeometryGraphic.h"
#include "mmedia/scene/objects/kx3dShapeGraphic.h"
#include "mmedia/scene/objects/kxContainerObject.h"

namespace mmedia
{

namespace
{

[[noreturn]] void ThrowNotImplementedYet()
{
    ThrowViewError(L"Not implemented yet");
}

} // namespace

void kxOpenGLCompiler::Visit(kxContainerObject& container)
{
    const kxGraphicObjectProperties& properties = container.GetProperties();
    kxAppearanceApplierIntf& applier = properties.GetAppearanceApplier();
    applier.PrepareTextures(properties);
    applier.Apply(properties);
    for (const auto& member : container.GetMembers())
        member->AcceptVisitor(*this);
    // Otherwise every replay of the list would push the texture matrix once more.
    if (applier.HasTexture(properties))
        applier.Restore(properties);
}

// The fallback for a kind that has no Visit of its own here: the object issues its commands
// itself.
void kxOpenGLCompiler::VisitAbsentKind(kx3dGraphicObjectBase& object)
{
    object.DrawItself();
}

void kxOpenGLCompiler::Visit(kx3dShapeGraphic<float>& shape)
{
    // The inside first: a transparent body is seen through its outside.
    const SavedAttributes saved(GL_POLYGON_BIT | GL_ENABLE_BIT);
    glEnable(GL_CULL_FACE);
    for (const GLenum culled : {GL_FRONT, GL_BACK})
    {
        glCullFace(culled);
        // The class has several visitor bases; the cast picks the one for shapes.
        shape.GetShape()->AcceptVisitor(static_cast<cadcam::kx3dShapeVisitor<float>&>(*this));
    }
}

void kxOpenGLCompiler::Visit(kx3dGeometryGraphic& geometry)
{
    // The colour set next counts directly only while lighting is off.
    glDisable(GL_LIGHTING);
    glColor3fv(geometry.GetProperties().GetColor().data());
    try
    {
        geometry.GetGeometry()->AcceptConstVisitor(*this);
    }
    catch (const misc::kxException&)
    {
        // One curve that can't be drawn must not cost the picture of all others.
    }
    // Reached after a swallowed error too; otherwise whatever follows in the list would stay
    // unlit.
    glEnable(GL_LIGHTING);
}

void kxOpenGLCompiler::Visit(kx3dArcGraphic<float>&)
{
    // Nothing here catches this one, whereas contours and helices inside a geometry graphic fail
    // within its try block.
    ThrowNotImplementedYet();
}

void kxOpenGLCompiler::Visit(const cadcam::kx3dContour<float>&)
{
    ThrowNotImplementedYet();
}

void kxOpenGLCompiler::Visit(const cadcam::kx3dHelix<float>&)
{
    ThrowNotImplementedYet();
}

void kxOpenGLCompiler::Visit(const cadcam::kxClosedTorus<float>&)
{
    ThrowNotImplementedYet();
}

void kxOpenGLCompiler::Visit(const cadcam::kxCone<float>& cone)
{
    DrawTruncatedCone(cone);
}

void kxOpenGLCompiler::DrawLine(const cadcam::kx3dLine<float>& line)
{
    const Primitive primitive(GL_LINES);
    Vertex(line.GetStartPoint());
    Vertex(line.GetEndPoint());
}

void kxOpenGLCompiler::DrawPoint(const cadcam::kx3dPoint<float>& point)
{
    const Primitive primitive(GL_POINTS);
    Vertex(point.GetPoint());
}

void kxOpenGLCompiler::DrawPolyLine(const cadcam::kx3dPolyLine<float>& polyLine, bool isClosed)
{
    // For points A, B, C a strip draws AB and BC; a loop adds CA.
    const Primitive primitive(isClosed ? GL_LINE_LOOP : GL_LINE_STRIP);
    for (const Point3d& point : polyLine.GetPoints())
        Vertex(point);
}

void kxOpenGLCompiler::DrawArc(const cadcam::kx3dArc<float>& arc)
{
    // The temporary graphic owns its arc, hence the copy. It serves only to turn the arc into
    // chords.
    const kx3dArcGraphic<float> graphic(kxAutoPointer(new cadcam::kx3dArc<float>(arc)), tessellationTolerance);
    DrawPolyLine(graphic.GetPolyLine(), false);
}

} // namespace mmedia
