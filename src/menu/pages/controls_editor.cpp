/*
 * Shows and changes one player's controls, or the shortcut keys, in a scrolling list.
 * ControlsEditor_Open resets s_editor, then ControlsEditor_Frame builds the rows, draws them and
 * passes control to one of three places: the device picker, a running capture of a new binding, or
 * steer(). After a capture, input is ignored until confirm and back are released. The list depends
 * on the current device, so the cursor is clamped in each frame before a row is read.
 */
#include "menu/pages/controls_editor.h"

#include "core/ids/pad.h"
#include "core/text_input.h"
#include "game/engine/controller.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/sound/sound.h"
#include "menu/menu_sound.h"
#include "menu/pages/device_picker.h"
#include "menu/pages/page_list.h"
#include "menu/text/menu_text.h"
#include "menu/text/option_text.h"
#include "menu/text/ui_text.h"
#include "psx/pad/binding_names.h"
#include "psx/pad/rebind.h"

#include <algorithm>
#include <vector>

using namespace ids;

namespace {
enum class RowKind { Device, Binding, Deadzone, Steering, Restore, Shortcut };
struct Row {
    RowKind kind;
    i32 index = 0;  // Control, or index of the shortcut
};
// Ten rows of 12 begin at y = 54, so the last one stands at 54 + 9 * 12 = 162.
constexpr i32 Top = 54, Step = 12, VisibleRows = 10;

struct Editor {
    i32 player = 0;
    i32 row = 0;
    bool isPicking = false;  // the list of devices is open
    bool isDeaf = false;     // ignores input until confirm and back are released
};
Editor s_editor;

u32* entry() { return Game().drawBuffer->menuOtEntry; }
bool editsShortcuts() { return s_editor.player == EditsShortcuts; }
// A negative number means no device. Shortcuts have none, and the functions below test for < 0
// before they read or reset a device.
i32 device() { return editsShortcuts() ? -1 : Controls_PlayerDevice(s_editor.player); }
bool hasGamepad() { return Controls_DeviceKind(device()) == DeviceKind::Gamepad; }

std::vector<Row> rowsNow() {  // made in every frame, since the player's device may change
    std::vector<Row> rows;
    if (editsShortcuts()) {
        for (const int shortcut : Controls_VisibleShortcuts()) rows.push_back({RowKind::Shortcut, shortcut});
    } else {
        rows.push_back({RowKind::Device});
        // Devices other than gamepads get the controls before LeftX, so the order of Control
        // decides what they show.
        for (i32 control = 0; control < (hasGamepad() ? i32(Control::Count) : i32(Control::LeftX)); ++control) rows.push_back({RowKind::Binding, control});
        if (hasGamepad()) rows.insert(rows.end(), {{RowKind::Deadzone}, {RowKind::Steering}});
    }
    // Present in both lists, so there is always at least one row for the cursor.
    rows.push_back({RowKind::Restore});
    return rows;
}

std::string labelOf(const Row& row) {
    // Signs for the controls 0 to 3, in the order of Control; from 4 on, the label comes from
    // Controls_ControlLabel.
    constexpr const char* Faces[] = {"*", "@", "^", "["};
    switch (row.kind) {
    case RowKind::Device: return "DEVICE";
    case RowKind::Binding:
        if (row.index >= i32(std::size(Faces))) return std::string(Controls_ControlLabel(row.index));
        return UiText_WithPadLetters(device(), Faces[row.index]);
    case RowKind::Deadzone: return "Deadzone";
    case RowKind::Steering: return "Steering";
    case RowKind::Shortcut: return std::string(Controls_ShortcutLabel(row.index));
    default: return "Restore Defaults";
    }
}

std::string valueOf(const Row& row) {
    if (row.kind == RowKind::Restore) return "";
    if (row.kind == RowKind::Device) return ControlsEditor_DeviceText(s_editor.player);
    const auto orNone = [](const std::string& name) { return name == "none" ? "None" : name; };
    if (row.kind == RowKind::Shortcut) return orNone(Controls_ShortcutKeyName(row.index));
    // Stands after the shortcuts, which need no device, and before the rows that would pass a
    // negative one on.
    if (device() < 0) return "-";
    if (row.kind == RowKind::Deadzone) return std::to_string(Controls_Deadzone(device())) + "%";
    if (row.kind == RowKind::Steering) return Controls_Steering(device()) ? "Modern" : "Original";
    return orNone(Controls_PadBindingLabel(device(), row.index));
}

bool isPlaceholder(const Row& row, const std::string& value) {
    // "None" is grey for a shortcut, but stays white for a button of a player.
    return value == "-" || value == "No Pad" || value == "Disabled" || (row.kind == RowKind::Shortcut && value == "None");
}

std::string captureText() {
    // A capture has two stages: dots until an input is caught, then its name with a request to
    // confirm it, or to replace the binding that already uses it.
    if (!Controls_IsConfirming()) return "...";
    return Controls_ConfirmLabel() + (Controls_ConflictLabel().empty() ? " to confirm" : " to replace");
}

const char* helpKey(RowKind kind) {
    switch (kind) {
    case RowKind::Device: return "control_device";
    case RowKind::Binding: return "control_binding";
    case RowKind::Shortcut: return "shortcut_picker";
    case RowKind::Restore: return editsShortcuts() ? "shortcut_defaults" : hasGamepad() ? "control_restore" : "control_restore_keys";
    case RowKind::Steering: return "control_steering";
    default: return "control_deadzone";
    }
}

void drawTitle() {
    constexpr i32 Line = 28, Edge = 30;
    if (editsShortcuts()) return Menu_DrawCentredLines("AP SHORTCUTS", entry());
    Menu_DrawCentredLines(("CONTROLS P" + std::to_string(s_editor.player + 1)).c_str(), entry());
    // A grey sign means there is no player on that side: L1 for the first player, R1 for the last.
    // These are the limits to which changePlayer clamps.
    const u32 left = s_editor.player ? TextColour::White : TextColour::Grey, right = s_editor.player < PlayerCount - 1 ? TextColour::White : TextColour::Grey;
    Font_DrawString(UiText_MapPadGlyphs("L1").c_str(), Edge, Line, Font::Small, left, entry());
    Font_DrawString(UiText_MapPadGlyphs("R1").c_str(), 512 - Edge, Line, Font::Small, right | TextColour::AlignRight, entry());
}

void drawFoot(RowKind kind) {
    const std::string conflict = Controls_ConflictLabel();
    // A conflict takes the place of the hint, so the player sees what would lose its binding
    // before confirming.
    Menu_DrawHint(conflict.empty() ? Options_HintFor(helpKey(kind)) : "Used by " + conflict, entry());
    // During a capture steer() doesn't run, so the keys named in the footer wouldn't do what it
    // says.
    if (!Controls_IsRebinding()) PageList_DrawFooter(kind == RowKind::Deadzone ? "LEFT/RIGHT: CHANGE   ^: BACK" : "*: CHANGE   ^: BACK");
}

void draw(const std::vector<Row>& rows) {
    constexpr i32 Gap = 12;
    drawTitle();
    const i32 count = i32(rows.size()), first = PageList_FirstVisible(s_editor.row, count, VisibleRows);
    for (i32 i = first; i < std::min(first + VisibleRows, count); ++i) {
        const Row& row = rows[std::size_t(i)];
        const bool isChosen = i == s_editor.row;
        const i32 y = Top + Step * (i - first);
        const std::string value = isChosen && Controls_IsRebinding() ? captureText() : valueOf(row);
        const std::string label = labelOf(row);
        PageList_DrawLabel(label.c_str(), y, isChosen);
        // What the label and the gap leave of the line. The value is clipped to it, so a long
        // device name can't run into the label.
        const i32 width = PageLine::Right - PageLine::Left - Gap - Font_ShownWidth(label, Font::Small);
        const u32 colour = isPlaceholder(row, value) ? TextColour::Grey : TextColour::White;
        UiText_DrawClipped(value, {PageLine::Right, y, width, Font::Small, colour | TextColour::AlignRight}, entry());
        if (isChosen) PageList_DrawBar(y);
    }
    Menu_DrawScrollBar(488, Top - 2, Step * VisibleRows, count, VisibleRows, first, entry());
    drawFoot(rows[std::size_t(s_editor.row)].kind);
}

bool restore() {
    if (editsShortcuts()) {
        Controls_ResetKeyboardAndShortcuts();
        return true;
    }
    // Nothing to reset without a device; choose() then plays the sound for a refusal.
    if (device() < 0) return false;
    Controls_ResetDevice(device());
    return true;
}

void choose(const Row& row) {
    bool isDone = true;
    switch (row.kind) {
    case RowKind::Device:
        DevicePicker_Open(s_editor.player);
        // From the next frame on, the picker gets the input in place of the list.
        s_editor.isPicking = true;
        break;
    // No capture starts while a text is being typed, since both would want the same keys.
    case RowKind::Binding: isDone = !TextInput_IsActive() && Controls_BeginRebindButton(device(), row.index); break;
    case RowKind::Shortcut: isDone = !TextInput_IsActive() && Controls_BeginRebindShortcut(row.index); break;
    case RowKind::Steering: Controls_SetSteering(device(), !Controls_Steering(device())); break;
    case RowKind::Restore: isDone = restore(); break;
    // Returns without a sound; steer() sends this row to turnDeadzone instead.
    case RowKind::Deadzone: return;
    }
    Menu_Play(isDone ? Sound::MenuChoose : Sound::MenuBack);
}

void turnDeadzone(i32 by) {
    constexpr i32 StepPercent = 5;
    // The clamp shortens the last step: from 3 percent, a step down gives 0 and not -2. At a limit
    // nothing changes, so the next line skips both the write and the sound.
    const i32 before = Controls_Deadzone(device()), wanted = std::clamp(before + by * StepPercent, 0, DeadzoneLimit);
    if (wanted == before) return;
    Controls_SetDeadzone(device(), wanted);
    Menu_Play(Sound::MenuChoose);
}

void changePlayer(u32 tapped) {
    // The players don't wrap around: L1 on the first player gives 0 again, and the next line
    // returns. If both buttons are tapped, L1 wins.
    const i32 player = std::clamp(s_editor.player + (tapped & PadBit::L1 ? -1 : 1), 0, PlayerCount - 1);
    if (player == s_editor.player) return;
    // Also puts the cursor back on the first row.
    ControlsEditor_Open(player);
    Menu_Play(Sound::MenuMove);
}

void watchCapture() {
    const RebindResult result = Controls_PollRebind();
    // Both tests are needed: a capture that is no longer active has ended, even if the result
    // still says Waiting.
    if (result == RebindResult::Waiting && Controls_IsRebinding()) return;
    Menu_Play(result == RebindResult::Done ? Sound::MenuChoose : Sound::MenuBack);
    // The input that ended the capture may still be held. Without this, a confirm or back could
    // act on the list at once.
    s_editor.isDeaf = true;
}

// True: the player has left the editor.
bool steer(const std::vector<Row>& rows, u32 tapped) {
    const Row& row = rows[std::size_t(s_editor.row)];
    // Tested first, so back wins over other keys tapped in the same frame.
    if (tapped & PageKey::Back) {
        Menu_Play(Sound::MenuBack);
        return true;
    }
    if (!editsShortcuts() && (tapped & (PadBit::L1 | PadBit::R1))) {
        changePlayer(tapped);
    } else if (tapped & (PadBit::Up | PadBit::Down)) {
        PageList_Move(s_editor.row, i32(rows.size()), tapped);
    } else if (row.kind == RowKind::Deadzone) {
        turnDeadzone(PageList_Turn(tapped));
    } else if ((tapped & PageKey::Confirm) || (row.kind == RowKind::Steering && (tapped & (PadBit::Left | PadBit::Right)))) {
        choose(row);
    }
    return false;
}
}  // namespace

