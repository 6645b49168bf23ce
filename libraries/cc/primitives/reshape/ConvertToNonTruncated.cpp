/*
 * Rebuilds the whole solid from a truncated piece by double dispatch. ConvertToNonTruncated hands
 * a visitor to the primitive; the matching Visit stores the new solid, which is then taken out.
 * The overloads for truncated kinds build a result, and the others throw. The visits read sizes,
 * heights and the tolerance, and hand on neither position nor motion.
 */
#include "cc/primitives/reshape/ConvertToNonTruncated.h"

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

// The lower cut counts from the bottom of the whole solid, so going down by it finds that bottom:
// a piece that starts at 5 with a lower cut of 2 belongs to a solid that starts at 3.
double GetWholeBottom(const kxCollPrimitiveTruncatedGeo& piece)
{
    return piece.GetBottomHeight() - piece.GetLowerCutHeight();
}

class kxTruncated2NonTruncatedPrimitiveConvertor : public kxCollPrimitiveGeoConstVisitor
{
public:
    std::unique_ptr<kxCollPrimitiveGeo> TakeResult() { return std::move(m_result); }

    void Visit(const kxCollTruncatedSphere& piece) override
    {
        m_result = std::make_unique<kxCollSphere>(GetWholeBottom(piece), piece.GetRadius(), piece.GetTolerance());
    }
    void Visit(const kxCollTruncatedTorus& piece) override
    {
        // The second argument is the sum of both radii, not the major radius alone: radii of 10
        // and 2 go in as 12 and 2.
        m_result = std::make_unique<kxCollTorus>(GetWholeBottom(piece), piece.GetMajorRadius() + piece.GetMinorRadius(),
                                                 piece.GetMinorRadius(), piece.GetTolerance());
    }
    void Visit(const kxCollTruncatedBarrel& piece) override
    {
        m_result = std::make_unique<kxCollBarrel>(piece.GetProfile(), GetWholeBottom(piece), piece.GetTolerance());
    }
    void Visit(const kxCollTruncatedBarrelAdvanced& piece) override
    {
        m_result =
            std::make_unique<kxCollBarrelAdvanced>(piece.GetProfile(), GetWholeBottom(piece), piece.GetTolerance());
    }

    // A primitive that is already whole is refused, not copied, so a caller must know that it has
    // a truncated one or be ready for the exception.
    void Visit(const kxCollCone& primitive) override { Refuse(primitive); }
    void Visit(const kxCollCylinder& primitive) override { Refuse(primitive); }
    void Visit(const kxCollSphere& primitive) override { Refuse(primitive); }
    void Visit(const kxCollTorus& primitive) override { Refuse(primitive); }
    void Visit(const kxCollBarrel& primitive) override { Refuse(primitive); }
    void Visit(const kxCollBarrelAdvanced& primitive) override { Refuse(primitive); }
    void Visit(const kxCollLens& primitive) override { Refuse(primitive); }

    void Visit(const CollisionHollowGeometry&) override { RefuseUnknown(L"CollisionHollowGeometry"); }
    void Visit(const kxCollMesh&) override { RefuseUnknown(L"kxCollMesh"); }
    void Visit(const kxCollPrimitiveGeo&) override
    {
        throw misc::kxException(0, L"kxTruncated2NonTruncatedPrimitiveConvertor not implemented for this geometry "
                                   L"(kxCollPrimitiveGeo)!");
    }

private:
    // A template, because className is read from the static type that the chosen overload has
    // fixed.
    template <class Kind>
    [[noreturn]] static void Refuse(const Kind&)
    {
        throw misc::kxException(0, L"kxTruncated2NonTruncatedPrimitiveConvertor-> Error - " +
                                       misc::kxstring(Kind::className) + L" is not a truncated primitive!");
    }
    [[noreturn]] static void RefuseUnknown(const wchar_t* className)
    {
        throw misc::kxException(0, L"kxTruncated2NonTruncatedPrimitiveConvertor -> not implemented for " +
                                       misc::kxstring(className));
    }

    // Stays null until a visit succeeds, and is null again once the result was taken.
    std::unique_ptr<kxCollPrimitiveGeo> m_result;
};

} // namespace

std::unique_ptr<kxCollPrimitiveGeo> ConvertToNonTruncated(const kxCollPrimitiveGeo& primitive)
{
    kxTruncated2NonTruncatedPrimitiveConvertor convertor;
    primitive.Accept(convertor);
    return convertor.TakeResult();
}

} // namespace cc
