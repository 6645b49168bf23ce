/*
 * Checks the profiles of revolved parts and reports failures with the error codes of the part's
 * kind. The inherited validation does the geometry, and the Report functions decide which findings
 * become exceptions. Holders and arbors are checked only if their solid is revolved, while the
 * parts of a shaft must have such a solid.
 */
#include "cadcam/toolparts/ToolPartValidation.h"

#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"

namespace cadcam
{

namespace
{

using Revolved = kxRevolvedSolidDefinition<double>;

// GetCodes fills the fields by position, and they share one type, so the compiler wouldn't notice
// a swap.
struct PartCodes
{
    std::uint32_t invalidRadius;
    std::uint32_t negativeX;
    std::uint32_t invalidContour;
};

constexpr PartCodes GetCodes(ToolPartFlag part)
{
    using enum kxcadcamException::Code;
    switch (part)
    {
    case HOLDER_PART:
        return {invalidHolderRadius, holderProfileHasNegativeX, invalidHolderContour};
    case ARBOR_PART:
        return {invalidArborRadius, arborProfileHasNegativeX, invalidArborContour};
    case NON_CUTTING_PART:
        return {invalidNonCuttingRadius, nonCuttingProfileHasNegativeX, invalidNonCuttingContour};
    // Stands for CUTTING_PART, the one kind without a case of its own.
    default:
        return {invalidCuttingRadius, cuttingProfileHasNegativeX, invalidCuttingContour};
    }
}

// The flag is deduced from the part's type, so a holder can't be checked with the codes of an
// arbor.
template <ToolPartFlag flag>
void ValidateIfRevolved(const kxToolPartKind<double, flag>& part)
{
    if (const Revolved* const solid = GetSolidIf<Revolved>(*part.GetSolidDefinition()))
        kxPartValidation<flag>().Validate(solid->GetProfile());
}

} // namespace

template <ToolPartFlag part>
void kxPartValidation<part>::ReportInvalidRadius()
{
    throw kxcadcamException(GetCodes(part).invalidRadius);
}

template <ToolPartFlag part>
void kxPartValidation<part>::ReportNegativeX()
{
    if (part != NON_CUTTING_PART)
        throw kxcadcamException(GetCodes(part).negativeX);
}

template <ToolPartFlag part>
void kxPartValidation<part>::ReportInvalidContour(const kxcadcamException& cause)
{
    // The code tells which kind of part has the bad contour, the cause what is wrong with it.
    throw kxcadcamException(GetCodes(part).invalidContour, &cause);
}

void ValidateHolderProfile(const kxHolderDefinition<double>& holder)
{
    ValidateIfRevolved(holder);
}

void ValidateArborProfile(const kxArborDefinition<double>& arbor)
{
    ValidateIfRevolved(arbor);
}

void ValidateCuttingPartProfile(const kxCuttingPartDefinition<double>& part)
{
    // ExtractSolid throws before any check of the profile. The shaft analyser relies on this kind
    // of solid when it casts a cutting part's solid to read its radius.
    kxCuttingPartValidation().Validate(ExtractSolid<Revolved>(*part.GetSolidDefinition()).GetProfile());
}

void ValidateNonCuttingPartProfile(const kxNonCuttingPartDefinition<double>& part)
{
    kxNonCuttingPartValidation().Validate(ExtractSolid<Revolved>(*part.GetSolidDefinition()).GetProfile());
}

// These match the extern declarations in the header; a further kind needs a line in both places.
template class kxPartValidation<HOLDER_PART>;
template class kxPartValidation<ARBOR_PART>;
template class kxPartValidation<NON_CUTTING_PART>;
template class kxPartValidation<CUTTING_PART>;

} // namespace cadcam
