/*
 * Finds out the kind of a fit by having it call the matching Visit, which also stores a deep copy
 * if the getter was made for that. GetFitKind needs the kind alone.
 */
#include "cadcam/moves/toolpath/kxSectionFitInfoGetter.h"

#include "cadcam/moves/toolpath/ToolPathDeepCopy.h"

namespace cadcam
{

void kxTPSection::kxSectionFitInfoGetter::Visit(const kxTPHelixFit& fit)
{
    // The latest visit decides the kind, but a copy of the other kind stays: a polyline and then a
    // helix leave Helix and both copies.
    kind = FitKind::Helix;
    if (m_makesCopies)
        m_helix = CopyFit(fit);
}

void kxTPSection::kxSectionFitInfoGetter::Visit(const kxTPPolyLineFit& fit)
{
    kind = FitKind::PolyLine;
    if (m_makesCopies)
        m_polyLine = CopyFit(fit);
}

kxTPHelixFit& kxTPSection::kxSectionFitInfoGetter::GetHelix() const
{
    if (m_makesCopies && !m_helix)
        throw misc::kxException(0, L"cadcam::kxTPSection::kxSectionFitInfoGetter::GetHelix: Helix is not initialized!");
    return *m_helix;
}

kxTPPolyLineFit& kxTPSection::kxSectionFitInfoGetter::GetPolyline() const
{
    if (m_makesCopies && !m_polyLine)
        throw misc::kxException(
            0, L"cadcam::kxTPSection::kxSectionFitInfoGetter::GetPolyline: Polyline is not initialized!");
    return *m_polyLine;
}

FitKind GetFitKind(const kxTPSectionFit& fit)
{
    // Passing false avoids copying every move of the fit just to learn its kind.
    kxTPSection::kxSectionFitInfoGetter getter(false);
    fit.AcceptVisitor(getter);
    if (getter.kind == FitKind::Unknown)
        throw kxcadcamException(kxcadcamException::unknownSectionType);
    return getter.kind;
}

} // namespace cadcam
