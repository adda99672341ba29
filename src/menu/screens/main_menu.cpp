/*
 * Leads from the first menu through the menus below it to the character, cup and track screens,
 * and finally to the request for a level. Each menu callback writes its choice into the shared
 * game state and then opens the next menu or screen, so the mode has to be set before later steps
 * read it. `MainMenu_Open` is the way back in: it picks the page from `mainMenuScreen`, which
 * other steps set before they leave. `MainMenu_StartRace` completes the settings and requests the
 * level.
 */
#include "menu/screens/main_menu.h"

#include "core/dev_race.h"
#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/pad.h"
#include "core/ids/progress.h"
#include "core/ids/text.h"
#include "core/settings.h"
#include "core/table.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/engine/picture/menu_box.h"
#include "game/world/dev/dev_screen.h"
#include "game/world/race/race_kind.h"
#include "menu/asks.h"
#include "menu/game_menu.h"
#include "menu/menu_block.h"
#include "menu/pages/load_save.h"
#include "menu/pages/load_save_screen.h"
#include "menu/pages/mods_page.h"
#include "menu/pages/options_menu.h"
#include "menu/pages/solo_menu.h"
#include "menu/screens/battle_setup.h"
#include "menu/screens/char_select.h"
#include "menu/screens/cup_select.h"
#include "menu/screens/garage.h"
#include "menu/screens/records_menu.h"
#include "menu/screens/track_select.h"
#include "states/race_recording.h"
#include "states/records.h"
#include "states/viewer.h"

#include <algorithm>
#include <iterator>
#include <utility>
#include <vector>

using namespace ids;

