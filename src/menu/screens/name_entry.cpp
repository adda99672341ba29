/*
 * Lets the player type a name on a grid of keys, by pad or keyboard. `NameEntry_Begin` copies the
 * profile's name into an edit buffer and notes which keys are still held; `NameEntry_Run` then
 * draws and handles input once per call until it returns committed or cancelled. Both kinds of
 * input meet in `act`, which works on the shared cursor and buffer. The profile's name changes
 * only on commit.
 */
#include "menu/screens/name_entry.h"

#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/ids/sound.h"
#include "core/ids/text.h"
#include "core/text_input.h"
#include "game/engine/controller.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/sound/sound.h"
#include "game/engine/text/game_text.h"
#include "game/engine/whole_frame.h"
#include "menu/game_menu.h"
#include "menu/menu_sound.h"
#include "psx/gpu/widescreen.h"

#include <SDL3/SDL_keyboard.h>
#include <algorithm>
#include <cstring>
#include <string_view>

using namespace ids;

namespace {
constexpr std::string_view Keys = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789._<";
// The 39 keys fill three rows of 13, with the positions 0 to 38. The two buttons lie far outside,
// so that one number can hold any cursor position.
constexpr i32 Columns = 13, LastKey = i32(Keys.size()) - 1, DeleteKey = LastKey, LeftButton = 1000, RightButton = 1001;
constexpr i32 MostVisible = 8;
constexpr u32 Watched = PadBit::MenuConfirm | PadBit::MenuBack | PadBit::Start | PadBit::Triangle;
constexpr u8 FirstPlainByte = 3;  // the bytes 1 and 2 put an accent on the next letter

bool isDown(SDL_Scancode key) {
    const bool* const keys = SDL_GetKeyboardState(nullptr);
    return keys && keys[key];
}

char* name() { return Game().nameEdit; }
std::size_t nameLength() { return std::strlen(name()); }
// Accent bytes are left out, so an accented letter counts as one.
i32 visibleLength() {
    return i32(std::count_if(name(), name() + nameLength(), [](char c) { return u8(c) >= FirstPlainByte; }));
}

void insert(char c) {
    const std::size_t length = nameLength();
    // Two limits apply: eight visible characters, and room in the buffer for the new character and
    // the closing zero, since accent bytes take space as well.
    if (visibleLength() >= MostVisible || length + 1 >= sizeof GameState::nameEdit) return Menu_Play(Sound::MenuRefuse);
    name()[length] = c;
    name()[length + 1] = 0;  // the buffer may contain the rest of a longer name
    Menu_Play(Sound::MenuMove);
}

bool removeLast() {
    std::size_t length = nameLength();
    if (!length) return false;
    name()[--length] = 0;
    // An accent without its letter would fall on the next one typed, so it is removed along with
    // the letter.
    if (length && u8(name()[length - 1]) < FirstPlainByte) name()[length - 1] = 0;
    return true;
}

i16 commit() {
    // The whole buffer is copied, closing zero included. `cancel` leaves out this step, and so the
    // old name stays.
    std::copy(std::begin(Game().nameEdit), std::end(Game().nameEdit), Game().profileName);
    Game().nameCursor = RightButton;
    Menu_Play(Sound::MenuChoose);
    GameMenu_ClearInput();
    return NameCommitted;
}
i16 cancel() {
    Game().nameCursor = LeftButton;
    Menu_Play(Sound::MenuBack);
    GameMenu_ClearInput();
    return NameCancelled;
}

i16 act(i32 position) {
    if (position == RightButton) return commit();
    if (position == LeftButton) return cancel();
    if (position == DeleteKey) {
        removeLast();
        Menu_Play(Sound::MenuChoose);
    } else {
        insert(Keys[std::size_t(position)]);
    }
    // The cursor follows keyboard typing too, even when `insert` refused the character.
    Game().nameCursor = i16(position);
    return NameBeingTyped;
}

struct FreshKeys {
    bool enter, escape;
};

// Enter, Escape and the buttons in `Watched` are ignored until released if they were held when the screen opened or are pressed with Alt.
FreshKeys updateHeld(u32& tapped) {
    GameGlobals& g = Globals();
    // A button or key stays in the held set until it is released. If Enter opened the screen, it
    // is ignored while down; letting go clears its mark, and the next press counts.
    const u32 held = g.controllers->all.held & Watched;
    const bool enter = isDown(SDL_SCANCODE_RETURN), escape = isDown(SDL_SCANCODE_ESCAPE);
    if (g.nameStarted || isDown(SDL_SCANCODE_LALT) || isDown(SDL_SCANCODE_RALT)) {
        g.nameStarted = 0;
        g.nameHeldButtons |= held;
        g.nameReturnHeld |= enter;
        g.nameEscapeHeld |= escape;
    }
    g.nameHeldButtons &= held;
    g.nameReturnHeld &= enter;
    g.nameEscapeHeld &= escape;
    // Changes the caller's value, so `usePad` does not see the ignored buttons.
    tapped &= ~g.nameHeldButtons;
    return {enter && !g.nameReturnHeld, escape && !g.nameEscapeHeld};
}

i32 positionOf(int key) {  // key: scancode. Returns an index in `Keys`; -1: none
    if (key >= SDL_SCANCODE_A && key <= SDL_SCANCODE_Z) return key - SDL_SCANCODE_A;
    if (key == SDL_SCANCODE_SPACE) return i32(Keys.find('_'));
    if (key == SDL_SCANCODE_0) return i32(Keys.find('0'));
    // '0' comes before '1' in `Keys` but after '9' among the scancodes, so it is handled apart.
    // Key 3 gives 27 + 2 = 29.
    if (key >= SDL_SCANCODE_1 && key <= SDL_SCANCODE_9) return i32(Keys.find('1')) + key - SDL_SCANCODE_1;
    return key == SDL_SCANCODE_BACKSPACE ? DeleteKey : -1;
}

// Types the keys that were pressed since the last frame, so that fast typing loses no letter.
bool typeKeys() {
    bool typed = false;
    while (const int key = Input_TakeTypedKey()) {
        const i32 position = positionOf(key);
        // Keys without a place in the grid are taken from the queue and dropped. The result of
        // `act` can be ignored below, because `positionOf` does not return a button's position.
        if (position < 0) continue;
        act(position);
        typed = true;
    }
    return typed;
}

// Moves by one column or by a row of 13 and then repairs the target. Up from 'A' gives -13 and
// down from 30 gives 43, both of which lead to the right button. Left from the left button gives
// 999 and so the last key; right from the right button gives 1002 and so 'A'.
i32 moved(i32 cursor, u32 tapped) {
    const auto pressed = [tapped](u32 button) { return (tapped & button) != 0; };
    const i32 target = cursor - Columns * pressed(PadBit::Up) + Columns * pressed(PadBit::Down) - pressed(PadBit::Left) + pressed(PadBit::Right);
    if (target < 0) return RightButton;
    if (target <= LastKey) return target;
    // 500 separates the two origins: from the grid the target is at most 52, from the buttons at
    // least 986.
    if (target < 500) return RightButton;
    if (target < LeftButton) return LastKey;
    return target > RightButton ? 0 : target;
}

i16 usePad(u32 tapped) {
    i16& cursor = Game().nameCursor;
    // A direction takes precedence, so a confirm pressed in the same frame is not acted on.
    if (tapped & (PadBit::Up | PadBit::Down | PadBit::Left | PadBit::Right)) {
        cursor = i16(moved(cursor, tapped));
        Menu_Play(Sound::MenuMove);
    } else if (tapped & PadBit::Start) {
        if (cursor == LeftButton) return cancel();
        cursor = LeftButton;
        Menu_Play(Sound::MenuMove);
    } else if (tapped & PadBit::MenuBack) {
        if (removeLast()) Menu_Play(Sound::MenuDelete);
    } else if (tapped & PadBit::MenuConfirm) {
        return act(cursor);
    }
    return NameBeingTyped;
}

void draw(i32 doneText) {
    GameGlobals& g = Globals();
    const i32 cursor = Game().nameCursor;
    // Counted in whole frames, so that the blinking does not speed up at 60 frames a second. Bit 0
    // switches the cursor's colour, bit 1 the underscore behind the name.
    if (isWholeFrame()) ++g.nameBlink;
    const u32 blink = g.nameBlink & 1 ? TextColour::White : TextColour::Orange;
    const auto colourAt = [&](i32 position) { return position == cursor ? blink : u32(TextColour::Orange); };
    u32* const ot = Game().drawBuffer->menuOtEntry;

    for (i32 i = 0; i <= LastKey; ++i) {
        const char key[] = {Keys[std::size_t(i)], 0};
        // 'P' has index 15, thus column 2 and row 1: x = 116 + 44 = 160, y = 88 + 18 = 106.
        const i32 x = 116 + 22 * (i % Columns), y = 88 + 18 * (i / Columns);
        Font_DrawString(key, x, y, Font::Big, colourAt(i));
        if (i == cursor) Menu_DrawHighlight({i16(x - 3), i16(y - 1), 22, 18}, 0, ot);
    }
    Font_DrawString(Text_LookupString(Text::EnterName), 256, 44, Font::Big, TextColour::AlignCentre);
    Font_DrawString(name(), 192, 68, Font::Big, TextColour::White);
    const i32 end = Widescreen_ScaleAbout(192 + Font_MeasureAll(name(), Font::Big), 192);
    if ((g.nameBlink & 2) && nameLength() <= 15) Font_DrawString("_", end, 68, Font::Big, TextColour::Orange);
    Font_DrawString(Text_LookupString(doneText), 472, 150, Font::Big, colourAt(RightButton) | TextColour::AlignRight);
    Font_DrawString(Text_LookupString(Text::NameCancel), 40, 150, Font::Big, colourAt(LeftButton));
    Prim_AddTranslucentRect({32, 62, 448, 2}, BoxColour::Border, PrimBlend::Add, ot, Game().drawBuffer->primitives);
    Menu_DrawBox({32, 39, 448, 130}, 0, ot);
}
}  // namespace

