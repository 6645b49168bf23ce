/*
 * Expresses any supported tool as lists of placed parts, from which Convert builds a generic tool
 * in the same units. The tool accepts a dispatcher, whose overload for its family fills m_parts.
 * Revolved tools, turning tools and wires keep solids of a matching kind, while saw blades and
 * optic diamond tools become meshes at the fixed tolerances below. A list that an overload doesn't
 * set stays empty.
 */
#include "cadcam/toolops/kxToolToGenericToolConverter.h"

#include "cadcam/approximations/kxToolProfileContourExtractor.h"
#include "cadcam/geometry/kinds/KindPredicates.h"
#include "cadcam/toolmesh/kxOpticDiamondToolMeshCreator.h"
#include "cadcam/toolmesh/kxToolMeshCreator.h"
#include "cadcam/toolparts/solids/kxMeshSolidDefinition.h"
#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cadcam/toolparts/solids/kxWireSolidDefinition.h"
#include "cadcam/tools/AllTools.h"
#include "cadcam/tools/PartBases.h"
#include "cadcam/tools/visitors/kxToolCaster.h"
#include "cadcam/turning/InsertContours.h"
#include "cadcam/turning/kxTurningToolHelper.h"
#include "cadcam/turning/kxTypedExtrudedToGenericExtrudedConverter.h"
#include "misc/math/FastTrigonometry.h"

#include <algorithm>

namespace cadcam
{

namespace
{

using CuttingPart = kxCuttingPartDefinition<double>;
using NonCuttingPart = kxNonCuttingPartDefinition<double>;
using MeshSolid = kxMeshSolidDefinition<double>;

// Both are float literals widened to double, so this one is about 0.00999999978 and not exactly
// 0.01; dropping the suffix changes the value slightly.
constexpr double sawTolerance = 0.01f;
constexpr double diamondTolerance = 0.001f;
/// For an insert that has no arc.
constexpr double straightInsertTolerance = 0.01;

/// The height of a chord over 10 degrees of the insert's sharpest corner.
double GetProfileTolerance(const kxTypedExtrudedTool& tool)
{
    const kx2dContour<double> insert = GetCuttingPartContour(tool);
    // Without an arc there is no corner radius from which a tolerance could be derived.
    if (std::ranges::none_of(insert.GetElements(),
                             [](const auto& element) { return kxGeometryUtils::Is2dArc(*element); }))
        return straightInsertTolerance;
    // A chord over 10 degrees lies r * (1 - cos 5°) below its arc at the middle. For a radius of
    // 0.8 that is 0.8 * 0.0038, or about 0.003. The absolute value keeps the tolerance from
    // turning negative with the radius.
    return (1 - mathdef::CosDeg(5.0)) * std::abs(kxTurningToolHelper::GetMinCornerRadius(tool));
}

// Visits don't clear lists that they leave unset, so each conversion needs a fresh dispatcher.
class GenericToolConvertDispatcher : public kxToolBranchVisitor
{
public:
    const kxGenericToolParts& GetParts() const { return m_parts; }

    using kxToolBranchVisitor::Visit;

    void Visit(const kxRevolvedTool& tool) override
    {
        const kxToolProfileContourExtractor extractor(tool);
        const auto getSolid = [&](ToolPartFlag part)
        {
            // GetContour hands its result back through this pointer, which is then copied into the
            // solid.
            misc::kxAutoPointer<kx2dContour<double>> profile;
            extractor.GetContour(profile, SelectToolParts(part), false);
            return kxRevolvedSolidDefinition<double>(*profile, tool.GetUnits());
        };

        // The first two profiles are cut from the whole tool and already contain their heights, so
        // they are placed without a base. Arbor and holder come in frames of their own and have to
        // be lifted to theirs.
        m_parts.cuttingParts = {PlacePart(CuttingPart(getSolid(CUTTING_PART)))};
        m_parts.nonCuttingParts = {PlacePart(NonCuttingPart(getSolid(NON_CUTTING_PART)))};
        m_parts.arbors = {PlacePart(tool.GetArbor(), GetArborBase(tool))};
        m_parts.holders = {PlacePart(tool.GetHolder(), GetHolderBase(tool))};
    }

    void Visit(const kxExtrudedTool& tool) override
    {
        const bool isTyped = kxToolCaster::IsTypedExtruded(tool);
        // Only a typed tool has an insert to measure; a generic extruded one passes 0.
        const double tolerance = isTyped ? GetProfileTolerance(kxToolCaster::CastToTypedExtruded(tool)) : 0;
        const auto prisms = TypedToGenericExtrudedConverter::Convert(tool, tolerance);
        m_parts.cuttingParts = {PlacePart(prisms->GetCuttingPart())};
        m_parts.arbors = {PlacePart(prisms->GetArbor())};
        m_parts.holders = {PlacePart(prisms->GetHolder())};
    }

    void Visit(const kxSawingTool& saw) override
    {
        // The mask asks for the blade alone. The mesh height is used below as the base of the
        // holder, and a mesh that included the holder would put it too high.
        kxToolMeshCreator<double> creator(sawTolerance, 0, CUTTING_PART);
        saw.AcceptVisitor(creator);
        const MeshSolid blade(creator.GetMesh());
        m_parts.cuttingParts = {PlacePart(CuttingPart(blade))};
        m_parts.holders = {PlacePart(saw.GetHolder(), blade.GetHeight())};
    }

    void Visit(const kxWireTool& wire) override
    {
        // The wire stays a wire solid and isn't meshed, so GetSingleWireSolidDefinition can still
        // find it in the generic tool.
        const kxWireSolidDefinition<double> solid(wire.GetDiameter(), wire.GetLength(), wire.GetUnits(),
                                                  wire.IsInfinite());
        m_parts.cuttingParts = {PlacePart(CuttingPart(solid))};
    }

    void Visit(const kxOpticDiamondTool& tool) override
    {
        // The part type is deduced from the list, and its flag is the mask for the creator. Each
        // of the four lists thus gets a mesh of its own part, made by a separate creator.
        const auto addMesh = [&]<class Part>(std::vector<kxPartPlacement<Part>>& list)
        {
            kxOpticDiamondToolMeshCreator<double> creator(tool, diamondTolerance, 0, Part::flag);
            // Must be set before GetMesh, which does the meshing.
            creator.SetOmitSeam(false);
            list = {PlacePart(Part(MeshSolid(creator.GetMesh())))};
        };
        addMesh(m_parts.cuttingParts);
        addMesh(m_parts.nonCuttingParts);
        addMesh(m_parts.holders);
        addMesh(m_parts.arbors);
    }

    // The parts are already in the wanted form, so they are taken over with their placements.
    void Visit(const kxGenericTool& tool) override { m_parts = tool.GetParameters(); }

    void Visit(const kxTool&) override { throw misc::kxException(0, L"Unknown tool in kxToolToGenericToolConverter!"); }

private:
    kxGenericToolParts m_parts;
};

} // namespace

misc::kxAutoPointer<kxGenericTool> kxToolToGenericToolConverter::Convert(const kxTool& tool)
{
    GenericToolConvertDispatcher dispatcher;
    // Tools that no other overload takes end in the exception above, before a generic tool is
    // built.
    tool.AcceptVisitor(dispatcher);
    return misc::kxAutoPointer(new kxGenericTool(dispatcher.GetParts(), tool.GetUnits()));
}

} // namespace cadcam
