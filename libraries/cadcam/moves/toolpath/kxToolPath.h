#pragma once

#include "cadcam/moves/annotations/kxGenericMarker.h"
#include "cadcam/moves/annotations/kxMoveReportsToolPathMapper.h"
#include "cadcam/moves/toolpath/kxTPPass.h"
#include "misc/units/kxMeasurable.h"

#include <vector>

namespace cadcam
{

/// The way of a tool through a job: passes of slices of sections of fits of moves, walked as one flat
/// sequence of moves. Markers and reports hang on move objects, wherever these stand.
///
/// A copy shares the passes, and so every move, with its source: a change of units scales both.
/// One thread at a time may use a toolpath and its copies.
class kxToolPath : public MoveCollection<kxTPPass>, public measures::kxMeasurable
{
public:
    using MarkedMoves = std::list<std::pair<MovePointer, MarkerList>>;

    explicit kxToolPath(measures::Units units) : kxMeasurable(units), m_reports(*this) {}
    kxToolPath(const kxToolPath& other);
    kxToolPath& operator=(const kxToolPath& other);

    /// Replaces passes, markers and reports by copies that share nothing with the source's. The units
    /// stay, and the numbers are taken as they are.
    void DeepCopy(const kxToolPath& source);

    void EnsureContainerForInsert() override;

    kxTPSection& GetSection(const iterator& position) const { return position.GetInner().GetInner().GetContainer(); }
    static SectionInfo GetSectionInfo(const kxTPSection& section) { return cadcam::GetSectionInfo(section); }
    /// kxcadcamException 2640 for a move of a contour.
    std::uint32_t GetLinkKind(const iterator& position) const;

    /// The sections of all slices of all passes, in their order.
    std::vector<kxTPSection*> GetAllSections() const;

    kxMoveReportsToolPathMapper& GetMoveReportsMapper() { return m_reports; }
    const kxMoveReportsToolPathMapper& GetMoveReportsMapper() const { return m_reports; }

    // Markers. Without a position they go to the last move. What needs a move, or markers on it, that
    // aren't there throws misc::kxException.

    void AttachMarker(const misc::kxAutoPointer<kxGenericMarker>& marker);
    void AttachMarker(const iterator& position, const misc::kxAutoPointer<kxGenericMarker>& marker);
    /// Does nothing when the last move has markers already.
    void AttachMarkers(const MarkerList& markers);
    /// Also with an empty list the move has markers afterwards.
    void SetMarkers(const iterator& position, const MarkerList& markers);
    bool HasMarkers(const iterator& position) const { return m_markers.contains(*position); }
    const MarkerList& GetMarkers(const iterator& position) const;
    void RemoveMarkers(const iterator& position);
    void ClearMarkers() { m_markers.clear(); }
    /// In the order of the moves. Those of moves that have left the toolpath aren't listed.
    MarkedMoves GetAllMarkers() const;

    // Comparisons that pair the moves by their place in the structure. The tolerances are those of
    // kxMovesCompMethods::ExactCompare.

    /// Same structure, data, markers and reports. The units take no part.
    bool operator==(const kxToolPath& other) const;
    /// Whether the moves at the same places have equal markers, and neither has more of them.
    bool AreMarkersEqual(const kxToolPath& other) const;
    bool AreMoveReportsEqual(const kxToolPath& other) const;
    /// Same structure, helices and places of the tool. The sections' classes and attributes take no part.
    bool IsEqualWithin(const kxToolPath& other, double positionTolerance, double orientationTolerance) const;
    /// Marks each move of this toolpath that differs from its partner, wherever both have the same number
    /// of parts. True when nothing differs; the fits' classes take no part either.
    bool CompareAndMarkDifferences(const kxToolPath& other, double positionTolerance, double orientationTolerance);

    // Comparisons that follow the paths, however they are cut into moves. They mark both toolpaths.

    /// See kxPolyLineSnakeCompare.
    void MarkDifferences(kxToolPath& other, double positionTolerance, double axisTolerance, double axisLength);
    /// Into these maps in place of the toolpaths' own.
    void MarkDifferences(const kxToolPath& other, double positionTolerance, double axisTolerance, double axisLength,
                         MarkerMap& markers, MarkerMap& otherMarkers) const;
    /// See MarkToolPathContourDifferences.
    void MarkContourDifferences(kxToolPath& other, double tolerance);

protected:
    /// Every move once, also one that stands in several places, and the helices with them.
    void Scale(measures::Units units, const double& factor) override;

private:
    enum class Copying
    {
        Shared,
        Deep
    };

    /// The source must have the same structure.
    void CopyMoveReportsByPosition(const kxToolPath& source, Copying copying);
    void CopyAssignMarkersAndReports(const kxToolPath& source);
    iterator GetLastMoveToMark() const;

    MarkerMap m_markers;
    kxMoveReportsToolPathMapper m_reports;
};

} // namespace cadcam
