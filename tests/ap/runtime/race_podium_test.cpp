// Tests the checks for the player's place in a race.
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/checks.h"
#include "ap/runtime/death_state.h"
#include "ap/runtime/race_entry.h"
#include "ap/runtime/race_podium.h"
#include "core/file_writer.h"
#include "core/ids/item.h"
#include "core/ids/location.h"
#include "game/asks/level_entry.h"
#include "game/engine/driver.h"
#include "tests/ap/runtime/seeded_game.h"

// Starts races from the pads of a made seed and compares the podium checks that the current race
// offers with those of its track. Most tests go through `enter`, which ends the previous race,
// starts the new one and sets the game's mode and level by hand, since no level is really loaded.
// The later tests follow the checks further: into the status file, through frames in which a place
// is held, and to the session after a trophy was won.
extern const ApFeature ApRacePodium, ApHeldPlaces, ApDeathLink, ApStatusFile;

using namespace ids;

namespace {
class RacePodiums : public SeededGame {
protected:
    // Assigns `gameMode` as a whole, so no bit from an earlier race survives. The podium is read
    // last, because it depends on the requested race as well as on the mode and level set here.
    static PodiumIds enter(const PlanPad& pad, i32 mode, u32 gameMode = 0) {
        RaceEntry_OnLevelRequest(Level::MainMenu);  // ends the previous race
        const i32 level = RaceEntry_Start(pad, mode);
        RaceEntry_OnLevelRequest(level);
        Game().gameMode = GameMode::Adventure | gameMode;
        Game().levelId = level;
        return RacePodium_Current().ids;
    }
    // Needs a seed in which at least one pad passes `test`, and returns the first of them.
    static const PlanPad& padWith(bool (*test)(const PlanPad&)) { return *std::ranges::find_if(ContentPlan_Get().pads, test); }
    // Builds the ids in the order of the rungs, so comparing them with a race's podium checks
    // their order too.
    static PodiumIds podiumOf(i32 track) {
        PodiumIds ids;
        for (int rung = 0; rung < PodiumRungs; ++rung) ids[std::size_t(rung)] = Loc::podium(track, rung);
        return ids;
    }
    // The requested race outlives the test object, so it is ended here before the next test
    // starts.
    ~RacePodiums() override { RaceEntry_OnLevelRequest(Level::MainMenu); }
};
}  // namespace

TEST_F(RacePodiums, BelongToTheRaceThatStandsForTheTrophy) {
    seat({.tracks = 1, .modes = seed::EveryMode, .vekFirst = true, .podiumRungs = 31});
    join();
    const PlanPad& pad = padWith([](const PlanPad& p) { return p.hasEntry; });
    EXPECT_EQ(enter(pad, TrackMode::Token), podiumOf(0));
    EXPECT_EQ(enter(pad, TrackMode::Relic, GameMode::Relic), NoPodium) << "alone on the track";
}

TEST_F(RacePodiums, WaitForTheTrophyRaceWhereAnotherOneComesFirst) {
    seat({.tracks = 1, .modes = seed::EveryMode, .podiumRungs = 31});
    auto& plan = room.slot(1).data["content_plan"];
    // The entries and the pads' gates each list the modes, so both have to be swapped to keep the
    // plan consistent. This happens before `join`, from which the client gets the plan. Pads with
    // fewer than two gates have nothing to swap.
    for (auto& entry : plan["entries"]) std::swap(entry["modes"][0], entry["modes"][1]);
    for (auto& pad : plan["pads"])
        if (pad["mode_gates"].size() > 1) std::swap(pad["mode_gates"][0], pad["mode_gates"][1]);
    join();
    const PlanPad& pad = padWith([](const PlanPad& p) { return p.hasEntry; });
    EXPECT_EQ(enter(pad, TrackMode::Token), NoPodium);
    EXPECT_EQ(enter(pad, TrackMode::Trophy), podiumOf(0));
}

TEST_F(RacePodiums, OfATrackAreTheSameInCups) {
    seat({.tracks = 18, .modes = seed::EveryMode, .gemCups = 5, .podiumRungs = 31});
    join();
    const PlanPad& cup = padWith([](const PlanPad& p) { return p.isCup; });
    // The race starts from the cup's pad, but the expected ids come from the track of its first
    // leg alone: `retailId` finds the level's row, and the row gives the track number.
    EXPECT_EQ(enter(cup, TrackMode::Trophy), podiumOf(LevelTable[std::size_t(cup.legs[0].retailId)].apTrack));
}

