/*
 * Pauses the running race or hub, shows a menu whose rows depend on the game's mode, and carries
 * out the chosen row. Rows are known by their text id: the row builders decide which ids appear
 * and onRow dispatches on the id, so a row's position carries no meaning there. Pages such as the
 * tracker and the options get openAgain as their way back, which rebuilds the menu and puts the
 * cursor on the remembered row. PauseMenu_Open sets the pause bit and saves two sets of flags;
 * going back to play has to pass through Pause_Close, which ends the pause.
 */
#include "menu/pause_menu.h"

#include "ap/content/hub_travel.h"
#include "ap/contract/seed.h"
#include "ap/runtime/death_link.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/pad.h"
#include "core/ids/progress.h"
#include "core/ids/sound.h"
#include "core/ids/text.h"
#include "game/draw/pause_backdrop.h"
#include "game/draw/pause_icons.h"
#include "game/engine/cards/progress.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/sound/sound.h"
#include "game/engine/transition.h"
#include "game/world/kart/custom_racers.h"
#include "game/world/kart/kart_queries.h"
#include "game/world/race/race_kind.h"
#include "menu/game_menu.h"
#include "menu/menu_block.h"
#include "menu/pages/chat_screen.h"
#include "menu/pages/load_save.h"
#include "menu/pages/options_menu.h"
#include "menu/pages/room_dialog.h"
#include "menu/screens/hint_menu.h"
#include "menu/screens/kart_setup.h"
#include "menu/screens/racer_picker.h"
#include "menu/tracker/tracker_menu.h"
#include "menu/unsaved_rewards.h"
#include "states/viewer.h"

#include <algorithm>
#include <utility>
#include <vector>

using namespace ids;

