#pragma once

#include "cadcam/tools/kxMountedTool.h"
#include "cadcam/tools/kxToolKind.h"

namespace cadcam
{

/// A saw: a blade and a holder. Its arbor is always empty.
class kxSawingTool : public kxMountedTool
{
public:
    double GetBladeThickness() const { return m_bladeThickness; }

    bool operator==(const kxSawingTool& other) const;

    using kxMountedTool::AcceptVisitor;
    void AcceptVisitor(kxToolBranchVisitor& visitor) const override { visitor.Visit(*this); }

    /// Checks the profile of a revolved holder; holders of other kinds pass.
    virtual void ValidateHolder(const Holder& holder) const;

protected:
    /// An invalid holder or thickness throws cannotConstructSawingTool with that error as the cause.
    kxSawingTool(const Holder& holder, double bladeThickness, measures::Units units);

    void Scale(measures::Units units, const double& factor) override;

private:
    double m_bladeThickness;
};

/// A saw whose blade has no given outline.
class kxGenericSawingTool : public kxToolKind<kxGenericSawingTool, kxSawingTool>
{
public:
    static constexpr ToolType type = ToolType::GenericSawing;

    kxGenericSawingTool();
    kxGenericSawingTool(const Holder& holder, double bladeThickness, measures::Units units);

    /// Throws notImplemented, and so do the heights.
    Box& GetBoundingBox(Box& box, std::int32_t partMask) const override;
};

/// A saw whose blade is described by named dimensions.
class kxTypedSawingTool : public kxSawingTool
{
protected:
    using kxSawingTool::kxSawingTool;
};

struct kxChainSawParameters
{
    double cornerRadius;
    std::int32_t cornerRadiusMode; ///< 1: a blade narrower than twice the corner radius is as wide as that
    std::int32_t lengthCheckFlag;  ///< 0: the straight length must not exceed the length
    double bladeWidth;
    double bladeLength;
    double straightBladeLength;
    double bladeUpperWidth;

    using Own = kxChainSawParameters;
    static constexpr std::tuple fields{field::Length(&Own::cornerRadius, field::nearly),
                                       field::Plain(&Own::cornerRadiusMode),
                                       field::Plain(&Own::lengthCheckFlag),
                                       field::Length(&Own::bladeWidth, field::nearly),
                                       field::Length(&Own::bladeLength, field::nearly),
                                       field::Length(&Own::straightBladeLength, field::nearly),
                                       field::Length(&Own::bladeUpperWidth, field::nearly)};
};

/// A chain saw's blade: its width along X, its thickness along Y, its length along Z. All sizes must be positive.
class kxChainSawTool : public kxToolKind<kxChainSawTool, kxTypedSawingTool, kxChainSawParameters>
{
public:
    static constexpr ToolType type = ToolType::ChainSaw;

    kxChainSawTool();
    kxChainSawTool(const Holder& holder, const Parameters& blade, double bladeThickness, measures::Units units);
    kxChainSawTool(const Holder& holder, double cornerRadius, std::int32_t cornerRadiusMode,
                   std::int32_t lengthCheckFlag, double bladeWidth, double bladeThickness, double bladeLength,
                   double straightBladeLength, double bladeUpperWidth, measures::Units units);

    double GetCornerRadius() const { return m_parameters.cornerRadius; }
    std::int32_t GetCornerRadiusMode() const { return m_parameters.cornerRadiusMode; }
    std::int32_t GetLengthCheckFlag() const { return m_parameters.lengthCheckFlag; }
    double GetBladeWidth() const { return m_parameters.bladeWidth; }
    double GetBladeLength() const { return m_parameters.bladeLength; }
    double GetStraightBladeLength() const { return m_parameters.straightBladeLength; }
    double GetBladeUpperWidth() const { return m_parameters.bladeUpperWidth; }

    Box& GetBoundingBox(Box& box, std::int32_t partMask) const override;
};

} // namespace cadcam
