/*
 * Shares the connected devices out among the players and keeps bindings, dead zones and shortcut
 * keys, with `g_controls` as the shared state. A device and its player point at each other by
 * index, so both sides have to change together. A full assignment serves chosen devices first,
 * then hands out free ones, and falls back to the keyboard for player 1; once places are taken, a
 * change concerns one player and the device he gets. Settings sit in profiles, so a change made
 * through one gamepad also reaches its equals.
 */
#include "psx/pad/controls.h"

#include "core/text.h"
#include "core/text_input.h"
#include "psx/pad/input_devices.h"
#include "psx/pad/rebind.h"

#include <SDL3/SDL_gamepad.h>
#include <SDL3/SDL_keyboard.h>
#include <algorithm>
#include <utility>

ControlsState g_controls;

namespace {
// Limits in bytes. The reader of controls.ini cuts pins at the same 39, and names at 63. SDL's
// GUID of 32 digits with "#2" behind it takes 34.
constexpr std::size_t KeyLength = 39, NameLength = 63;

// Indexed by `Control::Id`, so the order must follow that enum: the third entry, Z, is Triangle.
// An entry left out at the end would become 0, not `Unbound`.
constexpr Bindings KeyboardBindings = {
    SDL_SCANCODE_C,
    SDL_SCANCODE_V,
    SDL_SCANCODE_Z,
    SDL_SCANCODE_X,
    SDL_SCANCODE_LSHIFT,
    SDL_SCANCODE_LCTRL,
    SDL_SCANCODE_LEFTBRACKET,
    SDL_SCANCODE_RSHIFT,
    SDL_SCANCODE_RCTRL,
    SDL_SCANCODE_RIGHTBRACKET,
    SDL_SCANCODE_UP,
    SDL_SCANCODE_DOWN,
    SDL_SCANCODE_LEFT,
    SDL_SCANCODE_RIGHT,
    SDL_SCANCODE_RETURN,
    SDL_SCANCODE_SPACE,
    Unbound,
    Unbound,
    Unbound,
    Unbound,
};
// Button and axis numbers overlap, and `AxisBinding` keeps them apart: EAST is button 1 and LEFTY
// is axis 1, stored as 1 and 0x4001.
constexpr Bindings GamepadBindings = {
    SDL_GAMEPAD_BUTTON_SOUTH,
    SDL_GAMEPAD_BUTTON_EAST,
    SDL_GAMEPAD_BUTTON_NORTH,
    SDL_GAMEPAD_BUTTON_WEST,
    SDL_GAMEPAD_BUTTON_LEFT_SHOULDER,
    AxisBinding | SDL_GAMEPAD_AXIS_LEFT_TRIGGER,
    SDL_GAMEPAD_BUTTON_LEFT_STICK,
    SDL_GAMEPAD_BUTTON_RIGHT_SHOULDER,
    AxisBinding | SDL_GAMEPAD_AXIS_RIGHT_TRIGGER,
    SDL_GAMEPAD_BUTTON_RIGHT_STICK,
    SDL_GAMEPAD_BUTTON_DPAD_UP,
    SDL_GAMEPAD_BUTTON_DPAD_DOWN,
    SDL_GAMEPAD_BUTTON_DPAD_LEFT,
    SDL_GAMEPAD_BUTTON_DPAD_RIGHT,
    SDL_GAMEPAD_BUTTON_START,
    SDL_GAMEPAD_BUTTON_BACK,
    AxisBinding | SDL_GAMEPAD_AXIS_LEFTX,
    AxisBinding | SDL_GAMEPAD_AXIS_LEFTY,
    AxisBinding | SDL_GAMEPAD_AXIS_RIGHTX,
    AxisBinding | SDL_GAMEPAD_AXIS_RIGHTY,
};
// Indexed by `Shortcut::Id`. None of these keys occurs in `KeyboardBindings`, so resetting both
// leaves no key with two jobs.
constexpr std::array<i32, Shortcut::Count> DefaultShortcuts = {
    SDL_SCANCODE_KP_9, SDL_SCANCODE_KP_0, SDL_SCANCODE_KP_PERIOD, SDL_SCANCODE_KP_1, SDL_SCANCODE_KP_2, SDL_SCANCODE_KP_3,
    SDL_SCANCODE_KP_4, SDL_SCANCODE_KP_5, SDL_SCANCODE_KP_6,      SDL_SCANCODE_KP_7, SDL_SCANCODE_KP_8, SDL_SCANCODE_KP_PLUS,
};

// A gamepad may report any name, and control characters would break lines of the file.
std::string cleaned(std::string_view text, std::size_t most) {
    // The cut counts bytes and may split a UTF-8 character, so the loop drops bytes until the rest
    // is valid. If a two-byte character starts at the last byte allowed, one byte goes.
    std::string name(text.substr(0, most));
    while (text.size() > most && !name.empty() && !Utf8_IsValid(name)) name.pop_back();
    // Without the cast, bytes of UTF-8 characters would be negative where `char` is signed, and
    // would turn into spaces. Trimming comes last, to remove spaces made here at either end.
    for (char& c : name)
        if (u8(c) < ' ' || c == 127) c = ' ';
    return std::string(Str_Trim(name));
}

const InputDevice* deviceAt(int device) { return device >= 0 && device < int(g_controls.devices.size()) ? &g_controls.devices[std::size_t(device)] : nullptr; }
// Null also for a device without a profile. The pointer goes stale once
// `Controls_FindOrAddProfile` appends, since the vector may move.
ControlProfile* profileOf(int device) {
    const InputDevice* const found = deviceAt(device);
    return found && found->profile >= 0 ? &g_controls.profiles[std::size_t(found->profile)] : nullptr;
}
bool isPlayer(int player) { return player >= 0 && player < PlayerCount; }
bool isControl(int control) { return control >= 0 && control < Control::Count; }
bool isShortcut(int shortcut) { return shortcut >= 0 && shortcut < Shortcut::Count; }

// Writes both directions of the link but clears no earlier one. Callers first release the player's
// old device and the device's old player.
void give(int device, int player) {
    g_controls.devices[std::size_t(device)].player = player;
    g_controls.players[std::size_t(player)].device = device;
}

// The text that pins a player to a device: the key of the device's profile. Equal gamepads share a profile, so the second one is "KEY#2".
constexpr char BeforeRank = '#';
// Needs a valid index. The rank counts devices with this profile up to and including this one:
// with key K at indices 0 and 2, the pins are "K" and "K#2". Without a profile the pin is empty,
// which `givePinned` ignores.
std::string pinOf(int device) {
    const int profile = deviceAt(device)->profile;
    if (profile < 0) return "";
    const auto first = g_controls.devices.begin();
    const auto rank = std::count_if(first, first + device + 1, [profile](const InputDevice& d) { return d.profile == profile; });
    const std::string& key = g_controls.profiles[std::size_t(profile)].key;
    return rank == 1 ? key : key + BeforeRank + std::to_string(rank);
}

void givePinned(int player) {
    const PlayerAssignment& wish = g_controls.players[std::size_t(player)];
    if (wish.mode != PlayerMode::Pinned || wish.deviceKey.empty()) return;
    const std::string_view pin = wish.deviceKey, key = pin.substr(0, pin.find(BeforeRank));
    int equal = -1;  // a gamepad of the same model, in case the pinned one is missing
    // An exact match wins even if an equal gamepad comes earlier, so the loop goes on after
    // setting `equal`. With the pin "K#2" and a single free K, whose own pin is "K", that one is
    // the substitute.
    for (int i = 0; i < int(g_controls.devices.size()); ++i) {
        if (g_controls.devices[std::size_t(i)].player >= 0) continue;
        if (pinOf(i) == pin) return give(i, player);
        if (const ControlProfile* const profile = profileOf(i); profile && profile->key == key && equal < 0) equal = i;
    }
    if (equal >= 0) give(equal, player);
}

void giveFree() {
    int device = 0;
    const auto isFree = [](const InputDevice& d) { return d.player < 0; };
    for (int player = 0; player < PlayerCount; ++player) {
        if (g_controls.players[std::size_t(player)].mode != PlayerMode::Auto) continue;
        // The search goes on from the last device given, as the ones before it have owners by now.
        // The keyboard is last in the list, so gamepads go first.
        device = int(std::find_if(g_controls.devices.begin() + device, g_controls.devices.end(), isFree) - g_controls.devices.begin());
        if (device == int(g_controls.devices.size())) return;
        give(device, player);
    }
}

void giveKeyboardToFirst() {
    for (int i = 0; i < int(g_controls.devices.size()); ++i) {
        if (g_controls.devices[std::size_t(i)].kind != DeviceKind::Keyboard) continue;
        if (const int owner = g_controls.devices[std::size_t(i)].player; owner >= 0) {
            PlayerAssignment& lender = g_controls.players[std::size_t(owner)];
            // The owner's pin moves to `lentKey`, from which the next `Controls_AssignDevices`
            // restores it. The right side is built before the assignment, so the old `deviceKey`
            // can still be copied. An owner in Auto has an empty pin, so nothing counts as lent.
            lender = {PlayerMode::Auto, "", -1, lender.deviceKey};
        }
        return give(i, 0);
    }
}

bool isConnected(int device) {
    const InputDevice& asked = g_controls.devices[std::size_t(device)];
    return asked.kind == DeviceKind::Keyboard || SDL_GamepadConnected(asked.gamepad);
}

// Gives one player another device while the others race on with theirs. `device`: the chosen one in PlayerMode::Pinned, else -1
void changeOnly(int player, int device) {
    auto& devices = g_controls.devices;
    PlayerAssignment& own = g_controls.players[std::size_t(player)];
    const std::vector<int> offered = Controls_DevicesForPlayer(player);
    if (own.mode == PlayerMode::Auto) {
        // Takes the first offered device that is still connected, so a gamepad before the
        // keyboard. If there is none, the player stays with his own.
        const auto next = std::ranges::find_if(offered, isConnected);
        device = next == offered.end() ? own.device : *next;
    }
    const bool isOffered = std::ranges::find(offered, device) != offered.end();
    // With nothing to move to, the links stay as they are; the wish is already stored and counts
    // at the next full assignment. Disabled goes on, to release the device.
    if (!isOffered && own.mode != PlayerMode::Disabled) return;
    if (const int before = std::exchange(own.device, -1); before >= 0) devices[std::size_t(before)].player = -1;
    if (!isOffered) return;
    // The player's own link is gone by now, so an owner found here is an idle player, who loses
    // the device.
    if (const int idle = devices[std::size_t(device)].player; idle >= 0) g_controls.players[std::size_t(idle)].device = -1;
    give(device, player);
}

std::array<int, PlayerCount> assignment() {
    std::array<int, PlayerCount> devices;
    for (int i = 0; i < PlayerCount; ++i) devices[std::size_t(i)] = g_controls.players[std::size_t(i)].device;
    return devices;
}

// Kind, key and name stay, so pins to this profile still match.
void restore(ControlProfile& profile) {
    profile.deadzone = 0;
    profile.modernSteering = false;
    profile.bindings = Controls_DefaultBindings(profile.kind);
}
}  // namespace

