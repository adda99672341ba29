/*
 * Drains SDL's event queue and passes events on to the window, sound, controller and text field
 * code. A key event runs through the chain in `handleKey`, where the first stage that claims it
 * ends the chain. A key press that no stage claims lands in a short queue, from which
 * `Input_TakeTypedKey` takes one key per call. A dropped file is stored as a patch result in
 * `g_fileDrop` and as a plain path in `s_droppedFile`, and each has its own function that hands it
 * out once.
 */
#include "app/input_events.h"

#include "app/screenshot.h"
#include "app/shutdown.h"
#include "core/log.h"
#include "core/text.h"
#include "core/text_input.h"
#include "game/engine/game_globals.h"
#include "game/level_start.h"
#include "menu/asks.h"
#include "menu/unsaved_rewards.h"
#include "psx/gpu/draw_splits.h"
#include "psx/gpu/frame_end.h"
#include "psx/pad/controls.h"
#include "psx/pad/input_devices.h"
#include "psx/pad/pad_frame.h"
#include "psx/pad/rebind.h"
#include "psx/spu/audio.h"
#include "renderer/renderer.h"
#include "renderer/window.h"
#include "renderer/window_services.h"
#include "states/quick_save.h"
#include "states/replay.h"

#include <SDL3/SDL.h>
#include <cstdlib>
#include <deque>
#include <utility>

FileDrop g_fileDrop;
static std::string s_droppedFile;  // path of the last dropped file, even if it's no patch

