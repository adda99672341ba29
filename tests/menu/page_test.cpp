/*
 * Drives pages that lie on one another with simulated buttons, and checks what their rows do by
 * static counters that the callbacks change. The fixture opens `first`, which can open `below`,
 * which can ask a question on top. Other tests open the sound page, or a page that waits for a
 * job, over the same base.
 */
#include "core/ids/game_mode.h"
#include "core/ids/pad.h"
#include "core/settings.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/sound_state.h"
#include "menu/menu.h"
#include "menu/page.h"
#include "menu/pages/sound_page.h"
#include "tests/support/page_presses.h"
#include "tests/support/paper.h"

#include <gtest/gtest.h>

using namespace ids;

namespace {
i32 s_count, s_deleted, s_left;
std::string s_typed;

Page below() {
    return {.title = "Below", .rows = {{.label = "Delete", .choose = [] { Page_Ask("Below", "Delete it?", "DELETE", [] { ++s_deleted; }); }}}};
}

Page first() {
    Page page = {.title = "First"};
    // Row i counts by i + 1, so the sum tells which row got a button: Right adds 1 on row 0 and 30
    // on row 29, and Left on row 1 takes 2 away.
    for (i32 i = 0; i < 30; ++i) page.rows.push_back({.label = "Row", .step = [i](i32 by) { s_count += by * (i + 1); }});
    page.rows[1].choose = [] { Page_Open(below); };
    page.rows[2].square = [] { s_count = 100; };
    page.rows[3].choose = [] { s_count = -1; };
    page.rows[3].grey = true;
    return page;
}

class Pages : public testing::Test {
protected:
    Pages() {
        s_count = s_deleted = s_left = 0;
        Pages_Begin("test", first, [] { ++s_left; });
    }
    ~Pages() { Pages_Leave(); }  // open pages would make a later test save the settings
    void press(std::initializer_list<u32> buttons) {
        for (const u32 button : buttons) {
            paper.clear();
            pressOnPage({button});
        }
    }
    Paper paper;
};
}  // namespace

TEST_F(Pages, TheChosenRowGetsTheButtons) {
    press({PadBit::Right, PadBit::Right, PadBit::Down, PadBit::Left});
    EXPECT_EQ(s_count, 0) << "twice 1, once -2";
    press({PadBit::Down, PadBit::Square});
    EXPECT_EQ(s_count, 100);
    press({PadBit::Down, PadBit::Cross});
    EXPECT_EQ(s_count, 100) << "a grey row can't be chosen";
    // From row 3 four times Up leads over 2, 1 and 0 to row 29, whose step adds 30 to the 100.
    press({PadBit::Up, PadBit::Up, PadBit::Up, PadBit::Up, PadBit::Right});
    EXPECT_EQ(s_count, 130) << "around the end, to the last row";
    EXPECT_EQ(s_left, 0);
    press({PadBit::Triangle});
    EXPECT_EQ(s_left, 1);
}

TEST_F(Pages, PagesLieOnOneAnother) {
    // Row 1 opens `below`, the next Cross asks the question and Triangle refuses it. `below` is
    // then still open, so two more presses of Cross ask again and confirm.
    press({PadBit::Down, PadBit::Cross, PadBit::Cross, PadBit::Triangle});
    EXPECT_EQ(s_deleted, 0) << "he did not confirm";
    press({PadBit::Cross, PadBit::Cross});
    EXPECT_EQ(s_deleted, 1);
    press({PadBit::Triangle, PadBit::Right});
    EXPECT_EQ(s_count, 2) << "the cursor stands where it stood";
}

TEST_F(Pages, ThePlayerWhoHasPausedUsesThem) {
    // Only the second player's taps are set, and the active menu is called directly. The same
    // Triangle must do nothing until the game is paused.
    const auto secondPresses = [](u32 button) {
        Globals().tapped = Globals().playerTapped[1] = button;
        Globals().activeMenu->onEvent(Globals().activeMenu);
    };
    secondPresses(PadBit::Triangle);
    EXPECT_EQ(s_left, 0);
    Game().gameMode |= GameMode::Paused;
    secondPresses(PadBit::Triangle);
    EXPECT_EQ(s_left, 1);
}

TEST_F(Pages, TheVolumeOfTheMusicIsHeardWhileItChanges) {
    // The sound page changes both global records, so copies are kept here and put back at the end
    // for the tests that follow.
    const SoundSettings loudness = g_soundSettings;
    const Settings settings = g_settings;
    SoundPage_Open();
    press({PadBit::Down});
    Globals().currentSongActive = 1;
    for (const i32 isPaused : {0, 1}) {
        Globals().soundPaused = isPaused;
        press({PadBit::Left, 0});
        EXPECT_EQ(Sound_State().ambientRequest, isPaused) << "only in a race that stands still its own song is silent";
    }
    Sound_ChooseVolume(VoiceChannel, 40);
    // One Left takes the voice volume from 40 to 36, and the settings must hold that while the
    // page is still open.
    press({PadBit::Down, PadBit::Left, 0});
    EXPECT_EQ(g_settings.volumeVoice, 36) << "kept also when the window is closed on this page";
    g_soundSettings = loudness;
    g_settings = settings;
}

TEST_F(Pages, EveryButtonForBackGoesBack) {
    // In each round Start opens `below` from row 1, the button under test closes it, and Up and
    // Right add 1 on row 0. If one of them did not go back, its round would add nothing, because
    // the row of `below` has no step.
    for (const u32 back : {PadBit::Triangle, PadBit::Circle, PadBit::Square}) press({PadBit::Down, PadBit::Start, back, PadBit::Up, PadBit::Right});
    EXPECT_EQ(s_count, 3) << "the first page is open, and so is the second after start";
    press({PadBit::Down, PadBit::Down, PadBit::Down, PadBit::Square});
    EXPECT_EQ(s_left, 0) << "other rows of this page do something with square";
}

TEST_F(Pages, AJobTellsItsResultAndEndsWhenItIsLeft) {
    std::string told;
    const auto done = [&](JobResult<i32> result) { told = result.value ? std::to_string(*result.value) : result.failure; };
    Page_Await<i32>(
        "Job", "Counting...", [] { return 7; }, done);
    while (told.empty()) press({0});
    EXPECT_EQ(told, "7");
    // This job would take a minute, so Triangle leaves it long before it has a result. `done` must
    // not be called then: `told` keeps its 7, and Right reaches row 0 of the first page and adds
    // 1.
    Page_Await<i32>(
        "Job", "Sleeping...", [] { return i32(Job_Sleep(std::chrono::minutes(1))); }, done);
    press({0, PadBit::Triangle, PadBit::Right});
    EXPECT_EQ(told, "7");
    EXPECT_EQ(s_count, 1) << "the page below is open again";
}
