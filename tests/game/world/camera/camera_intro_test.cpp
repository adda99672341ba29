/*
 * Runs whole logic frames from the start of a race and checks the camera's way to the kart, its
 * circle round a kart, a level's own fly-in path and the shake after a hit. Intro prepares the
 * global game state, loads the level and starts the race; its helpers then advance that game or
 * measure the camera's distance from a kart. The kinds of start and the number of players choose
 * which camera movement a case sees. Since the helpers work on global state, each frame a case
 * runs shifts the counts that follow.
 */
#include "core/ids/archive.h"
#include "core/ids/game_mode.h"
#include "game/engine/controller.h"
#include "game/engine/driver.h"
#include "game/engine/race_entry.h"
#include "game/engine/view/player_views.h"
#include "game/level_start.h"
#include "game/world/camera/camera_intro.h"
#include "game/world/camera/camera_place.h"
#include "game/world/race/logic_frame.h"
#include "tests/support/fresh_game.h"
#include "tests/support/test_level.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>

using namespace ids;

namespace {
// Sets the globals first and only then leaves and starts the race, so that Race_OnStart finds the
// level, mode and roster settings in place. The destructor clears the level pointer before the
// FreshLevel base is destroyed.
struct Intro : FreshLevel {
    explicit Intro(u32 mode, u8 players = 1, LevelStart::Type start = LevelStart::First) : FreshLevel(players, Level::DustbowlGorge, mode) {
        GameState& game = Game();
        game.level = TestLevel_Load(Archive::level(Level::DustbowlGorge) + 1);
        game.overlayIndex = Overlay::Race;
        game.lapCount = 3;
        game.frameTicks = 32;
        game.levelFreshlyLoaded = start;
        Race_EntryState().rosterCount = -1;
        Globals().controllers = &Pad_Controllers();
        for (i16 seat = 0; seat < 8; ++seat) Globals().characterIds[seat] = seat;
        Race_Leave(game);
        Race_OnStart(game);
    }
    ~Intro() { Game().level = nullptr; }
    // Although const, this advances the global game. It returns the number of the frame that
    // clears StartIntro, or -1 if 999 frames don't.
    int framesToTheLights() const {
        for (int frame = 1; frame < 1000; ++frame) {
            Game_LogicFrame(Game(), Pad_Controllers());
            if (!(Game().gameMode & GameMode::StartIntro)) return frame;
        }
        return -1;
    }
    double fromKart(int player = 0) const {  // in world units
        const LVec3& kart = Game().drivers[player]->position;
        const SVec3& camera = Game().viewRecords[player].position;
        // Kart positions carry 8 fractional bits and camera positions none, hence the shifts: a
        // kart at 25600 stands at 100.
        return std::hypot(camera.x - (kart.x >> 8), camera.y - (kart.y >> 8), camera.z - (kart.z >> 8));
    }
};
}  // namespace

TEST(CameraIntro, FliesOverTheTrackToTheKart) {
    const Intro intro(GameMode::Arcade);
    // The first frame places the camera, so the distance is measured after it. It isn't part of
    // the 165 below, which makes 166 frames in all.
    Game_LogicFrame(Game(), Pad_Controllers());
    EXPECT_GT(intro.fromKart(), 5000);
    EXPECT_EQ(intro.framesToTheLights(), 165);
    EXPECT_LT(intro.fromKart(), 300);
    // A copy, because the next frame overwrites the record that `next` refers to.
    const SVec3 last = Game().viewRecords[0].position;
    Game_LogicFrame(Game(), Pad_Controllers());
    const SVec3& next = Game().viewRecords[0].position;
    EXPECT_LT(std::hypot(next.x - last.x, next.y - last.y, next.z - last.z), 10) << "it arrives without a jump";
}

TEST(CameraIntro, OnlyTheCardAfterARestart) {
    const Intro intro(GameMode::Arcade, 1, LevelStart::Again);
    Game_LogicFrame(Game(), Pad_Controllers());
    EXPECT_LT(intro.fromKart(), 300);
    // Together with the frame above, the card takes 90 frames, against 166 for the full flight.
    EXPECT_EQ(intro.framesToTheLights(), 89);
}

