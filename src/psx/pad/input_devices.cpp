/*
 * Keeps the device list in step with the gamepads that SDL reports: gamepads in the order of their
 * places, then the keyboard. seatGamepads turns SDL's ids into that order, and the places outlive
 * a rebuild of the list, so that a gamepad can come back to its old position. A change normally
 * rebuilds the whole list, after which players must be assigned anew. While several players race,
 * replaceLost swaps single entries instead, because the ports refer to devices by index.
 */
#include "psx/pad/input_devices.h"

#include "core/files.h"
#include "core/log.h"
#include "psx/pad/controls.h"
#include "psx/pad/pad_port.h"

#include <SDL3/SDL.h>
#include <algorithm>
#include <span>
#include <utility>

namespace {
constexpr SDL_InitFlags Subsystems = SDL_INIT_GAMEPAD | SDL_INIT_HAPTIC;
constexpr int NumberedNameLength = 52;
// s_enumerated tells a list without gamepads from one that was never built. s_werePlacesTaken
// holds the answer that Input_CatchUp got last time.
bool s_initialised, s_enumerated, s_werePlacesTaken;

struct GamepadPlace {
    SDL_JoystickID id;
    std::string sort;
};
std::vector<GamepadPlace> s_places;  // gamepads in the order in which players usually get them

std::string sortOf(SDL_JoystickID id) {
    // Room for the GUID's 32 hex digits and the terminating zero.
    char guid[33];
    SDL_GUIDToString(SDL_GetGamepadGUIDForID(id), guid, sizeof guid);
    return guid;
}

bool isIn(std::span<const SDL_JoystickID> ids, SDL_JoystickID id) { return std::ranges::find(ids, id) != ids.end(); }

// A gamepad that is plugged in again has a new id. If a place of the same model is free, the gamepad takes that place, so that no player gets another player's
// kart.
std::vector<GamepadPlace>::iterator placeOf(SDL_JoystickID id, std::span<const SDL_JoystickID> here) {
    // A gamepad that has a place keeps it. Only an unknown id looks for a free place, which is one
    // whose id is no longer among those present.
    const auto known = std::ranges::find(s_places, id, &GamepadPlace::id);
    if (known != s_places.end()) return known;
    return std::ranges::find_if(s_places, [&, sort = sortOf(id)](const GamepadPlace& place) { return place.sort == sort && !isIn(here, place.id); });
}

void givePlaces(std::span<const SDL_JoystickID> here) {
    // With several players, a removed gamepad keeps its place.
    if (Input_Players() < 2) std::erase_if(s_places, [&](const GamepadPlace& place) { return !isIn(here, place.id); });
    std::ptrdiff_t next = 0;  // place of a new gamepad: behind those that the platform lists before it
    for (const SDL_JoystickID id : here) {
        auto place = placeOf(id, here);
        // The insertion may move the vector's storage, so place has to come from its result.
        if (place == s_places.end()) place = s_places.insert(s_places.begin() + next, {id, sortOf(id)});
        place->id = id;
        // With places A, B and the ids B, A, C of three models, B sets next to 2, A at place 0
        // doesn't lower it, and C is inserted at 2, behind both.
        next = std::max(next, place - s_places.begin() + 1);
    }
}

std::vector<SDL_JoystickID> seatGamepads() {
    int count = 0;
    SDL_JoystickID* const ids = SDL_GetGamepads(&count);
    const std::span<const SDL_JoystickID> here(ids, ids ? std::size_t(count) : 0);
    // This changes s_places, so even the comparison in isSameAsBefore hands out places.
    givePlaces(here);
    std::vector<SDL_JoystickID> gamepads;
    // Gamepads beyond MostGamepads keep their places but aren't returned.
    for (const GamepadPlace& place : s_places)
        if (isIn(here, place.id) && gamepads.size() < MostGamepads) gamepads.push_back(place.id);
    // The array belongs to the caller and here looks into it, so it is freed last.
    SDL_free(ids);
    return gamepads;
}

void closeGamepads() {
    for (InputDevice& device : g_controls.devices)
        if (device.gamepad) SDL_CloseGamepad(device.gamepad);
    g_controls.devices.clear();
}

InputDevice openGamepad(SDL_JoystickID id) {
    const std::string guid = sortOf(id);
    const char* const told = SDL_GetGamepadNameForID(id);
    const std::string name = told && *told ? told : guid;
    return {DeviceKind::Gamepad, i32(id), Controls_FindOrAddProfile(DeviceKind::Gamepad, guid, name), name, SDL_OpenGamepad(id), -1};
}

void numberEqualNames() {
    // Counting needs the unchanged names, since a numbered one would no longer equal its twins.
    // Two gamepads named Pad become Pad 1 and Pad 2; a name that occurs once stays whole.
    std::vector<std::string> names;
    for (const InputDevice& device : g_controls.devices) names.push_back(device.name);
    for (std::size_t i = 0; i < names.size(); ++i) {
        if (std::count(names.begin(), names.end(), names[i]) < 2) continue;
        const auto rank = std::count(names.begin(), names.begin() + std::ptrdiff_t(i) + 1, names[i]);
        g_controls.devices[i].name = names[i].substr(0, NumberedNameLength) + " " + std::to_string(rank);
    }
}

bool isSameAsBefore() {
    std::vector<SDL_JoystickID> before;
    for (const InputDevice& device : g_controls.devices)
        if (device.kind == DeviceKind::Gamepad) before.push_back(SDL_JoystickID(device.id));
    // The order counts, too: the same gamepads in other places call for a new list.
    return s_enumerated && before == seatGamepads();
}

// The unplugged gamepad whose place a new one of this profile takes: best that of a player who races, then one of the same model.
auto findLost(int profile) {
    auto& devices = g_controls.devices;
    auto lost = devices.end();
    int best = 0;
    for (auto device = devices.begin(); device != devices.end(); ++device) {
        if (device->kind != DeviceKind::Gamepad || SDL_GamepadConnected(device->gamepad)) continue;
        const bool plays = device->player >= 0 && device->player < Input_Players();
        // A lost gamepad scores 1, plus 2 if its player races, plus 1 for the same profile. So a
        // racer's gamepad of another profile (3) beats an idle one of the same profile (2). In a
        // tie, the first in the list wins.
        if (const int fit = 1 + 2 * plays + (device->profile == profile); fit > best) best = fit, lost = device;
    }
    return lost;
}

void replaceLost() {
    auto& devices = g_controls.devices;
    const auto entryOf = [](const InputDevice& device) { return std::ranges::find(s_places, SDL_JoystickID(device.id), &GamepadPlace::id); };
    for (const SDL_JoystickID id : seatGamepads()) {
        if (std::ranges::find(devices, i32(id), &InputDevice::id) != devices.end()) continue;
        InputDevice next = openGamepad(id);
        const auto lost = findLost(next.profile);
        // Nobody lacks a gamepad, so this one is closed again and waits until Input_CatchUp
        // refreshes the list after the race.
        if (lost == devices.end()) return SDL_CloseGamepad(next.gamepad);
        next.player = lost->player;
        // The new gamepad also takes over the place, so that a later rebuild keeps the order. If
        // placeOf has already given it the lost one's place, the old id is gone from s_places and
        // there is nothing to swap.
        if (const auto old = entryOf(*lost); old != s_places.end()) std::iter_swap(old, entryOf(next));
        // The entry is overwritten where it stands, so its index stays valid for the player. The
        // old handle is closed only after that.
        SDL_CloseGamepad(std::exchange(*lost, next).gamepad);
    }
}
}  // namespace

