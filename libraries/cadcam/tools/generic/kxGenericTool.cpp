/*
 * Holds a tool as four lists of placed parts, and checks, rescales and measures them. The
 * constructors with parts lead to one that checks the placements after storing them. Measuring
 * converts each part's box to the tool's units, but takes the offsets in the matrices as being in
 * those units already. Since parts and matrices may be shared with other tools, rescaling replaces
 * them and never changes them in place.
 */
#include "cadcam/tools/generic/kxGenericTool.h"

#include "cadcam/transform/MatrixProperties.h"
#include "cadcam/transform/TransformBoundingBox.h"
#include "misc/errors/kxException.h"

#include <algorithm>
#include <limits>

namespace cadcam
{

namespace
{

using Matrix = kxMatrix<double, 4, 4>;

// Gives the list its own copy of each part and matrix before changing it; otherwise every tool
// sharing them would be rescaled too.
template <class Part>
void ScaleList(std::vector<kxPartPlacement<Part>>& list, measures::Units units, double factor)
{
    for (auto& [part, placement] : list)
    {
        part = misc::kxAutoPointer<Part>(new Part(*part));
        part->SetUnits(units, factor == 1);
        placement = misc::kxAutoPointer<Matrix>(new Matrix(*placement));
        // Only the translation in the last column is a length. From inches to millimetres an
        // offset of 2 becomes 50.8, while the rotation has to stay as it is for the matrix to
        // remain an isometry.
        for (std::size_t row = 0; row < 3; ++row)
            (*placement)(row, 3) *= factor;
    }
}

// Spans from the lowest base to the highest top, ignoring rotations and gaps: a part 30 high at 0
// and one 40 high at 20 give 60.
template <class List>
double GetUprightHeight(const List& list, measures::Units units)
{
    double bottom = std::numeric_limits<double>::infinity();
    double top = -bottom;
    for (const auto& [part, placement] : list)
    {
        const double base = (*placement)(2, 3);
        bottom = std::min(bottom, base);
        top = std::max(top, base + part->GetBoundingBoxIn(units).GetSizeZ());
    }
    // Without entries the limits are still infinite, and their difference would be minus infinity.
    return list.empty() ? 0 : top - bottom;
}

template <class Part>
void ExtendBy(kxTool::Box& box, const std::vector<kxPartPlacement<Part>>& list, std::int32_t partMask,
              measures::Units units)
{
    if (!(partMask & Part::flag))
        return;
    // A part without extent is skipped, as its box has no corners to transform.
    for (const auto& [part, placement] : list)
        if (const kxTool::Box own = part->GetBoundingBoxIn(units); own.IsInitialized())
            box.Extend(TransformBoundingBox(own, *placement));
}

} // namespace

void kxGenericToolParts::Scale(measures::Units units, double factor)
{
    // Works on a copy, so that an exception from a part leaves the tool with its old lists rather
    // than some in each unit.
    kxGenericToolParts scaled = *this;
    ScaleList(scaled.arbors, units, factor);
    ScaleList(scaled.holders, units, factor);
    ScaleList(scaled.cuttingParts, units, factor);
    ScaleList(scaled.nonCuttingParts, units, factor);
    *this = std::move(scaled);
}

kxGenericTool::kxGenericTool() : kxToolKind({}, measures::Units::METRIC) {}

kxGenericTool::kxGenericTool(const kxGenericToolParts& parts, measures::Units units) : kxToolKind(parts, units)
{
    // A throw here ends the construction, so no tool with a refused placement comes out of it.
    CheckAllPlacements();
}

kxGenericTool::kxGenericTool(const Holders& holders, const Arbors& arbors, const NonCuttingParts& nonCuttingParts,
                             const CuttingParts& cuttingParts, measures::Units units)
    : kxGenericTool(kxGenericToolParts{holders, arbors, nonCuttingParts, cuttingParts}, units)
{
}

kxGenericTool::kxGenericTool(const HolderPlacement& holder, const ArborPlacement& arbor,
                             const NonCuttingPartPlacement& nonCuttingPart, const CuttingPartPlacement& cuttingPart,
                             measures::Units units)
    : kxGenericTool(kxGenericToolParts{{holder}, {arbor}, {nonCuttingPart}, {cuttingPart}}, units)
{
}

void kxGenericTool::CheckAllPlacements() const
{
    m_parameters.ForEachList([](const auto& list) { CheckIsometricPlacements(list); });
}

template <class Part>
void kxGenericTool::CheckIsometricPlacements(const std::vector<PartPlacement<Part>>& placements)
{
    for (const PartPlacement<Part>& entry : placements)
        if (!IsIsometry(*entry.placement))
            throw misc::kxException(0, L"Non isometric matrix passed to kxGenericTool");
}

// The template's body is visible only in this source, so other sources can link to it for these
// four lists alone.
template void kxGenericTool::CheckIsometricPlacements(const Holders&);
template void kxGenericTool::CheckIsometricPlacements(const Arbors&);
template void kxGenericTool::CheckIsometricPlacements(const NonCuttingParts&);
template void kxGenericTool::CheckIsometricPlacements(const CuttingParts&);

double kxGenericTool::GetHoldersHeight() const
{
    return GetUprightHeight(GetHolders(), GetUnits());
}

double kxGenericTool::GetArborsHeight() const
{
    return GetUprightHeight(GetArbors(), GetUnits());
}

// Code that handles tools through kxTool has to expect this exception, and read GetHolders
// instead.
const kxTool::Holder& kxGenericTool::GetHolder() const
{
    throw misc::kxException(0, L"GetHolder's result is undefined for a GenericTool.");
}

const kxTool::Arbor& kxGenericTool::GetArbor() const
{
    throw misc::kxException(0, L"GetArbor's result is undefined for a GenericTool.");
}

kxTool::Box& kxGenericTool::GetBoundingBox(Box& box, std::int32_t partMask) const
{
    box = Box();
    m_parameters.ForEachList([&](const auto& list) { ExtendBy(box, list, partMask, GetUnits()); });
    return box;
}

} // namespace cadcam
