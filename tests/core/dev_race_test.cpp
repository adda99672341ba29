/*
 * Checks how environment variables become the settings of a developer's race, and how a script of
 * button presses becomes the buttons held on a frame. The `DevRace` fixture sets variables, loads
 * the settings anew for each look and clears both at the end. The pad tests feed frame numbers and
 * screen names to a script in rising order, because `PadScript` remembers which steps are done and
 * when a visit to a screen began.
 */
#include "core/dev_race.h"
#include "core/pad_script.h"

#include <cstdlib>
#include <gtest/gtest.h>

namespace {
class DevRace : public testing::Test {
protected:
    void set(const char* name, const char* value) {
        setenv(name, value, 1);
        // The pointer is kept, not the text, so a name must live as long as the fixture. Literals
        // do.
        m_names.push_back(name);
    }
    const DevRaceSettings& read() {
        DevEnv_LoadRaceSettings();
        return DevEnv_RaceSettings();
    }
    ~DevRace() override {
        for (const char* name : m_names) unsetenv(name);
        // Loads once more after the variables are gone, so the next test doesn't find this one's
        // settings.
        DevEnv_LoadRaceSettings();
    }

private:
    std::vector<const char*> m_names;
};
}  // namespace

TEST_F(DevRace, NothingIsSet) {
    const DevRaceSettings& dev = read();
    EXPECT_EQ(dev.race, -1);
    EXPECT_EQ(dev.players, 1);
    EXPECT_FALSE(dev.adventure || dev.timeTrial || dev.warp || dev.autopilot != Autopilot::Off);
}

TEST_F(DevRace, ACustomTrackRacesInLevelSix) {
    set("VEK_DEV_CUSTOM", "");
    EXPECT_EQ(read().race, 6);
    set("VEK_DEV_RACE", "3");
    // A race that is named goes before the custom track's level 6.
    EXPECT_EQ(read().race, 3);
}

TEST_F(DevRace, CupsAndRaces) {
    set("VEK_DEV_MODE", "cup");
    EXPECT_EQ(read().cups, std::vector<int>{4});
    EXPECT_EQ(read().race, 0);
    set("VEK_DEV_MODE", "adv");
    set("VEK_DEV_RACES", "3,7r,30,5");
    // "7r" becomes 7 plus `ReverseRace`, 30 is left out, and the others keep their order. The
    // first of the list is also the race to begin with.
    EXPECT_EQ(read().races, (std::vector<int>{3, ReverseRace + 7, 5}));
    EXPECT_EQ(read().race, 3);
}

TEST_F(DevRace, PlayersAndWarp) {
    set("VEK_DEV_PLAYERS", "9");
    set("VEK_DEV_WARP", "1,-2,3");
    // 9 players are cut down to 4.
    EXPECT_EQ(read().players, 4);
    // A warp needs four numbers. With three of them it stays off.
    EXPECT_FALSE(read().warp);
    set("VEK_DEV_WARP", "1,-2,3,4000");
    ASSERT_TRUE(read().warp);
    EXPECT_EQ(read().warpValues[1], -2);
}

TEST(DevPadScript, HoldsButtonsForTheirTime) {
    constexpr int Cross = 0x4000, Left = 0x80, Start = 0x8;
    const char* const script = "10:X:5,12:L,13:Z,x:U";
    const int held[] = {0, Cross, Cross, Cross | Left, Cross | Left | Start, Cross | Start, 0};
    // The last argument is the length of a press without one of its own. X is held on frames 10 to
    // 14, L on 12 and 13, Z on 13 and 14. "x:U" has no frame number and is passed over.
    for (int i = 0; i < 7; ++i) EXPECT_EQ(DevPad_ParseScript(script, 9 + i, 2), held[i]) << 9 + i;
    EXPECT_EQ(DevPad_ParseScript("", 0, 2), 0);
    EXPECT_EQ(DevPad_ParseScript(nullptr, 0, 2), 0);
}

TEST(DevPadScript, HabitsHoldWheneverTheirScreenStands) {
    constexpr int Cross = 0x4000, Down = 0x40;
    PadScript script("results*50:X,menu+3:D");
    for (const int begin : {0, 1000}) {
        int presses = 0;
        for (int frame = 0; frame < 200; ++frame) presses += script.held(begin + frame, "results") == Cross;
        // Three presses of two frames each. The second round shows that a habit comes back with
        // the next visit to its screen.
        EXPECT_EQ(presses, 2 * 3);
        // `menu+3` is a single step, not a habit. The first round uses it up, so the second gets
        // nothing.
        EXPECT_EQ(script.held(begin + 203, "menu") | script.held(begin + 206, "menu"), begin ? 0 : Down);
    }
}

TEST(DevPadScript, WaitsForScreens) {
    constexpr int Cross = 0x4000, Down = 0x40;
    PadScript script("5:X,menu+3:D:1,menu+0:X");
    const auto held = [&](int frame, const char* screen) { return script.held(frame, screen); };
    EXPECT_EQ(held(0, "menu"), 0) << "the press before has not come";
    EXPECT_EQ(held(5, "title"), Cross);
    EXPECT_EQ(script.awaited(), "menu");
    EXPECT_EQ(held(90, "menu"), 0);
    // The visit began on frame 90, so three frames later is 93.
    EXPECT_EQ(held(93, "menu"), Down);
    EXPECT_EQ(held(120, "menu"), 0) << "the second one is another visit";
    EXPECT_EQ(script.awaited(), "menu");
    // Counted from frame 90, when this visit began, and not from the press on 93.
    EXPECT_EQ(script.framesWaited(120), 30);
    // Another screen ends the visit, which makes the menu on frame 130 a new one.
    held(121, "race");
    EXPECT_FALSE(script.isOver(121));
    EXPECT_EQ(held(130, "menu"), Cross);
    EXPECT_EQ(script.awaited(), "");
    EXPECT_TRUE(script.isOver(131));
}

TEST(DevPadScript, RestsUntilNothingWorksBehindThePage) {
    constexpr int Cross = 0x4000;
    PadScript script("5:X,rest+3:X");
    int frame = 0;
    const auto pressesIn = [&](int frames, bool isQuiet) {
        int presses = 0;
        // Counts the frames on which the button is held, so one press of the usual length adds 2.
        // `frame` runs on from call to call.
        for (const int end = frame + frames; frame < end; ++frame) presses += script.held(frame, "page", isQuiet) == Cross;
        return presses;
    };
    EXPECT_EQ(pressesIn(5, true), 0);
    EXPECT_EQ(pressesIn(100, false), 2) << "the first press alone";
    // Five quiet frames are too few for the `rest` step.
    EXPECT_EQ(pressesIn(5, true), 0) << "what has ended may begin more";
    EXPECT_EQ(pressesIn(100, false), 0);
    EXPECT_EQ(pressesIn(100, true), 2);
}
