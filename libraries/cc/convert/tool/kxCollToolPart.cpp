/*
 * Handles the stacks of a single part: takes them in, places them together, merges two parts and
 * finds the topmost stack. Append keeps empty vectors out, on which GetTopmostVector relies when
 * it asks each for its lowest primitive.
 */
#include "cc/convert/tool/kxCollToolPart.h"

#include <algorithm>
#include <cmath>

namespace cc
{

void kxCollToolPart::Append(kxPrimitiveVector vector)
{
    if (vector.GetSize() > 0)
        vectors.push_back(std::move(vector));
}

void kxCollToolPart::SetPosition(const kxFrame& frame)
{
    for (kxPrimitiveVector& vector : vectors)
        vector.SetPosition(frame);
}

void kxCollToolPart::SetMotion(const kxFrameMove& move)
{
    for (kxPrimitiveVector& vector : vectors)
        vector.SetMotion(move);
}

kxCollToolPart GetActiveVectorsSum(const kxCollToolPart& first, const kxCollToolPart& second)
{
    if (std::abs(first.tolerance.GetTolerance() - second.tolerance.GetTolerance()) > 1e-12)
        throw misc::kxException(0, L"The two primitive vectors to be added have different tolerances");
    kxCollToolPart sum(first.tolerance, first.active);
    if (first.active)
        for (const kxPrimitiveVector& vector : first.vectors)
            sum.Append(vector);
    if (!second.IsPresent())
        return sum;

    // The count is taken before the loop, so it doesn't change as vectors are added. If the first
    // part brings none, two vectors of the second stay two; if it brings one, both are combined
    // into that one.
    const std::size_t ofFirst = sum.vectors.size();
    if (ofFirst > 1)
        throw misc::kxException(0, L"GetActiveVectorsSum not implemented for multiple cutting parts");
    for (const kxPrimitiveVector& vector : second.vectors)
        ofFirst == 0 ? sum.Append(vector) : sum.vectors.front().Combine(vector);
    return sum;
}

kxPrimitiveVector& GetTopmostVector(std::vector<kxPrimitiveVector>& vectors)
{
    // max_element returns the first of equals, so walking backwards yields the last.
    return *std::ranges::max_element(vectors.rbegin(), vectors.rend(), {},
                                     [](const kxPrimitiveVector& vector)
                                     { return vector.GetLowestPrimitive()->GetBottomHeight(); });
}

} // namespace cc
