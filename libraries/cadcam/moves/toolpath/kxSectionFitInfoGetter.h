#pragma once

#include "cadcam/moves/helix/kxTPHelixFit.h"
#include "cadcam/moves/toolpath/kxTPSection.h"

namespace cadcam
{

enum class FitKind : std::uint32_t
{
    Unknown = 0,
    PolyLine = 1,
    Helix = 2
};

/// Tells the kind of the fit that it visits, and on request keeps a deep copy of it.
class kxTPSection::kxSectionFitInfoGetter : public kxTPSFitVisitor
{
public:
    explicit kxSectionFitInfoGetter(bool makesCopies) : m_makesCopies(makesCopies) {}

    using kxTPSFitVisitor::Visit;
    void Visit(const kxTPHelixFit& fit) override;
    void Visit(const kxTPPolyLineFit& fit) override;

    /// The copies; misc::kxException for one that wasn't made.
    kxTPHelixFit& GetHelix() const;
    kxTPPolyLineFit& GetPolyline() const;

    FitKind kind = FitKind::Unknown;

private:
    misc::kxAutoPointer<kxTPPolyLineFit> m_polyLine;
    misc::kxAutoPointer<kxTPHelixFit> m_helix;
    bool m_makesCopies;
};

/// kxcadcamException 2253 for a fit of no known kind.
FitKind GetFitKind(const kxTPSectionFit& fit);

} // namespace cadcam
