/*
 * A popup in which the player sets the three relic times digit by digit. Opening it loads the
 * stored times into an Editor that lives in the popup's function; each frame draws it, moves the
 * cursor or changes a digit, and then handles confirm and back. Nothing is stored until Save or a
 * repeated Clear is confirmed.
 */
#include "menu/pages/relic_times_editor.h"

#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "menu/menu_sound.h"
#include "menu/pages/mods_tabs.h"
#include "menu/pages/page_list.h"
#include "tracks/runtime/track_manager.h"
#include "tracks/store/relic_times.h"

#include <array>

using namespace ids;

namespace {
// The cursor runs through one row of places: 0 to 17 are the digits, 18 is Save, 19 Cancel and 20
// Clear.
constexpr i32 DigitsOfTime = 6, Digits = 3 * DigitsOfTime, Save = Digits, Cancel = Save + 1, Clear = Save + 2, Places = Clear + 1;
// For each digit of mm:ss.hh: highest value, and size of a step in 1/100 s.
constexpr i32 Highest[DigitsOfTime] = {5, 9, 5, 9, 9, 9}, Centis[DigitsOfTime] = {60000, 6000, 1000, 100, 10, 1};

struct Editor {
    // Six digits for each time, in the order Sapphire, Gold, Platinum, which load(), draw() and
    // save() share.
    std::array<i32, Digits> digits{};
    i32 place = 0;
    bool isSure = false;  // true: Clear was chosen once, and waits for confirmation
};

// The digits 0 1 2 3 4 5 stand for 01:23.45 and give 6000 + 2000 + 300 + 40 + 5 = 8345.
i32 centisOf(const Editor& editor, i32 time) {
    i32 sum = 0;
    for (i32 i = 0; i < DigitsOfTime; ++i) sum += editor.digits[std::size_t(time * DigitsOfTime + i)] * Centis[i];
    return sum;
}

void load(Editor& editor) {
    const auto times = TrackManager_RelicTimes().value_or(TrackRaceData());
    const i32 ticks[] = {times.sapphire, times.gold, times.platinum};
    for (i32 i = 0; i < Digits; ++i) {
        const i32 unit = i % DigitsOfTime;
        // The remainder removes the higher digits. For 8345 the tens of seconds are 8345 / 1000 =
        // 8, and 8 % 6 = 2, since six tens make the minute that the digit before already holds.
        editor.digits[std::size_t(i)] = RelicTicks::toCentis(ticks[i / DigitsOfTime]) / Centis[unit] % (Highest[unit] + 1);
    }
}

void draw(const Editor& editor) {
    constexpr const char *Names[] = {"Sapphire", "Gold", "Platinum"}, *Buttons[] = {"Save", "Cancel", "Clear"};
    constexpr i32 Top = 90, ButtonTop = 134;
    for (i32 time = 0; time < 3; ++time) {
        std::string text = std::string(Names[time]) + "  ";
        for (i32 i = 0; i < DigitsOfTime; ++i) {
            const i32 place = time * DigitsOfTime + i;
            const std::string digit = std::to_string(editor.digits[std::size_t(place)]);
            // Brackets mark the digit under the cursor.
            text += (i == 2 ? ":" : i == 4 ? "." : "") + (place == editor.place ? "(" + digit + ")" : digit);
        }
        // On a button the division gives 3, so no time is white.
        ModsCard::line(Top + ModsCard::Line * time, text, editor.place / DigitsOfTime == time ? TextColour::White : TextColour::Orange);
    }
    for (i32 i = 0; i < 3; ++i) ModsCard::line(ButtonTop + ModsCard::Line * i, Buttons[i], editor.place == Save + i ? TextColour::White : TextColour::Orange);
    PageList_DrawFooter("Left/Right: move. Up/Down: change the digit.");
}

// True closes the popup. Times that are missing or in the wrong order leave it open with the
// digits as they were.
bool save(const Editor& editor) {
    TrackRaceData times;
    i32* const targets[] = {&times.sapphire, &times.gold, &times.platinum};
    for (i32 i = 0; i < 3; ++i) *targets[i] = RelicTicks::fromCentis(centisOf(editor, i));
    // The order of the times is judged only if none is negative, so each mistake gets its own
    // message.
    const bool isWhole = times.sapphire >= 0 && times.gold >= 0 && times.platinum >= 0, isSound = isWhole && times.hasTargets();
    if (!isWhole)
        Mods_Tell("Enter all three times, 0:00.01 or longer.");
    else if (!isSound)
        Mods_Tell("Sapphire must be slower than Gold, Gold slower than Platinum.");
    else
        Mods_Tell(TrackManager_SetRelicTimes(times) ? "Relic times saved. The YAML includes them." : "Could not save the relic times.");
    return isSound;
}

// The first confirmation only arms the button and keeps the popup open; the second stores empty
// race data.
bool clear(Editor& editor) {
    if (!editor.isSure) {
        editor.isSure = true;
        Mods_Tell("Cross again to clear. The YAML then has no Relic Race.");
        return false;
    }
    Mods_Tell(TrackManager_SetRelicTimes({}) ? "Relic times cleared. The YAML has no Relic Race." : "Could not clear the relic times.");
    return true;
}

bool confirm(Editor& editor) {
    switch (editor.place) {
    case Save: return save(editor);
    case Cancel: Mods_Tell("Relic times not changed."); return true;
    case Clear: return clear(editor);
    default:
        // On a digit, confirm only jumps to Save, so a second press there is needed to store the
        // times.
        editor.place = Save;
        Mods_Tell("Cross on Save keeps these times.");
        return false;
    }
}

void steer(Editor& editor, u32 tapped) {
    if (!(tapped & (PadBit::Up | PadBit::Down | PadBit::Left | PadBit::Right))) return;
    // Any movement disarms Clear, so its two confirmations must follow each other directly.
    editor.isSure = false;
    Menu_Play(Sound::MenuMove);
    if (tapped & (PadBit::Left | PadBit::Right)) {
        // Left adds 20, which is one step back modulo 21: from the first digit the cursor goes to
        // Clear.
        editor.place = (editor.place + (tapped & PadBit::Left ? Places - 1 : 1)) % Places;
    } else if (editor.place < Digits) {
        const i32 count = Highest[editor.place % DigitsOfTime] + 1;
        i32& digit = editor.digits[std::size_t(editor.place)];
        // Wraps within the digit and carries nothing over: down from 0 in the tens of seconds adds
        // 5 and gives 5.
        digit = (digit + (tapped & PadBit::Up ? 1 : count - 1)) % count;
    }
}
}  // namespace

void RelicTimesEditor_Open() {
    Editor first;
    load(first);
    // `mutable` lets the function change its own copy of the editor, which keeps the digits from
    // frame to frame.
    ModsPopup::run([editor = first](u32 tapped) mutable {
        // Checked in every frame, before the buttons, so that times aren't stored once the package
        // has no Relic Race.
        if (!TrackManager_HasRelicRace()) {
            Mods_Tell("The package changed. Relic times not saved.");
            return true;
        }
        draw(editor);
        steer(editor, tapped);
        if (tapped & PageKey::Confirm) {
            Menu_Play(Sound::MenuChoose);
            return confirm(editor);
        }
        // Going back drops the changed digits.
        return (tapped & PageKey::Back) != 0;
    });
}
