/*
 * Keeps copies of a camera as past views and writes them back to it; StoreView filters requests by
 * time, StoreViewIfChanged by comparison with the newest view, and both ways of restoring end in
 * Restore.
 */
#include "mmedia/input/view/kxViewHistory.h"

#include <tuple>
#include <utility>

namespace mmedia
{

namespace
{

constexpr double secondsBetweenBursts = 1.5;

// The model-view matrix and the fixed depth range are left out, so a change of these alone makes
// no new view.
auto GetView(const kxOpenGLCamera& camera)
{
    return std::tuple(camera.GetLookAt(), camera.GetProjectionMatrix(), camera.GetLeft(), camera.GetRight(),
                      camera.GetBottom(), camera.GetTop(), camera.GetNear(), camera.GetFar());
}

} // namespace

void kxViewHistory::StoreView()
{
    const std::time_t now = std::time(nullptr);
    // Each request restarts the wait, even one that stores nothing. The clock counts whole
    // seconds, so a gap of 1 continues the burst and a gap of 2 ends it.
    if (std::difftime(now, std::exchange(m_lastStoreRequest, now)) > secondsBetweenBursts || m_views.empty())
        StoreViewIfChanged();
}

void kxViewHistory::StoreViewIfChanged()
{
    if (IsCurrentViewStored())
        return;
    m_views.push_front(*m_camera);
    if (m_views.size() > capacity)
        m_views.pop_back();
}

bool kxViewHistory::IsCurrentViewStored() const
{
    return !m_views.empty() && GetView(m_views.front()) == GetView(*m_camera);
}

void kxViewHistory::GoToPreviousView()
{
    RestoreView(0);
    if (!m_views.empty())
        m_views.pop_front();
}

void kxViewHistory::RestoreView(int index)
{
    if (index >= 0 && index < std::ssize(m_views))
        Restore(m_views[index]);
}

void kxViewHistory::RestoreSavedView()
{
    // Taking the view out first makes a second call do nothing.
    if (const auto view = std::exchange(m_savedView, std::nullopt))
        Restore(*view);
}

void kxViewHistory::Restore(kxOpenGLCamera view)
{
    // These two are no part of a view.
    view.SetModelViewMatrix(m_camera->GetModelViewMatrix());
    view.SetFixedDepthRange(m_camera->HasFixedDepthRange());
    *m_camera = view;
}

} // namespace mmedia
