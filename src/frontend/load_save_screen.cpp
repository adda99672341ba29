/*
 * Shows the adventure profiles in two columns, either to load one or to save the running adventure
 * over one. Both uses share the slide, the current row and `frame`, which steers and draws until
 * the slide has ended. Loading then goes through `leave` to a hub or a new adventure, while saving
 * stores the profile and closes the menu. Before another adventure is replaced, `s_asks` holds the
 * screen open for a second confirm.
 */
#include "frontend/load_save_screen.h"

#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/ids/sound.h"
#include "core/ids/text.h"
#include "game/draw/font.h"
#include "game/draw/menu/main_menu.h"
#include "game/draw/menu/screen_slide.h"
#include "game/draw/menu_box.h"
#include "game/engine/card_flow.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_menu.h"
#include "game/engine/game_text.h"
#include "game/engine/menu_block.h"
#include "game/engine/slots_save.h"
#include "game/engine/sound.h"
#include "states/load_save.h"

#include <utility>

using namespace ids;

namespace {
constexpr i32 Columns = 2, SaveAction = 1;

ScreenSlide& slide() { return Menu_Block().screens.loadSave; }
i32& row() { return LoadSave_State().currentRow; }

// ---- saving from a running adventure

bool saves() { return LoadSave_State().kind == LoadSaveKind::SaveAdventure; }
bool s_asks;  // whether the adventure in the chosen place may go

// The adventure's own place can be overwritten without a question. So can a place whose profile
// has a negative character, or any place while there is no save buffer.
bool isAnotherAdventure() {
    const SaveRecord* const saved = Globals().slotsSaveBuffer;
    return row() != LoadSave_State().played && saved && saved->profile[row()].character >= 0;
}

void store() { LoadSave_State().result = SlotsSave_StoreProfile(u32(row())) ? SaveResult::Begun : SaveResult::Refused; }

const char* title() { return !saves() ? "Choose an Adventure save" : s_asks ? "Replace this Adventure?" : "Save this Adventure"; }

// ---- the pad

void steer(u32 tapped) {
    const i32 before = row();
    // Bit 0 of the row is the column and bit 1 the line, so rows go from 0 to 3: Down from row 1
    // gives 3, and Down again changes nothing.
    if (tapped & PadBit::Left) row() &= ~1;
    if (tapped & PadBit::Right) row() |= 1;
    if (tapped & PadBit::Up) row() &= ~2;
    if (tapped & PadBit::Down) row() |= 2;
    if (row() != before) {
        // The question was about the place just left.
        s_asks = false;
        Sound_PlayEffectDefault(Sound::MenuMove, SoundPlain);
    }
    if (!(tapped & (PadBit::MenuConfirm | PadBit::MenuBack))) return;
    const bool forward = tapped & PadBit::MenuConfirm;
    // Returns before `s_asks` changes, so an open question stays open; back still works.
    if (forward && !Globals().memcardReady) return;  // the card is busy
    Sound_PlayEffectDefault(forward ? Sound::MenuChoose : Sound::MenuBack, SoundPlain);
    // `asked` is the old value of `s_asks`. The first confirm on another adventure turns the
    // question on and stays; the second finds it on, turns it off and leaves forward. Back during
    // the question only withdraws it, and a further back leaves the screen.
    const bool asked = std::exchange(s_asks, forward && !s_asks && saves() && isAnotherAdventure());
    if (s_asks || (asked && !forward)) return;
    Slide_Leave(slide(), forward);
}

void drawProfile(i32 profile, i32 offset) {
    constexpr i32 Left = 26, Top = 50, StepX = 234, StepY = 67, Width = 226, Height = 60;
    const i32 x = Left + profile % Columns * StepX + offset, y = Top + profile / Columns * StepY;
    const std::string text = SlotsSave_FormatSummary(u32(profile));
    const bool selected = profile == row();
    Font_DrawString(text.c_str(), x + Width / 2, y + 22, Font::Credits, (selected ? TextColour::White : TextColour::Orange) | u32(TextColour::AlignCentre));
    u32* const ot = Game().drawBuffer->menuOtEntry;
    if (selected) Menu_DrawHighlight({i16(x + 3), i16(y + 2), Width - 6, Height - 4}, 0, ot);
    Menu_DrawBox({i16(x), i16(y), Width, Height}, BoxStyle::NoShadow, ot);
}

void leave(bool forward) {
    if (!forward) return MainMenu_Open();
    // A place that can't be loaded starts a new adventure. The hub is read only after a successful
    // load.
    if (!SlotsSave_LoadProfile(u32(row()))) return MainMenu_NewAdventure();
    MainMenu_StartRace(Globals().adventure.hubLevel);
}

void frame(GameMenu* menu) {
    if (Slide_Step(slide())) {
        if (!saves()) return leave(slide().forward);
        if (slide().forward) store();
        return GameMenu_Close(menu);
    }
    if (Slide_IsOpen(slide())) steer(Globals().playerTapped[0]);
    GameMenu_ClearInput();
    const i32 offset = Slide_Offset(slide());
    Font_DrawString(title(), 256 + offset, 20, Font::Big, TextColour::AlignCentre);
    for (i32 profile = 0; profile < i32(ProfileCount); ++profile) drawProfile(profile, offset);
}
}  // namespace

// Sets neither mode nor row, so both must already be right in the load/save state.
void LoadSaveScreen_Open() {
    Slide_Begin(slide());
    MainMenu_OpenScreen(frame);
}

void LoadSaveScreen_OpenToSave() {
    LoadSaveState& state = LoadSave_State();
    LoadSave_SetMode(LoadSaveKind::SaveAdventure | SaveAction);
    state.currentRow = state.played;
    // Stays None if the player goes back, since only a forward leave calls `store`.
    state.result = SaveResult::None;
    s_asks = false;
    Slide_Begin(slide());
    GameMenu_Open(GameMenu_Build(MenuDepth::Top, {.flags = MenuFlag::CallbackOnly | MenuFlag::OverScene, .onEvent = frame}, {}));
}
