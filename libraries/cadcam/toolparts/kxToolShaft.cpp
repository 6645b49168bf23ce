/*
 * Holds the stacked parts of a revolved tool below its arbor and answers for their heights, boxes
 * and diameters. None of these is stored: each call walks the list again with one of the shaft
 * visitors, so the answers follow any change to a part. Parts may be shared with whoever supplied
 * them, which is why a change of units separates them first.
 */
#include "cadcam/toolparts/kxToolShaft.h"

#include "cadcam/toolparts/ShaftPartVisitors.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{

/// The heights of parts are sums, and profiles are equal within a millionth.
constexpr double heightTolerance = 1e-6;

using CuttingPart = kxCuttingPartDefinition<double>;
using NonCuttingPart = kxNonCuttingPartDefinition<double>;

kxToolShaft::kxToolShaft(const PartList& parts) : m_parts(parts)
{
    // The constructor of the validator does the whole check, and a throw from it means that no
    // shaft comes into being.
    const kxToolShaftPartsValidator validator(m_parts);
}

kxToolShaft::kxToolShaft(const CuttingPart& cuttingPart, const NonCuttingPart& nonCuttingPart)
    : kxToolShaft(PartList{PartPointer(new CuttingPart(cuttingPart)), PartPointer(new NonCuttingPart(nonCuttingPart))})
{
}

// The temporary cloner lives until m_parts has copied its list; that copies pointers, so the
// cloned parts are not cloned again.
kxToolShaft::kxToolShaft(const kxToolShaft& other) : m_parts(kxToolShaftPartsCloner(other.m_parts).GetCopies()) {}

// Taking the argument by value does the copying before this shaft is touched, and the old parts go
// with the argument.
kxToolShaft& kxToolShaft::operator=(kxToolShaft other) noexcept
{
    m_parts.swap(other.m_parts);
    return *this;
}

bool kxToolShaft::operator==(const kxToolShaft& other) const
{
    const auto isEqual = [](const auto& a, const auto& b)
    { return *a.first == *b.first && std::abs(a.second - b.second) <= heightTolerance; };
    // The kinds are compared apart because equality of parts ignores the kind. Heights of 30 and
    // 30.0000005 still count as equal.
    return this == &other ||
           (std::ranges::equal(GetCuttingPartPlacements(), other.GetCuttingPartPlacements(), isEqual) &&
            std::ranges::equal(GetNonCuttingPartPlacements(), other.GetNonCuttingPartPlacements(), isEqual));
}

kxToolShaft::Copies<CuttingPart> kxToolShaft::GetCuttingPartCopies() const
{
    return kxToolShaftPartsExtractor(m_parts, CUTTING_PART, false).GetCuttingCopies();
}

kxToolShaft::Copies<NonCuttingPart> kxToolShaft::GetNonCuttingPartCopies() const
{
    return kxToolShaftPartsExtractor(m_parts, NON_CUTTING_PART, false).GetNonCuttingCopies();
}

kxToolShaft::Placements kxToolShaft::GetPartPlacements(std::int32_t partMask) const
{
    return kxToolShaftPartsExtractor(m_parts, partMask, true).GetPlacements();
}

kx3dBoundingBox<double> kxToolShaft::GetCuttingPartsBoundingBox() const
{
    return kxBasicToolShaftAnalyser(m_parts).GetCuttingBox();
}

kx3dBoundingBox<double> kxToolShaft::GetNonCuttingPartsBoundingBox() const
{
    return kxBasicToolShaftAnalyser(m_parts).GetNonCuttingBox();
}

double kxToolShaft::GetMaxCuttingDiameter() const
{
    return kxBasicToolShaftAnalyser(m_parts).GetMaxCuttingDiameter();
}

double kxToolShaft::GetMinZ() const
{
    return kxBasicToolShaftAnalyser(m_parts).GetBottom();
}

void kxToolShaft::SetUnits(measures::Units units, bool keepValues)
{
    for (PartPointer& part : m_parts)
    {
        // Skipping parts that already fit also spares shared ones a needless copy.
        if (part->GetUnits() == units && part->GetSolidDefinition()->GetUnits() == units)
            continue;
        // The shaft's own pointer counts as one, so a higher count means that another holder would
        // see its part change.
        if (part.GetUseCount() > 1)
            part = kxToolShaftPartsCloner(PartList{part}).GetCopies().front();
        // The solid goes first and converts from its own units, which may differ from the part's;
        // the part's call then finds it in the target units.
        part->GetSolidDefinition()->SetUnits(units, keepValues);
        part->SetUnits(units, keepValues);
    }
}

} // namespace cadcam
