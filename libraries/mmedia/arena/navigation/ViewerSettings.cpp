/*
 * Writes the arena's camera to the registry and reads it back. Saving and loading run through the
 * same list of value names in StoredView, so the two can't drift apart. A digit key held down at
 * that moment picks one of several stored views. Loaded values reach the camera after a check as a
 * whole; the scene is redrawn either way.
 */
#include "mmedia/arena/kxOpenGLInteractiveArena.h"

#include "misc/settings/kxWinRegParamStorage.h"

namespace mmedia
{

namespace
{

/// An orthographic view about its line of sight.
struct StoredView
{
    float far = 0, near = 0, right = 0, top = 0, scaleX = 0, scaleY = 0;
    kxLookAt lookAt;

    template <class Action>
    void ForEachValue(Action action)
    {
        action(L"Far", far);
        action(L"Near", near);
        action(L"Right", right);
        action(L"Top", top);
        action(L"ProjMatrix1", scaleX);
        action(L"ProjMatrix2", scaleY);
        // The axis letter completes the name, so the eye is stored as EyePositionX, EyePositionY
        // and EyePositionZ.
        for (const auto& [name, point] :
             {std::pair{L"SceneCenter", &lookAt.center}, {L"EyePosition", &lookAt.eye}, {L"UpDirection", &lookAt.up}})
            for (std::size_t axis = 0; axis < 3; ++axis)
                action(name + kxstring(L"XYZ"[axis]), (*point)[axis]);
    }

    // Rejects what would lead to a division by zero: an empty depth range or width, or an up
    // vector along the line of sight.
    bool IsSound()
    {
        bool isFinite = true;
        ForEachValue([&](const kxstring&, float value) { isFinite &= std::isfinite(value); });
        return isFinite && near != far && right != 0 && top != 0 && scaleX != 0 && scaleY != 0 &&
               CrossProduct(lookAt.eye - lookAt.center, lookAt.up).Length() > 0;
    }
};

misc::kxWinRegParamStorage OpenStorage()
{
    kxstring section = L"ViewerSettings";
    // The lowest digit wins: with 3 and 7 held the section is ViewerSettings3.
    for (wchar_t digit = L'0'; digit <= L'9'; ++digit)
        if (platform::IsKeyDown(digit))
        {
            section += digit;
            break;
        }
    return {L"KX", L"Velmora", section};
}

} // namespace

void kxOpenGLInteractiveArena::SaveViewer() const
{
    const Matrix& projection = m_camera.GetProjectionMatrix();
    StoredView view{m_camera.GetFar(), m_camera.GetNear(), m_camera.GetRight(), m_camera.GetTop(),
                    projection(0, 0),  projection(1, 1),   m_camera.GetLookAt()};
    misc::kxWinRegParamStorage storage = OpenStorage();
    view.ForEachValue([&](const kxstring& name, float value) { storage.SetFloat(name, value); });
}

void kxOpenGLInteractiveArena::LoadViewer()
{
    misc::kxWinRegParamStorage storage = OpenStorage();
    StoredView view;
    // A missing Far reads as 0; the view then keeps its zeros and IsSound turns it down.
    if (storage.GetFloatOrDefault(L"Far", 0) != 0)
        view.ForEachValue([&](const kxstring& name, float& value) { value = storage.GetFloat(name); });
    if (view.IsSound())
    {
        m_camera.SetLookAt(view.lookAt);
        m_camera.SetOrthographic(-view.right, view.right, -view.top, view.top, view.near, view.far);
        // Set after SetOrthographic, which would otherwise replace the stored scales.
        m_camera.GetProjectionMatrix()(0, 0) = view.scaleX;
        m_camera.GetProjectionMatrix()(1, 1) = view.scaleY;
        AdaptCameraToViewport();
    }
    Draw(true);
}

} // namespace mmedia
