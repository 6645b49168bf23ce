/*
 * Walks the parts of a shaft in list order, from the tip upwards, to check, copy, measure or
 * select them. The common base rejects the kinds that a shaft can't hold, and each walk overrides
 * the two that it can. The analyser keeps a running top on which the next part stands. The
 * extractor feeds an analyser of its own in step with its walk, to know the height below each
 * part.
 */
#include "cadcam/toolparts/ShaftPartVisitors.h"

#include "cadcam/toolparts/ToolPartValidation.h"
#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cadcam/tools/ToolChecks.h"

#include <algorithm>

namespace cadcam
{

void kxToolShaftPartsVisitor::Visit(const kxHolderDefinition<double>&)
{
    throw kxcadcamException(kxcadcamException::invalidShaftHolder);
}

void kxToolShaftPartsVisitor::Visit(const kxArborDefinition<double>&)
{
    throw kxcadcamException(kxcadcamException::invalidShaftArbor);
}

void kxToolShaftPartsVisitor::Visit(const kxToolPartDefinition<double>&)
{
    throw kxcadcamException(kxcadcamException::unknownToolPartDefinition);
}

// Call it from the constructor body of the class whose Visit functions are meant: in a base
// constructor the overrides aren't reached yet.
void kxToolShaftPartsVisitor::VisitAll(const kxToolShaft::PartList& parts)
{
    for (const kxToolShaft::PartPointer& part : parts)
        part->AcceptVisitor(*this);
}

void kxToolShaftPartsValidator::Visit(const CuttingPart& part)
{
    ValidateCuttingPartProfile(part);
}

void kxToolShaftPartsValidator::Visit(const NonCuttingPart& part)
{
    ValidateNonCuttingPartProfile(part);
}

kxToolShaftPartsExtractor::kxToolShaftPartsExtractor(const kxToolShaft::PartList& parts, std::int32_t partMask,
                                                     bool byPointer)
    : m_partMask(partMask), m_byPointer(byPointer)
{
    for (const kxToolShaft::PartPointer& part : parts)
    {
        // Has to come before m_below takes in the part, since the height wanted is that of the
        // parts before it. Two parts of heights 20 and 30 that start at 0 are listed at 0 and 20.
        part->AcceptVisitor(*this);
        if (m_isLastSelected && m_byPointer)
            m_placements.emplace_back(part, m_below.GetTop());
        part->AcceptVisitor(m_below);
    }
}

template <class Part>
void kxToolShaftPartsExtractor::Take(const Part& part, kxToolShaft::Copies<Part>& copies)
{
    // Set for both outcomes, so that a selected part doesn't make the next one count as selected.
    m_isLastSelected = (m_partMask & Part::flag) != 0;
    if (m_isLastSelected && !m_byPointer)
        copies.emplace_back(part, m_below.GetTop());
}

// The inline Visit functions in the header call Take, so other source files need these
// instantiations to link.
template void kxToolShaftPartsExtractor::Take(const CuttingPart&, kxToolShaft::Copies<CuttingPart>&);
template void kxToolShaftPartsExtractor::Take(const NonCuttingPart&, kxToolShaft::Copies<NonCuttingPart>&);

void kxBasicToolShaftAnalyser::Visit(const CuttingPart& part)
{
    if (!Stack(part, m_cuttingBox))
        return;
    const double diameter = 2 * CastToRevolvedSolidDefinition(*part.GetSolidDefinition()).GetMaxRadius();
    if (diameter > m_maxCuttingDiameter + roundingTolerance)
        m_maxCuttingDiameter = diameter;
}

bool kxBasicToolShaftAnalyser::Stack(const kxToolPartDefinition<double>& part, kx3dBoundingBox<double>& boxOfItsKind)
{
    kx3dBoundingBox<double> box;
    part.GetSolidDefinition()->GetBoundingBox(box);
    if (!box.IsInitialized())
        return false;
    // m_top is still the top of the earlier parts here, so both shifts must precede its update.
    box.min.z += m_top;
    box.max.z += m_top;
    // The first part sets both limits outright, because the initial 0 would win otherwise: a first
    // part from 5 to 20 has its bottom at 5.
    m_bottom = m_isFirst ? box.min.z : std::min(m_bottom, box.min.z);
    m_top = m_isFirst ? box.max.z : std::max(m_top, box.max.z);
    m_isFirst = false;
    boxOfItsKind.Extend(box);
    return true;
}

} // namespace cadcam
