/*
 * Turns X key, button and motion events into the messages that a window's procedure understands,
 * and keeps the table of held keys and buttons that IsKeyDown reads. An event's state mask
 * describes the moment before it, so the handlers load that mask into the table first and then
 * correct the entry of the key or button that the event is about. After that they take the flags
 * from the table, pack the position and call NativeWindow::Deliver. The procedure therefore sees
 * the state after the event. The table is shared by all windows.
 */
#include "platform/view/Connection.h"

#include <X11/keysym.h>

#include <array>
#include <cstdlib>
#include <string_view>
#include <utility>

namespace platform
{

namespace
{

// Indexed by key code; mouse buttons have entries here too. Each entry is atomic by itself, but
// several entries read one after another need not belong to the same moment.
constinit std::array<std::atomic<bool>, 256> heldKeys{};

/// Consecutive key symbols with consecutive codes.
struct KeyRun
{
    // Symbol `first + n` has the code `code + n`: XK_c lies 2 after XK_a and so gives 'A' + 2,
    // which is 'C'.
    KeySym first;
    int code;
    // Tells apart keys that share a code, such as Return and the keypad's Enter, which both give
    // key::enter.
    bool isExtended = false;
    unsigned count = 1;
};

// clang-format off
constexpr KeyRun keyRuns[] = {
    {XK_0, '0', false, 10}, {XK_a, 'A', false, 26}, {XK_KP_0, 96, false, 10}, {XK_F1, 112, false, 12},
    {XK_BackSpace, 8}, {XK_Tab, 9}, {XK_Return, key::enter}, {XK_Pause, 19}, {XK_Caps_Lock, 20},
    {XK_Escape, key::escape}, {XK_space, 32}, {XK_Scroll_Lock, 145}, {XK_Num_Lock, 144, true},
    {XK_Shift_L, key::shift}, {XK_Shift_R, key::shift}, {XK_Control_L, key::control},
    {XK_Control_R, key::control, true}, {XK_Alt_L, key::alt}, {XK_Alt_R, key::alt, true},
    {XK_Clear, 12, true}, {XK_Prior, 33, true, 3}, {XK_Home, 36, true, 5}, {XK_Insert, 45, true},
    {XK_Delete, 46, true},
    {XK_KP_Begin, 12}, {XK_KP_Prior, 33, false, 3}, {XK_KP_Home, 36, false, 5}, {XK_KP_Insert, 45}, {XK_KP_Delete, 46},
    {XK_KP_Enter, key::enter, true}, {XK_KP_Multiply, 106}, {XK_KP_Add, 107}, {XK_KP_Subtract, 109},
    {XK_KP_Decimal, 110}, {XK_KP_Separator, 110}, {XK_KP_Divide, 111, true},
    {XK_semicolon, 186}, {XK_equal, 187}, {XK_plus, 187}, {XK_comma, 188, false, 4}, {XK_grave, 192},
    {XK_bracketleft, 219, false, 3}, {XK_apostrophe, 222}, {XK_less, 226}};
// clang-format on

struct Button
{
    unsigned number;
    // The button's bit in an event's state mask, as opposed to its number in a button event.
    unsigned mask;
    std::uint32_t downMessage; ///< those of release and double click follow it
    int key;
    std::uint64_t flag;
};

constexpr Button buttons[] = {{Button1, Button1Mask, message::leftButtonDown, key::leftButton, mouseFlag::left},
                              {Button2, Button2Mask, message::middleButtonDown, key::middleButton, mouseFlag::middle},
                              {Button3, Button3Mask, message::rightButtonDown, key::rightButton, mouseFlag::right}};

// Null for a symbol outside the table, NoSymbol included. GetKeySymbol relies on that to try its
// next candidate, and DeliverKey to ignore the key.
const KeyRun* FindRun(KeySym symbol)
{
    for (const KeyRun& run : keyRuns)
        if (symbol >= run.first && symbol < run.first + run.count)
            return &run;
    return nullptr;
}

/// What the key gives on an American keyboard, for the digits and letters.
KeySym GetSymbolByPosition(unsigned keycode)
{
    // Keycode 26 lies in the row that starts at 24, at index 2, and gives 'e'. The cast works
    // because the key symbols of digits and lower-case letters equal their ASCII codes.
    constexpr std::pair<unsigned, std::string_view> rows[] = {
        {10, "1234567890"}, {24, "qwertyuiop"}, {38, "asdfghjkl"}, {52, "zxcvbnm"}};
    for (const auto& [first, symbols] : rows)
        if (keycode >= first && keycode < first + symbols.size())
            return static_cast<KeySym>(symbols[keycode - first]);
    return NoSymbol;
}

/// A key is known by what it gives without Shift. Only the keypad follows Num Lock, and a digit key stays one where
/// digits need Shift.
KeySym GetKeySymbol(const XKeyEvent& event)
{
    const auto keycode = static_cast<KeyCode>(event.keycode);
    const KeySym first = XkbKeycodeToKeysym(event.display, keycode, 0, 0);
    const KeySym second = XkbKeycodeToKeysym(event.display, keycode, 0, 1);
    // Mod2Mask is customarily Num Lock: with it the keypad's 1 gives XK_KP_1, without it
    // XK_KP_End. The digit test serves layouts such as the French one, where the key gives an
    // ampersand plain and 1 with Shift.
    if (((event.state & Mod2Mask) && IsKeypadKey(second)) || (second >= XK_0 && second <= XK_9))
        return second;
    // A layout whose letters are in no run, a Cyrillic one for example, finds nothing here and
    // falls back to the key's position.
    for (const KeySym symbol : {first, second})
        if (FindRun(symbol))
            return symbol;
    return GetSymbolByPosition(event.keycode);
}

/// An event tells the state before it.
void TakeState(unsigned state)
{
    // Overwriting the entries from the mask also repairs them when a press or release went to
    // another program's window.
    heldKeys[key::shift] = (state & ShiftMask) != 0;
    heldKeys[key::control] = (state & ControlMask) != 0;
    heldKeys[key::alt] = (state & Mod1Mask) != 0;
    for (const Button& button : buttons)
        heldKeys[button.key] = (state & button.mask) != 0;
}

std::uint64_t GetMouseFlags()
{
    // Read from the table and not from the event's mask, so a button message already counts the
    // button that it reports.
    std::uint64_t flags =
        (heldKeys[key::shift] ? mouseFlag::shift : 0) | (heldKeys[key::control] ? mouseFlag::control : 0);
    for (const Button& button : buttons)
        if (heldKeys[button.key])
            flags |= button.flag;
    return flags;
}

template <class Event>
std::int64_t PackClientPoint(const NativeWindow& window, const Event& event)
{
    // The event's x and y are relative to the window it names. When a different window receives
    // it, the root coordinates have to be converted for that one.
    return PackPoint(event.window == window.id ? Point{event.x, event.y}
                                               : window.owner.ToClient({event.x_root, event.y_root}));
}

bool CompletesDoubleClick(NativeWindow& window, const XButtonEvent& press)
{
    constexpr Time longestPause = 500;
    constexpr int farthestMove = 4;
    // The press is stored before the tests, so one that fails them can still be the first half of
    // the next double click.
    const auto before = std::exchange(window.lastClick, {press.button, press.time, {press.x_root, press.y_root}});
    // Two presses of one button 300 ms and 3 pixels apart pass; 5 pixels along either axis are too
    // far.
    if (!window.reportsDoubleClicks || before.button != press.button || press.time - before.time > longestPause ||
        std::abs(press.x_root - before.position.x) > farthestMove ||
        std::abs(press.y_root - before.position.y) > farthestMove)
        return false;
    // Without this, a third quick press would pair with the second and count as another double
    // click.
    window.lastClick = {};
    return true;
}

} // namespace

void DeliverKey(NativeWindow& window, const XKeyEvent& event)
{
    const KeySym symbol = GetKeySymbol(event);
    const KeyRun* run = FindRun(symbol);
    if (!run)
        return;
    const bool isPress = event.type == KeyPress;
    // XK_F5 is 4 after XK_F1, whose code is 112, and gives 116.
    const int code = run->code + static_cast<int>(symbol - run->first);
    TakeState(event.state);
    // Must follow TakeState, which would otherwise overwrite the new state of Shift, Control or
    // Alt with the one before the event. The old value becomes keyFlag::wasDown.
    const bool wasDown = heldKeys[code].exchange(isPress);
    // Alt is tested by code as well, because on its own release the table already says that it is
    // up. With Control held, the ordinary messages are sent.
    const bool isSystem = (code == key::alt || heldKeys[key::alt]) && !heldKeys[key::control];
    const std::uint32_t down = isSystem ? message::systemKeyDown : message::keyDown;
    const std::uint32_t up = isSystem ? message::systemKeyUp : message::keyUp;
    constexpr std::int64_t oneStroke = 1;
    window.Deliver(isPress ? down : up, static_cast<std::uint64_t>(code),
                   oneStroke | (run->isExtended ? keyFlag::extended : 0) | (wasDown ? keyFlag::wasDown : 0));
}

void DeliverButton(NativeWindow& window, const XButtonEvent& event)
{
    TakeState(event.state);
    const bool isPress = event.type == ButtonPress;
    // X reports a wheel notch as a press and release of button 4 or 5. The press is the turn; the
    // release matches no entry of `buttons` below and sends nothing.
    if (isPress && (event.button == Button4 || event.button == Button5))
    {
        // The cast keeps the sign in 16 bits, a downward turn becoming 65536 - wheelNotch, so it
        // can't spill beyond its field above the flags. The position stays in screen coordinates,
        // unlike that of the other mouse messages.
        const auto turn = static_cast<std::uint16_t>(event.button == Button4 ? wheelNotch : -wheelNotch);
        window.Deliver(message::mouseWheel, std::uint64_t(turn) << 16 | GetMouseFlags(),
                       PackPoint({event.x_root, event.y_root}));
        return;
    }
    for (const Button& button : buttons)
        if (button.number == event.button)
        {
            heldKeys[button.key] = isPress;
            // The offset picks among three consecutive messages: 0 press, 1 release, 2 double
            // click. Releases don't reach CompletesDoubleClick and so leave the remembered click
            // alone.
            const std::uint32_t offset = !isPress ? 1 : CompletesDoubleClick(window, event) ? 2 : 0;
            window.Deliver(button.downMessage + offset, GetMouseFlags(), PackClientPoint(window, event));
        }
}

void DeliverMotion(NativeWindow& window, const XMotionEvent& event)
{
    TakeState(event.state);
    window.Deliver(message::mouseMove, GetMouseFlags(), PackClientPoint(window, event));
}

void ForgetKeys()
{
    // A top-level window calls this as it ends, since the releases of keys still held may not
    // arrive any more.
    for (auto& held : heldKeys)
        held = false;
}

bool IsKeyDown(int key)
{
    // The cast turns a negative key into a huge number, so one comparison guards both ends of the
    // table.
    return static_cast<std::size_t>(key) < heldKeys.size() && heldKeys[key];
}

} // namespace platform
