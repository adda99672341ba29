/*
 * Translates the codes of keys, buttons and axes to text and back, and finds out which of them are
 * held. A code means something only together with its kind of device: a scancode for a keyboard,
 * and for a gamepad a button, or an axis marked with the `AxisBinding` bit. Negative codes stand
 * for no input. Names from `Controls_BindingName` without `friendly` can be read back by
 * `Controls_BindingFromName`; labels for the player prefer the tables here and fall back to SDL's
 * names.
 */
#include "psx/pad/binding_names.h"

#include <SDL3/SDL_gamepad.h>
#include <SDL3/SDL_keyboard.h>
#include <cstdlib>

namespace {
// Ends of the ranges that `Controls_FindHeldInput` searches. `AxisCount` must also match the
// length of `AxisLabels`, which it guards.
constexpr int KeyCount = 512, ButtonCount = 26, AxisCount = 6;

struct Names {
    std::string_view key, label;
};
// The index is the control's number, so the rows must keep the order of `Control`.
constexpr Names ControlNames[Control::Count] = {
    {"cross", "Cross"},
    {"circle", "Circle"},
    {"triangle", "Triangle"},
    {"square", "Square"},
    {"l1", "L1"},
    {"l2", "L2"},
    {"l3", "L3"},
    {"r1", "R1"},
    {"r2", "R2"},
    {"r3", "R3"},
    {"dpad_up", "Up"},
    {"dpad_down", "Down"},
    {"dpad_left", "Left"},
    {"dpad_right", "Right"},
    {"start", "Start"},
    {"select", "Select"},
    {"axis_left_x", "Left Stick X"},
    {"axis_left_y", "Left Stick Y"},
    {"axis_right_x", "Right Stick X"},
    {"axis_right_y", "Right Stick Y"},
};
// The rows must keep the order of `Shortcut`, for the same reason.
constexpr Names ShortcutNames[Shortcut::Count] = {
    {"character_picker", "Character Picker"},
    {"dev_progressive_mode", "Dev Progressive Mode"},
    {"dev_editable_mode", "Dev Editable Mode"},
    {"dev_trap_icy", "Dev Trap Icy"},
    {"dev_trap_low_gravity", "Dev Trap Low Gravity"},
    {"dev_trap_no_brakes", "Dev Trap No Brakes"},
    {"dev_trap_boost", "Dev Trap Boost"},
    {"dev_trap_first_person", "Dev Trap 1st Person"},
    {"dev_trap_all", "Dev Trap All"},
    {"dev_shortcutless", "Dev Shortcutless"},
    {"dev_mark_quad", "Dev Mark Quad"},
    {"dev_demo_camera", "Dev Demo Camera"},
};

struct KeyName {
    i32 scancode;
    const char* text;
};
constexpr KeyName FriendlyKeys[] = {
    // keys whose signs would look like buttons of the pad, such as [ and *, or may be missing in the game's fonts
    {SDL_SCANCODE_LEFTBRACKET, "Left Bracket"},    {SDL_SCANCODE_RIGHTBRACKET, "Right Bracket"},
    {SDL_SCANCODE_BACKSLASH, "Backslash"},         {SDL_SCANCODE_NONUSHASH, "Hash"},
    {SDL_SCANCODE_SEMICOLON, "Semicolon"},         {SDL_SCANCODE_GRAVE, "Grave"},
    {SDL_SCANCODE_KP_MULTIPLY, "Keypad Multiply"}, {SDL_SCANCODE_KP_PLUS, "Keypad Plus"},
    {SDL_SCANCODE_KP_MINUS, "Keypad Minus"},       {SDL_SCANCODE_KP_DIVIDE, "Keypad Divide"},
};
// Index: SDL_GamepadButton. The game's fonts show * @ [ ^ as the console's cross, circle, square and triangle.
constexpr const char* ButtonLabels[] = {"*",  "@",  "[",  "^",        "Select",     nullptr,      "Start",      "L3",
                                        "R3", "L1", "R1", "D-Pad Up", "D-Pad Down", "D-Pad Left", "D-Pad Right"};
constexpr const char* FaceLabels[] = {nullptr, "A", "B", "X", "Y", "*", "@", "[", "^"};  // index: SDL_GamepadButtonLabel
constexpr const char* AxisLabels[] = {"Left Stick X", "Left Stick Y", "Right Stick X", "Right Stick Y", "L2", "R2"};

// The sign must be checked first, as a negative number such as -1 has the axis bit set, too.
bool isAxis(i32 code) { return code >= 0 && code & AxisBinding; }
SDL_GamepadAxis axisOf(i32 code) { return SDL_GamepadAxis(code & ~AxisBinding); }

// The friendly texts are for display only. SDL can't turn "Left Bracket" back into a scancode, so
// names that will be read again need `friendly` false.
const char* keyName(i32 code, bool friendly) {
    if (code < 0) return nullptr;
    for (const KeyName& key : FriendlyKeys)
        if (friendly && key.scancode == code) return key.text;
    return SDL_GetScancodeName(SDL_Scancode(code));
}

const char* buttonLabel(SDL_Gamepad* gamepad, i32 button) {
    // Only the four face buttons differ in print from pad to pad. Where the south button shows A,
    // button 0 gives "A"; without a pad, or if SDL doesn't know the print, it gives "*" from
    // `ButtonLabels`.
    if (gamepad && button <= SDL_GAMEPAD_BUTTON_NORTH) {
        const auto printed = std::size_t(SDL_GetGamepadButtonLabel(gamepad, SDL_GamepadButton(button)));
        if (printed > 0 && printed < std::size(FaceLabels)) return FaceLabels[printed];
    }
    return std::size_t(button) < std::size(ButtonLabels) ? ButtonLabels[button] : nullptr;
}

// Both directions of a stick count, as only the distance from the centre is compared.
bool isAxisHeld(SDL_Gamepad* gamepad, SDL_GamepadAxis axis) { return std::abs(int(SDL_GetGamepadAxis(gamepad, axis))) > AxisPressed; }
}  // namespace

