// The autopilot, through all layers between pad and kart.
#include "core/dev_race.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "game/engine/pad.h"
#include "game/world/dev/dev_pad.h"
#include "psx/pad/pad_frame.h"
#include "tests/support/kart_scene.h"

#include <algorithm>
#include <gtest/gtest.h>

using namespace ids;

namespace {
struct Drive {
    int frames = 0;  // nodes of the lane that the kart has passed; in the result of `drive`, per cent of a lap
    int farthest = 0;
    u32 hash = 0;
};

// Returns the progress, the largest distance from the lane and a hash of the final state. The
// settings are loaded first, so the environment must be set before the call. The pads are
// assembled and processed ahead of each step, so that the kart gets its buttons for that same
// frame.
Drive drive(int seconds) {
    DevEnv_LoadRaceSettings();
    KartScene scene(Level::DustbowlGorge);
    Game().overlayIndex = Overlay::Race;
    Globals().controllers = &Pad_Controllers();
    Pad_InitPorts();
    Drive done;
    int before = scene.onLane(0);
    for (int frame = 0; frame < seconds * 30; ++frame) {
        DevEnv_RaceSettings().raceMs += 33;
        Pad_ReplayOrAssemble();
        Pad_ProcessFrame(Pad_Controllers());
        scene.step();
        // The modulo carries the count over the end of the lane: with 100 nodes, going from 98 to
        // 3 gives 5. Going back from 3 to 2 gives 99, which is at least half a lap and so is not
        // counted.
        const int now = scene.onLane(0), step = (now - before + scene.laneFrames) % scene.laneFrames;
        if (step < scene.laneFrames / 2) done.frames += step;
        before = now;
        const SVec3& lane = scene.lane[now].position;
        const LVec3& kart = scene.kart(0).position;
        done.farthest = std::max({done.farthest, std::abs((kart.x >> 8) - lane.x), std::abs((kart.z >> 8) - lane.z)});
    }
    done.hash = scene.hash();
    done.frames = done.frames * 100 / scene.laneFrames;
    return done;
}
}  // namespace

TEST(Autopilot, DrivesAlongTheLaneTheSameWayTwice) {
    setenv("VEK_DEV_AUTOPILOT", "1", 1);
    const Drive first = drive(60), second = drive(60);
    unsetenv("VEK_DEV_AUTOPILOT");
    // Loads the settings again without the variable, so that later tests do not start with the
    // autopilot on.
    DevEnv_LoadRaceSettings();
    EXPECT_GT(first.frames, 100);
    EXPECT_LT(first.farthest, 900);
    EXPECT_EQ(first.hash, second.hash);
}
