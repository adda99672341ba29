/*
 * Turns each player's device into the bytes that a console pad would send, and passes rumble the
 * other way. Pad_AssembleFrame resets each port, reads the assigned gamepad or keyboard into it,
 * lets a developer's tool replace the result and then fills the game's buffers. Pad_NotePress
 * collects presses between two frames, so that a short tap isn't missed. While a replay is active,
 * Pad_ReplayOrAssemble installs the replay's states and reads no device.
 */
#include "psx/pad/pad_frame.h"

#include "core/ids/pad.h"
#include "core/text_input.h"
#include "psx/pad/binding_names.h"
#include "psx/pad/input_devices.h"
#include "psx/pad/pad_port.h"

#include <SDL3/SDL_gamepad.h>
#include <SDL3/SDL_scancode.h>
#include <algorithm>
#include <cstdlib>
#include <vector>

using namespace ids;

namespace {
constexpr u8 AnaloguePad = 0x73, Middle = 0x80;
constexpr u32 ButtonBits[] = {RawPad::Cross, RawPad::Circle, RawPad::Triangle, RawPad::Square, RawPad::L1,   RawPad::L2,    RawPad::L3,    RawPad::R1,
                              RawPad::R2,    RawPad::R3,     RawPad::Up,       RawPad::Down,   RawPad::Left, RawPad::Right, RawPad::Start, RawPad::Select};
// pressedButtons uses the control's number as index, so the table needs one bit for each control
// before LeftX, in the same order.
static_assert(std::size(ButtonBits) == Control::LeftX);

// Overwrites the whole state and centres the sticks, so stick values have to be set afterwards.
void connect(PadPortState& pad, u32 pressed) { pad = {0, AnaloguePad, u16(~pressed), Middle, Middle, Middle, Middle, 1, {}}; }

struct Press {
    i32 id, code;
    bool operator==(const Press&) const = default;
};
std::vector<Press> s_presses;  // since the last frame

// Compares the device's id, since its index may change when the list is rebuilt.
bool isTapped(int device, i32 code) { return std::ranges::count(s_presses, Press{g_controls.devices[std::size_t(device)].id, code}); }

// `before`: buttons pressed in the last frame
u32 pressedButtons(int device, u32 before) {
    u32 pressed = 0;
    for (int control = 0; control < Control::LeftX; ++control) {
        const i32 code = Controls_Binding(device, control);
        // A tap counts only for a button that was up in the last frame. One that was down, came up
        // and was tapped again shows as released, so that the game sees two presses.
        if (Controls_IsBindingHeld(device, code) || (!(before & ButtonBits[control]) && isTapped(device, code))) pressed |= ButtonBits[control];
    }
    return pressed;
}

u8 stick(int device, Control::Id control, bool modern = false) {
    const i32 code = Controls_Binding(device, control);
    // Negative codes are sorted out first, since their bits could include AxisBinding.
    if (code < 0 || !(code & AxisBinding)) return Middle;
    return Stick_ToByte(SDL_GetGamepadAxis(Controls_DeviceGamepad(device), SDL_GamepadAxis(code & ~AxisBinding)), Controls_Deadzone(device), modern);
}

void readGamepad(int device, PadPortState& pad, u32 before) {
    // The port was reset before, so it stays without a pad.
    if (!SDL_GamepadConnected(Controls_DeviceGamepad(device))) return;
    connect(pad, pressedButtons(device, before));
    pad.leftX = stick(device, Control::LeftX, Controls_Steering(device));
    pad.leftY = stick(device, Control::LeftY);
    pad.rightX = stick(device, Control::RightX);
    pad.rightY = stick(device, Control::RightY);
}

void readKeyboard(int device, PadPortState& pad, u32 before) {
    static bool isTyping;  // true while the player types, and afterwards until no bound key is pressed
    // `ofWindow`: keys pressed together with Alt, which are meant for the window
    static u32 lastPressed, ofWindow;
    const u32 pressed = pressedButtons(device, before);
    // If the key that ends the typing is also bound, it must not act in the game, so typing lasts
    // until a frame without bound keys.
    isTyping = TextInput_IsActive() || (isTyping && pressed);
    const bool isWindowKey = Input_KeyState(SDL_SCANCODE_LALT) || Input_KeyState(SDL_SCANCODE_RALT);
    // Only keys that go down during Alt belong to the window, and they do until they are released.
    // A key held since before Alt is masked during Alt and works again afterwards. This needs
    // lastPressed from the frame before, so it is updated later.
    if (isWindowKey) ofWindow |= pressed & ~lastPressed;
    ofWindow &= pressed;
    lastPressed = pressed;
    connect(pad, isTyping || isWindowKey ? 0 : pressed & ~ofWindow);
}
}  // namespace

