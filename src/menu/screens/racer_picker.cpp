/*
 * Lets a single player change racers in a hub while the kart is held still. A frame draws the grid
 * and then gives the buttons either to the grid or, while editing, to the setup rows of the marked
 * racer. Going back releases the kart, while a successful swap closes the menu and leaves the kart
 * held. A caller's `whenBack` isn't run from inside the menu: leaving sets a flag, and
 * RacerPicker_WatchKey makes the call once no menu is active.
 */
#include "menu/screens/racer_picker.h"

#include "ap/asks.h"
#include "ap/content/hub_travel.h"
#include "ap/contract/seed.h"
#include "ap/runtime/characters.h"
#include "core/ids/character.h"
#include "core/ids/icon.h"
#include "core/ids/kart.h"
#include "core/ids/pad.h"
#include "core/ids/text.h"
#include "core/log.h"
#include "game/asks/kart_limits.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/text/game_text.h"
#include "game/world/dev/dev_screen.h"
#include "game/world/kart/kart_queries.h"
#include "game/world/kart/kart_states.h"
#include "menu/game_menu.h"
#include "menu/menu_sound.h"
#include "menu/screens/kart_setup.h"
#include "menu/text/ui_text.h"
#include "psx/pad/controls.h"

#include <string>
#include <utility>

using namespace ids;

namespace {
constexpr i32 Columns = 8, Middle = 256;

struct {
    i32 character;  // the marked racer
    i32 chain;      // marked row (CapabilityChain) while `isEditing`; -1: none
    bool isEditing;
    GaugeState gauges;
    u32 told;  // bit set of racers whose missing portrait was logged
    void (*whenBack)();
    bool goesBack;  // true: `whenBack` is called when the menu has closed
} s_picker;

// Racer 9, for example, is in column 1 of row 1, so its cell starts at x 18 + 60 = 78 and y 26 +
// 48 = 74.
ScreenRect cellOf(i32 character) {
    constexpr i16 Left = 18, Top = 26, StepX = 60, StepY = 48;
    return {i16(Left + character % Columns * StepX), i16(Top + character / Columns * StepY), 56, 44};
}

// Undoes the held state that RacerPicker_Open gave the kart; closing the menu without this leaves
// the kart standing.
void leave(GameMenu* menu) {
    GameMenu_Close(menu);
    if (Driver* const kart = Game().drivers[0]) kart->steps[DriverSlot::EnterState] = callback<Driver_EnterDrivingState>;
}

// Each step starts from `before`, so with several directions pressed at once the last one that
// applies wins and they don't add up.
void move(u32 tapped) {
    const i32 before = s_picker.character, row = before / Columns * Columns;
    // Wraps within the row: from racer 8, (8 + 7) % 8 = 7 leads to racer 15. This needs rows that
    // are full.
    if (tapped & PadBit::Left) s_picker.character = row + (before + Columns - 1) % Columns;
    if (tapped & PadBit::Right) s_picker.character = row + (before + 1) % Columns;
    // Up and down share one step, which holds as long as the racers fill two rows: one row on,
    // with wrapping, is then also one row back.
    if (tapped & (PadBit::Up | PadBit::Down)) s_picker.character = (before + Columns) % CharacterCount;
    if (s_picker.character != before) Menu_Play(Sound::MenuMove);
}

void choose(GameMenu* menu) {
    const i32 character = s_picker.character;
    // Confirming the racer already in use changes nothing, so it counts as leaving and the player
    // drives on.
    if (character == Globals().characterIds[0]) return leave(menu);
    if (!ApCharacter_IsAvailable(character)) return Menu_Play(Sound::MenuRefuse);
    // The swap can still be refused for an available racer; the menu then stays open and nothing
    // is remembered.
    if (!ApCharSwap_Swap(character, "character picker")) return Menu_Play(Sound::MenuRefuse);
    Menu_Play(Sound::MenuChoose);
    ApCharacter_Remember(character);
    GameMenu_Close(menu);  // the kart doesn't drive on, since the hub loads anew
}

void steer(GameMenu* menu, u32 tapped) {
    constexpr u32 Edit = PadBit::Square | PadBit::SquareCopy;
    if (s_picker.isEditing) {
        s_picker.chain = KartSetup_Steer(s_picker.character, s_picker.chain, tapped);
        if (!(tapped & PadBit::MenuBack)) return;
        // Back ends the editing but not the menu. `chain` keeps its value, so the next edit
        // resumes on that row, even for another racer.
        s_picker.isEditing = false;
        return Menu_Play(Sound::MenuBack);
    }
    move(tapped);
    if (tapped & PadBit::MenuConfirm) return choose(menu);
    // A racer without an unlocked chain has nothing to edit, and the button does nothing; draw()
    // leaves out the prompt by the same test.
    if ((tapped & Edit) && ApCap_UnlockedChainMask(s_picker.character)) {
        s_picker.isEditing = true;
        return Menu_Play(Sound::MenuChoose);
    }
    if (!(tapped & PadBit::Triangle)) return;
    Menu_Play(Sound::MenuBack);
    leave(menu);
    // The pointer turns into a bool: with no callback the flag stays false, and the player simply
    // drives on.
    s_picker.goesBack = s_picker.whenBack;
}

void ApCharSwap_WarnPortraitMissing(i32 character) {
    // Keeps the log to one line per racer, since drawing comes here every frame. Racer 3 uses bit
    // 3, so racer numbers must stay below 32.
    if (s_picker.told >> character & 1) return;
    s_picker.told |= 1u << character;
    ApLog_Print("[AP CHARSWAP] portrait for racer %d (iconID %d) is not resident in this hub's icon table; drawing the name instead\n", character,
                CharacterTable[std::size_t(character)].portrait);
}

void drawRacer(i32 character) {
    constexpr i32 FullSize = 4096, Margin = 6;
    constexpr u32 Bright = 0x808080, Dark = 0x404040;
    const ScreenRect cell = cellOf(character);
    const bool isOpen = ApCharacter_IsAvailable(character), isMarked = character == s_picker.character;
    // 0x808080 shows a texture at its own brightness and 0x404040 at half, which marks the racers
    // that can't be chosen.
    const u32 tint = isOpen ? Bright : Dark;
    const IconColours colours = {{tint, tint, tint, tint}};
    PrimArena& arena = Game().drawBuffer->primitives;
    if (isMarked) Menu_DrawBoxBorder(cell, 3, 3, BoxColour::Grey, BoxStyle::NoFill, Game().textOtEntry);
    if (const IconEntry* const portrait = Game().iconTable[CharacterTable[std::size_t(character)].portrait]) {
        Prim_AddIconGT4(portrait, cell.x + Margin, cell.y + Margin, arena, Game().textOtEntry, colours, 0, FullSize);
    } else {
        ApCharSwap_WarnPortraitMissing(character);
        UiText_DrawClipped(Character_DisplayName(character), {cell.x + cell.width / 2, cell.y + 18, cell.width - Margin, Font::Small,
                                                              (isOpen ? TextColour::White : TextColour::Grey) | u32(TextColour::AlignCentre)});
    }
    // Added after the portrait and the border so that it lies behind them.
    Menu_DrawBox(cell, BoxStyle::NoShadow, Game().textOtEntry);
}

void draw() {
    const bool mayEdit = ApCap_UnlockedChainMask(s_picker.character);
    const std::string prompt = s_picker.isEditing ? "LEFT/RIGHT: CHANGE   ^: BACK" : std::string("*: CONFIRM") + (mayEdit ? "   [: EDIT" : "") + "   ^: BACK";
    const u32 centred = TextColour::AlignCentre;
    Font_DrawString(Text_LookupString(Text::SelectCharacter), Middle, 6, Font::Big, TextColour::Orange | centred);
    Font_DrawString(UiText_MapPadGlyphs(prompt).c_str(), Middle, 204, Font::Small, TextColour::White | centred);
    for (i32 character = 0; character < CharacterCount; ++character) drawRacer(character);
    // `chain` outlives the editing, so it is replaced by -1 here or a row would stay marked.
    KartSetup_DrawStatRow(s_picker.character, 126, s_picker.isEditing ? s_picker.chain : -1, s_picker.gauges);
    Menu_DrawBox({6, 2, 500, 214}, BoxStyle::NoShadow | BoxStyle::Opaque, Game().textOtEntry);
}

void frame(GameMenu* menu) {
    const u32 tapped = Globals().playerTapped[0];
    GameMenu_ClearInput();
    // Draws before handling the buttons, so the picture is complete even in the frame that closes
    // the menu; a move shows one frame later.
    draw();
    steer(menu, tapped);
}
}  // namespace

