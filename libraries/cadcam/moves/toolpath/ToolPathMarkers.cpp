/*
 * Keeps the markers of a toolpath in m_markers, under the move that a position refers to and not
 * under the position itself. Positions that share a move therefore share its markers. The
 * overloads without a position use the last move.
 */
#include "cadcam/moves/toolpath/kxToolPath.h"

namespace cadcam
{

kxToolPath::iterator kxToolPath::GetLastMoveToMark() const
{
    iterator last = end();
    // Retreat also passes over empty containers at the back, and fails only if there is no move at
    // all.
    if (!last.Retreat())
        throw misc::kxException(0, L"No moves are present in the toolpath, cannot attach any marker");
    return last;
}

void kxToolPath::AttachMarker(const misc::kxAutoPointer<kxGenericMarker>& marker)
{
    AttachMarker(GetLastMoveToMark(), marker);
}

void kxToolPath::AttachMarker(const iterator& position, const misc::kxAutoPointer<kxGenericMarker>& marker)
{
    m_markers[*position].push_back(marker);
}

void kxToolPath::AttachMarkers(const MarkerList& markers)
{
    // Does nothing if the last move already has an entry, whereas SetMarkers replaces one.
    m_markers.try_emplace(*GetLastMoveToMark(), markers);
}

void kxToolPath::SetMarkers(const iterator& position, const MarkerList& markers)
{
    m_markers.insert_or_assign(*position, markers);
}

const MarkerList& kxToolPath::GetMarkers(const iterator& position) const
{
    const auto entry = m_markers.find(*position);
    if (entry == m_markers.end())
        throw misc::kxException(0, L"No generic markers are found for the current position");
    return entry->second;
}

void kxToolPath::RemoveMarkers(const iterator& position)
{
    if (m_markers.erase(*position) == 0)
        throw misc::kxException(0, L"Marker selected for removing could not be found");
}

kxToolPath::MarkedMoves kxToolPath::GetAllMarkers() const
{
    // Walking the moves gives toolpath order and leaves out entries whose move is no longer in the
    // toolpath. A marked move that occurs twice is listed twice.
    MarkedMoves marked;
    if (!m_markers.empty())
        for (const MovePointer& move : *this)
            if (const auto entry = m_markers.find(move); entry != m_markers.end())
                marked.emplace_back(*entry);
    return marked;
}

} // namespace cadcam
