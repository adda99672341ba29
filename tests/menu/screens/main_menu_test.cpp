/*
 * Opens the main menu and its screens in a running game, and checks what passes from one race to
 * the next. The screens share `Menu_Block`, the game state and `Menu_Choice`: entering a screen
 * fills its rows from the last choice, and leaving it writes the new choice back once its slide
 * has run. The tests therefore call an `_Enter` function, change fields, start the slide and run
 * passes before they look. `Menu_Choice` outlives a screen, so tests that change it put the old
 * value back.
 */
#include "menu/screens/main_menu.h"

#include "ap/link/room_link.h"
#include "core/ids/object.h"
#include "core/ids/pad.h"
#include "core/ids/progress.h"
#include "core/ids/text.h"
#include "core/text_input.h"
#include "game/asks/menus.h"
#include "game/engine/cards/progress.h"
#include "game/world/dev/dev_screen.h"
#include "menu/game_menu.h"
#include "menu/menu_block.h"
#include "menu/pages/load_save.h"
#include "menu/pages/title_flow.h"
#include "menu/screens/battle_setup.h"
#include "menu/screens/char_select.h"
#include "menu/screens/cup_select.h"
#include "menu/screens/screen_slide.h"
#include "menu/screens/track_browser.h"
#include "menu/screens/track_select.h"
#include "psx/disc/assets.h"
#include "tests/support/places.h"
#include "tests/support/running_game.h"
#include "tests/tracks/store/test_package.h"
#include "tracks/runtime/active_track.h"
#include "tracks/runtime/track_library.h"
#include "tracks/store/custom_package.h"
#include "tracks/store/package_store.h"

using namespace ids;

class MainMenu : public RunningGame {};

TEST_F(MainMenu, EveryKindOfRaceLeadsBackToItsTracks) {
    // A versus race has no mode bit of its own here.
    constexpr u32 Versus = 0;
    for (const u32 mode : {Versus, GameMode::Arcade, GameMode::TimeTrial, GameMode::Battle}) {
        Game().gameMode2 |= GameMode2::ArcadeCup;  // the last race was one of a cup
        MainMenu_SetMode(mode);
        Globals().mainMenuScreen = MenuPage::TrackSelect;
        MainMenu_Open();
        EXPECT_STREQ(DevScreen_Name(), "tracks") << mode;
    }
    MainMenu_SetMode(GameMode::Adventure);
    MainMenu_Open();
    EXPECT_STREQ(DevScreen_Name(), "menu") << "it has chosen its track in a hub";
}

TEST_F(MainMenu, TheScrapbookDoesNotLeadIntoTheLastAdventure) {
    WordBits_Set(Progress_Records().unlockBits, UnlockBit::Scrapbook);
    MainMenu_SetMode(GameMode::Adventure);
    MainMenu_Open();
    // The row is found by its text, as its position depends on what is unlocked. The handler is
    // then called directly.
    GameMenu& menu = Menu_Block().menus[MenuDepth::Top].menu;
    while (menu.rows[menu.currentRow].text != ClientText::MainScrapbook) ++menu.currentRow;
    menu.onEvent(&menu);
    EXPECT_FALSE(Game().gameMode & GameMode::Adventure);
}

TEST_F(MainMenu, WonEasyCupsOpenTheMediumOnes) {
    // Sets four neighbouring bits, one for each easy cup. That opens row 1, while row 2 waits for
    // cups that are not won.
    for (int cup = 0; cup < 4; ++cup) WordBits_Set(Progress_Records().unlockBits, UnlockBit::ArcadeCups0 + cup);
    MainMenu_Open();
    const auto choose = [](int depth, i16 row) {
        GameMenu& menu = Menu_Block().menus[depth].menu;
        menu.currentRow = row;
        menu.onEvent(&menu);
    };
    choose(MenuDepth::Top, 2);
    choose(MenuDepth::Child, 1);
    choose(MenuDepth::GrandChild, 0);
    // A lock is a flag within the row's text number, so it is tested with a mask.
    const auto& rows = Menu_Block().menus[MenuDepth::Fourth].menu.rows;
    EXPECT_FALSE(rows[1].text & MenuFlag::RowLocked);
    EXPECT_TRUE(rows[2].text & MenuFlag::RowLocked);
}

