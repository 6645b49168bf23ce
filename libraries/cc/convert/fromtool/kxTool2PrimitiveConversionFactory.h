#pragma once

#include "cadcam/toolparts/solids/kxSolidDefinitionTypeFinder.h"
#include "cadcam/tools/revolved/kxTypedRevolvedTool.h"
#include "cadcam/tools/visitors/kxToolVisitor.h"
#include "cc/convert/tool/SolidCheckerContext.h"
#include "cc/convert/tool/kxCollToolPart.h"

#include <limits>

/// The revolved tools that have primitives, by the names of their classes without the prefix.
// clang-format off
#define KX_CONVERTIBLE_TOOLS(EACH) \
    EACH(EndMill) EACH(BullMill) EACH(SpherMill) EACH(TaperMill) EACH(DoveMill) EACH(ChamferMill) EACH(FaceMill) \
    EACH(SlotMill) EACH(LolMill) EACH(Drill) EACH(CtrDrill) EACH(Reamer) EACH(BarrelMill) EACH(BarrelAdvancedMill) \
    EACH(BarrelTangentMill) EACH(BarrelTaperMill) EACH(BarrelLensMill) EACH(ConvexTipMill) EACH(GenericRevolvedTool)
// clang-format on

namespace cc
{

/// Turns the tool that accepts it into primitives at its nominal size, part by part, with its tip at height 0. The
/// cutting part comes in two: its rounded tip, and the body above. Cylinders and cones get the OffsetMode that their
/// place in the tool asks for.
///
/// Throws misc::kxException for tools other than those above and finite wires, and for invalid profiles.
class kxTool2PrimitiveConversionFactory : public cadcam::kxToolVisitor
{
public:
    using Shoulder = cadcam::kxTypedRevolvedTool::Shoulder;

    /// Lets the holders and arbors pass that have primitives: meshes, and revolved solids with a valid profile.
    class ToolPartValidator : public cadcam::kxPartialSolidVisitor<double>
    {
    public:
        using kxPartialSolidVisitor::Visit;
        void Visit(const cadcam::kxRevolvedSolidDefinition<double>& solid) override;
        void Visit(const cadcam::kxMeshSolidDefinition<double>&) override {}

    private:
        void VisitOther(cadcam::SolidKind kind) override;
    };

    /// The parts are empty and stay the caller's. Throws kxcollCoreException 7005 for an active tip without an active
    /// body.
    kxTool2PrimitiveConversionFactory(kxCollToolPart* holder, kxCollToolPart* arbor, kxCollToolPart* cuttingTip,
                                      kxCollToolPart* cuttingBody, kxCollToolPart* nonCutting,
                                      const SolidCheckerContext& context);

    using kxToolVisitor::Visit;
    void Visit(const cadcam::kxWireTool& tool) override;
    void Default(const cadcam::kxTool& tool) override;

    /// For each class a visit, which validates holder and arbor, and its conversion: ConvertEndMill and so on.
#define KX_DECLARE_CONVERSION(Name)                                                                                    \
    void Visit(const cadcam::kx##Name& tool) override;                                                                 \
    virtual void Convert##Name(const cadcam::kx##Name& tool);
    KX_CONVERTIBLE_TOOLS(KX_DECLARE_CONVERSION)
#undef KX_DECLARE_CONVERSION

    virtual void ConvertHolderAndArbor(const cadcam::kxTool& tool);
    /// From the top of the flutes, where the tool has the radius, to the tool's height.
    virtual void ConvertNonCuttingPart(double toolHeight, double cuttingHeight, double radius,
                                       const Shoulder& shoulder);

private:
    /// A round solid of which only a band shows in the tool's outline.
    struct Corner
    {
        kxCollToolPart* part;
        kxPrimitiveVector whole;
        kxPrimitiveVector band;
    };

    /// Of a torus with its bottom at a height, the band between two others.
    void AddCorner(kxCollToolPart& part, double outerRadius, double cornerRadius, double bottom, double from,
                   double to);
    /// The last step of every typed tool: all that lies above flutes which end with this radius, and the corners. The
    /// form of the flutes is built whole before, also where it is higher than they are.
    void Finish(const cadcam::kxTypedRevolvedTool& tool, double radius);
    /// For a form that ends at another height than the base of the shoulder.
    void FinishWithin(const cadcam::kxTypedRevolvedTool& tool, double radius, double formLimit);
    /// Gives what the form has above the flutes to the shaft, as far as the limit. Returns where the shaft goes on.
    double MoveToShaft(double flutes, double limit);
    /// A cone that leans outwards by the angle, in radians, on a rounded corner. Returns its radius at the top.
    double ConvertConicFlutes(const cadcam::kxTypedRevolvedTool& tool, double cornerRadius, double angle, double top);
    void ConvertLensTip(const cadcam::kxTypedRevolvedTool& tool, double tipRadius, double cornerRadius,
                        double flatnessRadius);
    /// The neck of a lollipop, from where the ball hides it to the base of the shoulder.
    void AddNeck(const cadcam::kxLolMill& tool, double joint);
    /// A cone of a drill with this whole angle, in degrees, as far as it is below the limit. Returns where it ends.
    double AddDrillCone(double bottomRadius, double topRadius, double angle, double bottom,
                        double limit = std::numeric_limits<double>::infinity());
    /// To the body, unless it has no height.
    void AddBodyCylinder(double radius, double bottom, double top, std::uint32_t mode);

    /// The one vector of each, which comes with its first primitive.
    kxPrimitiveVector& Tip();
    kxPrimitiveVector& Body();
    kxPrimitiveVector& NonCutting();

    kxCollToolPart& m_holder;
    kxCollToolPart& m_arbor;
    kxCollToolPart& m_tip;
    kxCollToolPart& m_body;
    kxCollToolPart& m_nonCutting;
    SolidCheckerContext m_context;
    std::vector<Corner> m_corners;
};

} // namespace cc