TEST_F(RacePodiums, HaveTheMultiworldsTrackNumberWithoutAPadToo) {
    seat({.tracks = 18, .modes = seed::Trophy, .podiumRungs = 31});
    join();
    RaceEntry_OnLevelRequest(Level::MainMenu);
    Game().gameMode = GameMode::Adventure;
    // The first number makes the ids, the second is the one that is reported. They agree for 0, 7
    // and 15, but track 17 is reported as 49 and still has the ids of 17.
    for (const auto& [track, number] : {std::pair{0, 0}, {7, 7}, {15, 15}, {17, 49}}) {
        Game().levelId = LevelOfApTrack[std::size_t(track)];
        EXPECT_EQ(RacePodium_Current().track, number);
        EXPECT_EQ(RacePodium_Current().ids, podiumOf(track));
    }
    Game().levelId = CrystalArenas[0];
    EXPECT_EQ(RacePodium_Current().ids, NoPodium);
}

TEST_F(RacePodiums, StandInTheStatusFileWithTheirLevel) {
    seat({.tracks = 1, .modes = seed::Trophy, .podiumRungs = 31});
    join();
    enter(padWith([](const PlanPad& p) { return p.hasEntry; }), TrackMode::Trophy);
    for (int frame = 0; frame < 60; ++frame) ApStatusFile.frame(Game());
    // The file is written in the background, so reading it earlier could find an old state or
    // none.
    ASSERT_TRUE(BackgroundWriter_WaitIdle(10'000));
    const auto podium = nlohmann::json::parse(WorkFolder::read("ap-state.json"))["podium_current_track"];
    // The file holds the level's id here, not the track number that `RacePodium_Current` reports.
    EXPECT_EQ(podium["track"], Game().levelId);
    EXPECT_EQ(podium["codes"], podiumOf(0));
}

TEST_F(RacePodiums, AreWonAnewInEachRace) {
    seat({.tracks = 1, .modes = seed::Trophy, .podiumRungs = 31});
    join();
    const i64 first = enter(padWith([](const PlanPad& p) { return p.hasEntry; }), TrackMode::Trophy)[0];
    GameState& game = Game();
    game.drivers[0] = new (AllocMem(sizeof(Driver))) Driver{};
    g_death.hasForcedLoss = true;
    ApCheck_PausePodium(true);
    // Runs 30 frames of countdown and 30 of the race, then tells whether the check for first place
    // was sent. Both calls below do exactly the same, so only the race start between them can
    // change the result.
    const auto holdFirstPlace = [&] {
        for (const i32 countdown : {100, 0}) {
            game.startCountdown = countdown;
            for (int frame = 0; frame < 30; ++frame) ApHeldPlaces.frame(game);
        }
        return ApSession_IsLocationChecked(first);
    };
    EXPECT_FALSE(holdFirstPlace()) << "the death of another player has taken the race";
    ApDeathLink.raceStart(game);
    EXPECT_TRUE(holdFirstPlace());
    EXPECT_FALSE(ApCheck_RecentChecks().empty());
    ApHeldPlaces.raceStart(game);
    EXPECT_TRUE(ApCheck_RecentChecks().empty()) << "the next results show their own";
}

TEST_F(RacePodiums, ThatAWonRaceLacksAreSentLater) {
    seat({.tracks = 2, .modes = seed::Trophy, .podiumRungs = 31});
    room.slot(1).missing.erase(Loc::trophy(0));  // as if the server had collected another player's item here
    room.slot(1).checked.insert(Loc::trophy(0));
    join();
    ASSERT_TRUE(until(ApSession_GetRoomFeedToken));
    // This client sends the check itself, unlike the one for track 0, which the room already had
    // on joining. Only this one proves a won race, so after a single frame only the podium of
    // track 1 may be sent.
    ApSession_SendCheck(Loc::trophy(1));
    ApRacePodium.frame(Game());
    for (const i64 location : podiumOf(0)) EXPECT_FALSE(ApSession_IsLocationChecked(location)) << "nobody has driven this race";
    for (const i64 location : podiumOf(1)) EXPECT_TRUE(ApSession_IsLocationChecked(location));
}
