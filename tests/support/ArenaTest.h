#pragma once

#include "cadcam/geometry/shapes/kxBox.h"
#include "mmedia/arena/kxOpenGLInteractiveArena.h"
#include "mmedia/input/view/StandardViews.h"
#include "mmedia/scene/OpenGL.h"
#include "mmedia/scene/objects/kx3dGeometryGraphic.h"
#include "mmedia/scene/objects/kx3dShapeGraphic.h"
#include "mmedia/scene/objects/kxMeshGraphic.h"

#include "support/Meshes.h"
#include "support/VirtualDisplay.h"

#include <gmock/gmock.h>

namespace mmedia
{

/// Red, green and blue from 0 to 255.
using Pixel = std::array<int, 3>;

inline Pixel GetPixel(const platform::Picture& picture, int x, int y)
{
    const std::uint8_t* bytes = picture.GetPixel(x, y);
    return {bytes[2], bytes[1], bytes[0]};
}

inline auto IsColor(int red, int green, int blue, int tolerance = 3)
{
    const auto near = [=](int value)
    { return testing::AllOf(testing::Ge(value - tolerance), testing::Le(value + tolerance)); };
    return testing::ElementsAre(near(red), near(green), near(blue));
}

/// Around all pixels of another colour than the one given; inverted when there are none.
inline platform::Rect GetInkBox(const platform::Picture& picture, const Pixel& paper)
{
    platform::Rect box{picture.width, picture.height, -1, -1};
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x)
            if (GetPixel(picture, x, y) != paper)
                box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x), std::max(box.bottom, y)};
    return box;
}

template <class Shape>
kx3dGraphicObject* NewShape(const Shape& shape, const RgbColor& color = {0.8f, 0.8f, 0.8f}, float transparency = 0)
{
    auto* graphic = new kx3dShapeGraphic<float>(kxAutoPointer(new Shape(shape)), 0.1f);
    graphic->GetProperties().GetMaterial().SetDiffuseColor(color);
    graphic->GetProperties().GetMaterial().SetTransparency(transparency);
    return graphic;
}

template <class Geometry>
kx3dGraphicObject* NewGeometry(const Geometry& geometry)
{
    return new kx3dGeometryGraphic(kxAutoPointer(new Geometry(geometry)));
}

inline kxAutoPointer<cadcam::kxTMesh<float>> ToMesh(const cadcam::kxMeshArrays<float>& arrays)
{
    return kxAutoPointer(new cadcam::kxTMesh<float>(cadcam::kxContainerMesh<float>(arrays, measures::Units::METRIC)));
}

/// An arena of 400 by 300 pixels, two to a unit, that looks down on the origin. It has a light and
/// a dark blue background, but no aids and no animations.
class ArenaTest : public testing::Test
{
protected:
    static constexpr int width = 400;
    static constexpr int height = 300;
    static constexpr Pixel paper{0, 0, 51};
    /// The white that the light adds to a face that looks at the viewer, at most.
    static constexpr int highlight = 40;

    ArenaTest()
    {
        UseVirtualDisplay();
        window = std::make_unique<platform::Window>(nullptr, platform::Rect{40, 30, 40 + width, 30 + height});
        window->Show();
        Open();
    }

    void TearDown() override
    {
        if (!arena)
            return;
        const kxOpenGLScene::ContextScope scope(*arena);
        EXPECT_EQ(glGetError(), GLenum(GL_NO_ERROR));
        EXPECT_EQ(GetInteger(GL_ATTRIB_STACK_DEPTH), 0);
        EXPECT_EQ(GetInteger(GL_MODELVIEW_STACK_DEPTH), 1);
        EXPECT_EQ(GetInteger(GL_PROJECTION_STACK_DEPTH), 1);
    }

    /// In place of the one before.
    void Open(bool isMultisampled = false)
    {
        arena.reset();
        arena = std::make_unique<kxOpenGLInteractiveArena>(window.get());
        arena->SetMultisamplingRequested(isMultisampled);
        arena->InitializeContext(nullptr);
        arena->DisableBufferSwap();
        arena->SetAnimationDuration(0);
        arena->SetBackgroundColor({0, 0, 0.2f});
        arena->SetOverlayColor({1, 1, 1});
        arena->ShowCoordinateCross(false);
        arena->ShowOriginMarkers(false);
        arena->ShowScaleBar(false);
        arena->AddLight({});
        kxOpenGLCamera camera({}, -100, 100, -75, 75, -100000, 100000);
        camera.SetFixedDepthRange(true);
        arena->SetCamera(camera, false);
    }

    /// Hands it to a group, one of its own unless a name is given.
    kx3dGraphicObject* Add(kx3dGraphicObject* object, const kxstring& group = {})
    {
        arena->AddGraphicObject(object, group.empty() ? kxstring(std::to_wstring(++m_groupCount)) : group);
        return object;
    }

    void Look(const StandardView& view) { arena->LookFromDirection(view.direction, view.up, false); }

    /// With KX_FRAME_FOLDER set, each frame is also saved there to be looked at.
    platform::Picture Shoot()
    {
        const kxOpenGLScene::ContextScope scope(*arena);
        arena->Draw(true);
        platform::Picture picture(arena->GetViewportWidth(), arena->GetViewportHeight(), 3);
        const TightRows rows;
        glReadPixels(0, 0, picture.width, picture.height, GL_BGR, GL_UNSIGNED_BYTE, picture.pixels.data());
        picture.FlipRows();
        if (const char* folder = std::getenv("KX_FRAME_FOLDER"))
        {
            const std::string test = testing::UnitTest::GetInstance()->current_test_info()->name();
            SavePicture(picture, kxstring(folder + ("/" + test) + std::to_string(++m_frameCount) + ".png"),
                        L"image/png");
        }
        return picture;
    }

    /// Where the camera shows a point, y from the top.
    Point2d Locate(const Point3d& point)
    {
        const kxOpenGLScene::ContextScope scope(*arena);
        arena->ApplyCamera();
        const Point2d pixel = ProjectPointXY(point);
        return {pixel.x, float(arena->GetViewportHeight()) - pixel.y};
    }

    Pixel At(const platform::Picture& picture, const Point3d& point)
    {
        const Point2d pixel = Locate(point);
        return GetPixel(picture, int(pixel.x), int(pixel.y));
    }

    std::unique_ptr<platform::Window> window;
    std::unique_ptr<kxOpenGLInteractiveArena> arena;

private:
    int m_groupCount = 0;
    int m_frameCount = 0;
};

/// Red above green, the right half of both darker by half.
inline platform::Picture MakeTestCard(int size = 16, int channels = 3)
{
    platform::Picture card(size, size, channels);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x)
        {
            card.GetPixel(x, y)[channels - 1] = channels == 4 ? 255 : 0;
            card.GetPixel(x, y)[y < size / 2 ? 2 : 1] = x < size / 2 ? 255 : 128;
        }
    return card;
}

} // namespace mmedia
