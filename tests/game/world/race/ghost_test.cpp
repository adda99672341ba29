// Tests how ghosts are recorded and played back, also from damaged tapes.
#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/asks/records.h"
#include "game/engine/cards/progress.h"
#include "game/engine/driver.h"
#include "game/engine/loading/model_table.h"
#include "game/world/race/ghost.h"
#include "game/world/robot/robot.h"
#include "states/ghost_recorder.h"
#include "tests/support/robot_race.h"
#include "tests/support/running_game.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <vector>

using namespace ids;

namespace {
constexpr int TapeUnit = 8;  // positions on a tape are rounded to this many world units
// A place goes on the tape once in this many frames; between two places the ghost's position is
// interpolated.
constexpr int PlaceFrames = 8;

struct GhostKart {
    Thread* thread;
    Driver* driver;
};
GhostKart birthGhost() {  // replaces a computer kart with a ghost, and returns the ghost
    // The slot is emptied before the dead thread is destroyed, so that nothing can follow it to a
    // kart that is gone.
    Game().drivers[7]->kartInstance->thread->flags |= ThreadFlag::Dead;
    Game().drivers[7] = nullptr;
    Thread_DestroyDeadInBuckets();
    Robot_BindLanes(Game().level);
    // One word carries the bucket, the stack flag and, shifted up, the size of the object that the
    // thread brings along.
    Thread* const thread = Thread_Birth(Bucket::Ghost | ThreadFlag::LargeStack | u32(sizeof(Driver)) << ThreadFlag::ObjectSizeShift,
                                        callback<Ghost_PlaybackUpdate>, "ghost", nullptr);
    Driver* const driver = Thread_Object<Driver>(thread);
    std::memset(static_cast<void*>(driver), 0, sizeof *driver);
    thread->modelIndex = Model::GhostKart;
    thread->instance = driver->kartInstance = Birth3D(nullptr, "ghost", thread);
    driver->driverId = 1;
    driver->ghostTape = static_cast<GhostPlayer*>(AllocMem(sizeof(GhostPlayer)));
    std::memset(static_cast<void*>(driver->ghostTape.get()), 0, sizeof(GhostPlayer));
    return {thread, driver};
}

// The length is passed separately because the damaged tapes have no header filled in. The player
// only keeps pointers into the tape, so the tape must outlive the playback; end lies one past the
// last byte.
void insert(GhostKart& ghost, GhostTape& tape, u32 length) {
    GhostPlayer& player = *ghost.driver->ghostTape;
    player.tape = &tape;
    player.start = player.cursor = tape.stream();
    player.end = tape.stream() + length;
    ghost.driver->ghostStarted = 1;
    Ghost_Recorder().playing = 1;
}

// The parameter is the number of frames recorded after the last regular place: 0 ends the tape
// right on a place, 1 and 5 end it between two.
class GhostRun : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(FramesAfterARegularPlace, GhostRun, testing::Values(0, 1, 5));

TEST_P(GhostRun, IsRepeatedToItsEnd) {
    // With parameter 0 this is 88 * 8 + 1 = 705 frames: the first place and 88 more.
    const int recordedFrames = 88 * PlaceFrames + 1 + GetParam();
    RobotRace race(0);
    while (Game().startCountdown > 0) race.step();
    Ghost_AllocAndBegin();
    std::vector<LVec3> way;
    for (int frame = 0; frame < recordedFrames; ++frame) {
        race.step();
        Ghost_Tick(false);
        // Noted after the tick, so that entry n is the position the recorder saw in frame n.
        way.push_back(Game().drivers[0]->kartInstance->matrix.t);
    }
    Ghost_EndRecording();
    way.pop_back();  // not compared: at the last recorded position the computer already drives the ghost
    GhostTape& tape = *Ghost_Recorder().tape;
    EXPECT_EQ(tape.marker, -4);
    // For 705 frames this is 88 * 5 / 2 = 220 bytes, so a place must take more than two and a half
    // bytes on average.
    ASSERT_GT(tape.length, recordedFrames / 8 * 5 / 2);
    EXPECT_EQ(tape.endSpeed, Game().drivers[0]->speed);

    GhostKart ghost = birthGhost();
    insert(ghost, tape, tape.length);
    int worst = 0, worstBetween = 0, frame = 0;
    for (const LVec3& at : way) {
        // Frames 0, 8, 16 and so on fall on a recorded place and have the tight limit; the others
        // lie between places and have the wide one.
        int& most = frame++ % PlaceFrames ? worstBetween : worst;
        Ghost_PlaybackUpdate(ghost.thread);
        // Past the end the computer steers and the positions mean nothing. The check of the flag
        // after the loop catches a ghost that ends too early.
        if (ghost.driver->kartFlags & KartFlag::Finished) break;
        const LVec3& there = ghost.driver->kartInstance->matrix.t;
        for (const int off : {there.x - at.x, there.y - at.y, there.z - at.z}) most = std::max(most, std::abs(off));
    }
    EXPECT_LT(worst, TapeUnit);
    EXPECT_LE(worstBetween, 4 * TapeUnit) << "it goes straight from place to place";
    EXPECT_FALSE(ghost.driver->kartFlags & KartFlag::Finished);
    for (int i = 0; i < 16; ++i) Ghost_PlaybackUpdate(ghost.thread);
    EXPECT_TRUE(ghost.driver->kartFlags & KartFlag::Finished) << "the computer drives on";
    EXPECT_EQ(ghost.driver->navFrame != nullptr, true);
}

// Each of these streams must end the playback in its very first update and hand the kart to the
// computer, wherever the stream breaks off.
TEST(Ghost, DamagedTapesEnd) {
    struct Case {
        const char* name;
        std::vector<u8> stream;
    };
    // One full place of eleven bytes, followed by 200 places of a single byte each, which makes
    // 211 bytes.
    std::vector<u8> crowded = {0x80, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0};
    crowded.resize(crowded.size() + 200, 0x84);
    const Case cases[] = {
        {"one place", {0x80, 0, 1, 0, 1, 0, 1, 0, 0, 0, 0}}, {"cut place", {0x80, 0, 1, 0}}, {"cut event", {0x82, 0}}, {"too many places", crowded}};
    for (const Case& c : cases) {
        RobotRace race(0);
        Game().startCountdown = 0;
        GhostKart ghost = birthGhost();
        // The block ends with the last byte of the stream, so reading on would leave the tape's
        // memory.
        auto* const tape = static_cast<GhostTape*>(AllocMem(i32(sizeof(GhostTape) + c.stream.size())));
        std::memcpy(tape->stream(), c.stream.data(), c.stream.size());
        insert(ghost, *tape, u32(c.stream.size()));
        Ghost_PlaybackUpdate(ghost.thread);
        EXPECT_TRUE(ghost.driver->kartFlags & KartFlag::Finished) << c.name;
    }
}

TEST(Ghost, WritesShortRecordsAndFullOnes) {
    RobotRace race(0);
    Game().startCountdown = 0;
    Ghost_AllocAndBegin();
    GhostRecorder& recorder = Ghost_Recorder();
    // Runs the eight frames of one place and returns just the bytes they added to the tape.
    const auto record = [&] {
        const u8* const before = recorder.cursor;
        for (int i = 0; i < 8; ++i) Ghost_RecordFrame(false);
        return std::vector<u8>(before, static_cast<const u8*>(recorder.cursor.get()));
    };
    Instance& kart = *Game().drivers[0]->kartInstance;
    // The first place is thrown away; it serves as the known position from which the next one is
    // measured.
    record();
    EXPECT_EQ(record(), std::vector<u8>{0x84});
    // A move of 8 * 123 world units is 123 units of the tape, which fits into a signed byte and is
    // written as it is.
    kart.matrix.t.x += 8 * 123;
    EXPECT_EQ(record().front(), 123);
    // 200 exceeds 127, the most a signed byte holds, so a full place is written.
    kart.matrix.t.x += 8 * 200;
    EXPECT_EQ(record().front(), 0x80);
    // Counted from 0, places 0 to 3 are already written. Places 4 to 31 need one byte each as the
    // kart stands still, and place 32 is full again although nothing moved.
    for (int i = 4; i < 32; ++i) EXPECT_EQ(record().size(), 1u) << i;
    EXPECT_EQ(record().front(), 0x80) << "every 32nd";
    while (recorder.recording) kart.matrix.t.x ^= 8 * 2000, record();
    // The loop above has no limit of its own: it ends only because the recorder stops by itself
    // when the tape is full.
    EXPECT_TRUE(recorder.full);
    EXPECT_LE(recorder.tape->length, GhostStreamLimit - sizeof(GhostTape));
    EXPECT_GT(recorder.tape->length, 15000);
}
}  // namespace

// The pack of a time trial may lack the ghosts' karts.
TEST_F(RunningGame, TheGhostsOfATrackRaceInTheirOwnKarts) {
    constexpr struct {
        u32 flags;
        CharacterId racer;
    } Ghosts[] = {{1, CharacterId::Tickard}, {3, CharacterId::Zyrox}};
    for (const auto& [flags, racer] : Ghosts) {
        GameState& game = Game();
        game.gameMode = GameMode::TimeTrial;
        game.lapCount = 3;
        // Both racers are set in either round, so only the flags of the track can decide which
        // ghost starts.
        Globals().characterIds[2] = num(CharacterId::Tickard);
        Globals().characterIds[3] = num(CharacterId::Zyrox);
        Progress_Records().track[Level::DustbowlGorge].flags = flags;
        go(Level::DustbowlGorge);
        Thread* ghost = game.threadBuckets[Bucket::Ghost].first;
        while (ghost && !Thread_Object<Driver>(ghost)->ghostStarted) ghost = ghost->sibling;
        ASSERT_TRUE(ghost) << info(racer).model;
        EXPECT_EQ(ghost->instance->model, Model_FindKart(num(racer)));
    }
}
