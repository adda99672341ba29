// Tests small parts of the multiworld's runtime: ap-config.txt, held places, the status file, and the log line about a slow frame.
#include "ap/runtime/client_config.h"
#include "ap/runtime/frame_watchdog.h"
#include "ap/runtime/held_places.h"
#include "ap/runtime/status_text.h"
#include "core/log.h"
#include "core/perf.h"
#include "tests/support/fresh_game.h"
#include "tests/support/work_folder.h"

#include <chrono>
#include <cstdlib>
#include <cstring>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>
#include <thread>

TEST(ClientConfig, LinesOfThePlayer) {
    // The text begins with a UTF-8 byte order mark and mixes both kinds of line end; neither may
    // become part of a key or value. The escape \xBF stops at the u because that is no hex digit.
    // A key that began with a letter from a to f would be swallowed by it.
    const ClientConfig config =
        ClientConfig_Parse("\xEF\xBB\xBFuri=wss://a.example:1234\r\nslot=Ann\nslot=" + std::string(80, 'b') + "\ndev_keys=true\nboost 3 off\n");
    EXPECT_EQ(config.address, "wss://a.example:1234");
    EXPECT_EQ(config.slot, std::string(63, 'b')) << "the later line, cut";
    EXPECT_EQ(config.password, "");
    EXPECT_FALSE(config.devKeys) << "only '1' turns it on";
    EXPECT_EQ(config.shortcutRules, std::vector<std::string>{"boost 3 off"});
    EXPECT_EQ(ClientConfig_Parse("slot=Ann").address, "ws://127.0.0.1:38281");
}

TEST(HeldPlaces, OnlyABetterPlaceThatWasKeptCounts) {
    HeldPlaces held;
    EXPECT_FALSE(held.step(2, 32));
    EXPECT_FALSE(held.step(2, 499));
    // The step that first brings a place does not count towards its time: 499 + 1 makes the 500
    // that are needed, without the 32 from before.
    EXPECT_TRUE(held.step(2, 1));
    EXPECT_FALSE(held.step(2, 600)) << "once";
    EXPECT_FALSE(held.step(1, 32));
    EXPECT_FALSE(held.step(3, 600));
    EXPECT_FALSE(held.step(3, 600)) << "worse than what was held";
    // The fall to place 3 broke off the first try at place 1. This step only takes the place
    // again, and the 500 that follow are then enough.
    held.step(1, 32);
    EXPECT_TRUE(held.step(1, 500));
}

TEST(StatusText, IsJson) {
    StatusText text;
    // The second round shows that clear leaves nothing behind, such as a comma or an open level,
    // that would spoil the next text.
    for (int round = 0; round < 2; ++round) {
        text.clear();
        text.open();
        text.openList("rows");
        for (i64 i = 0; i < 2; ++i) {
            text.open();
            text.number("n", -i);
            text.numbers("ids", std::array<i64, 2>{i, 35010000});
            text.close();
        }
        text.closeList();
        // An empty list with another field after it is the case where a comma could be missing or
        // doubled.
        text.openList("none");
        text.closeList();
        text.word("w", "a b");
        text.close();
    }
    EXPECT_EQ(nlohmann::json::parse(text.text()),
              nlohmann::json::parse(R"({"rows":[{"n":0,"ids":[0,35010000]},{"n":-1,"ids":[1,35010000]}],"none":[],"w":"a b"})"));
}

TEST(FrameWatchdog, TheLineOfAStallNamesThePhaseThatWasSlow) {
    const WorkFolder folder;
    ApLog_Close();
    const FreshGame game;
    const auto slowFrame = [] {
        FrameWatchdog_BeginFrame();
        {
            // The sleep lies within this section, and the inner block closes the section before
            // the frame ends. So both the total and the logic time must reach 300, while render
            // stays 0.
            const PerfSection logic(PerfSlot::GameLogic);
            std::this_thread::sleep_for(std::chrono::milliseconds(300));
        }
        FrameWatchdog_EndFrame();
    };
    std::this_thread::sleep_for(std::chrono::milliseconds(1000));  // the watchdog logs at most one slow frame per second, and an earlier test may have had one
    const auto begin = std::chrono::steady_clock::now();
    slowFrame();
    slowFrame();
    const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(std::chrono::steady_clock::now() - begin).count();
    ApLog_Close();
    const std::string log = WorkFolder::read("vek-ap.log");
    // Reads the number right after a label, or gives -1 if the label is not in the log, which
    // fails all the comparisons below.
    const auto timeOf = [&log](const char* phase) {
        const std::size_t at = log.find(phase);
        return at == log.npos ? -1 : std::atoi(log.c_str() + at + std::strlen(phase));
    };
    EXPECT_GE(timeOf("[AP PERF] frame stall: total="), 300) << log;
    EXPECT_GE(timeOf(" logic="), 300) << log;
    EXPECT_EQ(timeOf(" render="), 0) << log;
    // The first and the last find agree when the words occur once. On a slow machine the two
    // frames may take a second or longer; then a second line is allowed and the count is not
    // tested.
    EXPECT_TRUE(seconds || log.find("frame stall") == log.rfind("frame stall")) << "one line a second\n" << log;
}
