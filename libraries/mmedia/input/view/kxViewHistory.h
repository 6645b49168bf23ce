#pragma once

#include "mmedia/scene/view/kxOpenGLCamera.h"

#include <ctime>
#include <deque>
#include <optional>

namespace mmedia
{

/// The last views that a camera has left, the newest first. Nothing here draws.
class kxViewHistory
{
public:
    static constexpr std::size_t capacity = 20;

    explicit kxViewHistory(kxOpenGLCamera* camera) : m_camera(camera) {}

    /// A burst of requests, each within about a second and a half of the one before, stores only
    /// the view before the first.
    void StoreView();
    void StoreViewIfChanged();
    /// As the newest.
    bool IsCurrentViewStored() const;
    /// Restores the newest and drops it.
    void GoToPreviousView();
    /// An index outside is ignored.
    void RestoreView(int index);
    void Clear() { m_views.clear(); }
    std::uint32_t GetCount() const { return static_cast<std::uint32_t>(m_views.size()); }

    /// One view beside the others, which can be restored once.
    void SaveView() { m_savedView = *m_camera; }
    void RestoreSavedView();

private:
    void Restore(kxOpenGLCamera view);

    kxOpenGLCamera* m_camera;
    std::deque<kxOpenGLCamera> m_views;
    std::optional<kxOpenGLCamera> m_savedView;
    std::time_t m_lastStoreRequest = std::time(nullptr);
};

} // namespace mmedia
