/*
 * Turns mouse events into hovering, pressing and clicking of a view cube. A press clears
 * m_hasMoved, a move sets it, and a release clicks only while it is still clear. Between press and
 * release, tracking of the hover state is off.
 */
#include "mmedia/input/view/kxViewCubeInputHandler.h"

#include "mmedia/arena/kxOpenGLInteractiveArena.h"

namespace mmedia
{

int kxViewCubeInputHandler::GetRowFromBottom(const platform::Point& point) const
{
    platform::Point size;
    m_cube->GetArena().GetWindowSize(size.x, size.y);
    return size.y - point.y;
}

void kxViewCubeInputHandler::OnMouseMove(const platform::Point& point, std::uint32_t)
{
    // A move event at the same place is dropped, so it can't keep a release from being a click.
    if (std::exchange(m_lastPoint, point) == point)
        return;
    m_hasMoved = true;
    m_cube->HitTest(point.x, GetRowFromBottom(point));
    // The state before is compared with the new one, so a move within the same face redraws
    // nothing.
    if (std::exchange(m_previous, m_cube->GetHover()) != m_cube->GetHover())
        m_cube->GetArena().Draw(true);
}

void kxViewCubeInputHandler::OnLeftButtonDown(const platform::Point& point, std::uint32_t)
{
    kxOpenGLInteractiveArena& arena = m_cube->GetArena();
    m_cube->SetEnabled(arena.IsCoordinateCrossShown() && arena.IsViewCubeShown());
    m_hasMoved = false;
    if (m_cube->HitTestAndTrack(point.x, GetRowFromBottom(point)))
        arena.SetRotationalCenterToSceneCenter();
    m_cube->GetHover().tracking = false;
    m_cube->GetHover().active = false;
}

void kxViewCubeInputHandler::OnLeftButtonUp(const platform::Point& point, std::uint32_t)
{
    m_cube->GetHover().tracking = true;
    // Also after a drag, or every rotation until the next press would be a fast one.
    m_cube->Release();
    if (!m_hasMoved)
        m_cube->Click(point.x, GetRowFromBottom(point));
}

} // namespace mmedia
