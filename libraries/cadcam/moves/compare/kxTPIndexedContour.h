#pragma once

#include "cadcam/moves/toolpath/kxToolPath.h"

namespace cadcam
{

/// A contour of a toolpath made ready for comparing: it holds the same move objects in a list of its
/// own, so it can be turned round and started elsewhere without touching the toolpath.
class kxTPIndexedContour : public kxTPContour
{
public:
    /// The section must have moves. Unless it ends where the start move stands, which makes it
    /// closed, that move is put in front.
    kxTPIndexedContour(const kxTPSection& section, std::uint64_t index, const MovePointer& startMove);
    kxTPIndexedContour(const kxTPIndexedContour&) = delete;

    /// Among all sections of the toolpath, from 0.
    std::uint64_t GetIndex() const { return m_index; }
    std::uint32_t GetRotation() const { return m_rotation; }
    bool IsClosed() const { return m_closed; }

    /// Only for a contour that isn't rotated.
    void Reverse() { m_moves->reverse(); }

    // The rest does nothing to an open contour.

    /// Takes so many moves from the front to the end.
    void Rotate(std::size_t count);
    void UndoRotation();
    /// Rotates it to begin with the segment nearest to the first move of another closed contour.
    void AlignTo(const kxTPIndexedContour& other);
    /// Repeats the first two moves at the end, until it is opened again. So a walk that began within the first segment
    /// comes back to it.
    void CloseTemporarily();
    void Open();

private:
    misc::kxAutoPointer<kxTPSectionFit> m_moves; ///< its only fit
    std::uint64_t m_index;
    std::uint32_t m_rotation = 0;
    bool m_closed;
};

using IndexedContours = std::list<misc::kxAutoPointer<kxTPIndexedContour>>;

/// One for each contour that has moves. It starts at the end of the last link before it, or without
/// one at the toolpath's first move.
IndexedContours BuildIndexedContours(const kxToolPath& toolPath);

} // namespace cadcam