std::string ControlsEditor_DeviceText(i32 player) {
    if (Controls_PlayerMode(player) == PlayerMode::Disabled) return "Disabled";
    const i32 theirs = Controls_PlayerDevice(player);
    return theirs < 0 ? "No Pad" : Controls_DeviceName(theirs);
}

// The members not named return to their defaults: first row, no picker, input accepted.
void ControlsEditor_Open(i32 player) { s_editor = {player}; }

bool ControlsEditor_Frame(u32 tapped) {
    const std::vector<Row> rows = rowsNow();
    // The list shrinks when a gamepad gives way to another device, and the old cursor could then
    // point past its end.
    s_editor.row = std::min(s_editor.row, i32(rows.size()) - 1);
    if (s_editor.isPicking) {
        // The picker draws before the list, because what is added later to the same ordering table
        // entry lies further back.
        s_editor.isPicking = !DevicePicker_Frame(tapped);
        draw(rows);
        return false;
    }
    draw(rows);
    if (Controls_IsRebinding()) {
        watchCapture();
        return false;
    }
    if (s_editor.isDeaf) {
        // Reads what is held, not what is tapped, and only from the first pad. The frame that sees
        // the release still ignores input.
        s_editor.isDeaf = Pad_Controllers().pads[0].held & (PageKey::Confirm | PageKey::Back);
        return false;
    }
    return steer(rows, tapped);
}