i32 Axis_ApplyDeadZone(i32 value, i32 percent) {
    constexpr i32 Full = 32768;
    if (percent <= 0 || value == 0) return value;
    const i32 dead = percent * Full / 100, size = std::abs(value);
    // At 100 per cent, rest would be 0 and the division below would fail.
    if (percent >= 99 || size <= dead) return 0;
    // Stretches what lies beyond the dead zone over the full way. With 50 per cent, dead and rest
    // are 16384, and 24576 becomes 8192 * 32768 / 16384 = 16384.
    const i32 rest = Full - dead, way = ((size - dead) * i64(Full) + rest / 2) / rest;
    return std::clamp(value < 0 ? -way : way, -Full, Full - 1);
}

u8 Stick_ToByte(i32 value, i32 deadzone, bool modern) {
    value = Axis_ApplyDeadZone(value, deadzone);
    if (!modern) return u8(Middle + value / 256);
    constexpr i32 Begin = 3277, End = 8520, Most = 127;  // steering begins at about a tenth of the stick's way, and is full at a quarter
    // A size of 5898 gives 2621 * 127 / 5243 = 63, so 191 to the right or 65 to the left. Below
    // Begin the result is negative and becomes 0.
    const i32 steer = std::clamp((std::abs(value) - Begin) * Most / (End - Begin), 0, Most);
    return u8(value < 0 ? Middle - steer : Middle + steer);
}

void Pad_AssembleFrame() {
    // May rebuild the device list, so it runs before any device index is fetched.
    Input_CatchUp();
    SDL_UpdateGamepads();
    for (int port = 0; port < PadPortCount; ++port) {
        // Has to be read before the reset, which marks all buttons as released.
        const u32 before = u16(~g_padPorts[port].state.buttons);
        Pad_ResetPort(port);
        PadPort& pad = g_padPorts[port];
        pad.device = Controls_PlayerDevice(port);
        const DeviceKind kind = Controls_DeviceKind(pad.device);
        if (kind == DeviceKind::Gamepad) readGamepad(pad.device, pad.state, before);
        if (kind == DeviceKind::Keyboard) readKeyboard(pad.device, pad.state, before);
        if (DevPadOutput script; DevPad_Override(port, script)) {
            connect(pad.state, u16(~script.buttons));
            pad.state.leftX = script.steering;
        }
    }
    // Cleared only now, since each port has to see the presses.
    s_presses.clear();
    Pad_FillReceiveBuffers();
}

void Pad_NotePress(i32 id, i32 code) {
    const Press press{id, code};  // noted once, since a stick that is held reports each tremble
    if (std::ranges::find(s_presses, press) == s_presses.end()) s_presses.push_back(press);
}

void Pad_ReplayOrAssemble() {
    if (!Pad_UseOverride()) Pad_AssembleFrame();
}

bool Pad_CanRumble(int player) {
    SDL_Gamepad* const gamepad = Controls_DeviceGamepad(Controls_PlayerDevice(player));
    return gamepad && SDL_GetBooleanProperty(SDL_GetGamepadProperties(gamepad), SDL_PROP_GAMEPAD_CAP_RUMBLE_BOOLEAN, false);
}

void Pad_Rumble(int port, const u8* motors, int count) {
    constexpr u32 Milliseconds = 200;
    // Strengths 1 to 16 would give at most 16 * 255 = 4080 and are raised to 4096; 17 gives 4335.
    // 0 stays 0 and stops the motor.
    const auto intensity = [](u8 motor) { return u16(motor >= 1 && motor <= 16 ? 4096 : motor * 255); };
    if (port & 0x10 || !motors || count < 1) return;
    if (SDL_Gamepad* const gamepad = Controls_DeviceGamepad(g_padPorts[port & 3].device))
        SDL_RumbleGamepad(gamepad, intensity(count > 1 ? motors[1] : 0), intensity(motors[0]), Milliseconds);
}
