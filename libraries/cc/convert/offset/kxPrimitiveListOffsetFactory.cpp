/*
 * Runs a stack of primitives through up to three stages: the common offsets, the radial rest and
 * the axial rest. Each stage is a visitor that writes into a fresh vector, which then becomes the
 * input of the next stage. The destination is added to after the last stage, so an exception on
 * the way leaves it as it was; OffsetVectors, though, may have appended the results of earlier
 * vectors by then.
 */
#include "cc/convert/offset/kxPrimitiveListOffsetFactory.h"

#include "cc/convert/describe/StackOutline.h"
#include "cc/convert/offset/kxToolPrimitiveDifferentOffsetFactory.h"
#include "cc/convert/offset/kxToolPrimitiveOffsetFactory.h"

#include <cmath>

namespace cc
{

namespace
{

// Written as a negation, so that a NaN counts as present and isn't skipped like a 0.
bool IsPresent(double offset)
{
    return !(std::abs(offset) <= 1e-12);
}

void VisitAll(const kxPrimitiveVector& primitives, kxCollPrimitiveGeoConstVisitor& visitor)
{
    for (const auto& primitive : primitives)
        primitive->Accept(visitor);
}

/// Where a stack narrows upwards, its lowered copy doesn't hold it. There the primitive stays too, and its widest
/// section leads down to the copy.
void KeepUncovered(const kxPrimitiveVector& stack, double lowering, kxPrimitiveVector& lowered)
{
    // A cone from radius 5 at height 0 to radius 3 at height 10, lowered by 2, has 3.8 at height
    // 4, where the original has 4.2. That difference is what has to be kept.
    StackOutline covered;
    covered.Add(lowered);
    for (const auto& primitive : stack)
    {
        StackOutline own;
        own.Add(*primitive);
        if (own.GetSides().empty())
            continue;
        const double widest = own.GetSides().front().GetWidestHeight();
        kxPrimitiveVector swept(lowered.GetTolerance());
        swept.Add(primitive->Clone());
        swept.AddCylinder(own.GetRadiusAt(widest), lowering, widest - lowering, OffsetMode::CoveredEnds);
        for (const auto& piece : swept)
            if (!covered.Covers(*piece))
            {
                // What is kept counts as cover for the pieces after it, which avoids doubles.
                covered.Add(*piece);
                lowered.Add(piece->Clone());
            }
    }
}

} // namespace

void kxPrimitiveListOffsetFactory::OffsetVector(const kxPrimitiveVector& source, kxPrimitiveVector& destination,
                                                const kxOffsetTriple& offsets, bool roughOffset,
                                                const StackOutline* surroundings) const
{
    const bool hasCommon = IsPresent(offsets.GetLower()) || IsPresent(offsets.GetUpper());
    const double radial = offsets.GetRadialRest();
    const double axial = offsets.GetAxialRest();
    if (!hasCommon && !IsPresent(radial) && !IsPresent(axial))
        throw misc::kxException(0, L"Not common nor different offsets present");

    kxPrimitiveVector stack = source;
    kxPrimitiveVector next(destination.GetTolerance());
    // The factories write into next by reference, so this may run only when the factory of the
    // stage has visited the whole stack.
    const auto advance = [&] { stack = std::exchange(next, kxPrimitiveVector(destination.GetTolerance())); };
    if (hasCommon)
    {
        // The outlines describe the tool before any offset, so this stage has to come first, while
        // the stack still equals the source.
        StackOutline own;
        own.Add(source);
        const auto factory = MakeCommonStage(next, offsets);
        factory->SetSurroundings(surroundings ? *surroundings : own, surroundings != nullptr);
        if (roughOffset)
            factory->SetRoughOffset();
        VisitAll(stack, *factory);
        advance();
    }
    if (IsPresent(radial))
    {
        kxToolPrimitiveDifferentOffsetFactory factory(next, radial, 0.0);
        VisitAll(stack, factory);
        advance();
    }
    if (IsPresent(axial))
    {
        kxToolPrimitiveDifferentOffsetFactory factory(next, 0.0, axial);
        VisitAll(stack, factory);
        // Needs both the stack from before this stage and the lowered copy in next, so it has to
        // come ahead of advance.
        if (axial > 0.0)
            KeepUncovered(stack, axial, next);
        advance();
    }
    destination.Combine(stack);
}

void kxPrimitiveListOffsetFactory::OffsetVectors(const std::vector<kxPrimitiveVector>& source,
                                                 kxCollToolPart& destination, const kxOffsetTriple& offsets,
                                                 bool roughOffset, const StackOutline* surroundings) const
{
    for (const kxPrimitiveVector& vector : source)
    {
        kxPrimitiveVector result(destination.tolerance);
        OffsetVector(vector, result, offsets, roughOffset, surroundings);
        destination.Append(std::move(result));
    }
}

std::unique_ptr<kxToolPrimitiveOffsetFactory>
kxPrimitiveListOffsetFactory::MakeCommonStage(kxPrimitiveVector& output, const kxOffsetTriple& offsets) const
{
    return std::make_unique<kxToolPrimitiveOffsetFactory>(output, offsets);
}

std::unique_ptr<kxToolPrimitiveOffsetFactory>
kxPrimitiveListOffsetFactory3ax::MakeCommonStage(kxPrimitiveVector& output, const kxOffsetTriple& offsets) const
{
    return std::make_unique<kxToolPrimitiveOffsetFactory3ax>(output, offsets);
}

} // namespace cc
