// Reads and writes controls.ini. Lines that can't be read are skipped.
#include "core/file_writer.h"
#include "core/files.h"
#include "core/log.h"
#include "core/text.h"
#include "psx/pad/binding_names.h"

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <cstring>

namespace {
constexpr char FileName[] = "controls.ini";
// `Controls_Load` also looks for the text of `Players` to tell whether a file is ours, so a new
// name here would make existing files foreign.
constexpr std::string_view Players = "Assignment", Shortcuts = "AP Shortcuts", DevicePrefix = "device ", KeyboardKey = "keyboard";
constexpr std::size_t LongestLine = 511, LargestFile = 1 << 20, KeyLength = 39;

// Written anew with each save. Other comments and unknown lines in the file don't survive one, as
// the text is built from `g_controls` alone.
constexpr std::string_view Head = "; VEK Native control configuration. Edited by Options -> Controls.\n"
                                  "; Player assignment is automatic unless a player is pinned to a device\n"
                                  "; key: auto, disabled, or the name of a device section below.\n"
                                  "; P1 takes the first gamepad and can never be disabled. The keyboard is the\n"
                                  "; last fallback, and lands on P1 whenever nothing else is available.\n\n";

bool s_unreadable;  // true: the file couldn't be read or isn't ours, and is renamed before a new one is written

// What has to be remembered from line to line. `profile` is an index because a later section may
// append a profile and move the others; it counts in a device section only.
struct Reader {
    enum class Section { None, Players, Shortcuts, Device } section = Section::None;
    int profile = -1;
};

// A name other than the two fixed ones opens a device section, with or without the prefix. A
// section that comes twice finds the same profile, so its later lines win. If the table is full,
// `profile` is -1 and `readLine` skips the section's lines.
void openSection(Reader& reader, std::string_view name) {
    reader.section = name == Players ? Reader::Section::Players : name == Shortcuts ? Reader::Section::Shortcuts : Reader::Section::Device;
    if (reader.section != Reader::Section::Device) return;
    if (name.starts_with(DevicePrefix)) name.remove_prefix(DevicePrefix.size());
    const bool isKeyboard = name == KeyboardKey;
    reader.profile = Controls_FindOrAddProfile(isKeyboard ? DeviceKind::Keyboard : DeviceKind::Gamepad, name, isKeyboard ? "Keyboard" : name);
    if (reader.profile < 0) NativeLog_PrintInput("[Controls] No free profile slot for '%.*s', using defaults\n", int(name.size()), name.data());
}

void readPlayer(std::string_view key, std::string_view value) {
    // Accepts exactly "player1" to "player4"; "player1" gives index 0. The digits have to agree
    // with `PlayerCount`, since the index isn't checked again.
    if (key.size() != 7 || !key.starts_with("player") || key[6] < '1' || key[6] > '4') return;
    const auto player = std::size_t(key[6] - '1');
    PlayerAssignment& wish = g_controls.players[player];
    wish = {PlayerMode::Auto, "", -1};
    // Player 1 can't be disabled, as in `Controls_SetPlayerAssignment`. A value that is no keyword
    // becomes a pin, even if no such device is connected: the pin then waits for it.
    if (value == "disabled")
        wish.mode = player ? PlayerMode::Disabled : PlayerMode::Auto;
    else if (value != "auto" && !value.empty())
        wish = {PlayerMode::Pinned, std::string(value.substr(0, KeyLength)), -1};
}

void readBinding(DeviceKind kind, i32& binding, std::string_view value) {
    // -1 is an unknown name and leaves the binding as it was. "none" gives `Unbound`, which is -2
    // and is stored, so a test for negative codes would be wrong here.
    if (const i32 code = Controls_BindingFromName(kind, std::string(value)); code != -1) binding = code;
}

// Reads into a copy, so that Alt can be refused for a keyboard's buttons and the earlier binding
// stays. Shortcuts go straight through `readBinding` and may use Alt.
void readButton(DeviceKind kind, i32& binding, std::string_view value) {
    i32 code = binding;
    readBinding(kind, code, value);
    if (kind != DeviceKind::Keyboard || !Input_IsWindowKey(code)) binding = code;
}

void readShortcut(std::string_view key, std::string_view value) {
    for (int i = 0; i < Shortcut::Count; ++i)
        if (key == Controls_ShortcutFileKey(i)) readBinding(DeviceKind::Keyboard, g_controls.shortcuts[std::size_t(i)], value);
}

void readDeadzone(int& deadzone, std::string_view value) {
    int percent = 0;
    const auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), percent);
    // The whole value must be a number: "15%" stops at the "%" and is ignored, as is one too large
    // for an int. "120" becomes 90 and "-5" becomes 0.
    if (error == std::errc() && end == value.data() + value.size()) deadzone = std::clamp(percent, 0, DeadzoneLimit);
}

