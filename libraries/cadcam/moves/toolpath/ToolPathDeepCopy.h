#pragma once

#include "cadcam/moves/helix/kxTPHelixFit.h"
#include "cadcam/moves/toolpath/kxTPSlice.h"

/// Copies of fits and sections that share nothing with their source.
namespace cadcam
{

misc::kxAutoPointer<kxTPHelixFit> CopyFit(const kxTPHelixFit& fit);
misc::kxAutoPointer<kxTPPolyLineFit> CopyFit(const kxTPPolyLineFit& fit);

/// Puts a copy of the fit that it visits into a pointer, which must outlive it.
class kxTPSection::kxTpSectionFitDeepCopy : public kxTPSFitVisitor
{
public:
    explicit kxTpSectionFitDeepCopy(misc::kxAutoPointer<kxTPSectionFit>& result) : m_result(result) {}

    using kxTPSFitVisitor::Visit;
    void Visit(const kxTPHelixFit& fit) override { m_result = CopyFit(fit); }
    void Visit(const kxTPPolyLineFit& fit) override { m_result = CopyFit(fit); }

private:
    misc::kxAutoPointer<kxTPSectionFit>& m_result;
};

/// The same for a section. The copy of any contour is a plain kxTPContour.
class kxTPSlice::kxTpSectionDeepCopy : public kxTPSVisitor
{
public:
    explicit kxTpSectionDeepCopy(misc::kxAutoPointer<kxTPSection>& result) : m_result(result) {}

    using kxTPSVisitor::Visit;
    void Visit(const kxTPLink& link) override;
    void Visit(const kxTPContour& contour) override;

private:
    misc::kxAutoPointer<kxTPSection>& m_result;
};

} // namespace cadcam
