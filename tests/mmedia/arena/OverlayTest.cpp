/*
 * Checks what is drawn over the scene: cross, scale bar, grid, texts, labels, tables and markers.
 * A test switches an aid on, takes a picture and looks at the box around whatever isn't paper or
 * counts the pixels of one exact colour in a rectangle. Such counts have wide bounds where fonts
 * are involved. One unit of the scene is two pixels at first, with the origin at pixel (200, 150),
 * so positions can be worked out by hand.
 */
#include "cadcam/geometry/algebra/MatrixBuilders.h"

#include "support/ArenaTest.h"
#include "support/TemporaryFolder.h"

namespace mmedia
{
namespace
{

using Overlay = ArenaTest;
using Font = kxOpenGLInteractiveArena::Font;
using Kind = kxOverlayTable::Kind;

struct Panel : kxSceneOverlayPanel
{
    explicit Panel(const kxOverlayTable& table) : table(table) {}
    kxOverlayTable GetDescription() const override { return table; }
    bool IsVisible() const override { return true; }

    kxOverlayTable table;
};

// The right column and the bottom row don't belong to the rectangle. Colours must match exactly,
// so the blended edges of letters aren't counted.
int CountPixels(const platform::Picture& picture, const platform::Rect& rect, const Pixel& color)
{
    int count = 0;
    for (int y = rect.top; y < rect.bottom; ++y)
        for (int x = rect.left; x < rect.right; ++x)
            count += GetPixel(picture, x, y) == color;
    return count;
}

TEST_F(Overlay, CrossAndScaleBarStandWhereTheyAreTold)
{
    arena->Resize(width, height);
    Look(standardView::isometric);
    for (const bool isCross : {true, false})
        for (int position = 0; position < 6; ++position)
        {
            // One of the two is hidden while the other is tested, so the ink belongs to a single
            // aid.
            arena->ShowCoordinateCross(isCross);
            arena->ShowScaleBar(!isCross);
            arena->SetCoordinateCrossPosition(CrossPosition(position));
            arena->SetScaleBarPosition(CrossPosition(position));
            const platform::Rect ink = GetInkBox(Shoot(), paper);
            const int x = (ink.left + ink.right) / 2, y = (ink.top + ink.bottom) / 2;
            // The positions 0 to 2 are the left, middle and right of the lower row, 3 to 5 those
            // of the upper one. Position 4, for example, gives column 4 % 3 = 1 in the upper half.
            EXPECT_EQ(x < 150 ? 0 : x > 250 ? 1 : 2, position % 3);
            EXPECT_EQ(y < height / 2, position >= 3);
            EXPECT_GT(ink.GetWidth(), 70);
        }
}

TEST_F(Overlay, CrossPointsAlongTheAxesHoweverFarTheEyeIs)
{
    arena->ShowCoordinateCross(true);
    // Without the cube the ink ends where the axes end, and the rectangles below can be laid at
    // its corners.
    arena->ShowViewCube(false);
    for (const float distance : {1e-3f, 10.f, 3e6f, 1e9f})
    {
        kxOpenGLCamera camera = arena->GetCamera();
        camera.SetLookAt({{0, -distance, 0}, {}, {0, 0, 1}});
        arena->SetCamera(camera, false);
        const platform::Picture frame = Shoot();
        const platform::Rect ink = GetInkBox(frame, paper);
        // Seen from the front, X points right and Z up, so red is found at the lower right end and
        // blue at the upper left one, at any distance of the eye.
        EXPECT_GT(CountPixels(frame, {ink.right - 20, ink.bottom - 30, ink.right, ink.bottom}, {255, 0, 0}), 20)
            << "X from " << distance;
        EXPECT_GT(CountPixels(frame, {ink.left, ink.top, ink.left + 30, ink.top + 20}, {0, 0, 255}), 20)
            << "Z from " << distance;
    }
}

TEST_F(Overlay, ScaleBarWritesItsLengthInAFittingUnit)
{
    using Text = std::pair<kxstring, kxstring>;
    Add(NewShape(cadcam::kxBox<float>({}, 1e7f, 1, 1))); // so that one can zoom out
    // The number is rounded before its form is chosen: 9.96e6 has two digits left, becomes 10e6
    // and is written as 1.0e7. In unit 1 a length of 12000 changes to metres.
    for (const auto& [length, unit, text] : {std::tuple<float, int, Text>{17.07f, 1, {L"17.1", L"mm"}},
                                             {0.05f, 1, {L"0.050", L"mm"}},
                                             {12000, 1, {L"12.0", L"m"}},
                                             {0.005f, 2, {L"0.00500", L"in"}},
                                             {9999.9f, 0, {L"9999.9", L""}},
                                             {291086, 0, {L"291086", L""}},
                                             {9.96e6f, 0, {L"1.0e7", L""}},
                                             {4.2e6f, 0, {L"4.2e6", L""}}})
    {
        arena->SetMeasurementUnit(unit);
        // The bar is 170.67453 pixels long. For 17.07 a pixel must stand for 0.1 units, so the
        // view becomes 40 wide.
        arena->ZoomToWidth(length / 170.67453f * width, false);
        EXPECT_EQ(arena->GetScaleBar().BuildText(), text);
    }
}

TEST_F(Overlay, ScaleBarsNumberStaysWithinItsDisc)
{
    constexpr int center = 37, radius = 32;
    arena->ShowScaleBar(true);
    for (const int unit : {0, 1, 2})
        for (const float length : {0.888f, 8888.88f, 9999.99f, 88888.8f, 888888.8f, 9999999.f, 8.88e15f})
        {
            arena->SetMeasurementUnit(unit);
            kxOpenGLCamera camera = arena->GetCamera();
            const float right = length / 170.67453f * width / 2;
            // The camera is set directly because zooming is limited by the size of the scene, and
            // there is none here.
            camera.SetOrthographic(-right, right, -right * height / width, right * height / width, -1, 1);
            arena->SetCamera(camera, false);
            const platform::Picture frame = Shoot();
            int outside = 0;
            for (int x = 0; x <= center + radius; ++x)
                for (int y = 0; y <= center + radius; ++y)
                    outside += std::hypot(x + 0.5 - center, y + 0.5 - center) > radius &&
                               GetPixel(frame, x, height - 1 - y) == Pixel{255, 255, 255};
            EXPECT_EQ(outside, 0) << misc::ToStdString(arena->GetScaleBar().BuildText().first) << " in unit " << unit;
        }
}

TEST_F(Overlay, GridSpansARoundLengthWithFiveCells)
{
    kxMeasurementGrid grid(arena.get());
    // Halves are rounded up, as 35 to 40 and 150 to 200, and a carry may add a digit, as 96 to
    // 100.
    for (const auto& [number, rounded] : {std::pair{37, 40}, {34, 30}, {35, 40}, {150, 200}, {7, 7}, {96, 100}})
        EXPECT_EQ(grid.RoundToOneDigit(number), rounded);

    // A quarter of the height is 37.6, so five cells are 40 long: 79.7 pixels.
    arena->ShowMeasurementGrid(true);
    const platform::Picture frame = Shoot();
    // The colour is taken from the grid line at 200, and the count starts behind it. The lines
    // follow about 16 pixels apart: four inner ones of one pixel and the closing one of two.
    EXPECT_EQ(CountPixels(frame, {202, 110, 284, 111}, GetPixel(frame, 200, 110)), 4 + 2);
    EXPECT_GT(CountPixels(frame, {265, 0, 295, 25}, {255, 255, 255}), 20) << "its label";

    arena->SetGridAutoSpacing(false);
    for (const double fraction : {0.0, double(NAN)})
    {
        arena->SetGridSpacingFraction(fraction);
        // With a fraction of 0 or NaN no grid is drawn, so each of the 380 - 205 = 175 pixels is
        // paper.
        EXPECT_EQ(CountPixels(Shoot(), {205, 110, 380, 111}, paper), 175);
    }
}

TEST_F(Overlay, TextsComeAndGoAndMayHoldAnyCharacter)
{
    Add(NewShape(cadcam::kxBox<float>({-60, -40, 0}, 20, 20, 20)))->SetShown(false);
    // The last character is half of a surrogate pair and no valid text by itself; it must not keep
    // the others from being drawn.
    const kxOverlayLineItem line{{100, 200}, {1, 1, 0}, L"\u03A9 \u0416\xD800", false, true};
    arena->AddOverlayLine(line);
    platform::Rect ink = GetInkBox(Shoot(), paper);
    EXPECT_NEAR(ink.left, 102, 4);
    // The position of a line counts from the bottom of the picture, so 200 is row 100.
    EXPECT_NEAR(ink.bottom, height - 200, 2);
    EXPECT_NEAR(ink.GetHeight(), 32, 6);
    // Position, colour and text are enough to find a line again; the two flags are left at their
    // defaults here.
    arena->RemoveOverlayLine({line.Position, line.Color, line.Text});

    const kxOverlayLabelItem label{{30, -20, 0}, {0, 1, 0}, L"P1"};
    arena->AddOverlayLabel(label);
    const platform::Picture frame = Shoot();
    ink = GetInkBox(frame, paper);
    // The point (30, -20) lies at pixel (260, 190), and the text starts 2 pixels to the right of
    // it.
    EXPECT_NEAR(ink.left, 262, 4);
    EXPECT_NEAR(ink.bottom, 190, 2);
    EXPECT_GT(CountPixels(frame, ink, {0, 255, 0}), 80);

    // A body doesn't hide the small name that starts in its middle.
    Add(NewShape(cadcam::kxBox<float>({0, 50, 0}, 100, 20, 20), {1, 0, 0}));
    for (const bool isSmall : {true, false})
    {
        arena->AddOverlayLabel({{-20, 50, 0}, {0, 0, 1}, L"table", isSmall});
        // The label's point lies inside the body, which covers this whole rectangle. Blue can
        // therefore appear just if the name is drawn over the body, as small ones are.
        EXPECT_EQ(CountPixels(Shoot(), {150, 30, 250, 70}, {0, 0, 255}) > 40, isSmall);
        arena->RemoveOverlayLabel({{-20, 50, 0}, {0, 0, 1}, L"table"});
    }

    // A line can be read also before a wall of its own colour.
    Add(NewShape(cadcam::kxBox<float>({}, 300, 200, 2), {1, 1, 1}));
    arena->AddOverlayLine({{100, 200}, {1, 1, 1}, L"MMMM"});
    // The place holds 20 * 8 = 160 pixels. White letters on a white wall would leave it nearly all
    // white, so fewer than 120 mean that something darker sets them off.
    const platform::Rect place{102, height - 208, 122, height - 200};
    const int inked = CountPixels(Shoot(), place, {255, 255, 255});
    EXPECT_GT(inked, 20);
    EXPECT_LT(inked, 120);
}

TEST_F(Overlay, LabelsOfAGroupStayInsideTheViewport)
{
    Add(NewGeometry(cadcam::kx3dLine<float>({90, 0, 0}, {91, 0, 0})), L"part__Can_Show_Labels__");
    arena->AddObjectLabel(L"edge 1", {{{90, 0, 0}}, L"first line;second", {}}, true, L"part");
    // The names of groups are compared with their case, so this label doesn't belong to the part
    // and must not widen the ink to the left.
    arena->AddObjectLabel(L"edge 2", {{{-90, 0, 0}}, L"of another group", {}}, true, L"Part");
    kxLabelStyle style;
    style.FillColor = {1, 1, 0, 0};
    style.InkColor = {0, 0, 0, 0};
    arena->SetLabelStyle(L"edge", style);
    int textWidth = 0, textHeight = 0, lines = 0;
    arena->MeasureText(L"first line;second", textWidth, textHeight, lines, Font::Label);
    // The semicolon separates the lines of a label.
    EXPECT_EQ(lines, 2);

    const platform::Picture frame = Shoot();
    const platform::Rect ink = GetInkBox(frame, paper);
    // The point is at pixel 380, too near to the edge for the text, so the label is moved left
    // until it ends at the border. Its width is that of the text and 8 pixels on either side.
    EXPECT_NEAR(ink.left, width - textWidth - 16, 1);
    // The label ends 30 pixels above its point in row 150, and its height has the same margins of
    // 8.
    EXPECT_NEAR(ink.top, 150 - 30 - textHeight - 16, 1);
    EXPECT_GT(CountPixels(frame, {ink.left + 4, ink.top + 4, width - 4, 116}, {0, 0, 0}), 150);

    // A piece from the middle of the name is enough to choose the label. What remains is the line
    // of one unit, two pixels long.
    arena->SetObjectLabelsVisible(L"dge", false, L"part");
    EXPECT_LT(GetInkBox(Shoot(), paper).GetWidth(), 5);
    EXPECT_TRUE(arena->RemoveObjectLabels({}, L"part"));
    // The labels are gone after the first call, so the second has nothing to remove and returns
    // false.
    EXPECT_FALSE(arena->RemoveObjectLabels({}, L"part"));
}

TEST_F(Overlay, TablesStackAtTheirPositionAndMessagesAlwaysShow)
{
    const TemporaryFolder folder;
    ASSERT_TRUE(SavePicture(MakeTestCard(24, 4), folder("icon.png"), L"image/png"));
    const kxAutoPointer icon(new kxTextureAppearance);
    icon->SetFileName(misc::kxFileName(folder("icon.png")));
    const auto add = [&](const kxOverlayTable& table) { arena->AddOverlayPanel(kxAutoPointer(new Panel(table))); };
    add({2,
         {{{L"X", {}}, {L"12.5", {}, {1, 1, 0}}}, {{L"Feed", {}}, {L"300", {}, {1, 1, 0}}}},
         CrossPosition::TopLeft,
         true});
    // It has the same position as the first table and is expected below it, from row 40 on.
    add({1, {{{L"T7", icon, {0, 1, 1}}}}, CrossPosition::TopLeft, false, Kind::WithIcon});
    add({1,
         {{{L"The holder of the tool has touched the second clamp of the table", {}}}},
         CrossPosition::BottomCenter,
         false,
         Kind::Message});

    platform::Picture frame = Shoot();
    EXPECT_GT(CountPixels(frame, {15, 10, 80, 39}, {255, 255, 0}), 60);
    EXPECT_THAT(GetPixel(frame, 11, 27), IsColor(128, 128, 128));
    // The text starts to the right of the icon, whose red is checked below at column 43.
    EXPECT_GT(CountPixels(frame, {75, 40, 130, 75}, {0, 255, 255}), 60);
    EXPECT_THAT(GetPixel(frame, 43, 49), IsColor(255, 0, 0));

    // This hides the tables but not the message. If a table stayed, the ink would begin near the
    // top of the picture.
    arena->ShowOverlayPanels(false);
    const platform::Rect ink = GetInkBox(Shoot(), paper);
    EXPECT_NEAR(ink.top, height - 35 - 13, 3) << "two lines";
    EXPECT_NEAR(ink.left + ink.right, width, 12);
}

TEST_F(Overlay, MarkersShowOriginsRotationCentreAndRubberBand)
{
    arena->ShowOriginMarkers(true);
    arena->SetMouseSelectedArea({20, 20}, {80, 60});
    platform::Picture frame = Shoot();
    // The corners of the area count y from the top like the picture, so its middle is (50, 40).
    EXPECT_THAT(GetPixel(frame, 50, 40), IsColor(51, 51, 92));
    // The rows around 150 to the right of the middle hold the red X axis of the origin.
    EXPECT_GT(CountPixels(frame, {210, 148, width, 152}, {255, 0, 0}), 10);

    arena->ShowOriginMarkers(false);
    arena->HideMouseSelectedArea();
    arena->ShowRotationCenterPoint();
    arena->SetBackgroundColor({0, 0, 0});
    // On black the colour shows how strongly the point is drawn: 102 is 0.4 of 255.
    EXPECT_THAT(At(Shoot(), {}), IsColor(102, 102, 102));
    arena->SetRotationCenterCrossShown(true);
    EXPECT_GT(CountPixels(Shoot(), {190, 140, 210, 160}, {255, 0, 0}), 10);
}

TEST_F(Overlay, MarkersAreSeenHoweverFarBeforeOrBehindTheObjects)
{
    arena->SetCamera(kxOpenGLCamera({}, -100, 100, -75, 75, -100000, 100000), false);
    kx3dGraphicObject* part = Add(NewShape(cadcam::kxBox<float>({}, 10, 10, 10)), L"part");
    part->SetTransformation(MakeTranslationMatrix(Point3d(-50, 0, 0)));
    part->SetShown(false);
    // The part is hidden, yet the axes of its group must show. The frame has no transformation of
    // its own here, so their place at x = -50 comes from the part.
    arena->SetGroupFrame(L"part", {.AxesAtGroupFrame = true, .Transformation = {}});
    kx3dGraphicObject* seen = Add(NewShape(cadcam::kxBox<float>({60, 0, 0}, 10, 10, 10)));
    // The visible box is moved far behind and far before the markers, which stay near z = 0. A
    // depth range fitted to the box alone would cut them off.
    for (const float height : {-5000.f, 5000.f})
    {
        seen->SetTransformation(MakeTranslationMatrix(Point3d(0, 0, height)));
        arena->ShowOriginMarkers(true);
        const platform::Picture origins = Shoot();
        // The spot is 1.4 pixels to the right of the origin and as far below it.
        EXPECT_NE(At(origins, {0.7f, -0.7f, 0}), paper) << "the world's, " << height;
        EXPECT_NE(At(origins, {-49.3f, -0.7f, 0}), paper) << "the group's, " << height;
        // The origin markers are switched off again, so the red counted next belongs to the
        // rotation centre.
        arena->ShowOriginMarkers(false);
        arena->SetRotationCenterCrossShown(true);
        EXPECT_GT(CountPixels(Shoot(), {190, 140, 210, 160}, {255, 0, 0}), 10) << height;
        arena->SetRotationCenterCrossShown(false);
    }
}

} // namespace
} // namespace mmedia
