#pragma once

#include "cadcam/moves/annotations/kxMoveReport.h"
#include "cadcam/moves/toolpath/kxTPPass.h"

#include <map>

namespace cadcam
{

class kxToolPath;

/// The reports on the moves of one toolpath. A report belongs to the move object, not to its place,
/// and stays when the move leaves the toolpath. Asking for one that isn't there throws
/// misc::kxException.
class kxMoveReportsToolPathMapper
{
public:
    using Position = MoveCollection<kxTPPass>::iterator;

    /// The toolpath owns the mapper.
    explicit kxMoveReportsToolPathMapper(const kxToolPath& toolPath) : m_toolPath(toolPath) {}
    kxMoveReportsToolPathMapper(const kxMoveReportsToolPathMapper&) = delete;

    /// These replace the move's report by a copy, which shares its members.
    void SetReport(const MovePointer& move, const kxMoveReport& report);
    void AttachReport(const Position& position, const kxMoveReport& report) { SetReport(*position, report); }
    void AttachReportToLastMove(const kxMoveReport& report);

    bool HasReport(const MovePointer& move) const { return m_reports.contains(&*move); }
    bool HasReport(const Position& position) const { return HasReport(*position); }
    const kxMoveReport& GetReport(const MovePointer& move) const;
    const kxMoveReport& GetReport(const Position& position) const { return GetReport(*position); }

    void RemoveReport(const MovePointer& move);
    void Clear() { m_reports.clear(); }
    bool IsEmpty() const { return m_reports.empty(); }
    std::size_t GetNumberOfReports() const { return m_reports.size(); }

private:
    struct Entry
    {
        MovePointer move; ///< keeps the key's address from going to another move
        kxMoveReport report;
    };

    const kxToolPath& m_toolPath;
    std::map<const kxCNCMove*, Entry> m_reports;
};

} // namespace cadcam
