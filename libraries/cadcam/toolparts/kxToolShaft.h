#pragma once

#include "cadcam/toolparts/kxToolPartDefinition.h"

#include <list>
#include <utility>

namespace cadcam
{

/// What a generic revolved tool has below its arbor: revolved cutting and non-cutting parts in any order, stacked from
/// the tip upwards. Each part is lifted by the top heights of those before it. A copy shares no part.
class kxToolShaft
{
public:
    using PartPointer = misc::kxAutoPointer<kxToolPartDefinition<double>>;
    using PartList = std::list<PartPointer>;
    /// A part and the height by which it is lifted.
    using Placements = std::list<std::pair<PartPointer, double>>;
    template <class Part>
    using Copies = std::list<std::pair<Part, double>>;

    kxToolShaft() = default;
    /// Shares the parts. Throws for an arbor, a holder, a solid that isn't revolved, or an invalid profile.
    explicit kxToolShaft(const PartList& parts);
    /// Copies the parts, and checks them likewise.
    kxToolShaft(const kxCuttingPartDefinition<double>& cuttingPart,
                const kxNonCuttingPartDefinition<double>& nonCuttingPart);
    kxToolShaft(const kxToolShaft& other);
    kxToolShaft(kxToolShaft&&) = default;
    kxToolShaft& operator=(kxToolShaft other) noexcept;

    /// Equal parts of each kind at equal heights.
    bool operator==(const kxToolShaft& other) const;

    const PartList& GetParts() const { return m_parts; }
    Copies<kxCuttingPartDefinition<double>> GetCuttingPartCopies() const;
    Copies<kxNonCuttingPartDefinition<double>> GetNonCuttingPartCopies() const;
    Placements GetCuttingPartPlacements() const { return GetPartPlacements(CUTTING_PART); }
    Placements GetNonCuttingPartPlacements() const { return GetPartPlacements(NON_CUTTING_PART); }
    Placements GetPartPlacements(std::int32_t partMask = ALL_TOOL_PARTS) const;

    kx3dBoundingBox<double> GetCuttingPartsBoundingBox() const;
    kx3dBoundingBox<double> GetNonCuttingPartsBoundingBox() const;
    /// Both are 0 for an empty shaft.
    double GetMaxCuttingDiameter() const;
    double GetMinZ() const;

    /// Converts the solids by their own units. Parts that others hold are replaced by copies first.
    void SetUnits(measures::Units units, bool keepValues = false);

private:
    PartList m_parts;
};

} // namespace cadcam