const Bindings& Controls_DefaultBindings(DeviceKind kind) { return kind == DeviceKind::Keyboard ? KeyboardBindings : GamepadBindings; }

// Returns the first gap in the order of `needed`, so a caller can fill it and ask again until -1.
// Square replaces Triangle as the needed control just when Triangle is unbound and Square isn't.
int Controls_FindMissing(DeviceKind kind, const Bindings& buttons) {
    const auto buttonOf = [&](int control) { return buttons[std::size_t(control)]; };
    std::vector<int> needed = {Control::Cross,
                               buttonOf(Control::Triangle) == Unbound && buttonOf(Control::Square) != Unbound ? Control::Square : Control::Triangle};
    // The smaller of the two is an axis only if both are: LeftX 0x4000 with LeftY -2 gives -2, so
    // the directions are needed. Scancodes lie below 0x4000, so keys don't count as a stick.
    const bool hasStick = std::min(buttonOf(Control::LeftX), buttonOf(Control::LeftY)) >= AxisBinding;  // a gamepad's stick also gives the directions
    if (!hasStick) needed.insert(needed.end(), {Control::Up, Control::Down, Control::Left, Control::Right});
    // With Up and Down both on W, neither has its default key: both are missing, and Up is
    // reported. With both on the up arrow, just Down is.
    const auto isMissing = [&](int control) {
        const i32 button = buttonOf(control);
        if (button == Unbound) return true;
        // If needed controls share a button, only the control that has this button by default may keep it. The others count as missing.
        return button != Controls_DefaultBindings(kind)[std::size_t(control)] && std::ranges::count(needed, button, buttonOf) > 1;
    };
    const auto missing = std::ranges::find_if(needed, isMissing);
    return missing == needed.end() ? -1 : *missing;
}

