#pragma once

#include "cadcam/tools/kxMountedTool.h"
#include "cadcam/tools/kxToolKind.h"

namespace cadcam
{

/// Angles are in degrees.
struct kxOpticDiamondParameters
{
    double radius = 0.5;       ///< of the nose
    double includedAngle = 60; ///< about the nose's axis, from the tip to each flank
    std::int32_t option1 = 0;  ///< 0: the clearance surface is a cone; else a tilted cylinder
    double clearanceAngle = 25;
    double rakeAngle = -15;
    std::int32_t option2 = 0; ///< 0: the cut plane is the XZ plane; else it is turned by the clearance angle
    double length = 4;
    double width = 2;
    double thickness = 1;

    using Own = kxOpticDiamondParameters;
    static constexpr std::tuple fields{field::Length(&Own::radius, field::nearly),
                                       field::Plain(&Own::includedAngle, field::nearly),
                                       field::Plain(&Own::option1),
                                       field::Plain(&Own::clearanceAngle, field::nearly),
                                       field::Plain(&Own::rakeAngle, field::nearly),
                                       field::Plain(&Own::option2),
                                       field::Length(&Own::length, field::nearly),
                                       field::Length(&Own::width, field::nearly),
                                       field::Length(&Own::thickness, field::nearly)};
};

/// A single-point diamond: a plate whose lower end is a round cutting edge between a rake plane and a clearance
/// surface (see OpticDiamondGeometry.h). Its thickness runs along X, its width along Y, its length along Z.
class kxOpticDiamondTool : public kxToolKind<kxOpticDiamondTool, kxMountedTool, kxOpticDiamondParameters>
{
public:
    static constexpr ToolType type = ToolType::OpticDiamond;

    kxOpticDiamondTool();
    /// Both throw kxcadcamException when the dimensions make no such body.
    kxOpticDiamondTool(const Holder& holder, const Arbor& arbor, const Parameters& parameters, measures::Units units);
    kxOpticDiamondTool(const Holder& holder, const Arbor& arbor, double radius, double includedAngle,
                       std::int32_t option1, double clearanceAngle, double rakeAngle, std::int32_t option2,
                       double length, double width, double thickness, measures::Units units);

    double GetRadius() const { return m_parameters.radius; }
    double GetIncludedAngle() const { return m_parameters.includedAngle; }
    std::int32_t GetOption1() const { return m_parameters.option1; }
    double GetClearanceAngle() const { return m_parameters.clearanceAngle; }
    double GetRakeAngle() const { return m_parameters.rakeAngle; }
    std::int32_t GetOption2() const { return m_parameters.option2; }
    double GetLength() const { return m_parameters.length; }
    double GetWidth() const { return m_parameters.width; }
    double GetThickness() const { return m_parameters.thickness; }

    /// The plate counts as the cutting and as the non-cutting part.
    Box& GetBoundingBox(Box& box, std::int32_t partMask) const override;

    using kxToolKind::AcceptVisitor;
    void AcceptVisitor(kxToolBranchVisitor& visitor) const override { visitor.Visit(*this); }
};

} // namespace cadcam
