#pragma once

#include "cadcam/profiles/kxToolPartProfileValidation.h"
#include "cadcam/toolparts/kxToolPartDefinition.h"

/// The checks of the revolved profiles of the four kinds of part. They differ in their error codes. A part's profile
/// may start at any height and run either way round.

namespace cadcam
{

template <ToolPartFlag part>
class kxPartValidation : public kxToolPartProfileValidation
{
public:
    void ReportInvalidRadius() override;
    void ReportWrongPointOrder() override {}
    void ReportInvalidStartHeight() override {}
    /// A non-cutting part may cross the axis.
    void ReportNegativeX() override;
    void ReportInvalidContour(const kxcadcamException& cause) override;
};

using kxHolderValidation = kxPartValidation<HOLDER_PART>;
using kxArborValidation = kxPartValidation<ARBOR_PART>;
using kxNonCuttingPartValidation = kxPartValidation<NON_CUTTING_PART>;
using kxCuttingPartValidation = kxPartValidation<CUTTING_PART>;

/// Solids that aren't revolved pass.
void ValidateHolderProfile(const kxHolderDefinition<double>& holder);
void ValidateArborProfile(const kxArborDefinition<double>& arbor);
/// Solids that aren't revolved throw as ThrowUnhandledSolid does.
void ValidateCuttingPartProfile(const kxCuttingPartDefinition<double>& part);
void ValidateNonCuttingPartProfile(const kxNonCuttingPartDefinition<double>& part);

extern template class kxPartValidation<HOLDER_PART>;
extern template class kxPartValidation<ARBOR_PART>;
extern template class kxPartValidation<NON_CUTTING_PART>;
extern template class kxPartValidation<CUTTING_PART>;

} // namespace cadcam