void readDevice(ControlProfile& profile, std::string_view key, std::string_view value) {
    if (key == "name") {
        if (!value.empty()) profile.displayName = value.substr(0, 63);
    } else if (key == "deadzone") {
        readDeadzone(profile.deadzone, value);
    } else if (key == "steering") {
        if (value == "modern" || value == "original") profile.modernSteering = value == "modern";
    } else {
        for (int i = 0; i < Control::Count; ++i)
            if (key == Controls_ControlKey(i)) readButton(profile.kind, profile.bindings[std::size_t(i)], value);
    }
}

void readLine(Reader& reader, std::string_view line) {
    line = Str_Trim(line);
    // Lines that are too long are dropped whole, not cut. The test for an empty line must come
    // first, since `line[0]` needs a character.
    if (line.empty() || line.size() > LongestLine || line[0] == ';' || line[0] == '#') return;
    if (line.front() == '[' && line.back() == ']') return openSection(reader, line.substr(1, line.size() - 2));
    // Splits at the first "=", so a value may contain more of them.
    const std::size_t equals = line.find('=');
    if (equals == line.npos) return;
    const std::string_view key = Str_Trim(line.substr(0, equals)), value = Str_Trim(line.substr(equals + 1));
    switch (reader.section) {
    case Reader::Section::Players: return readPlayer(key, value);
    case Reader::Section::Shortcuts: return readShortcut(key, value);
    case Reader::Section::Device:
        if (reader.profile >= 0) readDevice(g_controls.profiles[std::size_t(reader.profile)], key, value);
        return;
    case Reader::Section::None: return;
    }
}

// A file that somebody has sent, or that was edited by hand, must not leave the player without a way through the menus.
void giveMenuButtons(ControlProfile& profile) {
    // Each round repairs one control. Example: Cross is unbound and Circle has C on the keyboard.
    // Cross is missing, Circle loses C, Cross gets it, and Circle stays unbound because the menus
    // don't need it. The loop ends because the controls that can be missing have distinct default
    // buttons, so no repair undoes an earlier one.
    for (int control; (control = Controls_FindMissing(profile.kind, profile.bindings)) >= 0;) {
        const i32 usual = Controls_DefaultBindings(profile.kind)[std::size_t(control)];
        // Stops before `LeftX`, so stick bindings are left alone.
        std::replace(profile.bindings.begin(), profile.bindings.begin() + Control::LeftX, usual, Unbound);
        profile.bindings[std::size_t(control)] = usual;
        NativeLog_PrintInput("[Controls] %s of %s has its usual button again, since the menus need it\n", Controls_ControlLabel(control).data(),
                             profile.displayName.c_str());
    }
}

// Looks among earlier shortcuts only, so the first of two with the same key keeps it: if 3 and 7
// share one, 7 is taken and 3 isn't. `end` is both the end of that range and the shortcut in
// question.
bool isTaken(int shortcut) {
    const auto& shortcuts = g_controls.shortcuts;
    const auto end = shortcuts.begin() + shortcut;
    if (std::find(shortcuts.begin(), end, *end) != end) return true;
    return std::any_of(g_controls.profiles.begin(), g_controls.profiles.end(), [&](const ControlProfile& profile) {
        return profile.kind == DeviceKind::Keyboard && std::find(profile.bindings.begin(), profile.bindings.end(), *end) != profile.bindings.end();
    });
}

