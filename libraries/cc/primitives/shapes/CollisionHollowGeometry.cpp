/*
 * Checks triangles against a cylinder or cone with a cavity by combining two kernel shapes, the
 * outer piece's and the cavity's. The outer piece holds the position, motion and sweep bounds, and
 * the cavity is expressed in the same tool frame, so it needs no placement of its own. At rest,
 * the outer piece's own check runs first and the cavity can then overrule it. During a move, the
 * kernel looks at both shapes together for each simplex of the triangle.
 */
#include "cc/primitives/shapes/CollisionHollowGeometry.h"

#include "cc/primitives/contact/TriangleSimplices.h"
#include "cc/primitives/shapes/ToolShapeFactory.h"
#include "cc/prof/shapes/Cavity.h"
#include "cc/prof/shapes/HohlWerkzeug.h"

namespace cc
{

namespace
{

std::unique_ptr<kxCollConicGeo> CloneOuter(const kxCollPrimitiveGeo& primitive)
{
    std::unique_ptr<kxCollPrimitiveGeo> clone = primitive.Clone();
    auto* outer = dynamic_cast<kxCollConicGeo*>(clone.get());
    if (!outer)
        throw CollCoreException(0, L"Incorrect geometry used as hollow geometry");
    // Ownership passes to the cast pointer only once the cast has worked; when it fails, the clone
    // is still freed by its own pointer.
    clone.release();
    return std::unique_ptr<kxCollConicGeo>(outer);
}

std::shared_ptr<const prof::Werkzeug> MakeCavity(const CollisionInteriorGeometry& interior, const prof::Werkzeug& outer)
{
    // The cavity starts at the outer shape's bottom height, so both share one axis and one origin.
    const auto& [bottomRadius, topRadius, height] = interior;
    std::unique_ptr<prof::Werkzeug> cavity =
        bottomRadius == topRadius ? MakeCylinderShape(height, bottomRadius, outer.GetBottomHeight())
                                  : MakeConeShape(height, bottomRadius, topRadius, outer.GetBottomHeight());
    prof::HohlWerkzeug(outer, *cavity); // proves that both fit
    return cavity;
}

} // namespace

// The cavity is built from the shape of the cloned piece, so m_outer has to stay declared before
// m_cavity.
CollisionHollowGeometry::CollisionHollowGeometry(const kxCollPrimitiveGeo& outer,
                                                 const CollisionInteriorGeometry& interior)
    : m_outer(CloneOuter(outer)), m_interior(interior),
      m_cavity(TranslateKernelFailures([&] { return MakeCavity(interior, m_outer->GetShape()); }))
{
}

CollisionHollowGeometry::CollisionHollowGeometry(const CollisionHollowGeometry& other)
    : kxCollPrimitiveGeo(other), m_outer(CloneOuter(*other.m_outer)), m_interior(other.m_interior),
      m_cavity(other.m_cavity)
{
}

// The argument is already a copy, so whatever can throw has happened before this piece changes.
// The former outer piece is freed with the argument.
CollisionHollowGeometry& CollisionHollowGeometry::operator=(CollisionHollowGeometry other) noexcept
{
    m_outer.swap(other.m_outer);
    m_interior = other.m_interior;
    m_cavity.swap(other.m_cavity);
    return *this;
}

kxCheckRes CollisionHollowGeometry::CheckTriangleImpl(const collTri& triangle, double t0, double t1) const
{
    if (!IsMoving())
        return kxCheckRes::AtRest(m_outer->CheckTriangleImpl(triangle, t0, t1).collides && !Encloses(triangle));
    // A cavity only takes material away, so what misses the sweep of the outer piece misses the
    // hollow one too.
    if (m_outer->IsOutOfSweep(triangle))
        return {};

    const prof::HohlWerkzeugTeil outer(m_outer->GetShape());
    const prof::HohlWerkzeugTeil cavity(*m_cavity);
    kxCheckRes result;
    VisitSimplices(triangle,
                   [&](prof::Simplex& simplex)
                   {
                       double interval[2];
                       if (simplex.FindHollowContact(outer, cavity, m_outer->GetShapeMotion(), interval, t0, t1))
                           result.AddContact(interval[0], interval[1]);
                   });
    return result;
}

bool CollisionHollowGeometry::Encloses(const collTri& triangle) const
{
    const double* vertices[] = {triangle.GetVertex(0).GetCoordinates(), triangle.GetVertex(1).GetCoordinates(),
                                triangle.GetVertex(2).GetCoordinates()};
    prof::SimplexView view(vertices, 3, m_outer->GetShapePlacement());
    // The outer check at rest lowers a triangle that lies in the top plane. The corners, whose
    // third coordinate runs along the axis, have to sink by the same amount here, or the two tests
    // would judge different triangles.
    const double sinking = m_outer->GetSinking(triangle);
    for (double* corner : view.corners)
        corner[2] -= sinking;
    return prof::Cavity(*m_cavity).Encloses(view);
}

kxCheckRes CollisionHollowGeometry::CheckPointImpl(const Point&, double, double) const
{
    throw misc::kxException(0, L"Not implemented yet");
}

kxCheckRes CollisionHollowGeometry::CheckLineImpl(const Point&, const Point&) const
{
    throw misc::kxException(0, L"Not implemented yet");
}

} // namespace cc
