/*
 * Runs a two-column list of a track's ghosts, in which one is raced against, watched, deleted or
 * replaced by a new one. Both ways in set the load/save mode and then share open(), which hands
 * frame() to the main menu as a callback. frame() moves the slide, passes input to the current
 * step while the slide is open, and then draws. The step decides whether input steers the list,
 * answers a question or is ignored while the card works. The selected row lives in a global of the
 * game, not in this screen's own state.
 */
#include "menu/pages/ghost_list_screen.h"

#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/ids/sound.h"
#include "core/ids/text.h"
#include "game/engine/cards/memory_card.h"
#include "game/engine/cards/saved_games.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/sound/sound.h"
#include "game/engine/text/game_text.h"
#include "menu/game_menu.h"
#include "menu/menu_block.h"
#include "menu/menu_sound.h"
#include "menu/pages/load_save.h"
#include "menu/pages/page_list.h"
#include "menu/screens/main_menu.h"
#include "menu/screens/screen_slide.h"
#include "menu/screens/slot_entries.h"
#include "menu/screens/track_select.h"
#include "menu/text/ui_text.h"
#include "states/ghost_catalogue.h"
#include "states/race_recording.h"
#include "states/records.h"
#include "states/viewer.h"

#include <algorithm>
#include <iterator>

using namespace ids;

