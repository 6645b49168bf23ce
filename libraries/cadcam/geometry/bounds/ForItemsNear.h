#pragma once

#include "cadcam/geometry/bounds/kxBoundingBoxesTree.h"

#include <type_traits>

namespace cadcam
{

/// Runs an action for every item of the tree whose box overlaps a box, until one returns true. Tells
/// whether one did.
template <class Item, template <class> class Pointer, class Container, class Action>
bool ForItemsNear(const kxBoundingBoxesTree<Item, Pointer, Container>& tree,
                  const std::type_identity_t<typename kxBoundingBoxesTree<Item, Pointer, Container>::Box>& box,
                  const Action& action)
{
    using Tree = kxBoundingBoxesTree<Item, Pointer, Container>;
    struct Walker : Tree::kxBoundingBoxTreeTraverserFunctor
    {
        Walker(const typename Tree::Box& box, const Action& action) : box(box), action(action) {}
        void Process(Item& item) override { isFinished = action(item); }
        const typename Tree::Box& GetBoundingBox() const override { return box; }
        bool IsFinished() const override { return isFinished; }

        const typename Tree::Box& box;
        const Action& action;
        bool isFinished = false;
    };
    Walker walker(box, action);
    tree.Traverse(tree.root, walker);
    return walker.isFinished;
}

} // namespace cadcam