bool RacerPicker_MayOpen(const GameState& game) {
    const Driver* const kart = game.drivers[0];
    return ContentPlan_IsSeedLoaded() && HubTravel_Frame(game).hub >= 0 && game.playerCount == 1 && kart && Kart_IsFree(*kart);
}

// There is no flag for this: the active menu is recognised by its callback, so it can't get out of
// step with the menu itself.
bool RacerPicker_IsOpen() { return Globals().activeMenu && Globals().activeMenu->onEvent == callback<frame>; }

// Needs a kart in drivers[0], which is used without a check; RacerPicker_MayOpen covers that.
void RacerPicker_Open(void (*whenBack)()) {
    // The right side is evaluated before the assignment, so `told` survives and reopening doesn't
    // log the same portraits again.
    s_picker = {
        .character = Globals().characterIds[0], .chain = -1, .isEditing = false, .gauges = {}, .told = s_picker.told, .whenBack = whenBack, .goesBack = false};
    Game().drivers[0]->steps[DriverSlot::EnterState] = callback<Driver_EnterHeldState>;
    DevScreen_NamePage("picker");
    GameMenu_Open(GameMenu_Build(MenuDepth::Top, {.flags = MenuFlag::CallbackOnly | MenuFlag::OverScene, .onEvent = callback<frame>}, {}));
}

void RacerPicker_WatchKey(const GameState& game) {
    // The exchange runs only when no menu is active, so the flag waits until the picker has
    // closed. It is cleared before the call, which therefore happens once and may open the picker
    // again.
    if (!Globals().activeMenu && std::exchange(s_picker.goesBack, false)) return s_picker.whenBack();
    // The shortcut also waits until the hub is ready, which RacerPicker_MayOpen doesn't ask for.
    if (Controls_ShortcutPressed(Shortcut::CharacterPicker) && RacerPicker_MayOpen(game) && HubTravel_Frame(game).ready) RacerPicker_Open();
}
