#pragma once

#include "cc/primitives/kxCollPrimitiveTypeTeller.h"
#include "cc/primitives/kxPrimitiveVector.h"

namespace cc
{

class kxCollConicGeo;

/// A ball, a torus or a barrel, whole or truncated: a band of a solid whose side is one arc.
struct RoundPiece
{
    /// Of the whole solid.
    enum class Kind
    {
        Sphere,
        Torus,
        Barrel,
        BarrelAdvanced
    };

    Kind kind;
    bool isTruncated;
    ArcProfile profile;
    double position; ///< of the bottom of the whole solid
    TruncationCuts cuts;

    double GetBottom() const { return position + cuts.lower; }
    double GetTop() const { return position + cuts.upper; }
    double GetCenterHeight() const { return position + profile.centerHeight; }
    /// At a height of the tool.
    double GetRadiusAt(double z) const { return profile.GetRadiusAt(z - position); }
    double GetWidestHeight() const { return std::clamp(GetCenterHeight(), GetBottom(), GetTop()); }
    bool IsBarrel() const { return kind == Kind::Barrel || kind == Kind::BarrelAdvanced; }

    /// Appends the primitive that it describes. A barrel that isn't truncated ends at the cuts all the same.
    void AddTo(kxPrimitiveVector& output) const;
};

/// For visitors that treat all straight kinds of primitives alike, and all round ones.
class PrimitiveFamilyVisitor : public kxCollPrimitiveGeoConstVisitor
{
public:
    using kxCollPrimitiveGeoConstVisitor::Visit;

    void Visit(const kxCollCylinder& cylinder) final;
    void Visit(const kxCollCone& cone) final;
    void Visit(const kxCollSphere& sphere) final;
    void Visit(const kxCollTorus& torus) final;
    void Visit(const kxCollBarrel& barrel) final;
    void Visit(const kxCollBarrelAdvanced& barrel) final;
    void Visit(const kxCollTruncatedSphere& piece) final;
    void Visit(const kxCollTruncatedTorus& piece) final;
    void Visit(const kxCollTruncatedBarrel& piece) final;
    void Visit(const kxCollTruncatedBarrelAdvanced& piece) final;

protected:
    virtual void VisitConic(const kxCollConicGeo& conic) = 0;
    virtual void VisitRound(const RoundPiece& piece) = 0;
};

/// The lower and the upper half of a lens.
std::pair<RoundPiece, RoundPiece> GetCaps(const kxCollLens& lens);

/// Appends a copy of a lens with its bottom at another height.
void AddLensAt(kxPrimitiveVector& output, const kxCollLens& lens, double bottom);

} // namespace cc
