#pragma once

#include "cadcam/approximations/kxRevolvedToolApproximation.h"
#include "cadcam/tools/generic/kxGenericRevolvedTool.h"

namespace cadcam
{

/// The profiles of a generic revolved tool: those of its cutting parts joined, and those of its non-cutting parts.
/// Parts that can't be joined throw a kxException 2179 that names the list and the entry.
template <class T>
class kxGenericRevolvedApproximation : public kxRevolvedToolApproximation<T>
{
public:
    using Contour = kx2dContour<T>;

    kxGenericRevolvedApproximation(const kxGenericRevolvedTool* tool, T approximationTolerance, T profileTolerance);

    const kxGenericRevolvedTool* GetTool() const override { return m_tool; }
    /// Nothing bridges the gap between a ring and the next part.
    std::vector<Contour> GetBodies(const ToolPartSelection& parts) const override;
    /// The cutting and the non-cutting contour in one.
    Contour& GetShaftContour(Contour& result) const
    {
        return this->GetProfileContour(result, SelectToolParts(CUTTING_PART | NON_CUTTING_PART), false);
    }

private:
    Contour CreatePartsContour(const kxToolShaft::Placements& parts, const misc::kxstring& name) const;

    const kxGenericRevolvedTool* m_tool;
};

extern template class kxGenericRevolvedApproximation<double>;

} // namespace cadcam
