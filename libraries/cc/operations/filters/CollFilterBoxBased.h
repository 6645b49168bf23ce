#pragma once

#include "cc/operations/filters/CollDistApprox.h"
#include "cc/operations/filters/CollFilterIf.h"
#include "cc/operations/filters/FilterIndexIterators.h"
#include "cc/operations/mesh/CollOptMesh.h"

namespace cc
{

/// The filter that walks the grid within the primitives' box. It enters a cell only where the primitives can reach the
/// ball round it, and hands a triangle out only where they can reach the ball round that.
///
/// The iterator gives the order. Where the box spans many cells it walks blocks of the grid's octree instead, which are
/// then halved down to cells as far as they hold triangles and are within reach. Queries allocate nothing.
template <class CellIterator>
class CollFilterBoxBased : public CollFilterIf
{
public:
    /// The mesh must outlive the filter.
    explicit CollFilterBoxBased(const CollOptMesh& mesh);
    CollFilterBoxBased(const CollFilterBoxBased&) = delete;
    CollFilterBoxBased& operator=(const CollFilterBoxBased&) = delete;

    void SetMovingPrimitive(const kxCollPrimitiveGeo& primitive, const kxFrameMove& move) override;
    void SetMovingPrimitives(const kxPrimitiveVector& primitives, const kxFrameMove& move) override;
    void SetStaticPrimitive(const kxCollPrimitiveGeo& primitive, const kxFrame& frame) override;
    void SetStaticPrimitives(const kxPrimitiveVector& primitives, const kxFrame& frame) override;
    void ShortenMotion(double end) override { m_dynamicApprox.ShortenMotion(end); }

    void Start() override;
    bool IsDone() override;
    std::uint32_t GetCurrent() override;
    void MoveNext() override;

    void MarkCollision() override;
    void ClearMarks() override;

private:
    static constexpr std::size_t mostMarks = 10;

    struct Block
    {
        unsigned level;
        CellIndex index;
    };

    template <class Primitives>
    void SetMoving(const Primitives& primitives, const kxFrameMove& move);
    template <class Primitives>
    void SetStatic(const Primitives& primitives, const kxFrame& frame);
    void BeginQuery(const CollDistApproxIf& approx, CellGrid::Box box);

    bool FindTriangle();
    bool FindCell(CellIndex& cell);
    bool IsNear(const Block& block) const;
    void PushChildren(const Block& block);

    const CollOptMesh::Triangles& m_triangles;
    const CellGrid& m_grid;
    std::vector<CellIndex> m_marks; ///< the latest first

    CollDistAppStatPos m_staticApprox;
    CollDistAppDynPos m_dynamicApprox;
    const CollDistApproxIf* m_approx = nullptr; ///< null when the query lies outside the grid
    CellRange m_range{};

    // Where the search stands. It takes the rest of its cell, then the marks, the blocks pending, the iterator's next.
    CellIndex m_cell{};
    std::span<const std::uint32_t> m_restOfCell;
    std::size_t m_nextMark = 0;
    std::vector<Block> m_pending;
    CellIterator m_iterator;
    unsigned m_iteratorLevel = 0;

    std::vector<std::uint32_t> m_found;
    std::vector<std::uint32_t> m_tried; ///< most triangles are listed in several cells
    std::vector<bool> m_isTried;        ///< by triangle
    std::size_t m_cursor = 0;
};

/// The filter of holders.
template <class CellIterator>
class CollFilterBoxBasedHolder : public CollFilterBoxBased<CellIterator>
{
public:
    using CollFilterBoxBased<CellIterator>::CollFilterBoxBased;
};

extern template class CollFilterBoxBased<kxFilterIndexSpiralIterator>;
extern template class CollFilterBoxBased<kxFilterIndexSpiralOptIterator>;

} // namespace cc