namespace {
// The bits that `MainMenu_SetMode` clears before it sets the new ones; other bits of `gameMode`
// survive a change of mode.
constexpr u32 ModeBits = GameMode::Arcade | GameMode::TimeTrial | GameMode::Battle | GameMode::BattleLimits | GameMode::Adventure | GameMode::Cup |
                         GameMode::Relic | GameMode::Crystal | GameMode::BossRace;
constexpr i32 BattleTicks = 172800, UsualLaps = 3;

// Moves the first menu up for every menu that is open below it, so that all stay on the screen.
void liftFor(i32 open) {
    // A menu with more than `MostRowsThere` rows is also moved up, or it would cover the text at the foot of the screen.
    constexpr i16 Middle = 108, Lift = 10, MostRowsThere = 9;
    GameMenu& first = Menu_Block().menus[MenuDepth::Top].menu;
    // Each open menu lifts the first one by 10, and too many rows count as one more menu: ten rows
    // with two menus open below give 108 - 10 * 3 = 78.
    first.posY = i16(Middle - Lift * (open + (GameMenu_RowCount(&first) > MostRowsThere)));
}

// `depth` selects the menu's place in the block and also tells `liftFor` how many menus are now
// open below the first. `row` is the row marked at the start and must exist in `rows`.
void openBelow(GameMenu* parent, MenuDepth::Type depth, MenuEvent onEvent, std::initializer_list<u16> rows, i16 row = 0) {
    GameMenu* const child =
        GameMenu_Build(depth, {.x = 0, .y = 0, .flags = MenuFlag::CentreX | MenuFlag::AnyPlayer, .boxStyle = BoxStyle::Opaque, .onEvent = onEvent}, rows);
    child->currentRow = row;
    GameMenu_OpenChild(parent, child);
    liftFor(depth);
}

// Finds the depth by comparing addresses in the menu block. The search stops at `MenuDepth::Last`,
// which is therefore also the answer for a menu that is not in the block.
i32 depthOf(const GameMenu* menu) {
    i32 depth = MenuDepth::Top;
    while (&Menu_Block().menus[depth].menu != menu && depth < MenuDepth::Last) ++depth;
    return depth;
}

// A negative row means that the player went back. The menu is then closed and the first one sinks
// by one step. Callbacks must ask this before they use `currentRow` as a choice or an index.
bool wasLeft(GameMenu* menu) {
    if (menu->currentRow >= 0) return false;
    GameMenu_CloseChild(menu);
    liftFor(depthOf(menu) - 1);
    return true;
}

void onSpeedClass(GameMenu* menu) {
    if (wasLeft(menu)) return;
    g_settings.speedClass = menu->currentRow;
    // Saved at once, since `lastSpeedClass` marks this row the next time the question is asked.
    ConfigIni_Save();
    CharSelect_Enter();
}
// The comparison gives 0 or 1, so any other stored value marks the first row instead of one that
// does not exist.
i16 lastSpeedClass() { return i16(g_settings.speedClass == 1); }

void onDifficulty(GameMenu* menu) {
    static constexpr auto Paces = Table_Of<u8>({80, 160, 240});
    if (wasLeft(menu)) return;
    Game().difficulty = Paces[menu->currentRow];
    openBelow(menu, MenuDepth::Last, callback<onSpeedClass>, {ClientText::Classic, ClientText::Cc200}, lastSpeedClass());
}

// Row of the menu of difficulties. For an arcade cup, medium and hard are locked until all four cups of the next lower difficulty have been won.
u16 difficultyRow(i32 difficulty) {
    constexpr i32 CupsOfDifficulty = 4;
    // Difficulty 2 looks at the four bits from `ArcadeCups0` + 4, which belong to difficulty 1.
    // For difficulty 0 the value lies before the first cup, but it is not used, because that row
    // is always open.
    const i32 first = UnlockBit::ArcadeCups0 + CupsOfDifficulty * (difficulty - 1);
    bool open = !difficulty || !Race_IsArcadeCup(Game());
    if (!open) open = (Progress_Records().unlockBits[0] >> first & 15) == 15;
    return u16((Text::Easy + difficulty) | (open ? 0 : MenuFlag::RowLocked));
}

void onArcadePlayers(GameMenu* menu) {
    // Set before the test, so that going back from this menu leaves one player and not the number
    // chosen earlier.
    Game().playerCount2 = 1;
    if (wasLeft(menu)) return;
    Game().playerCount2 = u8(menu->currentRow + 1);
    // The locks are worked out here, after `onArcadeKind` has settled whether this is a cup; a
    // single race gets all three rows open.
    openBelow(menu, MenuDepth::Fourth, callback<onDifficulty>, {difficultyRow(0), difficultyRow(1), difficultyRow(2)});
}

void onArcadeKind(GameMenu* menu) {
    if (wasLeft(menu)) return;
    // Must come before the cup bit is set, because `MainMenu_SetMode` clears that bit.
    MainMenu_SetMode(GameMode::Arcade);
    if (menu->currentRow == 1) Game().gameMode2 |= GameMode2::ArcadeCup;
    openBelow(menu, MenuDepth::GrandChild, callback<onArcadePlayers>, {ClientText::Players1, ClientText::Players1 + 1});
}

// A recording has its own racer, so the character select is left out.
void openViewer() {
    g_viewer.active = true;
    TrackSelect_Enter();
}

void closeViewer() {
    // The exchange resets the flag and reports its old value, so the recording is forgotten once
    // per visit to the viewer and not each time the first page opens.
    if (std::exchange(g_viewer.active, false)) Recording_Forget();
}

void onTimeTrialClass(GameMenu* menu) {
    constexpr i16 Viewer = 2;
    // Every row but the viewer's goes on to `onSpeedClass`, including a negative one, which closes
    // the menu there.
    menu->currentRow == Viewer ? openViewer() : onSpeedClass(menu);
}

void onGroup(GameMenu* menu) {  // handles the menu that asks for the number of players, in versus and battle
    if (wasLeft(menu)) return;
    // The first row stands for two players, hence + 2.
    Game().playerCount2 = u8(menu->currentRow + 2);
    // Battle skips the question of the speed class; `openBattle` has set the mode bit before this
    // menu opened.
    if (Game().gameMode & GameMode::Battle) return CharSelect_Enter();
    openBelow(menu, MenuDepth::GrandChild, callback<onSpeedClass>, {ClientText::Classic, ClientText::Cc200}, lastSpeedClass());
}

void openAdventure(GameMenu*) {
    MainMenu_SetMode(GameMode::Adventure);
    LoadSave_SetMode(LoadSaveKind::ChooseAdventure);
    LoadSaveScreen_Open();
}
void openTimeTrial(GameMenu* menu) {
    MainMenu_SetMode(GameMode::TimeTrial);
    openBelow(menu, MenuDepth::Child, callback<onTimeTrialClass>, {ClientText::Classic, ClientText::Cc200, ClientText::GhostReplay}, lastSpeedClass());
}
// The mode is not set yet: `onArcadeKind` does it once a row is chosen, so going back from there
// changes no mode.
void openArcade(GameMenu* menu) { openBelow(menu, MenuDepth::Child, callback<onArcadeKind>, {ClientText::SingleRace, ClientText::CupRace}); }
void openGroup(GameMenu* menu) {
    openBelow(menu, MenuDepth::Child, callback<onGroup>, {ClientText::Players1 + 1, ClientText::Players1 + 2, ClientText::Players1 + 3});
}
void openVersus(GameMenu* menu) {
    MainMenu_SetMode(0);  // versus has no bit of its own
    openGroup(menu);
}
void openBattle(GameMenu* menu) {
    MainMenu_SetMode(GameMode::Battle | GameMode::BattlePoints);
    openGroup(menu);
}
void openOptions(GameMenu*) { OptionsMenu_OpenTop(MainMenu_Open); }
void openMods(GameMenu*) { ModsPage_OpenAlone(MainMenu_Open); }
void openSolo(GameMenu*) { SoloMenu_Open(MainMenu_Open); }
void openRecords(GameMenu*) { RecordsMenu_Enter(); }
void openScrapbook(GameMenu*) {
    MainMenu_SetMode(0);  // with an earlier adventure's mode, the scrapbook's film would lead to a hub
    // Makes the next `MainMenu_Open` show the first page.
    Globals().mainMenuScreen = MenuPage::Main;
    ApLevel_RequestLoad(Level::Scrapbook);
}
void quit(GameMenu*) { App_QuitNow(); }

bool hasScrapbook() { return WordBits_Has(Progress_Records().unlockBits, UnlockBit::Scrapbook); }

// Exactly one of the two optional rows is present, so the first menu keeps ten rows either way.
bool hasSpaceForMods() { return !hasScrapbook(); }  // the scrapbook's row takes the space

// `text` is also the key by which `onMainRow` finds the action, so no two rows may share a text.
struct MainRow {
    u16 text;
    void (*choose)(GameMenu*);
    bool (*isThere)();  // null: the menu always has this row
};
constexpr MainRow MainRows[] = {{ClientText::MainAdventure, openAdventure, nullptr},
                                {Text::MainTimeTrial, openTimeTrial, nullptr},
                                {Text::MainArcade, openArcade, nullptr},
                                {ClientText::MainVersus, openVersus, nullptr},
                                {ClientText::MainBattle, openBattle, nullptr},
                                {ClientText::MainHighScores, openRecords, nullptr},
                                {ClientText::MainScrapbook, openScrapbook, hasScrapbook},
                                {Text::PauseOptions, openOptions, nullptr},
                                {ClientText::Mods, openMods, hasSpaceForMods},
                                {ClientText::PlaySolo, openSolo, nullptr},
                                {Text::PauseQuit, quit, nullptr}};

void onMainRow(GameMenu* menu) {
    if (menu->currentRow < 0) return;
    // Undoes a larger number from an earlier versus or battle choice, since modes such as time
    // trial do not ask for one.
    Game().playerCount2 = 1;
    // The position in the menu differs from the position in `MainRows` when an optional row is
    // left out, so the row is looked up by its text. The text is also remembered, and
    // `openFirstPage` marks it again.
    const u16 text = menu->rows[menu->currentRow].text;
    Menu_Block().screens.mainText = text;
    for (const MainRow& row : MainRows)
        if (row.text == text) return row.choose(menu);
}

void openFirstPage() {
    std::vector<u16> rows;
    for (const MainRow& row : MainRows)
        if (!row.isThere || row.isThere()) rows.push_back(row.text);
    constexpr u32 Flags = MenuFlag::CentreX | MenuFlag::CentreY | MenuFlag::NoBack | MenuFlag::AnyPlayer;
    closeViewer();
    Globals().mainMenuScreen = MenuPage::Main;
    GameMenu* const menu = GameMenu_Build(MenuDepth::Top, {.flags = Flags, .boxStyle = BoxStyle::Opaque, .onEvent = callback<onMainRow>}, rows);
    const auto last = std::find(rows.begin(), rows.end(), Menu_Block().screens.mainText);
    // Falls back to the first row if nothing was chosen yet or the remembered row is no longer
    // there.
    menu->currentRow = last == rows.end() ? i16(0) : i16(last - rows.begin());
    // Needs the built menu, because it counts the rows and writes the position.
    liftFor(0);
    GameMenu_Open(menu);
}
}  // namespace

