/*
 * Turns a primitive into the outline of its side by a visit that adds a single line or arc to the
 * visitor's contour. Round shapes, whole, truncated or lens, end up in one AddArc that works in
 * heights above the bottom of the whole solid. Hollow and mesh shapes throw from their own
 * overloads.
 */
#include "cc/convert/describe/GetContourFromPrimitive.h"

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "cc/primitives/shapes/CollisionHollowGeometry.h"
#include "cc/primitives/shapes/kxCollBarrel.h"
#include "cc/primitives/shapes/kxCollCone.h"
#include "cc/primitives/shapes/kxCollCylinder.h"
#include "cc/primitives/shapes/kxCollLens.h"
#include "cc/primitives/shapes/kxCollPrimitiveTruncatedGeo.h"
#include "cc/primitives/shapes/kxCollSphere.h"
#include "cc/primitives/shapes/kxCollTorus.h"

namespace cc
{

namespace
{

class kxPrimitive2ContourConvertor : public kxCollPrimitiveGeoConstVisitor
{
public:
    using Contour = cadcam::kx2dContour<double>;

    // Moves the contour out, so call it once, after the visit.
    Contour TakeContour() { return std::move(m_contour); }

    void Visit(const kxCollCylinder& cylinder) override
    {
        AddLine(cylinder, cylinder.GetRadius(), cylinder.GetRadius());
    }
    void Visit(const kxCollCone& cone) override { AddLine(cone, cone.GetBottomRadius(), cone.GetTopRadius()); }
    void Visit(const kxCollSphere& sphere) override { AddArc(sphere, ArcProfile::OfSphere(sphere.GetRadius())); }
    void Visit(const kxCollTorus& torus) override
    {
        // The profile is built from the outermost radius, so the tube's radius is added to the
        // major one.
        AddArc(torus, ArcProfile::OfTorus(torus.GetMajorRadius() + torus.GetMinorRadius(), torus.GetMinorRadius()));
    }
    void Visit(const kxCollBarrel& barrel) override { AddArc(barrel, barrel.GetProfile()); }
    void Visit(const kxCollBarrelAdvanced& barrel) override { AddArc(barrel, barrel.GetProfile()); }
    void Visit(const kxCollLens& lens) override
    {
        // The arc's centre lies one profile radius above the bottom, and the profile stops at the
        // rim, half the height up. With a profile radius of 10, a height of 4 and a flatness
        // radius of 0, the rim has the radius √(100 - 64) = 6.
        AddArc(lens,
               {0.5 * lens.GetHeight(), lens.GetProfileRadius(), lens.GetFlatnessRadius(), lens.GetProfileRadius()});
    }
    void Visit(const kxCollTruncatedSphere& sphere) override { AddPiece(sphere); }
    void Visit(const kxCollTruncatedTorus& torus) override { AddPiece(torus); }
    void Visit(const kxCollTruncatedBarrel& barrel) override { AddPiece(barrel); }
    void Visit(const kxCollTruncatedBarrelAdvanced& barrel) override { AddPiece(barrel); }

    void Visit(const kxCollMesh&) override
    {
        throw misc::kxException(0, L"ContourFromPrimitiveGetter -> not implemented for kxCollMesh");
    }
    void Visit(const CollisionHollowGeometry&) override
    {
        throw misc::kxException(0, L"ContourFromPrimitiveGetter -> not implemented for CollisionHollowGeometry");
    }
    void Visit(const kxCollPrimitiveGeo&) override
    {
        throw misc::kxException(0,
                                L"ContourFromPrimitiveGetter not implemented for this geometry (kxCollPrimitiveGeo)!");
    }

private:
    void AddLine(const kxCollPrimitiveGeo& primitive, double bottomRadius, double topRadius)
    {
        m_contour.AddGeometry(Contour::Element(new cadcam::kx2dLine<double>({bottomRadius, primitive.GetBottomHeight()},
                                                                            {topRadius, primitive.GetTopHeight()})));
    }

    void AddPiece(const kxCollPrimitiveTruncatedGeo& piece)
    {
        AddArc(piece, piece.GetProfile(), piece.GetLowerCutHeight(), piece.GetUpperCutHeight());
    }
    void AddArc(const kxCollPrimitiveGeo& primitive, const ArcProfile& profile)
    {
        AddArc(primitive, profile, 0.0, profile.height);
    }
    // Both heights count from the bottom of the whole solid, not of the piece. The end radii come
    // from the same profile as the centre, which keeps both points on the arc.
    void AddArc(const kxCollPrimitiveGeo& primitive, const ArcProfile& profile, double from, double to)
    {
        // Goes back to where the whole solid would begin. For a ball of radius 5 cut at 2 and 8
        // whose piece starts at 10, bottom is 8, the centre lies at 13 and the arc runs from (4,
        // 10) to (4, 16).
        const double bottom = primitive.GetBottomHeight() - from;
        const cadcam::kxTPoint2d<double> center(profile.centerRadius, bottom + profile.centerHeight);
        const cadcam::kxTPoint2d<double> start(profile.GetRadiusAt(from), bottom + from);
        const cadcam::kxTPoint2d<double> end(profile.GetRadiusAt(to), bottom + to);
        m_contour.AddGeometry(Contour::Element(new cadcam::kx2dArc<double>(center, start, end, false)));
    }

    Contour m_contour;
};

} // namespace

cadcam::kx2dContour<double> GetContourFromPrimitive(const kxCollPrimitiveGeo& primitive)
{
    kxPrimitive2ContourConvertor convertor;
    primitive.Accept(convertor);
    return convertor.TakeContour();
}

} // namespace cc
