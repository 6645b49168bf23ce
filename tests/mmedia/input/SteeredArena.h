#pragma once

#include "misc/input/threads/kxEnhancedWinTimer.h"
#include "mmedia/input/kxGLPluginInteractor.h"
#include "mmedia/input/view/kxViewCubeInputHandler.h"
#include "platform/Messages.h"

#include "support/ArenaTest.h"
#include "support/StoppedCalendar.h"

namespace mmedia
{

inline auto IsAt(float x, float y, float tolerance = 0.05f)
{
    return testing::AllOf(testing::Field(&Point2d::x, testing::FloatNear(x, tolerance)),
                          testing::Field(&Point2d::y, testing::FloatNear(y, tolerance)));
}

inline auto PointsAlong(const Point3d& direction)
{
    return testing::ResultOf([=](const Point3d& actual)
                             { return (actual.GetNormalized() - direction.GetNormalized()).Length(); },
                             testing::Lt(1e-4f));
}

/// The arena with a cube of 60 units about the origin, a diagonal of thrice that size through it,
/// and an interactor as the viewer attaches it.
class SteeredArena : public ArenaTest
{
protected:
    SteeredArena()
    {
        Add(NewGeometry(cadcam::kx3dLine<float>({-90, -90, -90}, {90, 90, 90})));
        Add(NewShape(cadcam::kxBox<float>({0, 0, 0}, 60, 60, 60)));
        window->SetProcedure(
            [this](platform::Window*, std::uint32_t message, std::uint64_t, std::int64_t)
            {
                if (message == misc::kxEnhancedWinTimer::tickMessage)
                {
                    ++ticks;
                    arena->GetActionService()->RotateStep();
                }
                return 0;
            });
        platform::SetMessageHandler(
            [this](const platform::Message& message)
            {
                errors.push_back(message.text);
                return platform::MessageAnswer::Ok;
            });
        Attach();
        platform::ProcessEvents();
        start = arena->GetCamera();
    }

    ~SteeredArena() override
    {
        EXPECT_THAT(errors, testing::IsEmpty());
        platform::SetMessageHandler({});
    }

    void Attach()
    {
        kxAutoPointer service(arena->GetActionService());
        service.ReleaseOwnership();
        interactor.emplace(*window);
        interactor->Initialize(service, *window);
        interactor->AddScreenInputHandler(kxAutoPointer(new kxViewCubeInputHandler(&arena->GetViewCube())));
    }

    void Restart()
    {
        arena->SetCamera(start, false);
        arena->GetViewHistory().Clear();
    }

    /// Through the X server, as a user would.
    void Do(const std::string& script) { ASSERT_TRUE(RunWhileServingWindows("xdotool " + script)); }

    std::string To(const platform::Point& client) const
    {
        const platform::Point screen = window->ToScreen(client);
        return " mousemove " + std::to_string(screen.x) + " " + std::to_string(screen.y) + " ";
    }

    /// Button 1 is the left one, 3 the right.
    void Drag(int button, const platform::Point& from, const platform::Point& to, const std::string& modifiers = {})
    {
        // In two goes, because the arena asks where the pointer is when it handles the press.
        const std::string number = std::to_string(button);
        Do((modifiers.empty() ? "" : "keydown " + modifiers) + To(from) + "mousedown " + number);
        Do(To(to) + "mouseup " + number + (modifiers.empty() ? "" : " keyup " + modifiers));
    }

    /// Straight to the window, for what no user could time or aim.
    void Send(std::uint32_t message, const platform::Point& point) { window->Send(message, 0, PackPoint(point)); }

    Point3d GetBack() const { return arena->GetCamera().GetEye() - arena->GetCamera().GetCenter(); }
    Point3d GetUp() const { return arena->GetCamera().GetUp(); }
    /// How much larger the model is shown than at the start.
    float GetMagnification() const { return start.GetRight() / arena->GetCamera().GetRight(); }

    /// The view history tells bursts of actions apart by it.
    StoppedCalendar calendar;
    kxOpenGLCamera start;
    int ticks = 0;
    std::vector<std::string> errors;
    std::optional<kxGLPluginInteractor> interactor;
};

} // namespace mmedia