TEST_F(MainMenu, TheDemoIsARaceOfEightWhateverWasChosenLast) {
    MainMenu_SetMode(GameMode::TimeTrial);
    // Swaps in a choice that differs from the demo's race, and keeps the old one for the end of
    // the test.
    const PlayersChoice before = std::exchange(Menu_Choice(), {.characters = {5}, .track = 2, .arena = 0, .laps = 7});
    Title_StartDemo(Game());
    // Acts as if the screen were already covered, so that loading can begin without waiting for
    // the transition.
    Globals().transitionLevel = Transition::Covered;
    runUntilReady();
    const auto& drivers = Game().drivers;
    EXPECT_EQ(std::count_if(std::begin(drivers), std::end(drivers), [](const Ptr<Driver>& driver) { return bool(driver); }), 8);
    EXPECT_EQ(Game().lapCount, 3);
    go(Level::MainMenu);
    EXPECT_FALSE(Game().demoMode) << "the next race is the player's own";
    const MenuScreens& screens = Menu_Block().screens;
    CharSelect_Enter();
    EXPECT_EQ(screens.roster.entries[screens.charSelect.players[0].entry].character, 5) << "the player's own choice";
    TrackSelect_Enter();
    EXPECT_EQ(screens.trackSelect.row, 2);
    // Rows count from 0 and laps from 1, so 7 laps are row 6. Likewise, row 4 below is stored as 5
    // laps.
    EXPECT_EQ(screens.trackSelect.lapsRow, 6);
    MainMenu_SetMode(GameMode::Arcade);
    TrackSelect_Enter();
    Menu_Block().screens.trackSelect.lapsRow = 4;
    Menu_Block().screens.trackSelect.row = 3;
    Slide_Leave(Menu_Block().screens.trackSelect.slide, true);
    // The choice is taken over as the slide ends, so it gets 60 passes to finish.
    for (int pass = 0; pass < 60; ++pass) ASSERT_TRUE(Game_RunPass());
    EXPECT_EQ(Menu_Choice().laps, 5);
    EXPECT_EQ(Menu_Choice().track, 3);
    Menu_Choice() = before;
}

TEST_F(MainMenu, AnAdventureThatBeginsElsewhereHasNothingOfTheLastBattle) {
    GameState& game = Game();
    MainMenu_SetMode(GameMode::Battle | GameMode::BattleTimed);
    game.timeLimit = 100;
    game.playerCount2 = 4;
    LoadSave_Open(0);
    // One mask covers what must be gone and what must be set: the result may hold the adventure
    // bit and nothing of a battle.
    EXPECT_EQ(game.gameMode & (GameMode::Battle | GameMode::BattleLimits | GameMode::Adventure), GameMode::Adventure);
    EXPECT_GT(game.timeLimit, 100);
    EXPECT_EQ(game.playerCount2, 1);
}

TEST_F(MainMenu, TheNextBattleIsSetUpAsTheLastOne) {
    GameState& game = Game();
    game.playerCount2 = 4;
    MainMenu_SetMode(GameMode::Battle | GameMode::BattleLives);
    game.battle.target = 9;
    // Players 3 and 4 form team 1, which leaves players 1 and 2 together in team 0.
    game.battle.teams[2] = game.battle.teams[3] = 1;
    BattleSetup_Enter();
    const BattleSetupState& setup = Menu_Block().screens.battleSetup;
    EXPECT_EQ(setup.kind, 2);
    // The limit is a row and not the number itself: a target of 9 is found again as row 2.
    EXPECT_EQ(setup.limit, 2);
    EXPECT_EQ(setup.teams[1], 0);
    // With two players left, keeping the teams would give a battle without opponents, so player 2
    // has to move to team 1.
    game.playerCount2 = 2;  // players 1 and 2 were in the same team, and become opponents
    BattleSetup_Enter();
    EXPECT_EQ(setup.teams[1], 1);
}

TEST_F(MainMenu, EachScreenPassesOnWhatWasChosenAndNothingOfTheLastRace) {
    GameState& game = Game();
    GameGlobals& g = Globals();
    MenuScreens& screens = Menu_Block().screens;
    const PlayersChoice before = Menu_Choice();
    // Leaves a screen forwards and lets its slide run out, since the choices are passed on only
    // then.
    const auto goOn = [](ScreenSlide& slide) {
        Slide_Leave(slide, true);
        for (int pass = 0; pass < 60; ++pass) ASSERT_TRUE(Game_RunPass());
    };
    game.playerCount2 = 2;
    MainMenu_SetMode(GameMode::Battle);
    CharSelect_Enter();
    g.racerPicks[1] = 7;  // player 2 had a custom racer in the last race
    screens.charSelect.players[1].entry = 4;
    goOn(screens.charSelect.slide);
    EXPECT_EQ(g.characterIds[1], screens.roster.entries[4].character);
    EXPECT_EQ(Menu_Choice().characters[1], g.characterIds[1]);
    // -1 means no custom racer. The pick must be cleared, or it would still stand beside the
    // character chosen now.
    EXPECT_EQ(g.racerPicks[1], -1);

    // A target left from a battle with a number of hits, which a timed battle must not inherit.
    game.battle.target = 9;
    BattleSetup_Enter();
    screens.battleSetup.kind = 1;
    goOn(screens.battleSetup.slide);
    EXPECT_EQ(game.battle.target, 0) << "the time ends it, and no number of hits";
    go(Level::MainMenu);

    game.playerCount2 = 1;
    // Leftovers of an unfinished cup. A new one must start at race 0 with no points for anybody.
    game.cupRaceIndex = 3;
    std::fill(std::begin(game.cupPoints), std::end(game.cupPoints), 9);
    MainMenu_SetMode(GameMode::Arcade);
    CupSelect_Enter();
    goOn(screens.cupSelect.slide);
    EXPECT_EQ(game.cupRaceIndex, 0);
    EXPECT_EQ(std::ranges::count(game.cupPoints, 0), std::ssize(game.cupPoints));
    Menu_Choice() = before;
}