void dropTakenShortcuts() {
    for (int i = 0; i < Shortcut::Count; ++i) {
        // Unbound shortcuts must not reach `isTaken`, where they would match each other and
        // unbound controls.
        if (Controls_ShortcutKey(i) < 0 || !isTaken(i)) continue;
        NativeLog_PrintInput("[Controls] %s shares its key with another control in %s; the shortcut is unbound\n", Controls_ShortcutLabel(i).data(), FileName);
        g_controls.shortcuts[std::size_t(i)] = Unbound;
    }
}

void add(std::string& out, std::string_view key, std::string_view value) { out.append(key).append(" = ").append(value).append("\n"); }

void addPlayers(std::string& out) {
    out.append("[").append(Players).append("]\n");
    for (int i = 0; i < PlayerCount; ++i) {
        const PlayerAssignment& player = g_controls.players[std::size_t(i)];
        // A lent pin is written as if the player still had it. Player 1's borrowing is temporary
        // and must not replace the choice in the file.
        const std::string& pin = player.mode == PlayerMode::Pinned ? player.deviceKey : player.lentKey;
        add(out, "player" + std::to_string(i + 1), player.mode == PlayerMode::Disabled ? "disabled" : pin.empty() ? "auto" : pin);
    }
}

void addProfile(std::string& out, const ControlProfile& profile) {
    out.append("\n[").append(DevicePrefix).append(profile.key).append("]\n");
    add(out, "name", profile.displayName);
    add(out, "deadzone", std::to_string(profile.deadzone));
    add(out, "steering", profile.modernSteering ? "modern" : "original");
    for (int i = 0; i < Control::Count; ++i) add(out, Controls_ControlKey(i), Controls_BindingName(profile.kind, profile.bindings[std::size_t(i)], false));
}
}  // namespace

// Starts from defaults, so whatever the file lacks keeps its default value. Pins are just stored
// here; they take effect in `Controls_AssignDevices`, once devices are listed.
void Controls_Load() {
    Controls_Reset();
    // Cleared so that the message below can't show an older error.
    errno = 0;
    FileError error = FileError::None;
    const auto file = File_ReadLinked(FileName, LargestFile, &error);
    // A missing file is normal and leaves nothing to rename; other failures mean that there may be
    // a file worth keeping.
    s_unreadable = !file && error != FileError::Missing;
    if (!file) return NativeLog_PrintInput("[Controls] %s not found (%s), using defaults\n", FileName, std::strerror(errno ? errno : ENOENT));
    const std::string text(file->begin(), file->end());
    // A file without this section isn't ours: controls.ini may be a link to another file.
    s_unreadable = !text.empty() && text.find(Players) == text.npos;
    // Nothing is read from a foreign file behind a link, and the defaults stay. A foreign plain
    // file is still read as far as its lines make sense.
    if (s_unreadable && Plat_Stat(FileName).kind == PlatKind::Link) return;
    Reader reader;
    for (const std::string& line : Str_Lines(text)) readLine(reader, line);
    // Comes before the shortcuts are checked, since a repaired control may take back a key that a
    // shortcut uses.
    for (ControlProfile& profile : g_controls.profiles) giveMenuButtons(profile);
    dropTakenShortcuts();
}

bool Controls_SaveIni() {
    // If the old file can't be put aside, nothing is written and the flag stays set, so the next
    // save tries again. The settings in memory remain changed.
    if (s_unreadable && !File_KeepDamaged(FileName)) return false;
    // Cleared before writing, or the next save would put our own new file aside.
    s_unreadable = false;
    std::string out(Head);
    addPlayers(out);
    for (const ControlProfile& profile : g_controls.profiles) addProfile(out, profile);
    out.append("\n[").append(Shortcuts).append("]\n");
    for (int i = 0; i < Shortcut::Count; ++i) add(out, Controls_ShortcutFileKey(i), Controls_BindingName(DeviceKind::Keyboard, Controls_ShortcutKey(i), false));
    if (File_WriteQuickly(FileName, Bytes_Of(out)) == FileError::None) return true;
    NativeLog_PrintInput("[Controls] Could not write %s\n", FileName);
    return false;
}
