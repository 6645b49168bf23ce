#pragma once

#include "cadcam/geometry/algebra/kxMatrix.h"
#include "cadcam/tools/kxToolKind.h"

#include <vector>

namespace cadcam
{

/// A part, and the isometry that takes it from its own frame into the tool's.
template <class Part>
struct kxPartPlacement
{
    misc::kxAutoPointer<Part> part;
    misc::kxAutoPointer<kxMatrix<double, 4, 4>> placement;

    /// Of the parts and the matrices, not of the pointers.
    bool operator==(const kxPartPlacement& other) const
    {
        return this == &other || (*placement == *other.placement && *part == *other.part);
    }
};

/// A copy of the part, lifted along the tool axis.
template <class Part>
kxPartPlacement<Part> PlacePart(const Part& part, double height = 0)
{
    kxPartPlacement<Part> entry{misc::kxAutoPointer(new Part(part)), misc::kxAutoPointer(new kxMatrix<double, 4, 4>)};
    (*entry.placement)(2, 3) = height;
    return entry;
}

struct kxGenericToolParts
{
    std::vector<kxPartPlacement<kxHolderDefinition<double>>> holders;
    std::vector<kxPartPlacement<kxArborDefinition<double>>> arbors;
    std::vector<kxPartPlacement<kxNonCuttingPartDefinition<double>>> nonCuttingParts;
    std::vector<kxPartPlacement<kxCuttingPartDefinition<double>>> cuttingParts;

    bool operator==(const kxGenericToolParts&) const = default;
    void Scale(measures::Units units, double factor);

    /// Calls the action with each of the four lists, from the cutting parts upwards.
    template <class Action>
    void ForEachList(Action action) const
    {
        action(cuttingParts);
        action(nonCuttingParts);
        action(arbors);
        action(holders);
    }
};

/// A tool assembled from any number of parts, each wherever its placement puts it; nothing is stacked. Copies share
/// the parts and matrices, as does the caller. A change of units gives the tool its own.
class kxGenericTool : public kxToolKind<kxGenericTool, kxTool, kxGenericToolParts>
{
public:
    static constexpr ToolType type = ToolType::Generic;

    template <class Part>
    using PartPlacement = kxPartPlacement<Part>;
    using HolderPlacement = PartPlacement<Holder>;
    using ArborPlacement = PartPlacement<Arbor>;
    using NonCuttingPartPlacement = PartPlacement<kxNonCuttingPartDefinition<double>>;
    using CuttingPartPlacement = PartPlacement<kxCuttingPartDefinition<double>>;
    using Holders = std::vector<HolderPlacement>;
    using Arbors = std::vector<ArborPlacement>;
    using NonCuttingParts = std::vector<NonCuttingPartPlacement>;
    using CuttingParts = std::vector<CuttingPartPlacement>;

    /// Metric and empty.
    kxGenericTool();
    /// All throw kxException for a placement that isn't an isometry. It may mirror.
    kxGenericTool(const kxGenericToolParts& parts, measures::Units units);
    kxGenericTool(const Holders& holders, const Arbors& arbors, const NonCuttingParts& nonCuttingParts,
                  const CuttingParts& cuttingParts, measures::Units units);
    kxGenericTool(const HolderPlacement& holder, const ArborPlacement& arbor,
                  const NonCuttingPartPlacement& nonCuttingPart, const CuttingPartPlacement& cuttingPart,
                  measures::Units units);

    /// The units stay.
    void AssignParts(const kxGenericTool& other) { m_parameters = other.m_parameters; }
    void CheckAllPlacements() const;
    template <class Part>
    static void CheckIsometricPlacements(const std::vector<PartPlacement<Part>>& placements);

    const Holders& GetHolders() const { return m_parameters.holders; }
    const Arbors& GetArbors() const { return m_parameters.arbors; }
    const NonCuttingParts& GetNonCuttingParts() const { return m_parameters.nonCuttingParts; }
    const CuttingParts& GetCuttingParts() const { return m_parameters.cuttingParts; }

    /// As if each part stood upright on the height of its placement.
    double GetHoldersHeight() const;
    double GetArborsHeight() const;

    /// Both throw: there is no single one.
    const Holder& GetHolder() const override;
    const Arbor& GetArbor() const override;
    Box& GetBoundingBox(Box& box, std::int32_t partMask) const override;

    using kxToolKind::AcceptVisitor;
    void AcceptVisitor(kxToolBranchVisitor& visitor) const override { visitor.Visit(*this); }
};

} // namespace cadcam
