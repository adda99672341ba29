#include "menu/screens/main_menu.h"

#include "core/ids/progress.h"
#include "game/world/dev/dev_screen.h"
#include "menu/pages/title_flow.h"
#include "tests/support/running_game.h"

using namespace ids;

class MainMenu : public RunningGame {};

TEST_F(MainMenu, EveryKindOfRaceLeadsBackToItsTracks) {
    constexpr u32 Versus = 0;
    for (const u32 mode : {Versus, GameMode::Arcade, GameMode::TimeTrial, GameMode::Battle}) {
        MainMenu_SetMode(mode);
        Globals().mainMenuScreen = MenuPage::TrackSelect;
        MainMenu_Open();
        EXPECT_STREQ(DevScreen_Name(), "tracks") << mode;
    }
    MainMenu_SetMode(GameMode::Adventure);
    MainMenu_Open();
    EXPECT_STREQ(DevScreen_Name(), "menu") << "it has chosen its track in a hub";
}

TEST_F(MainMenu, TheDemoIsARaceOfEightWhateverWasChosenLast) {
    MainMenu_SetMode(GameMode::TimeTrial);
    Game().lapCount = 1;
    Title_StartDemo(Game());
    Globals().transitionLevel = Transition::Covered;
    runUntilReady();
    const auto& drivers = Game().drivers;
    EXPECT_EQ(std::count_if(std::begin(drivers), std::end(drivers), [](const Ptr<Driver>& driver) { return bool(driver); }), 8);
    EXPECT_EQ(Game().lapCount, 3);
}
