#pragma once

#include "cadcam/toolparts/kxToolPartDefinition.h"
#include "cadcam/tools/visitors/kxToolBranchVisitor.h"
#include "cadcam/tools/visitors/kxToolVisitor.h"

namespace cadcam
{

/// A cutting tool: up to four parts along the Z axis, from the tip upwards the cutting part, the non-cutting part, the
/// arbor and the holder. A tool is complete and valid when it is built. Reading writes nothing, so threads can share
/// it.
///
/// A part mask is a bitwise or of ToolPartFlag. Boxes and heights are in the tool's units, whatever those of its parts.
class kxTool : public measures::kxMeasurable
{
public:
    using Holder = kxHolderDefinition<double>;
    using Arbor = kxArborDefinition<double>;
    using Box = kx3dBoundingBox<double>;

    /// Both throw for generic tools and wires. The parts are as they were given, in their own units.
    virtual const Holder& GetHolder() const = 0;
    virtual const Arbor& GetArbor() const = 0;

    /// Fills the box with the extent of the selected parts where they stand in the tool, and returns it.
    virtual Box& GetBoundingBox(Box& box, std::int32_t partMask) const = 0;

    virtual void AcceptVisitor(kxToolBranchVisitor& visitor) const = 0;
    virtual void AcceptVisitor(kxToolVisitor& visitor) const = 0;

    /// 0 when the selected parts are empty.
    double GetPartsHeight(std::int32_t partMask) const;
    /// Of the cutting and the non-cutting part.
    virtual double GetToolHeight() const { return GetPartsHeight(CUTTING_PART | NON_CUTTING_PART); }
    virtual double GetHeightBelowHolder() const { return GetPartsHeight(CUTTING_PART | NON_CUTTING_PART | ARBOR_PART); }
    virtual double GetCuttingPartHeight() const { return GetPartsHeight(CUTTING_PART); }

    /// These three come with kxToolKind, and throw for a class that isn't one of the library's tools.
    virtual ToolType GetType() const;
    virtual misc::kxAutoPointer<kxTool> Clone() const;
    /// Whether the other is of the same class, and equal by its operator==.
    virtual bool IsEqual(const kxTool& other) const;

    bool operator==(const kxTool& other) const { return GetUnits() == other.GetUnits(); }

    /// Puts the box of a part on the stack of those below it, and adds it to the result when the mask selects it.
    /// Called for the parts from the tip upwards, with two empty boxes at first.
    static void StackPartBox(Box& stack, Box& result, std::int32_t partMask, const Box& partBox, std::int32_t partFlag);
    /// An empty part takes no room, and the first one stays where it is.
    static void PlacePartBox(Box& placed, Box& stack, const Box& partBox);

protected:
    explicit kxTool(measures::Units units) : kxMeasurable(units) {}

    /// A tool without lengths and parts has nothing to rescale.
    void Scale(measures::Units, const double&) override {}

    /// StackPartBox for the two upper parts.
    Box& StackArborAndHolder(Box& stack, Box& result, std::int32_t partMask) const;
    /// The box of a tool with one body, which serves as its cutting and as its non-cutting part.
    Box& StackOnBody(Box& result, std::int32_t partMask, const Box& body) const;
};

} // namespace cadcam
