/*
 * Runs the view commands that need values from the input state, or corners set beforehand, and so
 * cannot be a plain list of operations. Those that change the view store it in the history first,
 * so the user can come back. Drawing the selected area stores nothing.
 */
#include "mmedia/input/commands/ViewCommands.h"

namespace mmedia
{

void kxGLCommandSpaceBallMove::Execute()
{
    m_service->StoreViewInHistory();
    const auto [tx, ty, tz] = m_input->spaceTranslation;
    const auto [rx, ry, rz] = m_input->spaceRotation;
    m_service->SpaceBallMove(tx, ty, tz, rx, ry, rz);
}

void kxGLCommandSpaceBallButtonDown::Execute()
{
    struct Button
    {
        std::uint32_t number;
        ViewOperation operation;
        /// About the line of sight, for a button without an operation.
        double angle = 0;
    };
    // Buttons 9 and 10 have no operation and turn the view by 90 degrees one way or the other; 11
    // and 12 both give the isometric view.
    static constexpr Button buttons[] = {{3, &ActionService::TopView},
                                         {4, &ActionService::LeftView},
                                         {5, &ActionService::RightView},
                                         {6, &ActionService::FrontView},
                                         {7, &ActionService::BottomView},
                                         {8, &ActionService::BackView},
                                         {9, nullptr, -90},
                                         {10, nullptr, 90},
                                         {11, &ActionService::IsometricView},
                                         {12, &ActionService::IsometricView},
                                         {31, &ActionService::Fit}};

    for (const Button& button : buttons)
    {
        // The numbers in the table are unique, so at most one row runs. A button that is not
        // listed does not even store the view.
        if (button.number != m_input->spaceButton)
            continue;
        m_service->StoreViewInHistory();
        if (button.operation)
            ((*m_service).*button.operation)();
        else
            m_service->MouseRotate(0, 0, button.angle);
    }
}

void kxGLCommandZoomWindow::Execute()
{
    m_service->StoreViewInHistory();
    m_service->ZoomWindow(GetFirstCorner(), GetSecondCorner());
}

void kxGLCommandDrawMouseSelectedArea::Execute()
{
    m_service->DrawMouseSelectedArea(GetFirstCorner(), GetSecondCorner());
}

} // namespace mmedia
