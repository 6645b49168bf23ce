/*
 * Copies a toolpath level by level until the result has passes, slices, sections, fits and moves
 * of its own. Each DeepCopy rebuilds the child list of its level through CopyChildren, which calls
 * the copy function of the level below; where the children are polymorphic, a visitor picks the
 * class to create. Markers and move reports belong to moves, so they follow only when the new
 * moves exist, by walking source and copy in step. The copy constructor and the assignment
 * operator share the containers instead.
 */
#include "cadcam/moves/toolpath/ToolPathDeepCopy.h"

#include "cadcam/moves/cnc/kxMoveDeepCopy.h"
#include "cadcam/moves/toolpath/kxToolPath.h"

namespace cadcam
{

using misc::kxAutoPointer;

namespace
{

template <class Level>
kxAutoPointer<Level> CopyLevel(const Level& source)
{
    const kxAutoPointer<Level> copy(new Level);
    copy->DeepCopy(source);
    return copy;
}

template <class Visitor, class Level>
kxAutoPointer<Level> CopyByVisit(const Level& source)
{
    kxAutoPointer<Level> copy;
    Visitor visitor(copy);
    source.AcceptVisitor(visitor);
    return copy;
}

/// The list is complete before the target changes, which may be the source.
template <class Level, class Copy>
void CopyChildren(Level& target, const Level& source, Copy copy)
{
    std::list<kxAutoPointer<typename Level::Container>> children;
    for (const auto& child : source.GetContainers())
        children.push_back(copy(*child));
    target.GetContainers().swap(children);
}

MarkerList CopyMarkers(const MarkerList& markers)
{
    MarkerList copies;
    for (const auto& marker : markers)
        copies.push_back(kxAutoPointer<kxGenericMarker>(new kxGenericMarker(*marker)));
    return copies;
}

} // namespace

void kxTPSectionFit::CopyMoves(const kxTPSectionFit& source)
{
    // The swap comes last, so a CopyMove that throws leaves the fit with its old moves.
    MoveList copies;
    for (const MovePointer& move : source)
        copies.push_back(CopyMove(move));
    swap(copies);
}

kxAutoPointer<kxTPHelixFit> CopyFit(const kxTPHelixFit& fit)
{
    // Unlike CopyLevel, this starts from the copy constructor instead of a default-constructed
    // object.
    const kxAutoPointer<kxTPHelixFit> copy(new kxTPHelixFit(fit));
    copy->DeepCopy(fit);
    return copy;
}

kxAutoPointer<kxTPPolyLineFit> CopyFit(const kxTPPolyLineFit& fit)
{
    return CopyLevel(fit);
}

void kxTPSection::DeepCopy(const kxTPSection& source)
{
    // Collected before the fits and assigned after them, so a throw while copying leaves the
    // section unchanged. Only ids listed in declarations are carried over.
    kxExtendedAttributeSet attributes;
    for (const Declaration& declaration : declarations)
        if (source.HasAttribute(declaration.id))
            attributes.SetAttribute(declaration.id, source.GetAttribute(declaration.id));
    CopyChildren(*this, source, CopyByVisit<kxTpSectionFitDeepCopy, kxTPSectionFit>);
    kxExtendedAttributeSet::operator=(std::move(attributes));
}

void kxTPSlice::kxTpSectionDeepCopy::Visit(const kxTPLink& link)
{
    const kxAutoPointer<kxTPLink> copy = CopyLevel(link);
    // kxTPSection::DeepCopy doesn't know the link kind. Without this line a link of kind 5 would
    // be copied as one of defaultKind, 2.
    copy->SetLinkKind(link.GetLinkKind());
    m_result = copy;
}

void kxTPSlice::kxTpSectionDeepCopy::Visit(const kxTPContour& contour)
{
    m_result = CopyLevel(contour);
}

void kxTPSlice::DeepCopy(const kxTPSlice& source)
{
    CopyChildren(*this, source, CopyByVisit<kxTpSectionDeepCopy, kxTPSection>);
}

void kxTPPass::DeepCopy(const kxTPPass& source)
{
    CopyChildren(*this, source, CopyLevel<kxTPSlice>);
}

void kxToolPath::DeepCopy(const kxToolPath& source)
{
    // Copying onto itself would clear the markers and reports before they are read. The temporary
    // has its own tables and keeps the old moves alive meanwhile.
    if (this == &source)
        return DeepCopy(kxToolPath(source));
    CopyChildren(*this, source, CopyLevel<kxTPPass>);

    m_markers.clear();
    // The copy has as many moves as the source in the same order, so checking one iterator for the
    // end is enough.
    if (!source.m_markers.empty())
        for (iterator from = source.begin(), to = begin(); !from.IsAtEnd(); ++from, ++to)
            if (source.HasMarkers(from))
                SetMarkers(to, CopyMarkers(source.GetMarkers(from)));
    CopyMoveReportsByPosition(source, Copying::Deep);
}

// m_reports is tied to its own toolpath, so it starts from *this and is filled in the body.
kxToolPath::kxToolPath(const kxToolPath& other) : MoveCollection<kxTPPass>(other), kxMeasurable(other), m_reports(*this)
{
    CopyAssignMarkersAndReports(other);
}

kxToolPath& kxToolPath::operator=(const kxToolPath& other)
{
    // Needed because the reports are cleared before those of the source are read.
    if (this != &other)
    {
        GetContainers() = other.GetContainers();
        kxMeasurable::operator=(other);
        CopyAssignMarkersAndReports(other);
    }
    return *this;
}

void kxToolPath::CopyAssignMarkersAndReports(const kxToolPath& source)
{
    // The keys stay valid because both toolpaths now hold the same move objects.
    m_markers = source.m_markers;
    CopyMoveReportsByPosition(source, Copying::Shared);
}

void kxToolPath::CopyMoveReportsByPosition(const kxToolPath& source, Copying copying)
{
    // Clearing comes before the early return, so a source without reports leaves none here.
    m_reports.Clear();
    if (source.m_reports.IsEmpty())
        return;
    for (iterator from = source.begin(), to = begin(); !from.IsAtEnd(); ++from, ++to)
        if (source.m_reports.HasReport(from))
        {
            const kxMoveReport& report = source.m_reports.GetReport(from);
            m_reports.AttachReport(to, copying == Copying::Deep ? report.DeepCopy() : report);
        }
}

} // namespace cadcam
