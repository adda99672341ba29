// Which player uses which device, and what its buttons do.
#pragma once
#include "core/types.h"
#include <array>
#include <string>
#include <string_view>
#include <vector>

struct SDL_Gamepad;

enum class DeviceKind { None, Keyboard, Gamepad };
enum class PlayerMode { Auto, Disabled, Pinned };  // `Auto`: the next free device; `Pinned`: the device that the player has chosen

inline constexpr int PlayerCount = 4, MostGamepads = 4, MostProfiles = 8, DeadzoneLimit = 90;

namespace Control {
enum Id : int { Cross, Circle, Triangle, Square, L1, L2, L3, R1, R2, R3, Up, Down, Left, Right, Start, Select, LeftX, LeftY, RightX, RightY, Count };
}
namespace Shortcut {
enum Id : int {
    CharacterPicker,
    ProgressiveMode,
    EditableMode,
    TrapIcy,
    TrapLowGravity,
    TrapNoBrakes,
    TrapBoost,
    TrapFirstPerson,
    TrapAll,
    Shortcutless,
    MarkQuad,
    DemoCamera,
    Count
};
}

// For the keyboard, a binding is a scancode; for a gamepad, a button number, or `AxisBinding` | axis number.
inline constexpr i32 Unbound = -2, AxisBinding = 0x4000, AxisPressed = 16384;  // `AxisPressed`: an axis counts as pressed beyond this, in either direction
using Bindings = std::array<i32, Control::Count>;

struct ControlProfile {  // equal gamepads share a profile
    DeviceKind kind;
    std::string key, displayName;  // `key`: "keyboard", or the gamepad's GUID
    int deadzone;                  // part of a stick's way that counts as rest, in per cent
    bool modernSteering;           // true: about a quarter of the stick's way steers fully
    Bindings bindings;
};
struct InputDevice {
    DeviceKind kind;
    i32 id;       // SDL's id of the gamepad; -1: the keyboard
    int profile;  // index in `ControlsState::profiles`; -1: no profile, so the default bindings apply
    std::string name;
    SDL_Gamepad* gamepad;
    int player;  // -1: none
};
struct PlayerAssignment {
    PlayerMode mode;
    std::string deviceKey;     // `ControlProfile::key`; #2 follows for the second of several equal gamepads
    int device;                // index in `ControlsState::devices`; -1: none
    std::string lentKey = {};  // this player's `deviceKey` while player 1, without a gamepad, needs the keyboard; empty: not lent
};
struct ControlsState {
    std::vector<ControlProfile> profiles;
    std::vector<InputDevice> devices;  // the gamepads, then the keyboard
    std::array<PlayerAssignment, PlayerCount> players;
    std::array<i32, Shortcut::Count> shortcuts;  // scancodes, or Unbound
    bool showDevShortcuts, showDemoCamera;
};
extern ControlsState g_controls;

void Controls_Reset();
void Controls_Load();
bool Controls_SaveIni();  // Functions below with `Set` or `Reset` in their names call this, unless their comments say otherwise.
int Controls_FindOrAddProfile(DeviceKind kind, std::string_view key, std::string_view displayName);
const Bindings& Controls_DefaultBindings(DeviceKind kind);
int Controls_FindMissing(DeviceKind kind, const Bindings& buttons);  // a control that the menus need but that has no button of its own; -1: none
std::string_view Controls_ControlKey(int control);                   // name of the control in controls.ini
std::string_view Controls_ShortcutFileKey(int shortcut);

void Controls_AssignDevices();
bool Controls_UpdateAssignment();  // true if the device index of a player has changed
bool Controls_SetPlayerAssignment(int player, PlayerMode mode, int device = -1);
std::vector<int> Controls_DevicesForPlayer(int player);  // free devices, the player's own and, while several race, idle players' ones
PlayerMode Controls_PlayerMode(int player);
int Controls_PlayerDevice(int player);
DeviceKind Controls_DeviceKind(int device);
std::string Controls_DeviceName(int device);
SDL_Gamepad* Controls_DeviceGamepad(int device);

i32 Controls_Binding(int device, int control);
void Controls_SetBinding(int device, int control, i32 code);
void Controls_ResetDevice(int device);
int Controls_Deadzone(int device);
void Controls_SetDeadzone(int device, int percent);
bool Controls_Steering(int device);  // `ControlProfile::modernSteering` of the device
void Controls_SetSteering(int device, bool modern);

i32 Controls_ShortcutKey(int shortcut);
void Controls_SetShortcut(int shortcut, i32 scancode);
void Controls_ResetShortcuts();  // doesn't save controls.ini
void Controls_ResetKeyboardAndShortcuts();
void Controls_SetShortcutVisibility(bool dev, bool demoCamera);  // doesn't save controls.ini
bool Controls_IsShortcutVisible(int shortcut);
std::vector<int> Controls_VisibleShortcuts();
bool Controls_ShortcutPressed(int shortcut);  // false while the player types a text or binds a button
bool Input_KeyState(int scancode);
bool Input_IsWindowKey(i32 scancode);  // true for Alt: while such a key is held, the keyboard presses no buttons of the game
