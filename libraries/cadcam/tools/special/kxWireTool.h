#pragma once

#include "cadcam/tools/kxToolKind.h"

namespace cadcam
{

struct kxWireToolParameters
{
    double diameter = 0;
    double length = 0;

    using Own = kxWireToolParameters;
    static constexpr std::tuple fields{field::Length(&Own::diameter), field::Length(&Own::length)};
};

/// A cutting wire on the Z axis from 0 to its length, or without end. It is a cutting part and nothing else. No value
/// is checked, and neither the box nor the equality looks at whether it ends.
class kxWireTool : public kxToolKind<kxWireTool, kxTool, kxWireToolParameters>
{
public:
    static constexpr ToolType type = ToolType::Wire;

    kxWireTool() : kxWireTool(0, 0, measures::Units::METRIC, false) {}
    kxWireTool(double diameter, double length, measures::Units units, bool infinite)
        : kxToolKind({diameter, length}, units), m_infinite(infinite)
    {
    }

    double GetDiameter() const { return m_parameters.diameter; }
    double GetLength() const { return m_parameters.length; }
    bool IsInfinite() const { return m_infinite; }

    ToolType GetType() const override { return m_infinite ? ToolType::Wire : ToolType::FiniteWire; }
    /// Both throw.
    const Holder& GetHolder() const override;
    const Arbor& GetArbor() const override;
    Box& GetBoundingBox(Box& box, std::int32_t partMask) const override;

    using kxToolKind::AcceptVisitor;
    void AcceptVisitor(kxToolBranchVisitor& visitor) const override { visitor.Visit(*this); }

private:
    bool m_infinite;
};

} // namespace cadcam