namespace {
constexpr i32 Ending0 = Level::Ending42, Ending1 = Level::Ending43;
constexpr u32 MenuFlags = MenuFlag::CentreX | MenuFlag::CentreY | MenuFlag::OverScene | MenuFlag::AnyPlayer;

// Refuses during a transition, a load or a cutscene, and while a menu is active. The last test
// also keeps PauseMenu_Open from saving the render and state flags a second time while its own
// menu is up.
bool mayOpen(const GameGlobals& g, const GameState& game) {
    constexpr u32 Blocked = GameMode::AnyPause | GameMode::RaceOver | GameMode::Cutscene;
    if (g.transitionLevel == 0 || (game.renderFlags & RenderFlag::Transition) || g.activeMenu) return false;
    if ((game.gameMode & Blocked) || (game.gameMode2 & GameMode2::FreezePodium) || game.demoMode) return false;
    if (game.levelId == Level::MainMenu || game.levelId == Ending0 || game.levelId == Ending1) return false;
    return !g.loaderBusy && g.loadStep == LoadStep::None;
}

// Tracker, Chat, Travel and the racer row depend on conditions that can change between two
// openings of the menu, so openAgain has to look for its row by id and not by index.
std::vector<u16> seedRows() {
    std::vector<u16> rows = {Text::PauseResume};
    if (ContentPlan_IsBound()) rows.push_back(ClientText::Tracker);
    if (ApSession_IsSlotConnected()) rows.push_back(ClientText::Chat);
    if (Adventure_CurrentHubIndex() >= 0) rows.push_back(ClientText::Travel);
    if (RacerPicker_MayOpen(Game())) rows.push_back(Text::SelectCharacter);
    rows.insert(rows.end(), {ClientText::KartSetup, Text::PauseOptions, Text::PauseQuit});
    return rows;
}

// The order of the tests matters. Hub comes before Adventure because both bits can be set at once,
// as quit() also allows for; the other way round a hub would get a Restart row.
std::vector<u16> rowsFor(const GameState& game) {
    const u16 hints = Driver_HasHelperMask(0) ? Text::PauseHintsHelper : Text::PauseHintsVillain;
    if ((game.gameMode & GameMode::Hub) && ContentPlan_IsSeedLoaded()) return seedRows();
    if (game.gameMode & GameMode::Hub) return {Text::PauseResume, hints, Text::PauseOptions, Text::PauseQuit};
    if ((game.gameMode & GameMode::Adventure) && KartSetup_IsAvailable())
        return {Text::PauseResume, ClientText::Restart, ClientText::KartSetup, Text::PauseOptions, Text::PauseQuit};
    if (game.gameMode & (GameMode::Adventure | GameMode::Battle)) return {Text::PauseResume, ClientText::Restart, Text::PauseOptions, Text::PauseQuit};
    if (g_viewer.active)
        return {Text::PauseResume, ClientText::Restart, ClientText::SelectTrack, Text::PauseOptions, Text::PauseQuit};  // a recording's racer can't be changed
    if (Race_IsArcadeCup(game)) return {Text::PauseResume, ClientText::Restart, Text::SelectCharacter, Text::PauseOptions, Text::PauseQuit};
    return {Text::PauseResume, ClientText::Restart, Text::SelectCharacter, ClientText::SelectTrack, Text::PauseOptions, Text::PauseQuit};
}

void restart() {
    ApDeath_OnLoss(Game(), DeathLoss::Restart);
    Pause_Close();
    Transition_CoverIfOpen();
    // From here on mayOpen refuses, until loadStep is None again.
    Globals().loadStep = LoadStep::RestartRequested;
}

void leaveFor(MenuPage::Type page) {  // the menu stays open, so that the game is paused until the screen is covered
    Globals().mainMenuScreen = page;
    ApLevel_RequestLoad(Level::MainMenu);
}

i32& chosenRow() { return Menu_Block().screens.pauseText; }  // text id of the row that was chosen last

// If the remembered row is gone, such as Chat after the connection was lost, no row matches and
// the cursor stays where GameMenu_Build put it.
void openAgain() {
    GameMenu* const menu = PauseMenu_SelectForMode();
    for (i32 row = 0; row < GameMenu_RowCount(menu); ++row)
        if (menu->rows[row].text == chosenRow()) menu->currentRow = i16(row);
    GameMenu_Open(menu);
}

// The pause ends before the picker opens, so the way back is a full PauseMenu_Open, which pauses
// again and may refuse. openAgain then builds the menu once more, to put the cursor on the racer
// row.
void changeRacer() {
    Pause_Close();
    RacerPicker_Open([] {
        if (PauseMenu_Open()) openAgain();
    });
}

void onQuitRow(GameMenu* menu) {
    if (menu->phase != 0) return;
    if (menu->currentRow < 0) return openAgain();
    if (menu->rows[menu->currentRow].text == ClientText::SaveAndQuit) {
        // Must be set before the profile is stored, so that the save holds the hub the player
        // quits from.
        Progress_Adventure().hubLevel = i16(Game().levelId);
        if (!SlotsSave_StoreProfile(u32(SlotsSave_PlayedProfile()))) return;  // the menu stays open if the save was refused
    }
    leaveFor(MenuPage::Main);
}

// Quitting an adventure race leads back to its hub. Elsewhere the way is to the title screen, with
// a question first if rewards are unsaved; in that question the PauseQuit row leaves without
// saving.
void quit(const GameState& game) {
    ApDeath_OnLoss(game, DeathLoss::Quit);
    static constexpr u16 Rows[] = {ClientText::SaveAndQuit, Text::PauseQuit};
    if ((game.gameMode & GameMode::Adventure) && !(game.gameMode & GameMode::Hub)) return ApLevel_RequestLoad(Progress_Adventure().hubLevel);
    if (!Adventure_HasUnsavedRewards(game)) return leaveFor(MenuPage::Main);
    GameMenu_Open(GameMenu_Build(MenuDepth::Top,
                                 {.title = ClientText::NotSaved, .flags = MenuFlags, .boxStyle = BoxStyle::Opaque, .onEvent = callback<onQuitRow>}, Rows));
}

// currentRow is a position in HubTravelRowOrder, because openTravel adds its rows in that order. A
// refused trip or a back press returns to the pause menu, with the cursor on Travel, which
// chosenRow() still holds.
void onHubRow(GameMenu* menu) {
    if (menu->phase != 0) return;
    if (menu->currentRow >= 0 && ApTravel_StartFromMenu(HubTravel_Frame(Game()), menu->currentRow)) return Pause_Close();
    openAgain();
}

void openTravel() {
    std::vector<u16> rows;
    u32 closed = 0;
    for (const int hub : HubTravelRowOrder) {
        // rows.size() is the index of the row about to be added, so the bit has to be set before
        // push_back. If only the third hub in the order needs more keys than the player has,
        // closed is 1 << 2 = 4.
        if (ApHub_Access().keys < Hubs[std::size_t(hub)].keysForTravel) closed |= 1u << rows.size();
        rows.push_back(u16(levelTitle(Hubs[std::size_t(hub)].level)));
    }
    GameMenu* const menu =
        GameMenu_Build(MenuDepth::Top, {.title = ClientText::Travel, .flags = MenuFlags, .boxStyle = BoxStyle::Opaque, .onEvent = callback<onHubRow>}, rows);
    GameMenu_Open(menu);
    GameMenu_SetGreyedRows(menu, closed);
}

// In a hub of a seed, square opens the tracker from any row.
void onTrackerButton() {
    if (!(Globals().tapped & (PadBit::Square | PadBit::SquareCopy)) || !(Game().gameMode & GameMode::Hub) || !ContentPlan_IsBound()) return;
    Sound_PlayEffectDefault(Sound::MenuChoose, SoundPlain);
    // Drops the press, so that it isn't read a second time after the tracker has opened.
    GameMenu_ClearInput();
    chosenRow() = ClientText::Tracker;
    Tracker_Open(openAgain);
}

// Phase 1 is the per-frame call that MenuFlag::PerFrameCallback asks for. Phase 0 is a finished
// choice, where a negative row means back and resumes the game.
void onRow(GameMenu* menu) {
    if (menu->phase == 1) return onTrackerButton();
    if (menu->phase != 0) return;
    if (menu->currentRow < 0) return Pause_Close();
    // The id is stored before the row is carried out, since openAgain reads it when the page
    // closes.
    switch (chosenRow() = menu->rows[menu->currentRow].text) {
    case ClientText::Restart: return restart();
    // In a hub the racer is changed on the spot; elsewhere the race is given up for the title
    // screen's racer page.
    case Text::SelectCharacter: return Game().gameMode & GameMode::Hub ? changeRacer() : leaveFor(MenuPage::CharacterSelect);
    case ClientText::KartSetup: return KartSetup_Open(callback<openAgain>);
    case ClientText::SelectTrack: return leaveFor(MenuPage::TrackSelect);
    case ClientText::Tracker: return Tracker_Open(openAgain);
    case ClientText::Chat: return ChatScreen_Open(openAgain);
    case ClientText::Travel: return openTravel();
    case Text::PauseOptions: return OptionsMenu_OpenTop(openAgain);
    case Text::PauseHintsHelper:
    case Text::PauseHintsVillain: return HintMenu_Open(callback<openAgain>);
    case Text::PauseQuit: return quit(Game());
    default: return Pause_Close();
    }
}
}  // namespace

