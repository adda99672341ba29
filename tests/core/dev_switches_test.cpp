/*
 * Checks how environment variables become the developer's switches, and that the table of switches
 * agrees with the source files. The fixture's `with` sets variables and has them all read again,
 * and `TearDown` removes them and reads once more, so the next test starts without them. The last
 * test needs no variables: it searches the program's sources as text.
 */
#include "core/dev_switches.h"

#include "core/dev_switch_table.h"
#include "tests/support/places.h"
#include <SDL3/SDL_scancode.h>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <regex>
#include <set>
#include <string>

class DevSwitchesTest : public testing::Test {
protected:
    DevSwitches& with(std::initializer_list<std::pair<const char*, const char*>> variables) {
        for (const auto& [name, value] : variables) {
            setenv(name, value, 1);
            // Variables stay set until the test's end, so a second `with` in a test adds to the
            // first.
            m_set.push_back(name);
        }
        Dev_ReadSwitches();
        return Dev_Switches();
    }
    void TearDown() override {
        for (const char* name : m_set) unsetenv(name);
        Dev_ReadSwitches();
    }

private:
    std::vector<const char*> m_set;
};

TEST_F(DevSwitchesTest, NothingSetIsTheShippedProgram) {
    // An empty variable counts as one that isn't set: the distance between shots stays 60 and
    // isn't read as 0.
    const DevSwitches& s = with({{"VEK_DEV_FAST", ""}, {"VEK_DEV_SHOT_EVERY", ""}});
    EXPECT_FALSE(Dev_FastMode() || Dev_NoItems() || Dev_RetailCull() || s.shotDir || s.hostKey || s.exitFrame);
    EXPECT_EQ(Dev_DemoLevel(), -1);
    EXPECT_EQ(Dev_BotSpeed(), 100);
    EXPECT_EQ(s.shotEvery, 60);
    EXPECT_EQ(s.dumpFrame, -1);
}

TEST_F(DevSwitchesTest, NumbersReadLikeTheCLibraryReadsThem) {
    const DevSwitches& s = with({{"VEK_DEV_DEMO", " 12x"}, {"VEK_DEV_BOT_SPEED", "fast"}, {"VEK_DEV_SHOT_EVERY", "-5"}, {"VEK_DEV_HOST_KEY", "F5"}});
    // Blanks in front are skipped and reading stops at the first other character, so " 12x" is 12.
    EXPECT_EQ(s.demoLevel, 12);
    // Text without a number gives 0 and not the usual 100.
    EXPECT_EQ(s.botSpeed, 0);
    // -5 is raised to 1, the smallest distance between shots.
    EXPECT_EQ(s.shotEvery, 1);
    EXPECT_EQ(s.hostKey, SDL_SCANCODE_F5);
}

TEST_F(DevSwitchesTest, FinishedPicturesAreOnlyCapturedIntoAFolder) {
    EXPECT_EQ(with({{"VEK_DEV_SHOT_PRESENTED", "1"}, {"VEK_DEV_SHOT_DIR", ""}}).shotPresented, 0);
    const DevSwitches& s = with({{"VEK_DEV_SHOT_DIR", "shots"}});
    // `VEK_DEV_SHOT_PRESENTED` is still set from the call above. The folder was what it lacked.
    EXPECT_EQ(s.shotPresented, 1);
    EXPECT_STREQ(s.shotDir, "shots");
}

TEST_F(DevSwitchesTest, FramesGoOnWhenTheSwitchesAreReadAnew) {
    const int frame = Dev_NextFrame();
    Dev_ReadSwitches();
    EXPECT_EQ(Dev_NextFrame(), frame + 1);
}

// The table must name exactly the switches that the program's source files read.
TEST(DevSwitches, EachHasItsLineInTheTable) {
    std::set<std::string> used, told;
    // The name must stand in quotes, so one that a comment merely mentions doesn't count. The
    // group leaves the quotes out. The raw string needs its delimiter `x` because the pattern
    // itself contains a bracket followed by a quote.
    const std::regex name(R"x("(VEK_(?:DEV_|PGEO_|SOLO_)[A-Z0-9_]+)")x");
    for (const auto& file : std::filesystem::recursive_directory_iterator(Places_Source("src"))) {
        // The table names the switches itself, so searching it would make each of its lines look
        // used.
        if (file.path().extension() != ".cpp" || file.path().filename() == "dev_switch_table.cpp") continue;
        std::ifstream in(file.path());
        const std::string text{std::istreambuf_iterator<char>(in), {}};
        for (std::sregex_iterator at(text.begin(), text.end(), name), end; at != end; ++at) used.insert((*at)[1]);
    }
    for (const DevSwitch& one : DevSwitch_Table()) {
        // `insert` tells whether the name was new, so a second line for the same switch fails
        // here.
        EXPECT_TRUE(told.insert(one.name).second) << one.name;
        EXPECT_GT(std::string_view(one.help).size(), 3u) << one.name;
    }
    // Fails both for a switch without a line and for a line whose switch is no longer read.
    EXPECT_EQ(used, told);
}