// Replaces the mode and also drops the cup and token race bits and resets the time limit, so
// nothing of the last choice leaks into the next. With 0, none of `ModeBits` remains set.
void MainMenu_SetMode(u32 mode) {
    GameState& game = Game();
    game.gameMode = (game.gameMode & ~ModeBits) | mode;
    game.gameMode2 &= ~(GameMode2::ArcadeCup | GameMode2::TokenRace);
    game.timeLimit = BattleTicks;
}

void MainMenu_Open() {
    // A zero in the very first time is taken as a sign that the tables were not filled yet.
    if (RecordsBlock& records = Progress_Records(); !records.track[0].normal.time[0].time) Progress_InitRecordTables(records);
    switch (Game().gameMode & GameMode::Adventure ? i32(MenuPage::Main) : Globals().mainMenuScreen) {
    case MenuPage::CharacterSelect: return CharSelect_Enter();
    case MenuPage::TrackSelect: return Race_IsArcadeCup(Game()) ? CupSelect_Enter() : TrackSelect_Enter();
    case MenuPage::BattleSetup: return BattleSetup_Enter();
    default: return openFirstPage();
    }
}

// Having no active menu counts as resting too. Full screens are recognised by `CallbackOnly`,
// which `MainMenu_OpenScreen` sets.
bool MainMenu_IsResting() {
    const GameMenu* const menu = Globals().activeMenu;
    return !menu || !(menu->flags & (MenuFlag::CallbackOnly | MenuFlag::ChildOpen));
}

