// Computer karts, mostly in races on the test disc.
#include "core/dev_switches.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "core/settings.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/world/kart/kart_contact.h"
#include "game/world/kart/kart_effects.h"
#include "game/world/kart/kart_states.h"
#include "game/world/robot/ai_weapons.h"
#include "game/world/robot/robot.h"
#include "game/world/robot/robot_hits.h"
#include "game/world/weapons/hits.h"
#include "tests/support/robot_race.h"
#include "tests/support/test_level.h"

#include <cstdlib>
#include <gtest/gtest.h>

using namespace ids;

namespace {
// A test at sixty frames shifts its frame counts left by one, so 10 * Seconds is 300 frames at
// thirty and 600 at sixty, the same ten seconds.
constexpr int Seconds = 30, Tracks = 18;  // Seconds: frames in one second

TEST(Robots, FinishThreeLapsOfEveryTrack) {
    // Tracks 0 to 17 run on the "good" disc and 18 to 35 on the "played" one, so 20 stands for
    // track 2 of the second disc. The disc is made before the race and outlives it.
    for (int track = 0; track < 2 * Tracks; ++track) {
        const TestLevelDisc disc(track < Tracks ? "good" : "played");
        RobotRace race(track % Tracks);
        const int frames = race.run(3, 400 * Seconds);
        for (const Driver* driver : Game().drivers) {
            ASSERT_TRUE(driver) << track;
            EXPECT_GE(driver->lapIndex, 3) << "track " << track << ", kart " << int(driver->driverId) << ", " << frames << " frames, at "
                                           << driver->distanceToFinish << " of the lap, speed " << driver->pathSpeed;
        }
    }
}

u64 hashOfRace(u32 seed) {
    RobotRace race(3, seed);
    race.run(1, 60 * Seconds);
    return race.hash();
}
TEST(Robots, SameSeedSameRace) {
    const u64 first = hashOfRace(7);
    EXPECT_EQ(first, hashOfRace(7));
    EXPECT_NE(first, hashOfRace(8));
}

TEST(Robots, GoToALaneThatIsStillThere) {
    RobotRace race(1);
    for (int i = 0; i < 10 * Seconds; ++i) race.step();
    const Driver& d = *Game().drivers[3];
    // The lane is copied before it is taken away, since d shows the kart's state after the move.
    // The kart must go one lane down, counted round: from 0 to 2, from 1 to 0, from 2 to 1.
    const int lane = d.navPath;
    Globals().navHeader[lane] = nullptr;
    EXPECT_EQ(Nav_RestoreBotsToLanes(), 8);
    EXPECT_EQ(d.navPath, (lane + 2) % 3);
    for (int i = 0; i < 5 * Seconds; ++i) race.step();
    EXPECT_GT(d.pathSpeed, 0);
}

// Compares the roll gained in the same time, 20 steps at thirty frames and 40 at sixty, with a
// slack of 2. The roll from before the cloud is subtracted, so only the sway counts.
TEST(Robots, SwayUnderACloudAsFastAtSixtyFrames) {
    const auto rollOnTheGrid = [](int sixty) {
        constexpr int Steps = 20;
        RobotRace race(3, 1, 0, sixty);
        Driver& d = *Game().drivers[3];
        for (int i = 0; i < Steps << sixty; ++i) race.step();
        const i32 still = d.rotation.z;
        d.cloudThread = d.kartInstance->thread;  // any thread stands for the cloud, whose model isn't loaded here
        for (int i = 0; i < Steps << sixty; ++i) race.step();
        return d.rotation.z - still;
    };
    const i32 roll = rollOnTheGrid(0);
    EXPECT_NE(roll, 0);
    EXPECT_NEAR(rollOnTheGrid(1), roll, 2);
}

TEST(Robots, DriveAndFlyAlikeAtSixtyFrames) {
    struct Pace {
        int lap = 0, downhill = 0, flights = 0;  // lap: time of the first lap, in ticks; downhill: mean speed without boosts
    };
    const auto paceOf = [](int track, int sixty) {
        constexpr int Rolling = 5000, Downhill = 245, Flight = 160;
        RobotRace race(track, 1, 0, sixty);
        Pace pace;
        i64 sum = 0, count = 0;
        while (race.frames < 60 * Seconds << sixty) {
            race.step();
            if (!pace.lap && Game().drivers[7]->lapIndex) pace.lap = Game().raceClock;
            // A kart is counted only in the frame in which its airTime passes 160. With 32 ticks a
            // frame that is a value from 161 to 192; the next frame is beyond the window, so a
            // long flight counts once.
            for (const Driver* const d : Game().drivers) pace.flights += d->airTime > Flight && d->airTime <= Flight + Game().frameTicks;
            for (const Driver* const d : Game().drivers)
                if (d->reserves <= 0 && (d->kartFlags & KartFlag::OnGround) && d->pathSpeed > Rolling && d->navFrame->slope > Downhill)
                    sum += d->pathSpeed, ++count;
        }
        pace.downhill = int(sum / std::max<i64>(count, 1));
        return pace;
    };
    for (const int track : {2, 14}) {
        const Pace usual = paceOf(track, 0), sixty = paceOf(track, 1);
        EXPECT_GT(usual.lap, 0) << track;
        EXPECT_NEAR(sixty.lap, usual.lap, usual.lap / 40) << track;
        EXPECT_NEAR(sixty.downhill, usual.downhill, usual.downhill / 40) << track;
        // More than 8 flights also keep the tolerance of the next line at 1 or above, as 9 / 8 is
        // 1.
        EXPECT_GT(usual.flights, 8) << track;
        EXPECT_NEAR(sixty.flights, usual.flights, usual.flights / 8) << track;
    }
}

TEST(Robots, StandStillOnTheGrid) {  // in the air a kart doesn't gain speed
    for (const int sixty : {0, 1})
        for (int track = 0; track < Tracks; ++track) {
            RobotRace race(track, 1, 0, sixty);
            int inAir = 0;
            while (Game().startCountdown > 960) race.step();
            // Only the last 960 ticks of the countdown are watched, which are 30 frames at 32
            // ticks. The sum runs over each kart and frame, so a single kart off the ground for a
            // single frame fails the test.
            while (Game().startCountdown > 0) {
                race.step();
                for (const Driver* const d : Game().drivers) inAir += !(d->kartFlags & KartFlag::OnGround);
            }
            EXPECT_EQ(inAir, 0) << "track " << track << ", 60 frames a second: " << sixty;
        }
}

TEST(Robots, TurnSmoothlyWhereTheLaneBends) {
    for (const int sixty : {0, 1}) {
        RobotRace race(7, 1, 0, sixty);
        while (race.frames < 10 * Seconds << sixty) race.step();
        const Driver& d = *Game().drivers[5];
        const int frames = 20 * Seconds << sixty;
        int turnsBack = 0, before = d.yawShown, lastTurn = 0;
        for (int frame = 0; frame < frames; ++frame) {
            race.step();
            const int turn = Angle_Signed(d.yawShown - before);
            // A turn back is a change of sign between two successive turns that are both larger
            // than 2: 5 then -4 counts, 5 then -1 does not. There must be fewer than 12 in the 600
            // frames at thirty, and fewer than 24 in the 1200 at sixty.
            turnsBack += std::abs(turn) > 2 && std::abs(lastTurn) > 2 && (turn < 0) != (lastTurn < 0);
            before = d.yawShown, lastTurn = turn;
        }
        EXPECT_LT(turnsBack, frames / 50) << sixty;
    }
}

TEST(Robots, EveryKartOfTheFieldHasExhaust) {
    constexpr int Frames = 8, Puffs = 4;
    for (const int sixty : {0, 1}) {
        const RobotRace race(0, 1, 0, sixty);
        Game().playerCount = 4;  // no dust with four players, so all new particles are exhaust
        for (const Ptr<Driver> driver : Game().drivers) {
            const i32 before = Game().particleCount;
            // The race itself stands still here and only the effects step runs, so both frame
            // counters are advanced by hand. Eight frames give 4 puffs at thirty and 2 at sixty,
            // which is 15 a second either way.
            for (int frame = 0; frame < Frames; ++frame, ++Game().frameCount, ++Globals().frameCounter) Kart_EffectsStep(driver->kartInstance->thread, driver);
            EXPECT_EQ(Game().particleCount - before, Puffs >> sixty) << int(driver->driverId);
        }
    }
}

// The switch comes from the environment and takes hold when Dev_ReadSwitches runs. It is therefore
// read once more after the variable is removed; otherwise the karts of later tests would be slow
// too.
TEST(Robots, DevelopersSlowThemDown) {
    setenv("VEK_DEV_BOT_SPEED", "50", 1);
    Dev_ReadSwitches();
    const int usual = g_settings.speedClass;
    for (const int fast : {0, 1}) {
        g_settings.speedClass = fast;
        RobotRace race(0);
        race.run(1, 60 * Seconds);
        const int most = fast ? 15360 : 12800;
        EXPECT_LE(race.fastest, most);
        EXPECT_GT(race.fastest, most / 2);
    }
    g_settings.speedClass = usual;
    unsetenv("VEK_DEV_BOT_SPEED");
    Dev_ReadSwitches();
}

TEST(Robots, GoOnAfterEveryHit) {
    for (const int kind : {HitKind::SpinOut, HitKind::BlownUp, HitKind::Squished, HitKind::Torched, HitKind::Removed}) {
        RobotRace race(0);
        while (race.frames < 12 * Seconds) race.step();
        Driver& hit = *Game().drivers[3];
        // The hit is left as pending and taken up by the next step. The clock, the jump request
        // and the tyre sound are leftovers that the hit or the recovery must clear.
        hit.pendingHitKind = u8(kind);
        hit.clockTicks = 960;
        hit.jumpRequest = 1;
        hit.loopHandles[KartLoop::Skid] = 1;
        race.step();
        EXPECT_EQ(hit.loopHandles[KartLoop::Skid], 0u) << "its tyres would squeal until it drives again";
        EXPECT_TRUE(hit.robotFlags & RobotFlag::HitReaction) << kind;
        for (int i = 0; i < 12 * Seconds; ++i) race.step();
        EXPECT_FALSE(hit.robotFlags & RobotFlag::HitReaction) << kind;
        EXPECT_GT(hit.pathSpeed, 7000) << kind;
        EXPECT_EQ(hit.jumpRequest, 0) << kind;
        EXPECT_FALSE(hit.clockTicks || hit.effectTimerA) << "it is as fast as ever, " << kind;
        EXPECT_FALSE(hit.kartInstance->flags & InstanceFlag::Hidden) << kind;
    }
}

// Removes a kart by a hit, once on its own and once with a rescue started while it is gone, and
// expects it back both times: visible, open to contact and at speed.
TEST(Robots, AnEatenKartIsGoneUntilTheMaskBringsItBack) {
    for (const bool falls : {false, true}) {
        RobotRace race(0);
        while (race.frames < 12 * Seconds) race.step();
        Driver &eaten = *Game().drivers[3], &next = *Game().drivers[5];
        Instance& kart = *eaten.kartInstance;
        ASSERT_TRUE(Kart_ApplyHit(&eaten, HitKind::Removed, nullptr, HitReason::Other));
        EXPECT_FALSE(Kart_ApplyHit(&eaten, HitKind::SpinOut, nullptr, HitReason::Other)) << "another hit in the same frame would leave the kart hidden";

        next.robotFlags &= ~RobotFlag::Pushed;
        next.position = {eaten.position.x + (10 << 8), eaten.position.y, eaten.position.z};
        Kart_CollideWithKarts(next.kartInstance->thread, &next);
        EXPECT_FALSE(next.robotFlags & RobotFlag::Pushed) << "nobody bumps into a kart that isn't there";
        EXPECT_TRUE(kart.flags & InstanceFlag::Hidden);

        if (falls) Robot_RescueFindFrame(kart.thread);
        for (int i = 0; i < 12 * Seconds; ++i) race.step();
        EXPECT_FALSE(kart.flags & InstanceFlag::Hidden) << falls;
        EXPECT_FALSE(kart.thread->flags & ThreadFlag::NoContact) << falls;
        EXPECT_GT(eaten.pathSpeed, 7000) << falls;
    }
}

TEST(Robots, AClockSlowsThem) {
    // Each call drives its own race on the same track, so the two speeds differ by the clock
    // alone. The three seconds are 90 frames, or 2880 ticks at 32 a frame, so a clock of 9000 is
    // still running when the speed is read.
    const auto speedWith = [](i16 ticks) {
        RobotRace race(0);
        while (race.frames < 12 * Seconds) race.step();
        Driver& d = *Game().drivers[3];
        d.clockTicks = ticks;
        for (int i = 0; i < 3 * Seconds; ++i) race.step();
        return d.pathSpeed;
    };
    EXPECT_LT(speedWith(9000), speedWith(0) * 9 / 10);
}

TEST(Robots, FallenOnesAreBroughtBack) {
    RobotRace race(0);
    while (race.frames < 15 * Seconds) race.step();
    Driver& fallen = *Game().drivers[4];
    const NavFrame* const before = fallen.navFrame;
    const u8 zone = fallen.zoneByte;
    // The rescue puts the kart on a lane frame of another zone than the one it fell in and hangs
    // it above the path. The old frame and zone are copied beforehand because this call changes
    // the kart.
    Robot_RescueFindFrame(fallen.kartInstance->thread);
    EXPECT_NE(fallen.navFrame->zone, zone);
    EXPECT_NE(fallen.navFrame.get(), before);
    EXPECT_GT(fallen.position.y - fallen.pathPos.y, 250 << 8) << "it hangs under the mask";
    race.step();
    EXPECT_EQ(fallen.kartState, KartState::MaskGrabbed);
    for (int i = 0; i < 10 * Seconds; ++i) race.step();
    EXPECT_GT(fallen.pathSpeed, 7000);

    for (NavFrame* frame = Globals().navFirstFrame[fallen.navPath]; frame < fallen.navFrame + 1; ++frame) frame->zone = fallen.zoneByte;
    // Gives every frame of the lane the kart's own zone, so the search for another zone cannot
    // succeed. It must then end at the frame where it began instead of going round for ever.
    const int count = Globals().navHeader[fallen.navPath]->frameCount;
    for (int i = 0; i < count; ++i) Globals().navFirstFrame[fallen.navPath][i].zone = fallen.zoneByte;
    const NavFrame* const only = fallen.navFrame;
    Robot_RescueFindFrame(fallen.kartInstance->thread);
    EXPECT_EQ(fallen.navFrame.get(), only) << "one zone all round";
}

TEST(Robots, AFinishedPlayersKartComesOutOfItsHitState) {
    const RobotRace race(0);
    Driver& d = *Game().drivers[0];
    const Instance& kart = *d.kartInstance;
    // The conversion keeps the kart's instance and thread, so the hidden and no-contact flags of
    // the eaten state would last unless it clears them. The 900 reserves must go as well.
    Kart_EnterRemovedState(kart.thread, &d);  // as if a plant had eaten the kart
    d.reserves = 900;
    Robot_ConvertDriver(d);
    EXPECT_EQ(d.reserves, 0);
    EXPECT_FALSE(kart.flags & InstanceFlag::Hidden);
    EXPECT_FALSE(kart.thread->flags & ThreadFlag::NoContact);
}

TEST(Robots, OddLanesDoNotHang) {
    RobotRace race(0);
    while (race.frames < 8 * Seconds) race.step();
    for (int lane = 0; lane < 3; ++lane)
        for (int i = 0; i < Globals().navHeader[lane]->frameCount; ++i) {
            NavFrame& frame = Globals().navFirstFrame[lane][i];
            // Lane 0 gets lengths of 0, lane 1 of -5 and lane 2 of 1. Each branch has its low ten
            // bits set below the lane number: 1023, 2047 and 3071. Nothing is compared afterwards;
            // the test passes when the 600 steps return.
            frame.groundLength = frame.airLength = i16(lane == 0 ? 0 : lane == 1 ? -5 : 1);
            frame.branch = u16(lane << 10 | 1023);
        }
    for (int i = 0; i < 20 * Seconds; ++i) race.step();
}

TEST(Robots, FireNearAPlayer) {
    RobotRace race(1);
    Game().race.aiWeapons = 1;
    int shots = 0, firstShot = 0;
    i16 pause[8] = {};
    // A shot shows as a rise of a rival's cooldown. The call with false, after the race step, only
    // takes over the present values, so a change made by that step isn't counted; the call after
    // AiWeapons_Tick counts. Seat 0 is the player.
    const auto watch = [&](bool count) {
        for (int seat = 1; seat < 8; ++seat) {
            const i16 now = Game().drivers[seat]->aiWeaponCooldown;
            if (count && now > pause[seat] && ++shots == 1) firstShot = Game().raceClock;
            pause[seat] = now;
        }
    };
    while (race.frames < 100 * Seconds) {
        if (race.frames % (20 * Seconds) == 0) Game().drivers[0]->waitFrames = 60;  // stops the player's kart for 60 frames
        race.step();
        watch(false);
        AiWeapons_Tick();
        watch(true);
    }
    EXPECT_GT(shots, 0);
    // At 32 ticks a frame 19200 ticks are 600 frames, or 20 seconds. Without any shot firstShot
    // stays 0 and fails here too.
    EXPECT_GT(firstShot, 19199) << "nobody fires at first";
    for (const Ptr<Driver> driver : Game().drivers) EXPECT_EQ(driver->fruitCount, 0) << "a rival's fruit counts for one shot";
}
}  // namespace

TEST(RobotContact, TheKartBehindGivesWay) {
    static Driver front, rear;
    front = rear = {};
    front.navFrame.raw = rear.navFrame.raw = 0x80010000;
    front.navProgress = 9000, rear.navProgress = 8000;
    front.pathSpeed = rear.pathSpeed = 12000;
    // On the same lane the kart at 8000 is behind the one at 9000, so it alone pays: it loses
    // speed and some progress, while the front one keeps its 12000.
    Kart_SeparateRobotsOnPath(rear, front);
    EXPECT_EQ(front.pathSpeed, 12000);
    EXPECT_LT(rear.pathSpeed, 12000);
    EXPECT_LT(rear.navProgress, 8000);

    rear.pathSpeed = 12000;
    rear.navPath = 1;  // the karts are on different lanes now
    Kart_SeparateRobotsOnPath(rear, front);
    EXPECT_EQ(rear.pathSpeed, 12000);
}
