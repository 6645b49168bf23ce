#include "cadcam/approximations/kxGenericRevolvedApproximation.h"

#include "misc/errors/kxcadcamException.h"
#include "misc/text/NumberText.h"

namespace cadcam
{

template <class T>
kxGenericRevolvedApproximation<T>::kxGenericRevolvedApproximation(const kxGenericRevolvedTool* tool,
                                                                  T approximationTolerance, T profileTolerance)
    : kxRevolvedToolApproximation<T>(*tool, approximationTolerance, profileTolerance), m_tool(tool)
{
    this->m_cutting = CreatePartsContour(tool->GetShaftCuttingPartPlacements(), L"Shaft: CuttingPart");
    this->m_nonCutting = CreatePartsContour(tool->GetShaftNonCuttingPartPlacements(), L"Shaft: NonCuttingPart");
}

template <class T>
auto kxGenericRevolvedApproximation<T>::CreatePartsContour(const kxToolShaft::Placements& parts,
                                                           const misc::kxstring& name) const -> Contour
{
    Contour result;
    int entry = 1;
    try
    {
        for (const auto& [part, height] : parts)
        {
            this->JoinContour(result, this->GetPartProfile(*part, height));
            ++entry;
        }
    }
    catch (const kxcadcamException& error)
    {
        if (error.GetErrorCode() != kxcadcamException::cannotConnectContours)
            throw;
        throw misc::kxException(error.GetErrorCode(),
                                error.GetMessage() + L" (" + name + L": " + misc::ToString(entry) + L")");
    }
    return result;
}

template class kxGenericRevolvedApproximation<double>;

} // namespace cadcam