namespace {
constexpr i32 Columns = 2;

// Choose leads to a question or, for a new ghost, straight to the card. Busy ends in Choose or
// Failed, and Failed goes back to Choose once it is dismissed.
enum class Step { Choose, AskDelete, AskReplace, Busy, Failed };
struct {
    Step step;
    bool isLeaving;  // true: the screen closes once the ghost is stored
} s_screen;

ScreenSlide& slide() { return Menu_Block().screens.loadSave; }
i16& row() { return Globals().ghostLoadIndex; }
i32 count() { return Card_State().listedCount; }
bool isSaving() { return LoadSave_State().kind == LoadSaveKind::SaveGhost; }
// when a ghost is saved, the list has one more row for it, unless the list is full
i32 rowCount() { return isSaving() ? std::min<i32>(count() + 1, std::size(Card_State().listed)) : count(); }
// With the viewer active, a ghost must pass the selection test; otherwise no row is ruled out, not
// even the one for the new ghost.
bool canBeChosen(i32 ghost) { return !g_viewer.active || GhostSelection_Test(ghost); }

// Saving lists the ghosts of the level in play, choosing those of the level picked in the menu.
void listGhosts() { GhostCatalogue_SelectTrack(isSaving() ? Game().levelId : Game().chosenLevel); }

void go(Step step, Sound::Type sound) {
    s_screen.step = step;
    Menu_Play(sound);
}

// A move past either end is dropped without a sound instead of wrapping round. With 3 rows, Down
// from row 1 aims at row 3 and does nothing.
void moveBy(i32 step) {
    const i32 next = row() + step;
    if (!step || next < 0 || next >= rowCount()) return;
    row() = i16(next);
    Menu_Play(Sound::MenuMove);
}

void leaveScreen(bool forward) {
    Menu_Play(forward ? Sound::MenuChoose : Sound::MenuBack);
    Slide_Leave(slide(), forward);
}

// Shows "Saving" while the card stores or deletes a ghost, or an error if the request wasn't accepted.
void await(bool isAccepted, bool isLeaving) {
    s_screen.isLeaving = isLeaving;
    go(isAccepted ? Step::Busy : Step::Failed, isAccepted ? Sound::MenuChoose : Sound::MenuRefuse);
}

// A row beyond the stored ghosts stands for the new one and is passed as -1, since it has no ghost
// to replace.
void save() { await(Ghost_StoreInPlaceOf(row() < count() ? row() : -1), true); }

// Without a ready card even a ghost to race is refused. When saving, an occupied row asks first,
// while the new row is stored at once.
void choose() {
    if (!canBeChosen(row()) || !Globals().memcardReady) return Menu_Play(Sound::MenuRefuse);
    if (!isSaving()) return leaveScreen(true);
    if (row() < count()) return go(Step::AskReplace, Sound::MenuChoose);
    save();
}

void askToDelete() {
    if (row() < count() && Globals().memcardReady) go(Step::AskDelete, Sound::MenuChoose);
}

void steerList(u32 tapped) {
    // Left aims at column 0 and Right at column 1. In row 3 the column is 3 % 2 = 1, so Left moves
    // by -1 to row 2; a second Left moves by 0, which moveBy() ignores.
    if (tapped & PadBit::Left) moveBy(-(row() % Columns));
    if (tapped & PadBit::Right) moveBy(1 - row() % Columns);
    if (tapped & PadBit::Up) moveBy(-Columns);
    if (tapped & PadBit::Down) moveBy(Columns);
    // The directions are handled first, so a button tapped in the same frame acts on the row just
    // reached.
    if (tapped & PageKey::Square) return askToDelete();
    if (tapped & PageKey::Confirm) return choose();
    if (tapped & PageKey::Back) leaveScreen(false);
}

void steerQuestion(u32 tapped) {
    if (tapped & PageKey::Back) return go(Step::Choose, Sound::MenuBack);
    if (!(tapped & PageKey::Confirm)) return;
    if (s_screen.step == Step::AskReplace)
        save();
    else
        await(MemCardFlow_DeleteGhost(row()), false);
}

void awaitCard() {
    const GameGlobals& g = Globals();
    // saveStored is looked at once the card is ready again; until then the request is still
    // running.
    if (!g.memcardReady) return;
    if (!g.saveStored) return go(Step::Failed, Sound::MenuRefuse);
    // The list must be read again before its rows are counted, because the card's content has
    // changed.
    listGhosts();
    s_screen.step = Step::Choose;
    // A stored ghost closes the screen forwards. A deletion closes it backwards if the list is now
    // empty, which can't happen while saving, as the new ghost's row remains.
    if (s_screen.isLeaving || !rowCount()) return leaveScreen(s_screen.isLeaving);
    // Keeps the selection inside the shorter list: after row 2 of 3 is deleted, two rows are left
    // and row 1 is selected.
    row() = i16(std::clamp<i32>(row(), 0, rowCount() - 1));
}

void steer(u32 tapped) {
    switch (s_screen.step) {
    case Step::Choose: return steerList(tapped);
    case Step::Busy: return awaitCard();
    case Step::Failed:
        if (tapped & (PageKey::Confirm | PageKey::Back)) go(Step::Choose, Sound::MenuBack);
        return;
    default: return steerQuestion(tapped);
    }
}

void drawQuestion() {
    switch (s_screen.step) {
    case Step::AskDelete: return UiText_DrawNoticeBox("Delete this ghost?", "It can't be undone.", nullptr, nullptr, "*: DELETE   ^: CANCEL");
    case Step::AskReplace: return UiText_DrawNoticeBox("Replace this ghost?", "The new one takes its place.", nullptr, nullptr, "*: REPLACE   ^: CANCEL");
    case Step::Busy: return UiText_DrawNoticeBox(nullptr, "Saving", nullptr, nullptr, nullptr);
    case Step::Failed: return UiText_DrawNoticeBox("The memory card could not be written", "Your ghosts are as they were.", nullptr, nullptr, "*: OK");
    default: return;
    }
}

const char* footer() {
    if (g_viewer.active) return canBeChosen(row()) ? "*: WATCH   [: DELETE   ^: BACK" : "[: DELETE   ^: BACK";
    if (row() < count()) return isSaving() ? "*: REPLACE   [: DELETE   ^: BACK" : "*: RACE   [: DELETE   ^: BACK";
    return "*: SAVE   ^: BACK";
}

void draw(i32 offset) {
    constexpr i32 Left = 50, Top = 34, StepX = 212, StepY = 44;
    drawQuestion();
    // The footer waits until the slide is at rest, and gives way to the footer of a question.
    if (!offset && s_screen.step == Step::Choose) PageList_DrawFooter(footer());
    const i32 title = isSaving() ? ClientText::SaveGhost : g_viewer.active ? ClientText::GhostReplay : ClientText::ChallengeGhost;
    Font_DrawString(Text_LookupString(title), 256 + offset, 10, Font::Big, TextColour::AlignCentre);
    for (i32 i = 0; i < rowCount(); ++i) {
        const bool usable = canBeChosen(i);
        // The new ghost's row and ghosts that the viewer can't use are drawn without an entry; the
        // last two flags tell them apart.
        const GhostRow ghost = {i < count() && usable ? &Card_State().listed[i] : nullptr, GhostSelection_Test(i), i >= count(), !usable};
        Ghost_DrawEntry(ghost, Left + i % Columns * StepX + offset, Top + i / Columns * StepY, i == row(), BoxStyle::NoShadow);
    }
}

// Finds the recording by the ghost's file name and gives the first character slot the ghost's
// character. On false, leave() returns to track select instead of starting a race.
bool selectRecording() {
    const GhostEntry& ghost = Card_State().listed[row()];
    char name[20];
    MemCard_GhostFileName(name, ghost);
    Globals().characterIds[0] = ghost.character;
    return Recording_Select(name, Game().chosenLevel, ghost.character);
}

void leaveSaving() {
    // Puts back the value that GhostListScreen_Open begins with, so the chosen list row doesn't
    // outlast the screen.
    row() = -1;
    RaceMenu_Open();
}

void leave(bool forward) {
    if (isSaving()) return leaveSaving();
    if (!forward || (g_viewer.active && !selectRecording())) return TrackSelect_Enter();
    MainMenu_StartRace(Game().chosenLevel);
}

void frame(GameMenu*) {
    if (Slide_Step(slide())) return leave(slide().forward);
    if (Slide_IsOpen(slide())) steer(Globals().playerTapped[0]);
    // Has to follow steer(), which still reads this frame's taps.
    GameMenu_ClearInput();
    draw(Slide_Offset(slide()));
}

void open() {
    // Zeroed state means Step::Choose, the first enumerator, so that one must stay first.
    s_screen = {};
    row() = 0;
    Slide_Begin(slide());
    MainMenu_OpenScreen(callback<frame>, "ghosts");
}
}  // namespace

bool GhostListScreen_Open() {
    // Set before the early returns, so that no row is selected when the screen doesn't open.
    row() = -1;
    RecordKey key;
    // In the fast class and on custom tracks, a time trial has at most one saved ghost, so there is no choice.
    if (!g_viewer.active && Records_SelectStore(key)) return false;
    LoadSave_SetMode(LoadSaveKind::ChooseGhost);
    if (!count()) return false;
    open();
    return true;
}

void GhostListScreen_OpenToSave() {
    constexpr i32 Save = 1;
    LoadSave_SetMode(LoadSaveKind::SaveGhost | Save);
    // Needs the mode set above, by which listGhosts() picks the level.
    listGhosts();
    open();
}
