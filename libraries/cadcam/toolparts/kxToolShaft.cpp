#include "cadcam/toolparts/kxToolShaft.h"

#include "cadcam/toolparts/ToolPartValidation.h"
#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"

#include <algorithm>

namespace cadcam
{

namespace
{

using Part = kxToolPartDefinition<double>;
using CuttingPart = kxCuttingPartDefinition<double>;
using NonCuttingPart = kxNonCuttingPartDefinition<double>;
using PartPointer = kxToolShaft::PartPointer;

/// Throws for what doesn't belong in a shaft.
ToolPartFlag GetShaftPartFlag(const Part& part)
{
    const ToolPartFlag flag = GetPartFlag(part);
    if (flag == HOLDER_PART)
        throw kxcadcamException(kxcadcamException::invalidShaftHolder);
    if (flag == ARBOR_PART)
        throw kxcadcamException(kxcadcamException::invalidShaftArbor);
    return flag;
}

PartPointer Copy(const Part& part)
{
    if (GetShaftPartFlag(part) == CUTTING_PART)
        return PartPointer(new CuttingPart(static_cast<const CuttingPart&>(part)));
    return PartPointer(new NonCuttingPart(static_cast<const NonCuttingPart&>(part)));
}

kx3dBoundingBox<double> GetBox(const Part& part)
{
    kx3dBoundingBox<double> box;
    return part.GetSolidDefinition()->GetBoundingBox(box);
}

template <class Kind>
kxToolShaft::Copies<Kind> GetCopies(const kxToolShaft& shaft)
{
    kxToolShaft::Copies<Kind> copies;
    for (const auto& [part, offset] : shaft.GetPartPlacements(Kind::flag))
        copies.emplace_back(static_cast<const Kind&>(*part), offset);
    return copies;
}

} // namespace

kxToolShaft::kxToolShaft(const PartList& parts) : m_parts(parts)
{
    for (const PartPointer& part : m_parts)
    {
        if (GetShaftPartFlag(*part) == CUTTING_PART)
            ValidateCuttingPartProfile(static_cast<const CuttingPart&>(*part));
        else
            ValidateNonCuttingPartProfile(static_cast<const NonCuttingPart&>(*part));
    }
}

kxToolShaft::kxToolShaft(const CuttingPart& cuttingPart, const NonCuttingPart& nonCuttingPart)
    : kxToolShaft(PartList{Copy(cuttingPart), Copy(nonCuttingPart)})
{
}

kxToolShaft::kxToolShaft(const kxToolShaft& other)
{
    for (const PartPointer& part : other.m_parts)
        m_parts.push_back(Copy(*part));
}

kxToolShaft& kxToolShaft::operator=(kxToolShaft other) noexcept
{
    m_parts.swap(other.m_parts);
    return *this;
}

bool kxToolShaft::operator==(const kxToolShaft& other) const
{
    const auto isEqual = [](const auto& a, const auto& b) { return *a.first == *b.first && a.second == b.second; };
    return this == &other ||
           (std::ranges::equal(GetCuttingPartPlacements(), other.GetCuttingPartPlacements(), isEqual) &&
            std::ranges::equal(GetNonCuttingPartPlacements(), other.GetNonCuttingPartPlacements(), isEqual));
}

kxToolShaft::Copies<CuttingPart> kxToolShaft::GetCuttingPartCopies() const
{
    return GetCopies<CuttingPart>(*this);
}

kxToolShaft::Copies<NonCuttingPart> kxToolShaft::GetNonCuttingPartCopies() const
{
    return GetCopies<NonCuttingPart>(*this);
}

kxToolShaft::Placements kxToolShaft::GetPartPlacements(std::int32_t partMask) const
{
    Placements placements;
    double offset = 0;
    for (const PartPointer& part : m_parts)
    {
        if (GetShaftPartFlag(*part) & partMask)
            placements.emplace_back(part, offset);
        if (const kx3dBoundingBox<double> box = GetBox(*part); box.IsInitialized())
            offset += box.max.z;
    }
    return placements;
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
        if (part->GetUnits() == units)
            continue;
        if (part.GetUseCount() > 1)
            part = Copy(*part);
        part->SetUnits(units, keepValues);
    }
}

kxBasicToolShaftAnalyser::kxBasicToolShaftAnalyser(const kxToolShaft::PartList& parts)
{
    double top = 0;
    bool isFirst = true;
    for (const PartPointer& part : parts)
    {
        const bool isCutting = GetShaftPartFlag(*part) == CUTTING_PART;
        kx3dBoundingBox<double> box = GetBox(*part);
        if (!box.IsInitialized())
            continue;

        box.min.z += top;
        box.max.z += top;
        m_bottom = isFirst ? box.min.z : std::min(m_bottom, box.min.z);
        top = isFirst ? box.max.z : std::max(top, box.max.z);
        isFirst = false;

        (isCutting ? m_cuttingBox : m_nonCuttingBox).Extend(box);
        if (!isCutting)
            continue;
        const double diameter = 2 * CastToRevolvedSolidDefinition(*part->GetSolidDefinition()).GetMaxRadius();
        if (diameter > m_maxCuttingDiameter + 1e-12)
            m_maxCuttingDiameter = diameter;
    }
}

} // namespace cadcam
