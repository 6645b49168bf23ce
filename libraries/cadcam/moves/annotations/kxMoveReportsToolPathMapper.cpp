/*
 * Stores move reports under the address of the move object, so two moves with equal contents still
 * have separate reports.
 */
#include "cadcam/moves/annotations/kxMoveReportsToolPathMapper.h"

#include "cadcam/moves/toolpath/kxToolPath.h"

namespace cadcam
{

namespace
{

[[noreturn]] void Refuse(const misc::kxstring& reason)
{
    throw misc::kxException(0, L"kxMoveReportsToolPathMapper -> " + reason);
}

} // namespace

void kxMoveReportsToolPathMapper::SetReport(const MovePointer& move, const kxMoveReport& report)
{
    m_reports.insert_or_assign(&*move, Entry{move, report});
}

void kxMoveReportsToolPathMapper::AttachReportToLastMove(const kxMoveReport& report)
{
    // Has to come first, because an empty range has no position before its end.
    if (m_toolPath.begin() == m_toolPath.end())
        Refuse(L"No moves are present in the toolpath, cannot attach move report");
    AttachReport(--m_toolPath.end(), report);
}

const kxMoveReport& kxMoveReportsToolPathMapper::GetReport(const MovePointer& move) const
{
    const auto entry = m_reports.find(&*move);
    if (entry == m_reports.end())
        Refuse(L" No move report found for the given toolpath move.");
    // The reference holds until this move's report is removed or all are cleared; other entries
    // don't disturb it.
    return entry->second.report;
}

void kxMoveReportsToolPathMapper::RemoveReport(const MovePointer& move)
{
    // The number of erased entries tells whether there was one, without a second search.
    if (m_reports.erase(&*move) == 0)
        Refuse(L" Report selected for removing could not be found.");
}

} // namespace cadcam
