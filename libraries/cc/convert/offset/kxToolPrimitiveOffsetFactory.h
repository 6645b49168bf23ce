#pragma once

#include "cc/primitives/contact/StandingCone.h"
#include "cc/primitives/kxPrimitiveVector.h"
#include "cc/primitives/reshape/kxOffsetTriple.h"
#include "cc/primitives/shapes/OffsetMode.h"

#include <optional>

namespace cc
{

class kxCollConicGeo;
class StackOutline;

/// Makes larger or smaller copies of primitives, for safety distances and allowances. Every primitive that accepts this
/// visitor leaves what it becomes in the output, or nothing when it vanishes.
///
/// It applies the common part of the offsets, which goes all round. A primitive's OffsetMode tells which of its ends
/// are free. The others are covered by neighbours: there its side moves out, but not the end.
///
/// Throws misc::kxException for mesh primitives, and for offsets that differ at the lower and the upper end of a
/// primitive that can't take them.
class kxToolPrimitiveOffsetFactory : public kxCollPrimitiveGeoConstVisitor
{
public:
    /// Throws misc::kxException for offsets that aren't finite.
    kxToolPrimitiveOffsetFactory(kxPrimitiveVector& output, const kxOffsetTriple& offsets);

    /// Cylinders, cones and truncated primitives then move both ends and keep sharp edges, whatever their mode.
    void SetRoughOffset() { m_rough = true; }
    /// Shows which ends are really covered: one that stands out from its neighbour moves like any other face. So does
    /// one without a neighbour, if the outline is that of the whole tool. The outline stays the caller's.
    void SetSurroundings(const StackOutline& outline, bool isWholeTool)
    {
        m_surroundings = &outline;
        m_isWholeTool = isWholeTool;
    }

    void Visit(const kxCollCylinder& cylinder) override;
    void Visit(const kxCollCone& cone) override;
    void Visit(const kxCollSphere& sphere) override;
    void Visit(const kxCollTorus& torus) override;
    void Visit(const kxCollBarrel& barrel) override;
    void Visit(const kxCollBarrelAdvanced& barrel) override;
    void Visit(const kxCollLens& lens) override;
    void Visit(const kxCollTruncatedSphere& piece) override;
    void Visit(const kxCollTruncatedTorus& piece) override;
    void Visit(const kxCollTruncatedBarrel& piece) override;
    void Visit(const kxCollTruncatedBarrelAdvanced& piece) override;
    void Visit(const CollisionHollowGeometry& hollow) override;
    void Visit(const kxCollMesh& mesh) override;
    void Visit(const kxCollPrimitiveGeo& primitive) override;

protected:
    /// For the three kinds of round ends.
    virtual void OffsetRound(const StandingCone& cone, std::uint32_t mode);

    double GetOffset() const { return m_upper; }
    StandingCone MoveSide(const StandingCone& cone) const;
    StandingCone MoveAll(const StandingCone& cone) const;
    static StandingCone Extend(const StandingCone& cone, double bottom, double top);

    void AddCone(StandingCone cone, std::uint32_t mode);
    /// The grown side of a cone. Up to the height of its wide end, or beyond, a flat side would run far out of the
    /// offset, so it ends in a cylinder.
    void AddSide(const StandingCone& cone, const StandingCone& side);
    /// Everything that is no further than the offset from a disc across the axis.
    void AddRoundDisc(double radius, double height, double offset);

private:
    /// A piece of a round solid whose bottom lies at a position.
    struct ArcPiece
    {
        ArcProfile profile;
        double position;
        TruncationCuts cuts;

        double GetBottom() const { return position + cuts.lower; }
    };

    bool StandsOut(double radius, double neighbourRadius) const;
    bool IsBottomFree(double height, double radius) const;
    bool IsTopFree(double height, double radius) const;
    void AddFreeEnds(const StandingCone& ends);

    double GetUniformOffset() const;
    StandingCone MoveCoveredSide(const StandingCone& cone) const;
    void OffsetCovered(const StandingCone& cone);
    void OffsetConic(const kxCollConicGeo& conic);
    /// Nothing when the piece vanishes.
    std::optional<ArcPiece> OffsetArc(const ArcPiece& piece);
    std::optional<ArcPiece> OffsetPiece(const kxCollPrimitiveTruncatedGeo& piece);
    template <class Kind>
    void OffsetBarrel(const Kind& barrel);
    void ShrinkTip(const kxCollLens& lens, double depth);

    kxPrimitiveVector& m_output;
    double m_lower;
    double m_upper;
    bool m_rough = false;
    const StackOutline* m_surroundings = nullptr;
    bool m_isWholeTool = false;
};

/// For tools that never tilt: of a cylinder or cone with a round bottom only that edge is rounded. The top stays sharp,
/// which saves a primitive.
class kxToolPrimitiveOffsetFactory3ax : public kxToolPrimitiveOffsetFactory
{
public:
    using kxToolPrimitiveOffsetFactory::kxToolPrimitiveOffsetFactory;

protected:
    void OffsetRound(const StandingCone& cone, std::uint32_t mode) override;
};

} // namespace cc
