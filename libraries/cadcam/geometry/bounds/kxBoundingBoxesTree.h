#pragma once

#include "cadcam/geometry/bounds/kx2dBoundingBox.h"
#include "misc/errors/kxException.h"
#include "misc/memory/kxAutoPointer.h"

#include <cstddef>
#include <type_traits>
#include <utility>
#include <vector>

namespace cadcam
{

/// How a tree keeps its items: by the pointers that it is given.
struct kxBBoxTreeContainer
{
    template <class ItemPointer>
    using Items = std::vector<ItemPointer>;
};
/// Says that the users of a tree only read its items.
using kxBBoxTreeConstContainer = kxBBoxTreeContainer;

/// Finds those of a fixed list of items whose boxes overlap a box. An item is whatever has a
/// GetBoundingBox of the plane; Pointer is kxAutoPointer or std::shared_ptr. Items that change
/// later keep the box that they had. Several threads may walk one tree.
template <class Item, template <class> class Pointer = misc::kxAutoPointer, class Container = kxBBoxTreeContainer>
class kxBoundingBoxesTree
{
public:
    using Items = typename Container::template Items<Pointer<Item>>;
    using Box = std::remove_cvref_t<decltype(std::declval<Item&>().GetBoundingBox())>;

    /// What a walk looks for and finds.
    class kxBoundingBoxTreeTraverserFunctor
    {
    public:
        virtual ~kxBoundingBoxTreeTraverserFunctor() = default;

        /// Receives the items whose boxes overlap, in the order of the list.
        virtual void Process(Item& item) = 0;
        /// Asked anew at every node, so a walk may narrow its own search.
        virtual const Box& GetBoundingBox() const = 0;
        /// Ends the walk.
        virtual bool IsFinished() const { return false; }
    };

    static constexpr std::size_t root = 1;

    /// An empty pointer among the items throws "Accessing KX_NULL pointer".
    explicit kxBoundingBoxesTree(Items items) : m_items(std::move(items)) { Tree(); }

    const Items& GetItems() const { return m_items; }

    /// Walks the nodes below one, the root for all.
    void Traverse(std::size_t top, kxBoundingBoxTreeTraverserFunctor& functor) const
    {
        if (functor.IsFinished())
            return;
        Search([&](const Box& box) { return box.Overlaps(functor.GetBoundingBox()); },
               [&](Item& item)
               {
                   functor.Process(item);
                   return !functor.IsFinished();
               },
               top);
    }

    /// For searches that tell by more than an overlap whether a box can hold what they want. They get the
    /// items of the boxes that they enter, in the order of the list, as long as they ask to go on.
    template <class Enters, class GoesOnAfter>
    void Search(const Enters& enters, const GoesOnAfter& goesOnAfter, std::size_t top = root) const
    {
        if (top >= m_boxes.size())
            return;
        const std::size_t firstLeaf = m_boxes.size() / 2;
        std::size_t node = top;
        while (true)
        {
            const Box& box = m_boxes[node];
            if (box.IsInitialized() && enters(box))
            {
                if (node < firstLeaf)
                {
                    node *= 2;
                    continue;
                }
                if (!goesOnAfter(*m_items[node - firstLeaf]))
                    return;
            }
            // A right child finishes its parent with it.
            while (node != top && node % 2 == 1)
                node /= 2;
            if (node == top)
                return;
            ++node;
        }
    }

private:
    void Tree()
    {
        std::size_t size = 2;
        while (size < 2 * m_items.size())
            size *= 2;
        m_boxes.resize(size);

        std::size_t leaf = size / 2;
        for (const Pointer<Item>& item : m_items)
        {
            if (!item)
                misc::ThrowNullPointerAccess();
            m_boxes[leaf++] = item->GetBoundingBox();
        }
        for (std::size_t node = size / 2 - 1; node > 0; --node)
        {
            m_boxes[node] = m_boxes[2 * node];
            m_boxes[node].Extend(m_boxes[2 * node + 1]);
        }
    }

    /// A complete binary tree: the children of node i are 2i and 2i + 1, the leaves fill the second
    /// half, and element 0 isn't used.
    std::vector<Box> m_boxes;
    Items m_items;
};

} // namespace cadcam