TEST(CameraIntro, TurnsRoundTheKartInSmallViews) {
    const Intro intro(GameMode::Arcade, 4);
    const i16 yaw = Game().viewRecords[3].angles.y;
    i32 most = 0;
    for (int frame = 0; frame < 80; ++frame) {
        Game_LogicFrame(Game(), Pad_Controllers());
        ASSERT_LT(intro.fromKart(3), 400) << frame;
        // The remainder brings the difference into -2048 to 2048, so a yaw that wraps from 100 to
        // 4000 counts as 196 and not 3900.
        most = std::max(most, std::abs(i32(std::remainder(Game().viewRecords[3].angles.y - yaw, 4096))));
    }
    EXPECT_GT(most, 1000);
    EXPECT_FALSE(CameraIntro_IsRunning(Game().cameras[3]));
}

TEST(CameraIntro, GlidesFromTheKartsBackIntoTheCircleRoundAFinishedKart) {
    const Intro intro(GameMode::Arcade, 1, LevelStart::Again);
    for (int frame = 0; frame < 10; ++frame) Game_LogicFrame(Game(), Pad_Controllers());
    // A reference to the live view: it follows each frame, while `yaw` and `last` are copies that
    // keep the older angles.
    const SVec3& angles = Game().viewRecords[0].angles;
    const i16 yaw = angles.y;
    // Starts the circle by hand, without driving a race to its finish.
    Camera_ChooseIntro(Game().cameras[0], *Game().drivers[0]);
    for (int frame = 0; frame < 30; ++frame) {
        const SVec3 last = angles;
        Game_LogicFrame(Game(), Pad_Controllers());
        EXPECT_LT(std::abs(angles.x - last.x), 50) << frame;
        EXPECT_LT(std::abs(std::remainder(angles.y - last.y, 4096)), 50) << frame;
    }
    // The limits above would also hold for a camera that stood still. At under 50 a frame, 30
    // frames leave room for nearly 1500.
    EXPECT_GT(std::abs(std::remainder(angles.y - yaw, 4096)), 500);
}

TEST(CameraIntro, WhileTheLightsAreOnALevelMayShowItsStartFromAllSides) {
    const Intro intro(GameMode::Arcade);
    LevelHeader& level = *Game().level;
    constexpr int Points = 4;  // `eyes` and `targets` lie in place of the level's rain, which this test doesn't need
    SVec3* const eyes = reinterpret_cast<SVec3*>(&level.rain);
    SVec3* const targets = eyes + Points;
    // The eyes lie 1000 apart along z, from 1000 to 4000, so the camera's distance from the start
    // tells how far along the path it is. The targets are all the same point.
    for (i16 i = 0; i < Points; ++i) eyes[i] = {0, 500, i16(1000 * (i + 1))}, targets[i] = {0, 96, 0};
    FlyInPath& path = *reinterpret_cast<FlyInPath*>(level.spare360);
    path = {Points, eyes, Points, targets};
    level.flyIn = &path;

    // Returns the horizontal distance from the start place, or -1 when there is no fly-in view, a
    // value no distance can take.
    const auto fromStart = [&](i32 countdown) {
        Game().startCountdown = countdown;
        CameraView view{};
        if (!Camera_FlyIn(view)) return -1.;
        const SVec3 &start = level.start[0].position, &at = view.position;
        return std::hypot(at.x - start.x, at.z - start.z);
    };
    EXPECT_NEAR(fromStart(3840), 1000, 5);
    // 2500 lies midway between the second and third eyes. The countdown has run 1080 of the 2880
    // between 3840 and 960 by then, which is less than half, so distance isn't proportional to
    // time.
    EXPECT_NEAR(fromStart(3840 - 1080), 2500, 5);
    EXPECT_NEAR(fromStart(961), 4000, 5);
    EXPECT_EQ(fromStart(960), -1) << "then the camera stands behind the kart";
}

TEST(RaceCamera, AHitShakesTheView) {
    const Intro intro(GameMode::Arcade, 2, LevelStart::Again);
    GameState& game = Game();
    const auto frame = [&] {
        Game_LogicFrame(game, Pad_Controllers());
        Camera_UpdateViews(game);
        return game.viewRecords[0].shakeX;
    };
    EXPECT_EQ(frame(), 0);
    game.drivers[0]->hitShake = -30;
    // Declarators are evaluated in order, so `second` really is the frame after `first`. The sign
    // must flip from one to the next while hitShake is left alone.
    const i16 first = frame(), second = frame();
    EXPECT_NE(first, 0);
    EXPECT_EQ(second, -first);
    EXPECT_EQ(game.viewRecords[1].shakeX, 0) << "only his own";
    game.drivers[0]->hitShake = 0;
    EXPECT_EQ(frame(), 0);
}
