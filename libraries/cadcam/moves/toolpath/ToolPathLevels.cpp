/*
 * Creates the levels that an insertion lacks, reads section kinds and scales the moves of a
 * toolpath. kxMovesAccessor::Insert calls EnsureContainerForInsert at each level on its way down,
 * so one move inserted into an empty toolpath creates a pass, a slice, a contour and a polyline
 * fit in turn. Scale first collects and checks what it will change, and only then changes it.
 */
#include "cadcam/moves/cnc/kxCNCMoveScaleVisitor.h"
#include "cadcam/moves/cnc/kxMoveTypeVisitor.h"
#include "cadcam/moves/helix/kxTPHelixFit.h"
#include "cadcam/moves/toolpath/kxSectionFitInfoGetter.h"
#include "cadcam/moves/toolpath/kxToolPath.h"

#include <algorithm>

namespace cadcam
{

namespace
{

template <class Child, class Level>
void Append(Level& level)
{
    level.GetContainers().push_back(misc::kxAutoPointer<Child>(new Child));
}

template <class T>
void RemoveRepeats(std::vector<T*>& objects)
{
    std::ranges::sort(objects);
    objects.erase(std::unique(objects.begin(), objects.end()), objects.end());
}

/// Throws what scaling the move would throw.
void CheckScalable(const kxCNCMove& move)
{
    kxMoveTypeVisitor visitor;
    move.AcceptConstVisitor(visitor);
    // Called only for the exception it may throw; the result is dropped. The cast relies on the
    // visitor having reported a six-axis move.
    if (visitor.GetMoveType() == MoveType::SixAxes)
        static_cast<const kx6axMove&>(move).GetSideVector();
}

} // namespace

void kxTPSection::EnsureContainerForInsert()
{
    // Only the last fit counts, wherever the move goes. A section that ends in a helix therefore
    // gets an empty polyline fit even for an insertion further ahead; iteration skips it while it
    // is empty.
    if (GetContainers().empty() || GetFitKind(*GetContainers().back()) != FitKind::PolyLine)
        Append<kxTPPolyLineFit>(*this);
}

void kxTPSlice::EnsureContainerForInsert()
{
    if (GetContainers().empty())
        Append<kxTPContour>(*this);
}

void kxTPPass::EnsureContainerForInsert()
{
    if (GetContainers().empty())
        Append<kxTPSlice>(*this);
}

void kxToolPath::EnsureContainerForInsert()
{
    if (GetContainers().empty())
        Append<kxTPPass>(*this);
}

SectionInfo GetSectionInfo(const kxTPSection& section)
{
    kxSectionInfoGetter getter;
    section.AcceptVisitor(getter);
    return getter.info;
}

std::uint32_t kxToolPath::GetLinkKind(const iterator& position) const
{
    const SectionInfo info = GetSectionInfo(GetSection(position));
    if (!info.isLink)
        throw kxcadcamException(kxcadcamException::moveNotInLink);
    return info.linkKind;
}

std::vector<kxTPSection*> kxToolPath::GetAllSections() const
{
    // In toolpath order. The pointers own nothing, and a section shared by two slices appears
    // twice.
    std::vector<kxTPSection*> sections;
    for (const auto& pass : GetContainers())
        for (const auto& slice : pass->GetContainers())
            for (const auto& section : slice->GetContainers())
                sections.push_back(&*section);
    return sections;
}

void kxToolPath::Scale(measures::Units, const double& factor)
{
    if (factor == 1)
        return;
    std::vector<kxCNCMove*> moves;
    for (const MovePointer& move : *this)
    {
        // All checks run before the first change, so a move that can't be scaled leaves the
        // toolpath as it was.
        CheckScalable(*move);
        moves.push_back(move.Get());
    }
    std::vector<kxTPHelixFit*> helixFits;
    for (const kxTPSection* const section : GetAllSections())
        for (const auto& fit : section->GetContainers())
            if (auto* const helixFit = dynamic_cast<kxTPHelixFit*>(fit.Get()))
            {
                CheckScalable(*helixFit->GetStartMove());
                helixFits.push_back(helixFit);
            }
    // Containers share moves, so one object can stand at several positions. Without this step, a
    // move listed twice would be scaled by 4 for a factor of 2.
    RemoveRepeats(moves);
    RemoveRepeats(helixFits);

    for (kxTPHelixFit* const fit : helixFits)
        fit->ScaleHelix(factor);
    kxCNCMoveScaleVisitor scale(factor);
    for (kxCNCMove* const move : moves)
        move->AcceptVisitor(scale);
}

} // namespace cadcam