// Doesn't check the range, unlike `Controls_ControlLabel`: `control` must be from 0 to
// `Control::Count` - 1. The same holds for the shortcut's key below.
std::string_view Controls_ControlKey(int control) { return ControlNames[control].key; }
std::string_view Controls_ShortcutFileKey(int shortcut) { return ShortcutNames[shortcut].key; }
std::string_view Controls_ControlLabel(int control) { return control >= 0 && control < Control::Count ? ControlNames[control].label : ""; }
std::string_view Controls_ShortcutLabel(int shortcut) { return shortcut >= 0 && shortcut < Shortcut::Count ? ShortcutNames[shortcut].label : ""; }

std::string Controls_BindingName(DeviceKind kind, i32 code, bool friendly) {
    const char* const name = kind == DeviceKind::Keyboard ? keyName(code, friendly)
                             : isAxis(code)               ? SDL_GetGamepadStringForAxis(axisOf(code))
                                                          : SDL_GetGamepadStringForButton(SDL_GamepadButton(code));
    // Both checks are needed: SDL gives an empty text for a scancode without a name, but null for
    // an invalid button or axis.
    return name && *name ? name : "none";
}

i32 Controls_BindingFromName(DeviceKind kind, const std::string& name) {
    if (name == "none") return Unbound;
    if (kind == DeviceKind::Keyboard) {
        const SDL_Scancode scancode = SDL_GetScancodeFromName(name.c_str());
        // A name that SDL doesn't know gives -1, here and for gamepads.
        return scancode == SDL_SCANCODE_UNKNOWN ? -1 : i32(scancode);
    }
    if (const SDL_GamepadButton button = SDL_GetGamepadButtonFromString(name.c_str()); button != SDL_GAMEPAD_BUTTON_INVALID) return button;
    const SDL_GamepadAxis axis = SDL_GetGamepadAxisFromString(name.c_str());
    // The bit keeps axes apart from buttons with the same number: "a" is button 0 and "leftx" is
    // axis 0, which becomes `AxisBinding` alone.
    return axis == SDL_GAMEPAD_AXIS_INVALID ? -1 : AxisBinding | axis;
}

std::string Controls_PadBindingLabel(int device, int control) { return Controls_CodeLabel(device, Controls_Binding(device, control)); }

std::string Controls_CodeLabel(int device, i32 code) {
    const DeviceKind kind = Controls_DeviceKind(device);
    if (kind == DeviceKind::Gamepad && code >= 0) {
        const char* const label = !isAxis(code)                           ? buttonLabel(Controls_DeviceGamepad(device), code)
                                  : std::size_t(axisOf(code)) < AxisCount ? AxisLabels[axisOf(code)]
                                                                          : nullptr;
        // Without a label the name from SDL follows below. Button 5, whose entry in `ButtonLabels`
        // is null, becomes "guide" in this way.
        if (label) return label;
    }
    return Controls_BindingName(kind, code, true);
}

std::string Controls_ShortcutKeyName(int shortcut) { return Controls_BindingName(DeviceKind::Keyboard, Controls_ShortcutKey(shortcut), true); }

bool Controls_IsBindingHeld(int device, i32 code) {
    if (code < 0) return false;
    if (Controls_DeviceKind(device) == DeviceKind::Keyboard) return Input_KeyState(code);
    SDL_Gamepad* const gamepad = Controls_DeviceGamepad(device);
    // A gamepad that is gone holds nothing.
    if (!gamepad) return false;
    return isAxis(code) ? isAxisHeld(gamepad, axisOf(code)) : SDL_GetGamepadButton(gamepad, SDL_GamepadButton(code));
}

// If several inputs are held, the lowest code wins, and buttons come before axes: buttons 0 and 6
// together give 0. An axis is returned without its direction. Keyboards skip the second loop, as
// they have no axes.
i32 Controls_FindHeldInput(int device) {
    const bool isKeyboard = Controls_DeviceKind(device) == DeviceKind::Keyboard;
    for (i32 code = 0; code < (isKeyboard ? KeyCount : ButtonCount); ++code)
        if (Controls_IsBindingHeld(device, code)) return code;
    for (i32 axis = 0; axis < AxisCount && !isKeyboard; ++axis)
        if (Controls_IsBindingHeld(device, AxisBinding | axis)) return AxisBinding | axis;
    return Unbound;
}
