#pragma once

#include "cadcam/toolparts/turning/kxTurningSolidDefinitionData.h"
#include "cadcam/tools/kxExtrudedTool.h"

namespace cadcam
{

/// A turning tool described by the shape of its insert, a plate of some thickness, and by its holder. It has no arbor.
/// Its geometry is that of the kxGenericExtrudedTool that it converts to.
class kxTypedExtrudedTool : public kxExtrudedTool
{
public:
    double GetThickness() const { return m_thickness; }

    bool operator==(const kxTypedExtrudedTool& other) const;

    /// Always empty.
    Box& GetBoundingBox(Box& box, std::int32_t) const override { return box = Box(); }

    // The checks of the inserts. Each throws a kxcadcamException of its own.

    static void ValidateThickness(double thickness);
    static void ValidateCornerRadius(double cornerRadius);
    static void ValidateInscribedCircleDiameter(double diameter);
    static void ValidateCornerRadiusForInscribedCircle(double cornerRadius, double diameter);
    static void ValidateFormAngle(double angle);
    static void ValidateWidth(double width);
    static void ValidateCuttingEdgeDistance(double distance);
    /// The holder must be one for this insert.
    void ValidateHolderDefinition(InsertType insertType) const;

protected:
    /// An invalid thickness throws cannotConstructTypedExtrudedTool with that error as the cause.
    kxTypedExtrudedTool(const Holder& holder, double thickness, measures::Units units);
    /// With the default thickness.
    kxTypedExtrudedTool(const Holder& holder, measures::Units units);
    explicit kxTypedExtrudedTool(measures::Units units) : kxTypedExtrudedTool(Holder(units), units) {}

    void Scale(measures::Units units, const double& factor) override;

private:
    double m_thickness;
};

} // namespace cadcam
