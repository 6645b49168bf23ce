/*
 * Sets up five filters on one mesh, one for each tool part, and clears their marks together. The
 * fourth, for the holder, walks cells in ascending order, while the others start from the middle
 * of the range.
 */
#include "cc/operations/filters/kxCollFilterManager.h"

#include "cc/operations/filters/CollFilterBoxBased.h"

namespace cc
{

namespace
{

template <class Filter = CollFilterBoxBased<kxFilterIndexSpiralIterator>>
misc::kxAutoPointer<CollFilterIf> MakeFilter(const CollOptMesh& mesh)
{
    return misc::kxAutoPointer<CollFilterIf>(new Filter(mesh));
}

} // namespace

kxCollFilterManager::kxCollFilterManager(const CollOptMesh& mesh)
    : m_filters{MakeFilter(mesh), MakeFilter(mesh), MakeFilter(mesh),
                MakeFilter<CollFilterBoxBasedHolder<kxFilterIndexSpiralOptIterator>>(mesh), MakeFilter(mesh)}
{
}

void kxCollFilterManager::ClearMarks()
{
    for (const auto& filter : m_filters)
        filter->ClearMarks();
}

} // namespace cc