// Returns an index, which stays good until `Controls_Reset`, since profiles are added at the end;
// -1 if the table is full. An empty key matches nothing and adds a new profile. A name that is
// already stored wins over `displayName`.
int Controls_FindOrAddProfile(DeviceKind kind, std::string_view key, std::string_view displayName) {
    auto& profiles = g_controls.profiles;
    const std::string wanted = cleaned(key, KeyLength);
    for (std::size_t i = 0; i < profiles.size() && !wanted.empty(); ++i) {
        if (profiles[i].kind != kind || profiles[i].key != wanted) continue;
        if (profiles[i].displayName.empty()) profiles[i].displayName = cleaned(displayName, NameLength);
        return int(i);
    }
    if (profiles.size() >= MostProfiles) return -1;
    profiles.push_back({kind, wanted, cleaned(displayName, NameLength), 0, false, Controls_DefaultBindings(kind)});
    return int(profiles.size() - 1);
}

i32 Controls_Binding(int device, int control) {
    const InputDevice* const found = deviceAt(device);
    if (!found || !isControl(control)) return Unbound;
    const ControlProfile* const profile = profileOf(device);
    return (profile ? profile->bindings : Controls_DefaultBindings(found->kind))[std::size_t(control)];
}

void Controls_SetBinding(int device, int control, i32 code) {
    ControlProfile* const profile = profileOf(device);
    if (!profile || !isControl(control)) return;
    profile->bindings[std::size_t(control)] = code;
    // A key serves either a button or a shortcut, so the shortcut loses it. Gamepad codes are
    // other numbers, button 6 isn't scancode 6, hence the test of the kind.
    if (profile->kind == DeviceKind::Keyboard && code >= 0) std::replace(g_controls.shortcuts.begin(), g_controls.shortcuts.end(), code, Unbound);
    Controls_SaveIni();
}