namespace {
// With 32 keys waiting, the next one pushes out the oldest, so keys that no one takes can't pile
// up.
constexpr std::size_t MostTypedKeys = 32;
std::deque<int> s_typedKeys;

// Trims spaces and control characters at both ends, so "  abc\n" is inserted as "abc". The cast to
// u8 matters where char is signed: the bytes of non-ASCII letters would be negative there and be
// trimmed too.
void paste() {
    char* const clipboard = SDL_GetClipboardText();
    std::string_view text = clipboard ? clipboard : "";
    while (!text.empty() && u8(text.front()) <= ' ') text.remove_prefix(1);
    while (!text.empty() && u8(text.back()) <= ' ') text.remove_suffix(1);
    // A trimmed view has no null at its end, so the text is copied into a string first.
    TextInput_InsertText(std::string(text).c_str());
    // `text` points into this buffer, so it is freed after the insertion.
    SDL_free(clipboard);
}

// Handles editing keys; letters arrive separately as SDL_EVENT_TEXT_INPUT. That is why V without
// Ctrl does nothing here.
void typeKey(const SDL_KeyboardEvent& key) {
    const bool moves = g_textEdit.dirty;  // without `dirty`, Delete, Home, End and the arrow keys do nothing in a text field
    switch (key.scancode) {
    case SDL_SCANCODE_BACKSPACE: return TextInput_DeleteBefore();
    case SDL_SCANCODE_RETURN:
    // A repeated Enter is ignored: after Alt+Enter the key may still be down when Alt is released.
    case SDL_SCANCODE_KP_ENTER: return key.repeat ? void() : TextInput_SetResult(TextInputResult::Confirmed);
    case SDL_SCANCODE_ESCAPE: return TextInput_SetResult(TextInputResult::Cancelled);
    case SDL_SCANCODE_V: return key.mod & SDL_KMOD_CTRL ? paste() : void();
    case SDL_SCANCODE_DELETE: return moves ? TextInput_DeleteAt() : void();
    case SDL_SCANCODE_LEFT: return moves ? TextInput_MoveCursor(-1) : void();
    case SDL_SCANCODE_RIGHT: return moves ? TextInput_MoveCursor(1) : void();
    case SDL_SCANCODE_HOME: return moves ? TextInput_JumpCursor(-1) : void();
    case SDL_SCANCODE_END: return moves ? TextInput_JumpCursor(1) : void();
    default: return;
    }
}

void toggleWireframe() {
    g_renderer.wireframe = !g_renderer.wireframe;
    NativeLog_PrintInput("[VEK Native] wireframe mode: %d\n", g_renderer.wireframe);
}
void toggleFiltering() {
    g_rendererOptions.textureFiltering = !g_rendererOptions.textureFiltering;
    NativeLog_PrintInput("[VEK Native] filtering mode: %d\n", g_rendererOptions.textureFiltering);
}
void quickSave() {
    if (QuickState_RequestSave()) NativeLog_PrintInput("[VEK State] quick save requested\n");
}
void quickLoad() {
    if (QuickState_RequestLoad()) NativeLog_PrintInput("[VEK State] quick load requested\n");
}
void captureFrame() {
    NativeLog_PrintInput("[VEK Native] capturing the next frame into debug/captures\n");
    Capture_RequestQuickSave();
}
void startReport() { ReportRequest_Start(); }
void stopReport() { ReportRequest_Stop(); }
void takeScreenshot() {
    NativeLog_PrintInput("[VEK Native] Saving screenshot...\n");
    Screenshot_Request();
}

constexpr struct {
    SDL_Scancode key;
    void (*action)();
} FunctionKeys[] = {
    {SDL_SCANCODE_F1, toggleWireframe},
    {SDL_SCANCODE_F3, toggleFiltering},
    {SDL_SCANCODE_F4, Controls_LogAssignment},
    {SDL_SCANCODE_F5, quickSave},
    {SDL_SCANCODE_F6, Controls_LogAssignment},
    {SDL_SCANCODE_F7, captureFrame},
    {SDL_SCANCODE_F8, quickLoad},
    {SDL_SCANCODE_F9, startReport},
    {SDL_SCANCODE_F10, stopReport},
    {SDL_SCANCODE_F12, takeScreenshot},
};

// True for press and release alike, so a function key is never noted as a typed key. The action
// runs on release: a held key sends many presses but one release.
bool isFunctionKey(const SDL_KeyboardEvent& key) {
    for (const auto& function : FunctionKeys) {
        if (function.key != key.scancode) continue;
        if (!key.down) function.action();
        return true;
    }
    return false;
}

// F11 is claimed on press and release, Alt+Enter only while Enter goes down. Repeats are claimed
// without toggling, or a held key would flip the window back and forth.
bool isFullscreenKey(const SDL_KeyboardEvent& key) {
    const bool isAltReturn = key.scancode == SDL_SCANCODE_RETURN && key.mod & SDL_KMOD_ALT;
    if (key.scancode != SDL_SCANCODE_F11 && !(isAltReturn && key.down)) return false;
    if (key.down && !key.repeat) Window_ToggleFullscreen();
    return true;
}

// Gives both Shift keys one code, and both Ctrl keys too, so readers of the queue needn't check
// for two.
int sideless(SDL_Scancode key) { return key == SDL_SCANCODE_RSHIFT ? SDL_SCANCODE_LSHIFT : key == SDL_SCANCODE_RCTRL ? SDL_SCANCODE_LCTRL : key; }

void noteKey(const SDL_KeyboardEvent& key) {
    if (!key.down || key.repeat) return;
    // The queue gets the sideless code, while `Pad_NotePress` below gets the real one and can tell
    // right Shift from left Shift.
    s_typedKeys.push_back(sideless(key.scancode));
    if (s_typedKeys.size() > MostTypedKeys) s_typedKeys.pop_front();
    constexpr i32 Keyboard = -1;
    const bool isPlayers = key.windowID;  // false: the program itself has pressed this key, see VEK_DEV_HOST_KEY
    if (isPlayers && !(key.mod & SDL_KMOD_ALT)) Pad_NotePress(Keyboard, key.scancode);
}

// The value is widened to int before `abs`, so even -32768 has a valid result. `AxisBinding` marks
// the number as an axis; without it, axis 1 would look like button 1.
void noteAxis(const SDL_GamepadAxisEvent& axis) {
    if (std::abs(axis.value) > AxisPressed) Pad_NotePress(i32(axis.which), AxisBinding | axis.axis);
}

// The order of the checks matters: fullscreen comes before the text field, or Alt+Enter would also
// confirm the text.
void handleKey(const SDL_KeyboardEvent& key) {
    if (Controls_IsRebinding()) return;
    if (isFullscreenKey(key)) return;
    // An open text field swallows releases as well, so letting go of F5 while typing requests no
    // quick save.
    if (TextInput_IsActive()) {
        if (key.down) typeKey(key);
        return;
    }
    if (key.scancode == SDL_SCANCODE_LALT || key.scancode == SDL_SCANCODE_RALT) return;  // Alt doesn't count as a typed key
    // Repeats count here, so holding an arrow key runs through the polygons. The release is
    // swallowed too.
    if (g_polygonInspector.on && (key.scancode == SDL_SCANCODE_UP || key.scancode == SDL_SCANCODE_DOWN)) {
        if (key.down) g_polygonInspector.polygon += key.scancode == SDL_SCANCODE_UP ? 1 : -1;
        return;
    }
    if (!isFunctionKey(key)) noteKey(key);
}

void handle(const SDL_Event& event) {
    switch (event.type) {
    case SDL_EVENT_QUIT:
    case SDL_EVENT_WINDOW_CLOSE_REQUESTED:
        // Both calls must precede `App_QuitNow`, which ends the process. For the same reason this
        // case needs no return.
        Adventure_KeepAtEnd();
        Race_Leave(Game());
        App_QuitNow();
    case SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED:
        // The event may concern another window or come while there is none, hence the comparison
        // of the numbers.
        if (g_windowView.window && event.window.windowID == SDL_GetWindowID(g_windowView.window)) Window_RefreshPixelSize();
        return;
    case SDL_EVENT_WINDOW_ENTER_FULLSCREEN:
    case SDL_EVENT_WINDOW_LEAVE_FULLSCREEN: return Window_UpdatePointer();
    case SDL_EVENT_KEY_DOWN:
    case SDL_EVENT_KEY_UP: return handleKey(event.key);
    case SDL_EVENT_AUDIO_DEVICE_REMOVED: return event.adevice.recording ? void() : Audio_OnDeviceRemoved(event.adevice.which);
    case SDL_EVENT_GAMEPAD_BUTTON_DOWN: return Pad_NotePress(i32(event.gbutton.which), event.gbutton.button);
    case SDL_EVENT_GAMEPAD_AXIS_MOTION: return noteAxis(event.gaxis);
    case SDL_EVENT_TEXT_INPUT: return TextInput_InsertText(event.text.text);
    case SDL_EVENT_GAMEPAD_ADDED: return Input_OnControllerAdded(event.gdevice.which);
    case SDL_EVENT_GAMEPAD_REMOVED: return Input_OnControllerRemoved(event.gdevice.which);
    // SDL owns this string, so the handler copies it.
    case SDL_EVENT_DROP_FILE: return Input_HandleDroppedFile(event.drop.data);
    default: return;
    }
}
}  // namespace

