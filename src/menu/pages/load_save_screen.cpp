/*
 * Lets the player choose, delete, copy or overwrite a saved adventure, and saves the running one
 * with the same screen. `frame` moves the slide, gives the buttons to the handler of the current
 * step and draws. Confirming a slot in the list only starts the slide out; when that ends, `frame`
 * stores the adventure or goes on to the room dialog, which is given `start`. Deleting and copying
 * happen while the screen stays, and the step `Storing` waits for the card. The cursor lives in
 * `LoadSaveState::currentRow`, so other code can set it beforehand.
 */
#include "menu/pages/load_save_screen.h"

#include "ap/runtime/characters.h"
#include "ap/runtime/quenna_shop.h"
#include "core/ids/icon.h"
#include "core/ids/level.h"
#include "core/ids/pad.h"
#include "core/ids/sound.h"
#include "core/ids/text.h"
#include "game/engine/cards/saved_games.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/sound/sound.h"
#include "game/engine/text/game_text.h"
#include "game/world/dev/dev_screen.h"
#include "menu/game_menu.h"
#include "menu/menu_block.h"
#include "menu/menu_sound.h"
#include "menu/pages/load_save.h"
#include "menu/pages/page_list.h"
#include "menu/pages/room_dialog.h"
#include "menu/screens/load_save_icons.h"
#include "menu/screens/main_menu.h"
#include "menu/screens/quenna_shop.h"
#include "menu/screens/screen_slide.h"
#include "menu/screens/slot_entries.h"
#include "menu/screens/start_hub.h"
#include "menu/text/ui_text.h"
#include "solo/rooms.h"
#include "solo/save_connection.h"
#include "solo/save_room.h"
#include "solo/solo.h"

#include <utility>

using namespace ids;