// A full screen is a menu without rows in the place of the first menu; `frame` is its callback and
// does the work of the screen.
void MainMenu_OpenScreen(MenuEvent frame, const char* name) {
    DevScreen_NamePage(name);
    GameMenu* const menu = GameMenu_Build(MenuDepth::Top, {.flags = MenuFlag::CallbackOnly, .onEvent = frame}, {});
    GameMenu_Open(menu);
}

void MainMenu_AfterCharacters(bool forward) {
    if (Game().levelId == Level::Garage) return Garage_AfterCharacters(forward);
    if (!forward) {
        // Without this, `MainMenu_Open` could lead straight back to the screen named by the last
        // value.
        Globals().mainMenuScreen = MenuPage::Main;
        MainMenu_Open();
    } else if (Race_IsArcadeCup(Game())) {
        CupSelect_Enter();
    } else {
        TrackSelect_Enter();
    }
}

// A developer's setting comes first, cut to what an i8 can hold: 200 becomes 127. Otherwise an
// adventure, or a count that is not positive, gets three laps.
static i8 lapsOf(const GameState& game) {
    const i32 asked = DevEnv_RaceSettings().laps;
    if (asked > 0) return i8(std::min(asked, 127));
    return game.lapCount <= 0 || game.gameMode & GameMode::Adventure ? i8(UsualLaps) : game.lapCount;
}

void MainMenu_StartRace(i32 level) {
    GameGlobals& g = Globals();
    GameState& game = Game();
    game.chosenLevel = i16(level);
    // Reads the mode, so `MainMenu_SetMode` must have run before.
    game.lapCount = lapsOf(game);
    if (game.gameMode & GameMode::TimeTrial) {
        g.characterIds[2] = num(CharacterId::Tickard);  // racers of the two ghosts that come with the game
        g.characterIds[3] = num(CharacterId::Zyrox);
        Ghost_PrepareBuffer();
    }
    // The bit is queued for clearing and stays set in `gameMode` for now.
    g.pendingModeClear |= GameMode::MenuScene;
    ApLevel_RequestLoad(level);
}