void Input_PumpEvents() {
    SDL_Event event;
    while (SDL_PollEvent(&event)) handle(event);
}

// Keys come out in the order they were pressed; 0 means that none is waiting.
int Input_TakeTypedKey() {
    if (s_typedKeys.empty()) return 0;
    const int key = s_typedKeys.front();
    s_typedKeys.pop_front();
    return key;
}

// No result: nothing was dropped since the last call. An empty string: the file was refused.
// Otherwise it is the path of the patch. Resetting the state makes one drop count once.
std::optional<std::string> App_TakeDroppedPatch() {
    const DroppedFile state = std::exchange(g_fileDrop.state, DroppedFile::None);
    if (state == DroppedFile::None) return {};
    return state == DroppedFile::Accepted ? g_fileDrop.path : "";
}

std::string App_TakeDroppedFile() { return std::exchange(s_droppedFile, ""); }

// Judges a file by its name alone. Both endings have 7 characters, and a name needs at least one
// more: "a.XDELTA" has 8, its last 7 are ".XDELTA", and it is accepted. A null path counts as
// empty and is refused.
void Input_HandleDroppedFile(const char* path) {
    constexpr std::size_t Shortest = 8, Longest = 4095, Ending = 7;
    const std::string_view text = path ? path : "";
    s_droppedFile = text;
    const bool fits = text.size() >= Shortest && text.size() <= Longest;
    // The length is checked first, since a text shorter than 7 would make the start position wrap
    // around and `substr` throw.
    const std::string_view ending = fits ? text.substr(text.size() - Ending) : "";
    const bool isPatch = Str_EqualsNoCase(ending, ".xdelta") || Str_EqualsNoCase(ending, ".vcdiff");
    // A refused file changes the state but leaves the path of the last accepted patch in place.
    g_fileDrop = {isPatch ? std::string(text) : g_fileDrop.path, isPatch ? DroppedFile::Accepted : DroppedFile::Refused};
}