namespace {
constexpr i32 Columns = 2, SaveAction = 1;

// `ChooseCopy` to `AskOverwrite` must stay together, because `draw` tests them as a range.
// `Choose` must stay first, because clearing `s_screen` selects it.
enum class Step { Choose, AskDelete, ChooseCopy, AskCopy, AskOverwrite, Storing, Failed };
struct {
    Step step;
    i32 source;  // profile that is being copied
} s_screen;

ScreenSlide& slide() { return Menu_Block().screens.loadSave; }
i32& row() {  // profile under the cursor; a restored state may hold a wrong number
    i32& row = LoadSave_State().currentRow;
    return row = row < 0 || row >= i32(ProfileCount) ? 0 : row;
}
const AdventureProfile& profile(i32 number) { return g_savedGames->profile[number]; }
bool isUsed(i32 number) { return profile(number).character >= 0; }

// True if the screen is there to save the running adventure, over the picture of its hub.
bool saves() { return LoadSave_State().kind == LoadSaveKind::SaveAdventure; }
void store() { LoadSave_State().result = SlotsSave_StoreProfile(u32(row())) ? SaveResult::Begun : SaveResult::Refused; }

// Bit 0 of the profile's number is its column and bit 1 its line. Down from 1 gives 3; Down once
// more changes nothing and makes no sound.
void moveCursor(u32 tapped) {
    const i32 before = row();
    if (tapped & PadBit::Left) row() &= ~1;
    if (tapped & PadBit::Right) row() |= 1;
    if (tapped & PadBit::Up) row() &= ~2;
    if (tapped & PadBit::Down) row() |= 2;
    if (row() != before) Menu_Play(Sound::MenuMove);
}

void go(Step step, Sound::Type sound) {
    s_screen.step = step;
    Menu_Play(sound);
}

// A negative number means that there is no profile, and it must not reach the unsigned parameter.
bool hasRoom(i32 slot) {
    SaveRoomRecord room;
    return slot >= 0 && SaveRoom_GetSlotRecord(u32(slot), &room) && room.kind != SaveRoomKind::None;
}

void leaveScreen(bool forward) {
    Menu_Play(forward ? Sound::MenuChoose : Sound::MenuBack);
    Slide_Leave(slide(), forward);
}

void chooseToSave(u32 tapped) {
    if (!(tapped & PageKey::Confirm)) return;
    // An adventure with a room that goes to another slot asks about the copy first; if that slot
    // is used, `confirmQuestion` then asks about overwriting. Without a room, the played profile's
    // slot and unused slots need no question.
    const i32 room = SlotsSave_Room().selectedProfile;
    if (hasRoom(room) && row() != room) return go(Step::AskCopy, Sound::MenuChoose);
    if (isUsed(row()) && row() != SlotsSave_PlayedProfile()) return go(Step::AskOverwrite, Sound::MenuChoose);
    leaveScreen(true);
}

void steerList(u32 tapped) {
    constexpr u32 Copy = PadBit::R1;
    moveCursor(tapped);
    // Square deletes in the list of saves, so there it must not count as a Back key. Back is
    // tested before the card, so the player can leave while the card is busy.
    if (tapped & (saves() ? PageKey::Back : PageKey::Back & ~PageKey::Square)) return leaveScreen(false);
    if (!Globals().memcardReady) return;  // saved games are being read or written
    if (saves()) return chooseToSave(tapped);
    if (isUsed(row()) && (tapped & PageKey::Square)) return go(Step::AskDelete, Sound::MenuChoose);
    if (isUsed(row()) && (tapped & Copy)) {
        // Kept apart, because the cursor now moves on to choose the target.
        s_screen.source = row();
        return go(Step::ChooseCopy, Sound::MenuChoose);
    }
    if (tapped & PageKey::Confirm) leaveScreen(true);
}

// The card finishes later: an accepted request waits in `Storing`, a refused one shows the failure
// at once.
void awaitCard(bool isAccepted) { go(isAccepted ? Step::Storing : Step::Failed, isAccepted ? Sound::MenuChoose : Sound::MenuRefuse); }
void copy() { awaitCard(SlotsSave_CopyProfile(u32(s_screen.source), u32(row()))); }

void steerCopy(u32 tapped) {
    moveCursor(tapped);
    if (tapped & PageKey::Back) return go(Step::Choose, Sound::MenuBack);
    if (!(tapped & PageKey::Confirm)) return;
    // A save can't be copied onto itself; the player stays in this step and may choose again.
    if (row() == s_screen.source) return Menu_Play(Sound::MenuRefuse);
    go(Step::AskCopy, Sound::MenuChoose);
}

void confirmQuestion() {
    // Copying onto a used slot takes two answers: the first changes the step to `AskOverwrite`,
    // with which the second gets past this test. While saving, nothing is copied here, since the
    // slide out leads to `store`.
    if (s_screen.step == Step::AskCopy && isUsed(row())) return go(Step::AskOverwrite, Sound::MenuChoose);
    if (saves()) return leaveScreen(true);
    if (s_screen.step == Step::AskDelete)
        awaitCard(SlotsSave_DeleteProfile(u32(row())));
    else
        copy();
}

void steerQuestion(u32 tapped) {
    // Back from a copy returns to the choice of the target, with the source kept. The questions
    // about deleting and saving came from the list and return to it.
    if (tapped & PageKey::Back) return go(s_screen.step == Step::AskDelete || saves() ? Step::Choose : Step::ChooseCopy, Sound::MenuBack);
    if (tapped & PageKey::Confirm) confirmQuestion();
}

void watchCard() {
    if (!Globals().memcardReady) return;
    const bool isPlayed = row() == SlotsSave_Room().selectedProfile;
    // An empty slot at this point means that a delete went through; if it was the selected
    // profile, its connection has to end as well. After a failed delete the slot is still used and
    // the connection stays.
    if (isPlayed && !isUsed(row())) SaveConnection_Leave();
    // News goes before the card's result. It opens another page, which `frame` notices after
    // `steer`.
    if (RoomDialog_HasNews()) return RoomDialog_OpenNews(LoadSaveScreen_Open);
    go(Globals().saveStored ? Step::Choose : Step::Failed, Globals().saveStored ? Sound::MenuChoose : Sound::MenuRefuse);
}

void steer(u32 tapped) {
    switch (s_screen.step) {
    case Step::Choose: return steerList(tapped);
    case Step::ChooseCopy: return steerCopy(tapped);
    case Step::Storing: return watchCard();
    case Step::Failed:
        if (tapped & (PageKey::Confirm | PageKey::Back)) go(Step::Choose, Sound::MenuBack);
        return;
    // The three steps that ask something share one handler.
    default: return steerQuestion(tapped);
    }
}

void drawQuestion() {
    const std::string name(profile(row()).name), slot = "Slot " + std::to_string(row() + 1);
    // While saving, the room is that of the selected profile, otherwise that of the save being
    // copied. Slots are shown counting from 1, so row 0 is called Slot 1.
    const bool keepsRoom = hasRoom(saves() ? SlotsSave_Room().selectedProfile : s_screen.source);
    switch (s_screen.step) {
    case Step::AskDelete:
        return UiText_DrawNoticeBox(("Delete " + slot + " (" + name + ")?").c_str(), "It can't be undone.", nullptr, nullptr, "*: DELETE SAVE   ^: KEEP");
    case Step::AskCopy:
        return UiText_DrawNoticeBox(("Copy this save to " + slot + "?").c_str(), keepsRoom ? "It will use the same room." : "", nullptr, nullptr,
                                    "*: CONFIRM   ^: BACK");
    case Step::AskOverwrite:
        return UiText_DrawNoticeBox(("Replace the existing Adventure in " + slot + "?").c_str(), name.c_str(), "It can't be undone.", nullptr,
                                    "*: CONFIRM   ^: BACK");
    case Step::Storing: return UiText_DrawNoticeBox(nullptr, "Saving", nullptr, nullptr, nullptr);
    case Step::Failed: return UiText_DrawNoticeBox("The Adventure was not saved", "Nothing was changed.", nullptr, nullptr, "*: OK");
    default: return;
    }
}

const char* footer() {
    if (saves()) return "*: SAVE HERE   ^: BACK";
    if (s_screen.step == Step::ChooseCopy) return "*: COPY HERE   ^: CANCEL";
    return isUsed(row()) ? "*: PLAY   [: DELETE   R1: COPY" : "*: NEW ADVENTURE   ^: BACK";
}

// Happens once, since reading the seeds starts a separate program.
void askForSeeds() {
    static bool wereAsked;
    SaveRoomRecord room;
    const bool isSolo = SaveRoom_GetSlotRecord(u32(row()), &room) && room.kind == SaveRoomKind::Solo;
    // `std::exchange` stands last, so the single attempt is used up only when this save has a solo
    // room, no rooms are known yet and no session is stopping.
    if (!isSolo || !Solo_GetRooms().empty() || Solo_GetState() == SoloSessionState::Stopping || std::exchange(wereAsked, true)) return;
    Solo_RunListCommand();
}

void drawRoom() {
    askForSeeds();
    const bool isDamaged = Globals().saveInvalid || Globals().memcardStage == CardStage::Error;
    const std::string summary = isDamaged ? "Saves damaged: OPTIONS > Backups" : Text_FilterDrawable(SaveRoom_SummaryText(u32(row())), 200);
    UiText_DrawClipped(summary, {PageLine::Middle, 186, 440, Font::Small, TextColour::LightBlue | TextColour::AlignCentre, TextMode::Cycle, ScrollSlot::Line1});
}

void draw(i32 offset) {
    constexpr i32 Left = 26, Top = 50, StepX = 234, StepY = 67;
    drawQuestion();
    // Relies on the order of `Step`. `AskDelete` comes before the range, so its title stays the
    // one for choosing.
    const bool isCopying = s_screen.step >= Step::ChooseCopy && s_screen.step <= Step::AskOverwrite;
    const char* const title = saves() ? "Save this Adventure" : isCopying ? "Copy it to which save?" : "Choose an Adventure save";
    Font_DrawString(title, 256 + offset, 20, Font::Big, TextColour::AlignCentre);
    // The footer and the room line don't move with the slide, so they wait until it is at rest. In
    // the other steps the notice box names its own keys.
    if (!offset && (s_screen.step == Step::Choose || s_screen.step == Step::ChooseCopy)) {
        PageList_DrawFooter(footer());
        drawRoom();
    }
    if (!saves()) LoadSave_BirthIcons();
    for (i32 i = 0; i < i32(ProfileCount); ++i)
        SaveSlot_DrawEntry(profile(i), Left + i % Columns * StepX + offset, Top + i / Columns * StepY, i == row(), saves() ? -1 : i, BoxStyle::NoShadow);
    constexpr ScreenRect Everything = {0, 0, 512, 216};  // the whole picture, which is darkened if a hub is behind the screen
    if (saves()) Prim_AddTranslucentRect(Everything, 0, PrimBlend::Half, Game().drawBuffer->menuOtEntry, Game().drawBuffer->primitives);
}

void start(bool isNew) {
    MemCardFlow_ForgetFailure();
    // A profile that can't be loaded is started as a new one. If `isNew` is already set, no load
    // is tried.
    isNew = isNew || !SlotsSave_LoadProfile(u32(row()));
    // True means that the start hub has taken over, so no level may be requested here. Otherwise a
    // new adventure begins in the garage.
    if (isNew && StartHub_Begin()) return;
    if (isNew) return ApLevel_RequestLoad(Level::Garage);
    ApCharSwap_SeatStart();
    // The hub is read from the progress, so the profile must have been loaded by now.
    MainMenu_StartRace(Progress_Adventure().hubLevel);
}

void leave(bool forward) {
    // Both ways leave this screen, so the icons go first. The dialog gets `start` for going on and
    // `LoadSaveScreen_Open` for coming back.
    LoadSave_KillIcons();
    if (!forward) return MainMenu_Open();
    RoomDialog_Open(u32(row()), start, LoadSaveScreen_Open);
}

void frame(GameMenu* menu) {
    // True once the screen has slid out. Saving begins only here and only for a confirmed slot;
    // after Back, `store` isn't called and `result` stays `None`.
    if (Slide_Step(slide())) {
        if (!saves()) return leave(slide().forward);
        if (slide().forward) store();
        return GameMenu_Close(menu);
    }
    // Buttons count only while the slide is open, so a second press can't act on a screen that is
    // already leaving.
    if (Slide_IsOpen(slide())) steer(Globals().playerTapped[0]);
    if (!(menu->onEvent == callback<frame>)) return LoadSave_KillIcons();  // `steer` has opened another page
    GameMenu_ClearInput();
    draw(Slide_Offset(slide()));
}
}  // namespace