TEST_F(MainMenu, APageThatOpensWithTheTitleHidesItImmediately) {
    MainMenu_SetMode(GameMode::TimeTrial);
    Globals().mainMenuScreen = MenuPage::TrackSelect;  // as after SELECT TRACK in a race
    go(Level::MainMenu);
    while (!Globals().activeMenu) ASSERT_TRUE(Game_RunPass());
    const LevelHeader& level = *Game().level;
    // Without this, a level with no instances would pass the loop unchecked.
    ASSERT_GT(level.instanceCount, 0u);
    for (u32 i = 0; i < level.instanceCount; ++i) EXPECT_TRUE(level.instances[i].live->flags & InstanceFlag::Hidden) << level.instances[i].name;
}

// A named function, because `callback` takes it as a template argument.
static void leadBack(GameMenu*) { MainMenu_Open(); }

TEST_F(MainMenu, ItsFootIsNotDrawnOverThePageThatLeadsBack) {
    RoomLink_State().needsPassword = true;  // the foot names this
    MainMenu_OpenScreen(callback<leadBack>, "page");
    // A reference, so that it follows the cursor as primitives are added. `before` is a copy of
    // where the cursor stood, and equal pointers mean that nothing was drawn.
    const Ptr<u32>& drawn = Game().drawBuffer->primitives.cursor;
    const u32* const before = drawn;
    Menus_RunFrame(Game());
    EXPECT_EQ(drawn.get(), before) << "the page itself draws nothing here";
    RoomLink_State().needsPassword = false;
}

// A quick state from somebody else can contain any numbers.
TEST_F(MainMenu, OddNumbersLeadOutOfNoTable) {
    MenuScreens& screens = Menu_Block().screens;
    Game().playerCount2 = 2;
    MainMenu_SetMode(GameMode::Battle);
    // Covers both sides of a table and the extremes of the type. Getting through a pass is the
    // whole check, as no particular result is expected.
    for (const i32 odd : {-1, 3, 1 << 20, INT32_MIN, INT32_MAX}) {
        BattleSetup_Enter();
        screens.battleSetup.kind = screens.battleSetup.limit = odd;
        ASSERT_TRUE(Game_RunPass());
        CharSelect_Enter();
        // The cast keeps the low 16 bits, so `1 << 20` and `INT32_MIN` arrive as 0, and
        // `INT32_MAX` as -1.
        for (RosterEntry& entry : screens.roster.entries) entry.character = i16(odd);
        ASSERT_TRUE(Game_RunPass());
    }
}

// The search would keep the keyboard for the whole race.
TEST_F(MainMenu, NoCustomRaceBeginsWhileThePlayerTypesASearch) {
    const ScratchFolder folder;
    // The game folder is moved to an empty place, so the library finds the one package written
    // below. The last line of the test moves it back.
    ASSERT_TRUE(Assets_LocateGameFolder(folder.path().string()));
    TestPackage().addRaceSettings(3).writeTo(PackageStore_Folder(Assets_GetDir()));
    Game().playerCount2 = 1;
    MainMenu_SetMode(GameMode::TimeTrial);
    TrackSelect_Enter();
    while (TrackLibrary_Pump(false)) CustomPackage_AwaitJobs();
    for (const u32 button : {PadBit::Right, PadBit::MenuConfirm, PadBit::R2}) TrackBrowser_Steer(button);
    // The chosen track is loaded by a job too. Its result is picked up by the next call, which
    // passes no button.
    CustomPackage_AwaitJobs();
    TrackBrowser_Steer(0);
    // Either may happen alone. Only typing and loading at the same time is wrong.
    EXPECT_FALSE(TextInput_IsActive() && Globals().loadStep != LoadStep::None);
    TextInput_Stop();
    ActiveTrack_Clear();
    Assets_LocateGameFolder(".");
}