// SDL compares each line with all earlier ones, so a very long file could take minutes.
static void addMappings() {
    constexpr std::size_t LargestFile = 8 << 20;
    constexpr int MostLines = 5000;
    const auto file = File_ReadLinked("gamecontrollerdb.txt", LargestFile);
    const std::string_view text = file ? Text_Of(*file) : "";
    std::size_t end = 0;
    // Moves end behind one line in each round. If no line feed is left, the search result is cut
    // down to the last byte: "ab\ncd" gives 3, then 5, so an unfinished last line counts as well.
    for (int line = 0; line < MostLines && end < text.size(); ++line) end = std::min(text.find('\n', end), text.size() - 1) + 1;
    // The last argument makes SDL close the memory stream.
    if (end) SDL_AddGamepadMappingsFromIO(SDL_IOFromConstMem(text.data(), end), true);
}

int Input_Init() {
    for (int port = 0; port < PadPortCount; ++port) Pad_ResetPort(port);
    s_initialised = SDL_InitSubSystem(Subsystems);
    if (!s_initialised) NativeLog_PrintError("[VEK Native] Failed to initialise SDL input subsystem: %s\n", SDL_GetError());
    // Has to come before the enumeration, because SDL lists a joystick as a gamepad only if it has
    // a mapping.
    addMappings();
    Input_EnumerateDevices();  // also without gamepads, since the keyboard is a device
    Controls_UpdateAssignment();
    return s_initialised;
}

void Input_Shutdown() {
    // Gamepads are closed while the subsystem still runs.
    closeGamepads();
    s_places.clear();
    if (s_initialised) SDL_QuitSubSystem(Subsystems);
    s_initialised = s_enumerated = false;
    for (PadPort& port : g_padPorts) port.device = -1;
    Pad_ClearOverride();
    Pad_ForgetBuffers();
}

void Input_EnumerateDevices() {
    // Closes all gamepads, also those that stay, so indices and SDL_Gamepad pointers from before
    // are void.
    closeGamepads();
    for (const SDL_JoystickID id : seatGamepads()) g_controls.devices.push_back(openGamepad(id));
    numberEqualNames();
    g_controls.devices.push_back({DeviceKind::Keyboard, -1, Controls_FindOrAddProfile(DeviceKind::Keyboard, "keyboard", "Keyboard"), "Keyboard", nullptr, -1});
    s_enumerated = true;
}

void Input_RefreshDevices() {
    if (Input_ArePlacesTaken()) return replaceLost();
    if (!isSameAsBefore()) Input_EnumerateDevices();
    Controls_UpdateAssignment();
}

void Input_CatchUp() {
    const bool areTaken = Input_ArePlacesTaken();
    // Acts once, at the change from taken to free. The exchange stores the new answer in either
    // case.
    if (std::exchange(s_werePlacesTaken, areTaken) && !areTaken) Input_RefreshDevices();
}

void Input_OnControllerAdded(u32 id) {
    const char* const name = SDL_GetGamepadNameForID(id);
    NativeLog_PrintInput("[VEK Native] Controller connected: %s\n", name ? name : "unknown");
    Input_RefreshDevices();
}
void Input_OnControllerRemoved(u32 id) {
    NativeLog_PrintInput("[VEK Native] Controller disconnected (id %d)\n", int(id));
    Input_RefreshDevices();
}

void Controls_LogAssignment() {
    Input_RefreshDevices();
    for (int player = 0; player < PlayerCount; ++player) {
        const int device = Controls_PlayerDevice(player);
        NativeLog_PrintInput("[VEK Native] Player %d device: %s\n", player + 1, device < 0 ? "disabled" : Controls_DeviceName(device).c_str());
    }
}
