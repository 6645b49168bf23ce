/*
 * Checks the bounding box tree against a plain search through the same items. Traverse is given a
 * node and a functor, which supplies the search box, receives the hits and can end the walk early.
 * Both sides record item addresses, so a comparison covers which items were found and in what
 * order, and the item list has to outlive the results.
 */
#include "cadcam/geometry/bounds/kxBoundingBoxesTree.h"
#include "cadcam/geometry/plane/kx2dGeometryWithIndex.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "support/Exceptions.h"
#include "support/Random.h"

#include <limits>
#include <memory>

using namespace cadcam;

namespace
{

// Keeps addresses, not copies. With the default limit IsFinished stays false and the walk runs to
// its end; a limit of 1 asks it to stop after the first hit.
template <class Tree, class Item>
class Collector : public Tree::kxBoundingBoxTreeTraverserFunctor
{
public:
    explicit Collector(const typename Tree::Box& box, std::size_t limit = std::numeric_limits<std::size_t>::max())
        : m_box(box), m_limit(limit)
    {
    }

    void Process(Item& item) override { found.push_back(&item); }
    const typename Tree::Box& GetBoundingBox() const override { return m_box; }
    bool IsFinished() const override { return found.size() >= m_limit; }

    std::vector<const Item*> found;

private:
    typename Tree::Box m_box;
    std::size_t m_limit;
};

/// All items in order whose boxes overlap, found one by one.
template <class Items, class Box>
auto Search(const Items& items, const Box& box)
{
    // items[0] stands only inside decltype and is never evaluated, so an empty list is fine.
    std::vector<decltype(&std::as_const(*items[0]))> found;
    for (const auto& item : items)
        if (item->GetBoundingBox().IsInitialized() && item->GetBoundingBox().Overlaps(box))
            found.push_back(&*item);
    return found;
}

} // namespace

template <class T>
class BoundingBoxesTreeTest : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(BoundingBoxesTreeTest, Precisions);

TYPED_TEST(BoundingBoxesTreeTest, FindsWhatASearchOfAllItemsFinds)
{
    using T = TypeParam;
    using Item = kx2dGeometry<T>;
    using Tree = kxBoundingBoxesTree<Item>;
    Random random(1);
    // Starts with an empty tree and goes up through sizes that are not powers of two, where the
    // halves are uneven.
    for (int count = 0; count < 70; ++count)
    {
        typename Tree::Items items;
        for (int i = 0; i < count; ++i)
        {
            // Whole numbers, so that many boxes only touch; now and then an item without a box.
            const kxTPoint2d<T> p(T(random.Integer(0, 20)), T(random.Integer(0, 20)));
            const kxTPoint2d<T> size(T(random.Integer(-3, 3)), T(random.Integer(-3, 3)));
            // A polyline without points has no initialized box, so no search may return it. Sizes
            // below zero let the lines run in all directions.
            items.emplace_back(random.Integer(0, 9) == 0 ? static_cast<Item*>(new kx2dPolyLine<T>)
                                                         : new kx2dLine<T>(p, p + size));
        }
        const Tree tree(items);
        for (int i = 0; i < 30; ++i)
        {
            const kxTPoint2d<T> p(T(random.Integer(-2, 22)), T(random.Integer(-2, 22)));
            const kxTPoint2d<T> size(T(random.Integer(0, 8)), T(random.Integer(0, 8)));
            const kx2dBoundingBox<T> box(p, p + size);
            const auto expected = Search(items, box);

            Collector<Tree, Item> all(box);
            tree.Traverse(Tree::root, all);
            EXPECT_EQ(all.found, expected);

            // Only the number of hits is checked, so the tree is free to choose which one it
            // reports first.
            Collector<Tree, Item> first(box, 1);
            tree.Traverse(Tree::root, first);
            EXPECT_EQ(first.found.size(), std::min<std::size_t>(1, expected.size()));

            // The halves below the root find everything between them.
            Collector<Tree, Item> halves(box);
            // Node n has its children at 2n and 2n + 1. A tree of fewer than two items has none to
            // start from, and visiting the lower child first must keep the order of the items.
            if (count > 1)
            {
                tree.Traverse(2 * Tree::root, halves);
                tree.Traverse(2 * Tree::root + 1, halves);
                EXPECT_EQ(halves.found, expected);
            }
        }
        // A search box that was never set overlaps nothing, not even in a full tree.
        Collector<Tree, Item> nowhere{kx2dBoundingBox<T>()};
        tree.Traverse(Tree::root, nowhere);
        EXPECT_TRUE(nowhere.found.empty());
    }
}

TEST(BoundingBoxesTree, IndexedGeometriesAreFoundByTheBoxOfTheirGeometry)
{
    using Item = kx2dGeometryWithIndex<double, std::shared_ptr>;
    using Tree = kxBoundingBoxesTree<Item, std::shared_ptr, kxBBoxTreeConstContainer>;
    Tree::Items items;
    for (std::size_t i = 0; i < 5; ++i)
    {
        // Random is built anew in each pass, so the five lines share their start and differ only
        // in their end (i, 10). Only the line ending at (4, 10) touches the search box, at its
        // corner.
        const auto line = std::make_shared<kx2dLine<double>>(Random(1).Point2d<double>(1), kxTPoint2d<double>(i, 10));
        items.push_back(std::make_shared<Item>(Item{line, i}));
    }
    const Tree tree(items);
    Collector<Tree, Item> collector({{4, 10}, {5, 11}});
    tree.Traverse(Tree::root, collector);
    ASSERT_EQ(collector.found.size(), 1u);
    EXPECT_EQ(collector.found[0]->index, 4u);

    // A null item and an item without geometry are both refused while the tree is built, not later
    // during a search.
    items.push_back(nullptr);
    EXPECT_MESSAGE(Tree{items}, L"Accessing KX_NULL pointer");
    items.back() = std::make_shared<Item>();
    EXPECT_MESSAGE(Tree{items}, L"Accessing KX_NULL pointer");
}
