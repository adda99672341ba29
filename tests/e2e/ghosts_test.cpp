// Races that were recorded beside their ghosts are watched from the menu.
#include "core/ids/level.h"
#include "game/engine/cards/memory_card.h"
#include "states/viewer.h"
#include "tests/support/play_folder.h"

#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace {
constexpr i32 Racer = 2, Track = ids::Level::MarlinBay;  // the first of the list

std::string addGhost(const PlayFolder& play, i32 time) {
    char name[20];
    MemCard_EncodeGhostName(name, 0, Track, Racer, time);
    std::filesystem::create_directories(play / "memcards/slot0");
    std::ofstream(play / "memcards/slot0/" + name) << "the list reads only its name";
    return name;
}

void addRecording(const PlayFolder& play, const std::string& ghost) {  // full speed ahead
    constexpr u32 Cross = 0x10, Frames = 600;
    constexpr u16 FrameTime = 32, RateKnown = 0x8000;
    const struct {
        char magic[4];
        u16 version, size, level, character;
        u32 count;
        u16 frameSize, flags;
        u32 rest[3];
    } header = {{'N', 'G', 'R', '1'}, 1, 32, u16(Track), Racer, Frames, sizeof(RaceFrame), RateKnown, {}};
    const RaceFrame frame = {Cross, 128, 128, FrameTime};
    std::filesystem::create_directories(play / "replays/slot0");
    std::ofstream file(play / "replays/slot0/" + ghost + ".rpl", std::ios::binary);
    file.write(reinterpret_cast<const char*>(&header), sizeof header);
    for (u32 i = 0; i < Frames; ++i) file.write(reinterpret_cast<const char*>(&frame), sizeof frame);
}
}  // namespace

TEST(Ghosts, ARecordedRaceIsWatchedFromTheMenu) {
    const PlayFolder play;
    addGhost(play, 100000);
    addRecording(play, addGhost(play, 200000));
    // Time trial, ghost replay, the first track. Its first ghost has no recording and is refused, the second one drives.
    // The autopilot keeps its hands off the wheel; with it the frames need not be drawn.
    const ProgramEnd end = play.play({"VEK_DEV_AUTOPILOT=2", "VEK_DEV_PAD=30:Z,50:D,56:X,64:D,68:D,72:X,95:X,120:X,127:R,132:X", "VEK_DEV_RESULTS=results.csv",
                                      "VEK_DEV_RESULTS_MS=2000", "VEK_DEV_EXIT_FRAME=500"});
    EXPECT_EQ(end.status, 0) << end.err;
    int lap = -1, toFinish = 0, length = 0;
    const std::string results = play.read("results.csv");
    ASSERT_EQ(std::sscanf(results.c_str(), "%*[^\n] 0,%*d,%*d,%d,%d,%d", &lap, &toFinish, &length), 3) << results << end.out;
    EXPECT_LT(toFinish, length - 500) << "it has not left the start line";
}
