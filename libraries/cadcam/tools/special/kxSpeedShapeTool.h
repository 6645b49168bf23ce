#pragma once

#include "cadcam/tools/kxMountedTool.h"
#include "cadcam/tools/kxToolKind.h"

namespace cadcam
{

struct kxSpeedShapeParameters
{
    double width = 0;        ///< between the flanks at the bottom
    double secondLength = 0; ///< stored, but no part of the shape
    double cornerRadius = 0; ///< of the two bottom corners
    double height = 0;
    double flankAngle = 0;  ///< from the vertical, in degrees
    double riseAngle = 0;   ///< of the bottom along the body, in degrees
    double flankRadius = 0; ///< with which the flanks curve inwards along the body
    double maxLength = 0;

    using Own = kxSpeedShapeParameters;
    static constexpr std::tuple fields{
        field::Length(&Own::width, field::nearly),        field::Length(&Own::secondLength, field::nearly),
        field::Length(&Own::cornerRadius, field::nearly), field::Length(&Own::height, field::nearly),
        field::Plain(&Own::flankAngle, field::nearly),    field::Plain(&Own::riseAngle, field::nearly),
        field::Length(&Own::flankRadius, field::nearly),  field::Length(&Own::maxLength, field::nearly)};
};

/// A form tool that doesn't rotate: its face lies in the YZ plane, and its body tapers along -X. Nothing is checked.
class kxSpeedShapeTool : public kxToolKind<kxSpeedShapeTool, kxMountedTool, kxSpeedShapeParameters>
{
public:
    static constexpr ToolType type = ToolType::SpeedShape;

    /// Metric, with empty parts and all dimensions 0.
    kxSpeedShapeTool() : kxToolKind({}, measures::Units::METRIC) {}
    kxSpeedShapeTool(const Holder& holder, const Arbor& arbor, const Parameters& parameters, measures::Units units)
        : kxToolKind(parameters, holder, arbor, units)
    {
    }
    kxSpeedShapeTool(const Holder& holder, const Arbor& arbor, double width, double secondLength, double cornerRadius,
                     double height, double flankAngle, double riseAngle, double flankRadius, double maxLength,
                     measures::Units units)
        : kxSpeedShapeTool(holder, arbor,
                           {width, secondLength, cornerRadius, height, flankAngle, riseAngle, flankRadius, maxLength},
                           units)
    {
    }

    double GetParameter1() const { return m_parameters.width; }
    double GetParameter2() const { return m_parameters.secondLength; }
    double GetParameter3() const { return m_parameters.cornerRadius; }
    double GetParameter4() const { return m_parameters.height; }
    double GetParameter5() const { return m_parameters.flankAngle; }
    double GetParameter6() const { return m_parameters.riseAngle; }
    double GetParameter7() const { return m_parameters.flankRadius; }
    double GetParameter8() const { return m_parameters.maxLength; }

    /// Along X the body counts about as long as it is wide, whatever its mesh has.
    Box& GetBoundingBox(Box& box, std::int32_t partMask) const override;

    using kxToolKind::AcceptVisitor;
    void AcceptVisitor(kxToolBranchVisitor& visitor) const override { visitor.Visit(*this); }
};

} // namespace cadcam
