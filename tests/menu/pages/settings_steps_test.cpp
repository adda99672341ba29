/*
 * Checks how a step moves a setting along its list of values, and which difficulty is shown when a
 * room stores one. While connected, the room's value is both the one shown and the one a step
 * starts from, and the local setting keeps what is played without a room.
 */
#include "core/ids/pad.h"
#include "core/settings.h"
#include "menu/page.h"
#include "menu/pages/option_context.h"
#include "menu/pages/options_menu.h"
#include "menu/pages/settings_steps.h"
#include "tests/ap/runtime/seeded_game.h"
#include "tests/support/page_presses.h"
#include "tests/support/paper.h"

#include <gtest/gtest.h>
#include <utility>

TEST(SettingsSteps, TakeTheNeighbourInTheList) {
    const Settings kept = g_settings;
    const struct {
        // A reference, so that the loop can write to the real setting although the cases
        // themselves are const.
        i32& setting;
        i32 from, delta, to;
    } cases[] = {
        {g_settings.renderScale, 4, 1, 0},     {g_settings.renderScale, 0, 1, 0},      {g_settings.renderScale, 1, -1, 1},
        {g_settings.preciseGeometry, 3, 1, 1}, {g_settings.trapDuration, 17, -1, 10},  {g_settings.trapDuration, 17, 1, 20},
        {g_settings.deathLink, 2, 1, 3},       {g_settings.raceTypeSelector, 1, 1, 0}, {g_settings.screenFilter, 99, 1, 1},
        {g_settings.voices, 9, -1, 0},         {g_settings.aiDifficulty, 100, 1, 160}, {g_settings.aiDifficulty, 9999, -1, 320},
        {g_settings.itemFeed, 1, 1, 2},
    };
    // The order is that of the list, not of the numbers: `renderScale` goes from 4 to 0, and stays
    // there at the next step since 0 is the end. A value outside the list moves to the nearest
    // entry in the direction of the step: 17 becomes 10 or 20.
    for (const auto& c : cases) {
        c.setting = c.from;
        EXPECT_EQ(Settings_StepValue(c.setting, c.delta), c.to) << c.from;
        EXPECT_EQ(c.setting, c.to);
    }
    // Reads and clears the flag, so that the next check concerns the next step alone.
    EXPECT_TRUE(std::exchange(g_difficultyChanged, false));
    // No entry lies above 640, as even 9999 steps down to 320. A step up therefore changes nothing
    // and must not raise the flag.
    g_settings.aiDifficulty = 640;
    Settings_StepValue(g_settings.aiDifficulty, 1);
    EXPECT_FALSE(g_difficultyChanged);
    g_settings = kept;
}

class SharedSettings : public SeededGame {};

TEST_F(SharedSettings, ShowTheDifficultyThatAnotherComputerChose) {
    const Paper paper;
    const Settings kept = g_settings;
    const auto shown = [] { return Options_ValueText(*Config_Find("Archipelago", "ai_difficulty"), false, Options_ContextNow()).text; };
    seat({.tracks = 1});
    room.storage["vek_difficulty_Player"] = 320;
    g_settings.aiDifficulty = 0;
    EXPECT_EQ(shown(), "ORIGINAL");
    join();
    ASSERT_TRUE(until([] { return ApSession_GetStoredDifficulty().has_value(); }));
    EXPECT_EQ(shown(), "SUPER HARD");
    EXPECT_EQ(g_settings.aiDifficulty, 0) << "what is played without the room stays";
    // The step goes down from the room's 320, as a step from the local 0 could not give 240.
    EXPECT_EQ(Settings_StepValue(g_settings.aiDifficulty, -1), 240);
    EXPECT_EQ(shown(), "HARD");
    OptionsMenu_OpenTop([] {});
    pressOnPage({ids::PadBit::Cross, ids::PadBit::Triangle});  // opens the first page with settings, then goes back
    EXPECT_TRUE(until([&] {
        // The scripted server uses the same storage, so it is read under the lock.
        const std::lock_guard guard(room.lock);
        return room.storage["vek_difficulty_Player"] == 240;
    })) << "for the slot's other computers";
    Pages_Leave();
    g_settings = kept;
}