void Controls_ResetDevice(int device) {
    ControlProfile* const profile = profileOf(device);
    if (!profile) return;
    restore(*profile);
    // A shortcut may sit on a key that the default bindings have just taken back.
    if (profile->kind == DeviceKind::Keyboard) Controls_ResetShortcuts();
    Controls_SaveIni();
}

int Controls_Deadzone(int device) {
    const ControlProfile* const profile = profileOf(device);
    return profile ? profile->deadzone : 0;
}
void Controls_SetDeadzone(int device, int percent) {
    ControlProfile* const profile = profileOf(device);
    if (!profile) return;
    // 120 becomes 90, so at least a tenth of the stick's way still counts.
    profile->deadzone = std::clamp(percent, 0, DeadzoneLimit);
    Controls_SaveIni();
}

bool Controls_Steering(int device) {
    const ControlProfile* const profile = profileOf(device);
    return profile && profile->modernSteering;
}
void Controls_SetSteering(int device, bool modern) {
    ControlProfile* const profile = profileOf(device);
    if (!profile) return;
    profile->modernSteering = modern;
    Controls_SaveIni();
}

void Controls_Reset() {
    Controls_CancelRebind();
    g_controls = {};
    // Zeroed state would mean device 0 for each player and scancode 0, which isn't `Unbound`, for
    // each shortcut. The device list is empty now too.
    for (PlayerAssignment& player : g_controls.players) player.device = -1;
    Controls_ResetShortcuts();
}

// Example: player 2 has pinned the keyboard and the only gamepad is gone. Player 2 gets the
// keyboard, nothing is free, so player 1 borrows it. With the gamepad back, `lentKey` becomes a
// pin again first, player 2 gets the keyboard and player 1 the gamepad.
void Controls_AssignDevices() {
    for (InputDevice& device : g_controls.devices) device.player = -1;
    for (PlayerAssignment& player : g_controls.players) {
        player.device = -1;
        if (!player.lentKey.empty()) player = {PlayerMode::Pinned, player.lentKey, -1};
    }
    for (int player = 0; player < PlayerCount; ++player) givePinned(player);
    giveFree();
    if (g_controls.players[0].device < 0) giveKeyboardToFirst();
}

bool Controls_UpdateAssignment() {
    const auto before = assignment();
    Controls_AssignDevices();
    return assignment() != before;
}

bool Controls_SetPlayerAssignment(int player, PlayerMode mode, int device) {
    if (!isPlayer(player) || (player == 0 && mode == PlayerMode::Disabled)) return false;
    // A pin is made from the profile's key, so a device without a profile can't be pinned.
    if (mode == PlayerMode::Pinned && !profileOf(device)) return false;
    PlayerAssignment& wish = g_controls.players[std::size_t(player)];
    wish.mode = mode;
    wish.deviceKey = mode == PlayerMode::Pinned ? pinOf(device) : "";
    // A leftover `lentKey` would turn this choice back into the old pin at the next full
    // assignment.
    wish.lentKey.clear();
    // In Auto and Disabled, `deviceKey` is empty and equals just empty `lentKey`s, so loans to
    // player 1 go on.
    for (PlayerAssignment& other : g_controls.players)
        if (other.lentKey == wish.deviceKey) other.lentKey.clear();  // player 1 has chosen the keyboard that was only borrowed
    if (Input_ArePlacesTaken())
        changeOnly(player, device);
    else
        Controls_UpdateAssignment();
    Controls_SaveIni();
    return true;
}