// Takes the same way as a confirmed slot whose slide has ended, so the room dialog still comes
// before the start.
void LoadSaveScreen_Play() { leave(true); }

void LoadSaveScreen_Open() {
    s_screen = {};
    Slide_Begin(slide());
    MainMenu_OpenScreen(callback<frame>, "saves");
}

static void openToSave() {
    LoadSaveState& state = LoadSave_State();
    LoadSave_SetMode(LoadSaveKind::SaveAdventure | SaveAction);
    // Cleared before the screen opens, so that the outcome of an earlier save isn't taken for this
    // one.
    state.result = SaveResult::None;
    s_screen = {};
    Slide_Begin(slide());
    DevScreen_NamePage("saves");
    GameMenu_Open(GameMenu_Build(MenuDepth::Top, {.flags = MenuFlag::CallbackOnly | MenuFlag::OverScene, .onEvent = callback<frame>}, {}));
}

// The menu of a hub's save point also leads to the hub's shop.
static void onSavePointRow(GameMenu* menu) {
    if (menu->phase != 0) return;
    GameMenu_Close(menu);
    // A negative row means that the player left without choosing; `result` is still `None` then.
    if (menu->currentRow < 0) return;
    menu->rows[menu->currentRow].text == ClientText::QuennaShop ? QuennaShop_Open(callback<LoadSaveScreen_OpenToSave>) : openToSave();
}

void LoadSaveScreen_OpenToSave() {
    static constexpr u16 Rows[] = {ClientText::SaveAdventure, ClientText::QuennaShop};
    constexpr u32 Flags = MenuFlag::CentreX | MenuFlag::CentreY | MenuFlag::OverScene;
    // Without a shop in this level, saving would be the only choice, so the menu is skipped.
    if (QuennaShop_Slots(Game().levelId).empty()) return openToSave();
    // Needed here too, since the player can leave this menu without reaching `openToSave`.
    LoadSave_State().result = SaveResult::None;
    GameMenu_Open(GameMenu_Build(MenuDepth::Top, {.flags = Flags, .onEvent = callback<onSavePointRow>}, Rows));
}