void NameEntry_Begin() {
    GameGlobals& g = Globals();
    GameState& game = Game();
    std::copy(std::begin(game.profileName), std::end(game.profileName), game.nameEdit);
    // With an existing name the cursor starts on the button that commits, so one confirm keeps it;
    // an empty name starts at 'A'.
    game.nameCursor = *game.nameEdit ? i16(RightButton) : i16(0);
    g.nameHeldButtons = g.controllers->all.held & Watched;
    g.nameReturnHeld = isDown(SDL_SCANCODE_RETURN);
    g.nameEscapeHeld = isDown(SDL_SCANCODE_ESCAPE);
    // Tells the first `updateHeld` to mark once more what is held by then.
    g.nameStarted = 1;
    while (Input_TakeTypedKey()) {}  // drops keys that were pressed before the screen opened
}

i16 NameEntry_Run(i32 doneText) {
    i16& cursor = Game().nameCursor;
    // Moves a cursor from the gap between grid and buttons onto the last key, since `act` uses it
    // as an index in `Keys`.
    if (cursor > LastKey && cursor < LeftButton) cursor = i16(LastKey);
    draw(doneText);
    u32 tapped = Globals().controllers->all.pressed;
    const FreshKeys keys = updateHeld(tapped);
    // Comes before the test for Enter, so letters typed in the same frame are part of the
    // committed name.
    const bool typed = typeKeys();
    if (keys.enter) return commit();
    if (keys.escape) return cancel();
    // After typing, the pad is left out for this frame, so a key that also counts as a button does
    // not act twice.
    return typed ? i16(NameBeingTyped) : usePad(tapped);
}
