/*
 * Converts a part made of all kinds into shapes and compares their boxes with those that
 * BoundingBoxFactory gives for the same primitives and frame. Shapes come in the order of the
 * primitives, so they are compared pair by pair.
 */
#include "cc/convert/describe/kxCollGeoAdapterVisitor.h"

#include "cadcam/geometry/shapes/kxClosedTorus.h"
#include "cc/convert/ConvertFixtures.h"
#include "cc/convert/describe/BoundingBoxFactory.h"

using namespace cc;

TEST(kxCollGeoAdapterVisitor, ShapesStandWhereTheirPrimitivesDoUntilAKindIsRefused)
{
    kxCollToolPart part = MakePart(MakeAllKinds());
    const kxFrame frame({1.0, 2.0, 3.0}, {0.0, 1.0, 0.0}, {1.0, 0.0, 0.0});
    part.SetPosition(frame);
    cadcam::kx3dShapeList<double> shapes;
    EXPECT_MESSAGE(ToolPartToShapes(shapes, part), L"barrel not implemented yet");

    // The four kinds ahead of the first barrel stay in the list although the conversion threw.
    ASSERT_EQ(shapes.GetSize(), 4u);
    std::size_t index = 0;
    for (const auto& shape : shapes)
    {
        const auto box = BoundingBoxFactory::CreateStatic(part.vectors[0][index++], frame);
        EXPECT_LT((shape->GetBoundingBox().min - box.min).Length() + (shape->GetBoundingBox().max - box.max).Length(),
                  1e-9);
    }
    // The shape counts its radius to the middle of the tube: 5 - 2 = 3.
    EXPECT_EQ(dynamic_cast<const cadcam::kxClosedTorus<double>&>(**std::prev(shapes.end())).GetRadius(), 3.0);

    // An inactive part gives no shapes, and its barrels are not refused either.
    part.active = false;
    cadcam::kx3dShapeList<float> none;
    ToolPartToShapes(none, part);
    EXPECT_EQ(none.GetSize(), 0u);
}