std::vector<int> Controls_DevicesForPlayer(int player) {
    std::vector<int> devices;
    // With two racing, devices of players 3 and 4 are offered too. Otherwise no owner reaches
    // `PlayerCount`, which leaves free devices and the player's own.
    const int needing = Input_ArePlacesTaken() ? Input_Players() : PlayerCount;  // while several race, idle players' devices are free
    for (int i = 0; isPlayer(player) && i < int(g_controls.devices.size()); ++i)
        if (const int owner = g_controls.devices[std::size_t(i)].player; owner < 0 || owner == player || owner >= needing) devices.push_back(i);
    return devices;
}

PlayerMode Controls_PlayerMode(int player) { return isPlayer(player) ? g_controls.players[std::size_t(player)].mode : PlayerMode::Disabled; }
int Controls_PlayerDevice(int player) { return isPlayer(player) ? g_controls.players[std::size_t(player)].device : -1; }
DeviceKind Controls_DeviceKind(int device) { return deviceAt(device) ? deviceAt(device)->kind : DeviceKind::None; }
std::string Controls_DeviceName(int device) { return deviceAt(device) ? deviceAt(device)->name : ""; }
SDL_Gamepad* Controls_DeviceGamepad(int device) { return deviceAt(device) ? deviceAt(device)->gamepad : nullptr; }

i32 Controls_ShortcutKey(int shortcut) { return isShortcut(shortcut) ? g_controls.shortcuts[std::size_t(shortcut)] : Unbound; }
void Controls_ResetShortcuts() { g_controls.shortcuts = DefaultShortcuts; }

void Controls_SetShortcut(int shortcut, i32 scancode) {
    if (!isShortcut(shortcut)) return;
    if (scancode >= 0) {
        // Clearing comes before the new key is written, or the shortcut would lose it as well.
        std::replace(g_controls.shortcuts.begin(), g_controls.shortcuts.end(), scancode, Unbound);
        for (ControlProfile& profile : g_controls.profiles)
            if (profile.kind == DeviceKind::Keyboard) std::replace(profile.bindings.begin(), profile.bindings.end(), scancode, Unbound);
    }
    g_controls.shortcuts[std::size_t(shortcut)] = scancode;
    Controls_SaveIni();
}

// Goes through the profiles, so it needs no device index. Unlike `Controls_ResetDevice`, it leaves
// dead zone and steering alone.
void Controls_ResetKeyboardAndShortcuts() {
    Controls_ResetShortcuts();
    for (ControlProfile& profile : g_controls.profiles)
        if (profile.kind == DeviceKind::Keyboard) profile.bindings = KeyboardBindings;
    Controls_SaveIni();
}

void Controls_SetShortcutVisibility(bool dev, bool demoCamera) {
    g_controls.showDevShortcuts = dev;
    g_controls.showDemoCamera = demoCamera;
}
// The demo camera needs both flags. `Controls_ShortcutPressed` doesn't look at visibility.
bool Controls_IsShortcutVisible(int shortcut) {
    if (shortcut == Shortcut::CharacterPicker) return true;
    return isShortcut(shortcut) && g_controls.showDevShortcuts && (shortcut != Shortcut::DemoCamera || g_controls.showDemoCamera);
}
std::vector<int> Controls_VisibleShortcuts() {
    std::vector<int> visible;
    for (int i = 0; i < Shortcut::Count; ++i)
        if (Controls_IsShortcutVisible(i)) visible.push_back(i);
    return visible;
}

bool Input_KeyState(int scancode) {
    int count = 0;
    const bool* const keys = SDL_GetKeyboardState(&count);
    // The range check makes `Unbound` count as not held, so callers needn't test for it.
    return scancode >= 0 && scancode < count && keys[scancode];
}
bool Input_IsWindowKey(i32 scancode) { return scancode == SDL_SCANCODE_LALT || scancode == SDL_SCANCODE_RALT; }
bool Controls_ShortcutPressed(int shortcut) { return !Controls_IsRebinding() && !TextInput_IsActive() && Input_KeyState(Controls_ShortcutKey(shortcut)); }
