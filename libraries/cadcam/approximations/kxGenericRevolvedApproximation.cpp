/*
 * Builds the profiles of a generic revolved tool from the placed parts of its shaft. The
 * constructor joins the cutting and the non-cutting parts into one contour each, beside the arbor
 * and holder contours that the base class has made by then. GetBodies goes back to the single
 * shaft parts instead, so that a gap next to a ring splits the tool into bodies.
 */
#include "cadcam/approximations/kxGenericRevolvedApproximation.h"

#include "cadcam/profiles/kxRevolvedProfileNormalization.h"
#include "misc/errors/kxcadcamException.h"
#include "misc/text/NumberText.h"

namespace cadcam
{

template <class T>
kxGenericRevolvedApproximation<T>::kxGenericRevolvedApproximation(const kxGenericRevolvedTool* tool,
                                                                  T approximationTolerance, T profileTolerance)
    : kxRevolvedToolApproximation<T>(*tool, approximationTolerance, profileTolerance), m_tool(tool)
{
    this->m_contours[CUTTING_PART] = CreatePartsContour(tool->GetShaftCuttingPartPlacements(), L"Shaft: CuttingPart");
    this->m_contours[NON_CUTTING_PART] =
        CreatePartsContour(tool->GetShaftNonCuttingPartPlacements(), L"Shaft: NonCuttingPart");
}

template <class T>
auto kxGenericRevolvedApproximation<T>::CreatePartsContour(const kxToolShaft::Placements& parts,
                                                           const misc::kxstring& name) const -> Contour
{
    Contour result;
    // Counts from 1 and moves on only after a successful join, so the handler names the part that
    // failed: the third cutting part gives "(Shaft: CuttingPart: 3)".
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

template <class T>
auto kxGenericRevolvedApproximation<T>::GetBodies(const ToolPartSelection& parts) const -> std::vector<Contour>
{
    constexpr T touching = kxRevolvedProfileNormalization::profileTolerance<T>;
    const auto isRing = [](const Contour& body) { return body.GetBoundingBox().min.x > touching; };
    std::vector<Contour> bodies;
    const auto add = [&](const Contour& part)
    {
        // The emptiness tests come first, since the boxes can only be compared between a last body
        // and a part with elements. Above a ring whose top is at 10, a part that starts higher
        // than 10 by more than the tolerance opens a new body; otherwise AddBody tries to join it.
        if (!bodies.empty() && !part.GetElements().empty() && (isRing(bodies.back()) || isRing(part)) &&
            part.GetBoundingBox().min.y > bodies.back().GetBoundingBox().max.y + touching)
            this->JoinContour(bodies.emplace_back(), part);
        else
            this->AddBody(bodies, part);
    };
    for (const auto& [part, height] : m_tool->GetShaft().GetPartPlacements(GetPartMask(parts)))
        add(this->GetPartProfile(*part, height));
    for (const ToolPartFlag part : PartsOf(GetPartMask(parts) & (ARBOR_PART | HOLDER_PART)))
        add(this->m_contours[part]);
    return bodies;
}

template class kxGenericRevolvedApproximation<double>;

} // namespace cadcam
