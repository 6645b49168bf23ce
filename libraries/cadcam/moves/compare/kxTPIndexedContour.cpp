/*
 * Turns a toolpath's sections into contours that can be compared, each with a move list of its own
 * that a closed contour treats as a ring. Links yield no contour but supply the move from which
 * the contours behind them start. Whether a contour is closed is settled at construction, and
 * rotating, aligning and repeating moves act on closed ones only. A contour extended by
 * CloseTemporarily must be opened before it is rotated or its rotation undone, because rotation is
 * counted modulo the length of the list.
 */
#include "cadcam/moves/compare/kxTPIndexedContour.h"

#include "cadcam/moves/compare/kxMovePolyLineDistance.h"

namespace cadcam
{

kxTPIndexedContour::kxTPIndexedContour(const kxTPSection& section, std::uint64_t index, const MovePointer& startMove)
    : kxTPContour(section.GetAttributeMap()), m_moves(new kxTPPolyLineFit), m_index(index),
      m_closed(DoPointsCoincide(startMove->GetPosition(), (*--section.end())->GetPosition()))
{
    m_moves->assign(section.begin(), section.end());
    // A closed contour already ends where the start move stands, so adding that move would put the
    // same point into the ring twice.
    if (!m_closed)
        m_moves->push_front(startMove);
    GetContainers().push_back(m_moves);
}

void kxTPIndexedContour::Rotate(std::size_t count)
{
    if (!m_closed || m_moves->empty())
        return;
    count %= m_moves->size();
    if (count > 0)
        m_moves->splice(m_moves->end(), *m_moves, m_moves->begin(), std::next(m_moves->begin(), std::ptrdiff_t(count)));
    // Five moves rotated by 3 and then by 4 stand at (3 + 4) % 5 = 2. UndoRotation then takes 5 -
    // 2 = 3 more, which gives 0.
    m_rotation = static_cast<std::uint32_t>((m_rotation + count) % m_moves->size());
}

void kxTPIndexedContour::UndoRotation()
{
    Rotate(m_moves->size() - m_rotation);
}

void kxTPIndexedContour::AlignTo(const kxTPIndexedContour& other)
{
    if (!m_closed || !other.m_closed)
        return;
    const kxCNCMove::Vector& point = (*other.begin())->GetPosition();
    double least = std::numeric_limits<double>::infinity();
    std::size_t nearest = 0, index = 0;
    for (auto move = m_moves->begin(); move != m_moves->end(); ++move, ++index)
    {
        // The last move is joined to the first, so the segment that closes the ring competes too.
        // Among equally near segments the first wins.
        const MovePointer& next = std::next(move) == m_moves->end() ? m_moves->front() : *std::next(move);
        const double distance = kxMovePolyLineDistance::Measure(point, (*move)->GetPosition(), next->GetPosition());
        if (distance < least)
        {
            least = distance;
            nearest = index;
        }
    }
    Rotate(nearest);
}

void kxTPIndexedContour::CloseTemporarily()
{
    if (!m_closed || m_moves->empty())
        return;
    m_moves->push_back(m_moves->front());
    // Read after the first push, so even a contour of a single move has a second one to repeat.
    m_moves->push_back(*std::next(m_moves->begin()));
}

void kxTPIndexedContour::Open()
{
    if (!m_closed || m_moves->empty())
        return;
    m_moves->pop_back();
    m_moves->pop_back();
}

IndexedContours BuildIndexedContours(const kxToolPath& toolPath)
{
    IndexedContours contours;
    if (toolPath.begin() == toolPath.end())
        return contours;
    MovePointer startMove = *toolPath.begin();
    const std::vector<kxTPSection*> sections = toolPath.GetAllSections();
    for (std::size_t index = 0; index < sections.size(); ++index)
    {
        // The index also counts links and empty sections: link, contour, link, contour gives the
        // contours 1 and 3.
        const kxTPSection& section = *sections[index];
        if (section.begin() == section.end())
            continue;
        if (GetSectionInfo(section).isLink)
            startMove = *--section.end();
        else
            contours.push_back(IndexedContours::value_type(new kxTPIndexedContour(section, index, startMove)));
    }
    return contours;
}

} // namespace cadcam