GameMenu* PauseMenu_SelectForMode() {
    constexpr u32 Flags = MenuFlags | MenuFlag::PerFrameCallback;
    // x of the menu's middle; a hub shows pages beside the menu.
    constexpr i16 Middle = 256, BesidePages = 104, WideBesidePages = 126;
    const std::vector<u16> rows = rowsFor(Game());
    const bool isHub = Game().gameMode & GameMode::Hub, isWide = isHub && ContentPlan_IsSeedLoaded();
    const i16 x = isWide ? WideBesidePages : isHub ? BesidePages : Middle;
    const u32 flags = isWide ? Flags | MenuFlag::SmallFont | MenuFlag::BigTitle : Flags;  // a seed's menu has long rows
    return GameMenu_Build(MenuDepth::Top, {.title = Text::PausedTitle, .x = x, .flags = flags, .boxStyle = BoxStyle::Opaque, .onEvent = callback<onRow>}, rows);
}

bool PauseMenu_Open() {
    GameGlobals& g = Globals();
    GameState& game = Game();
    if (!mayOpen(g, game)) return false;
    game.gameMode |= GameMode::Paused;
    // A waiting question takes the menu's place, and openAgain brings the menu up afterwards. The
    // pause bit is already set, so the game is paused on both ways.
    if (RoomDialog_HasQuestion())
        RoomDialog_Ask(openAgain);
    else
        GameMenu_Open(PauseMenu_SelectForMode());
    Sound_SetPaused(true);
    Sound_PlayEffectDefault(Sound::MenuChoose, SoundPlain);
    g.pauseBackdrop = PauseBackdrop::Capture;
    g.pauseSavedRenderFlags = game.renderFlags;
    g.pauseSavedStateFlags = game.stateFlags;
    return true;
}

// Clears only the Paused bit and keeps the rest of gameMode. The menu is optional here, so a call
// without an active one still ends the pause.
void Pause_Close() {
    GameGlobals& g = Globals();
    GameState& game = Game();
    game.resumeCountdown = frames(5);
    if (g.activeMenu) GameMenu_Close(g.activeMenu);
    Pause_ReleaseIconsInHub();
    PauseBackdrop_RestoreState(game);
    game.gameMode &= ~GameMode::Paused;
    Sound_SetPaused(false);
    Sound_PlayEffectDefault(Sound::MenuChoose, SoundPlain);
}
