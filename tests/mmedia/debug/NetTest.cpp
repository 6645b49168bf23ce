/*
 * Checks the numbering of half-edges in a net of cells and how nets are drawn. A net is built from
 * its x values, its y values and one height for each crossing, with optional inner points on its
 * edges. The drawing tests compare the collected curves with heights raised by the given offset.
 */
#include "Collected.h"

#include "mmedia/debug/net/NetDrawing.h"
#include "support/Exceptions.h"

#include <map>

using namespace confspace;
using testing::ElementsAre;
using Net = kxNetSquare<kxNetKernel<float>>;
using Nets = Collected;

TEST_F(Nets, HalfEdgesRunClockwiseAroundEveryCell)
{
    const Net net({0, 1, 2, 3}, {0, 1, 2}, std::vector<float>(12));
    std::map<int, int> cellOfHalfEdge;
    for (auto cell = net.SquaresBegin(); cell != net.SquaresEnd(); ++cell)
    {
        const float x = float(cell.position % 3), y = float(cell.position / 3);
        const Points corners{{x, y + 1, 0}, {x + 1, y + 1, 0}, {x + 1, y, 0}, {x, y, 0}, {x, y + 1, 0}};
        kxHalfEdgeHandle halfEdge = *cell;
        for (std::size_t i = 0; i < 4; ++i, halfEdge = net.NextHalfEdge(halfEdge).first)
        {
            EXPECT_EQ(net.GetPoint(*net.GetEdgePoints(halfEdge, false).first), corners[i]);
            EXPECT_EQ(net.GetPoint(*net.GetEdgePoints(halfEdge, true).first), corners[i + 1]);
            cellOfHalfEdge[halfEdge.index] = int(cell.position);
        }
        EXPECT_EQ(halfEdge, *cell);
    }
    // Six cells of four half-edges share none. The net has 9 edges along x and 8 along y, so 34
    // half-edges; the 10 on the outside belong to no cell and give -1, as does the index -1.
    EXPECT_EQ(cellOfHalfEdge.size(), 24u);
    for (int index = -1; index < 2 * 17; ++index)
        EXPECT_EQ(net.NextHalfEdge({index}).second.index, cellOfHalfEdge.contains(index) ? cellOfHalfEdge[index] : -1);
}

TEST_F(Nets, AreDrawnAlongRowsAndColumnsOrCellByCell)
{
    std::vector<std::vector<Net::InnerPoint>> inner(7);
    // Edges along x come first, 0 to 3, then those along y. Edge 3 is the right half of the upper
    // row, with a point at x = 3; edge 5 is the column at x = 2, with points at y = 1 and 2.
    inner[3] = {{3, 7}};
    inner[5] = {{1, 8}, {2, -3}};
    const Net net({0, 2, 4}, {0, 3}, {1, 2, 3, 4, 5, 6}, inner);

    view::Add(net, 0, 0, Point3d(0, 0, 10));
    EXPECT_THAT(GetCurves(),
                ElementsAre(Points{{0, 0, 11}, {2, 0, 12}, {4, 0, 13}},
                            Points{{0, 3, 14}, {2, 3, 15}, {3, 3, 17}, {4, 3, 16}}, Points{{0, 3, 14}, {0, 0, 11}},
                            Points{{2, 3, 15}, {2, 2, 10}, {2, 1, 18}, {2, 0, 12}}, Points{{4, 3, 16}, {4, 0, 13}}));
    view::Reset();
    view::Add(kxSquareHandle{0}, net, 2, 0);
    EXPECT_THAT(GetCurves(),
                ElementsAre(Points{{0, 3, 6}, {2, 3, 7}}, Points{{2, 3, 7}, {2, 2, -1}, {2, 1, 10}, {2, 0, 4}},
                            Points{{2, 0, 4}, {0, 0, 3}}, Points{{0, 0, 3}, {0, 3, 6}}));
    view::Reset();
    view::Add(net, 0, 5, Point3d());
    // Two rows and three columns, and in addition four sides for each of the two cells.
    EXPECT_EQ(GetCurves().size(), 5u + 2 * 4);
}

TEST_F(Nets, RefuseWhatTheyDontHave)
{
    const Net net({0, 1}, {0, 1}, {0, 0, 0, 0});
    EXPECT_MESSAGE(view::Add(kxSquareHandle(), net, 0, 0), L"Handle is not valid.");
    // One cell has four edges and so the half-edges 0 to 7; 8 is the first that doesn't exist.
    EXPECT_MESSAGE(view::Add(kxHalfEdgeHandle{8}, net, 0, 0), L"Handle is not valid.");
    EXPECT_THROW(*net.SquaresEnd(), misc::kxException);
    EXPECT_THROW(Net({0, 1}, {0, 1}, {0}), misc::kxException);
    // The two ends count as well: 254 inner points make 256.
    EXPECT_MESSAGE(kxNetKernel<double>(1, 1, {254, 0, 0, 0}).GetEdgeDescriptor(0),
                   L"Number of points on edge (256) must be lower than 256");
}
