/*
 * Lists the ghosts on the card in two columns, so that the player can race one, watch one or save
 * a new one among them. Both entry points set the mode first, which `isSaving` reads, and then
 * share `open`. From there `frame` runs the screen: the pad counts only while the slide is open,
 * and `leave` decides where to go once the slide has ended.
 */
#include "frontend/ghost_list_screen.h"

#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/ids/sound.h"
#include "core/ids/text.h"
#include "game/draw/font.h"
#include "game/draw/hud/race_exit.h"
#include "game/draw/menu/main_menu.h"
#include "game/draw/menu/screen_slide.h"
#include "game/draw/menu/slot_entries.h"
#include "game/draw/menu/track_select.h"
#include "game/draw/menu_box.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_menu.h"
#include "game/engine/game_text.h"
#include "game/engine/menu_block.h"
#include "game/engine/sound.h"
#include "states/ghost_catalogue.h"
#include "states/load_save.h"
#include "states/race_recording.h"
#include "states/records.h"
#include "states/viewer.h"

#include <algorithm>
#include <iterator>

using namespace ids;

namespace {
constexpr i32 Columns = 2;

ScreenSlide& slide() { return Menu_Block().screens.loadSave; }
i16& row() { return Globals().ghostLoadIndex; }
i32 count() { return Globals().card.listedCount; }
bool isSaving() { return LoadSave_State().kind == LoadSaveKind::SaveGhost; }
// A full list gets no extra place, so saving then has to replace a listed ghost.
i32 rowCount() { return isSaving() ? std::min<i32>(count() + 1, std::size(Globals().card.listed)) : count(); }  // and a place for the new one
bool canBeChosen(i32 ghost) { return !g_viewer.active || GhostSelection_Test(ghost); }

// A step past either end is dropped without a sound: with 5 rows, Down from row 3 would give 5, so
// the row stays 3.
void moveBy(i32 step) {
    const i32 next = row() + step;
    if (next < 0 || next >= rowCount()) return;
    row() = i16(next);
    Sound_PlayEffectDefault(Sound::MenuMove, SoundPlain);
}

void steer(u32 tapped) {
    // Left and right stay within one line of the list: from row 3 the step is -1 to row 2, from
    // row 2 it is 0.
    if (tapped & PadBit::Left) moveBy(-(row() % Columns));
    if (tapped & PadBit::Right) moveBy(1 - row() % Columns);
    if (tapped & PadBit::Up) moveBy(-Columns);
    if (tapped & PadBit::Down) moveBy(Columns);
    if (!(tapped & (PadBit::MenuConfirm | PadBit::MenuBack))) return;
    const bool forward = tapped & PadBit::MenuConfirm, refused = forward && !canBeChosen(row());
    Sound_PlayEffectDefault(refused ? Sound::MenuRefuse : forward ? Sound::MenuChoose : Sound::MenuBack, SoundPlain);
    if (!refused) Slide_Leave(slide(), forward);
}

void draw(i32 offset) {
    constexpr i32 Left = 50, Top = 34, StepX = 212, StepY = 44;
    const i32 title = isSaving() ? i32(Text::NameSave) : g_viewer.active ? ClientText::GhostReplay : ClientText::ChallengeGhost;
    Font_DrawString(Text_LookupString(title), 256 + offset, 10, Font::Big, TextColour::AlignCentre);
    for (i32 i = 0; i < rowCount(); ++i) {
        const bool usable = canBeChosen(i);
        // The entry is null both for the new place and for a ghost that can't be chosen; the last
        // two flags tell these cases apart.
        const GhostRow ghost = {i < count() && usable ? &Globals().card.listed[i] : nullptr, GhostSelection_Test(i), i >= count(), !usable};
        Ghost_DrawEntry(ghost, Left + i % Columns * StepX + offset, Top + i / Columns * StepY, i == row(), BoxStyle::NoShadow);
    }
}

bool selectRecording() {
    const GhostEntry& ghost = Globals().card.listed[row()];
    char name[20];
    MemCard_GhostFileName(name, ghost);
    Globals().characterIds[0] = ghost.character;
    return Recording_Select(name, Game().chosenLevel, ghost.character);
}

void leaveSaving(bool forward) {
    // The place after the last ghost has nothing to replace, so -1 is passed for it.
    if (forward) Ghost_StoreInPlaceOf(row() < count() ? row() : -1);
    row() = -1;
    RaceExit_OpenMenu(Game());
}

void leave(bool forward) {
    if (isSaving()) return leaveSaving(forward);
    // Without the viewer, `row` keeps the chosen index while the race starts. In the viewer, a
    // recording that can't be selected leads back to the track selection.
    if (!forward || (g_viewer.active && !selectRecording())) return TrackSelect_Enter();
    MainMenu_StartRace(Game().chosenLevel);
}

void frame(GameMenu*) {
    if (Slide_Step(slide())) return leave(slide().forward);
    if (Slide_IsOpen(slide())) steer(Globals().playerTapped[0]);
    GameMenu_ClearInput();
    draw(Slide_Offset(slide()));
}

void open() {
    row() = 0;
    Slide_Begin(slide());
    MainMenu_OpenScreen(frame);
}
}  // namespace

bool GhostListScreen_Open() {
    // Reset before the early returns, so that a false result leaves no ghost chosen.
    row() = -1;
    RecordKey key;
    if (!g_viewer.active && Records_SelectStore(key)) return false;  // that store keeps one ghost for each kind of race
    LoadSave_SetMode(LoadSaveKind::ChooseGhost);
    if (!count()) return false;
    open();
    return true;
}

void GhostListScreen_OpenToSave() {
    constexpr i32 Save = 1;
    LoadSave_SetMode(LoadSaveKind::SaveGhost | Save);
    GhostCatalogue_SelectTrack(Game().levelId);
    open();
}
