// Tests how items, options and the player's choices change a kart's constants.
#include "core/ids/character.h"
#include "core/ids/item.h"
#include "core/ids/kart.h"
#include "game/asks/kart_limits.h"
#include "game/world/kart/apply_stats.h"
#include "game/world/kart/kart_turbo.h"
#include "tests/ap/runtime/seeded_game.h"

using namespace ids;

// Declared here because a test below calls the feature's frame hook itself.
extern const ApFeature ApCapabilities;

namespace {
constexpr int Ranks = 5;
// One of the two member pointers is set and the other is null, since the constants differ in
// width. The values are indexed by the rank in the given chain.
struct Row {
    i16 KartStats::*word;
    u8 KartStats::*byte;
    int chain;
    std::array<i32, Ranks> values;
};
const Row Rows[] = {{&KartStats::speedLow, nullptr, 1, {12950, 13140, 13520, 13900, 14280}},
                    {&KartStats::speedHigh, nullptr, 1, {14450, 14640, 15020, 15400, 15780}},
                    {&KartStats::acceleration, nullptr, 2, {448, 480, 512, 544, 576}},
                    {&KartStats::driftSteer, nullptr, 3, {4000, 4500, 5000, 5500, 6000}},
                    {nullptr, &KartStats::approachRate, 3, {5, 10, 14, 18, 22}}};
// Turning hangs on chain 3 as well, like driftSteer and approachRate above.
constexpr std::array<i32, Ranks> Turns = {24, 26, 28, 30, 32};

// Gives the chains of one racer different ranks, so that a mix-up shows: slot 0 gets 2, 4 and 1
// for chains 1 to 3, and slot 1 gets 3, 0 and 2. Ranks repeat after five slots.
int rankFor(int slot, int chain) { return (slot + 2 * chain) % Ranks; }

class Capabilities : public SeededGame {
protected:
    Driver kart{};
    // Works on the fixture's own kart. Kart_ApplyStats has to run again after each change of
    // racer, rank or mode, because the constants are compared as they were last written to the
    // kart.
    void drive(int character) {
        Globals().characterIds[0] = i16(character);
        Game().drivers[0] = nullptr;
        Kart_ApplyStats(&kart);
    }
    bool boosts(u32 flags, i32& ticks, i32& fire) { return ApCap_ApplyBoost(kart, ticks, fire, flags); }
};
}  // namespace

TEST_F(Capabilities, EachRacerHasTheConstantsOfHisRanks) {
    seat({.tracks = 18, .modes = seed::EveryMode, .boost = 2, .stats = 2});
    // Each item raises its chain by one rank, so the number given is the rank expected. Chain 0,
    // the boost, is left out because Rows has no constant for it.
    for (int slot = 0; slot < CharacterCount; ++slot)
        for (int chain = 1; chain < 4; ++chain) give(Items::capability(RosterSlot(slot), CapabilityChain(chain)), rankFor(slot, chain));
    join();
    for (int slot = 0; slot < CharacterCount; ++slot) {
        drive(num(toCharacter(RosterSlot(slot))));
        for (const Row& row : Rows)
            EXPECT_EQ(row.word ? kart.stats.*row.word : kart.stats.*row.byte, row.values[std::size_t(rankFor(slot, row.chain))]) << slot << ", " << row.chain;
        EXPECT_EQ(kart.stats.turn, Turns[std::size_t(rankFor(slot, 3))]) << slot;
    }
    // The items are still there, but in this mode they must not count: 480 is the value of rank 1
    // in Rows.
    Game().gameMode = GameMode::Arcade;
    drive(num(CharacterId::Dax));
    EXPECT_EQ(kart.stats.acceleration, 480) << "outside of the seed he drives as ever";
}

TEST_F(Capabilities, BoostsAndTheRankThatThePlayerChooses) {
    seat({.tracks = 18, .modes = seed::EveryMode, .boost = 1, .stats = 1});
    // Five are given, but without blue fire the ceiling stays at 2, as checked below.
    give(Items::id(Items::SharedCapability0), 5);
    give(Items::id(Items::SharedCapability0 + 2), 3);
    join();
    constexpr i32 Boost = 0, Acceleration = 2;
    EXPECT_EQ(ApCap_ChainCeiling(Boost, 0), 2) << "blue fire is not in this seed";
    // Bits 0 and 2 are set, for the two chains that got items.
    EXPECT_EQ(ApCap_UnlockedChainMask(0), 0b101u);

    const auto boostAt = [&](i32 rank, u32 flags) {
        // Moves the selection one rank at a time: -1 when it is too high, 1 when too low and 0
        // once it fits. Five rounds are enough to get from any rank to any other.
        for (int i = 0; i < Ranks; ++i) ApCap_StepSelection(Boost, 0, ApCap_SelectedRank(Boost, 0) > rank ? -1 : ApCap_SelectedRank(Boost, 0) < rank);
        i32 ticks = 120, fire = 2048;
        // The boost asks for a fire of 2048. Rank 0 refuses it unless it comes from the ground,
        // rank 1 cuts it to 256 and rank 2 lets it through, with 0 here meaning refused.
        return boosts(flags, ticks, fire) ? fire : 0;
    };
    EXPECT_EQ(boostAt(0, 0), 0);
    EXPECT_EQ(boostAt(0, TurboFlag::Ground), 256);
    EXPECT_EQ(boostAt(1, 0), 256);
    EXPECT_EQ(boostAt(2, 0), 2048);

    drive(0);
    // Three items make rank 3, which is 544. One step down gives rank 2 and 512.
    EXPECT_EQ(kart.stats.acceleration, 544);
    ApCap_StepSelection(Acceleration, 0, -1);
    drive(0);
    EXPECT_EQ(kart.stats.acceleration, 512);
    server->giveItem(1, {.item = Items::id(Items::SharedCapability0 + 2), .location = -1, .player = 0, .flags = 1});
    ASSERT_TRUE(until([] { return ApCap_ChainCeiling(Acceleration, 0) == 4; }));
    // The chosen rank stayed at 2 while the fourth item raised the ceiling to 4, so it takes two
    // steps to reach the top.
    ApCap_StepSelection(Acceleration, 0, 1);
    ApCap_StepSelection(Acceleration, 0, 1);
    drive(0);
    EXPECT_EQ(kart.stats.acceleration, 576) << "follows the upgrades again";
}

TEST_F(Capabilities, ASeedGivesItsFirstRacerAnotherClassAndPipTheBestOfAll) {
    constexpr i32 Acceleration = 0;  // row of KartSetupTable, not a CapabilityChain
    seat({.tracks = 18, .modes = seed::EveryMode});
    // Changed after seating and before joining, so that the options are in place when the client
    // connects.
    room.slot(1).data["vek_options"].update({{"starting_stat_class", 4}, {"pip_stats", 1}});
    join();
    i32 lowest = 0, highest = 0;
    ASSERT_TRUE(KartStat_ClassRange(Acceleration, lowest, highest));
    const auto acceleration = [&](CharacterId character) {
        drive(num(character));
        EXPECT_EQ(Kart_ReadPhysStat(&kart, Acceleration), Kart_PhysStatForClass(Acceleration, num(character))) << "the setup screen shows it";
        return Kart_ReadPhysStat(&kart, Acceleration);
    };
    EXPECT_EQ(acceleration(CharacterId::PipFlipper), highest);
    // Called for the driving and the check inside it. Malgrim must keep the class of his own
    // engine, since the options concern only Dax and Pip.
    acceleration(CharacterId::Malgrim);
    EXPECT_EQ(Kart_StatsClass(kart), i32(info(CharacterId::Malgrim).engine));
    acceleration(CharacterId::Dax);
    // The option's value of 4 comes out as class 3.
    EXPECT_EQ(Kart_StatsClass(kart), 3);
}

TEST_F(Capabilities, WhereTheSeedAllowsItThePlayerSetsConstantsHimself) {
    seat({.tracks = 18, .modes = seed::EveryMode});
    room.slot(1).data["vek_options"].update({{"stat_source", 2}, {"stat_owner", 2}, {"stat_editing_allowed", true}});
    join();
    constexpr i32 Turning = 3;
    drive(0);
    const i32 turn = kart.stats.turn;
    EXPECT_EQ(EditableStats_Step(Globals().characterIds[0], Turning, 1), Turning);
    drive(0);
    EXPECT_EQ(kart.stats.turn, turn + 1);
    // Keeps the old mode for later, because the edited value has to return with it.
    const u32 adventure = std::exchange(Game().gameMode, u32(GameMode::TimeTrial));
    drive(0);
    EXPECT_EQ(kart.stats.turn, turn) << "records are for the karts of the game";
    Game().gameMode = adventure;
    // More steps than the range has room for, so the value must stop at 60.
    for (int i = 0; i < 80; ++i) EditableStats_Step(Globals().characterIds[0], Turning, 1);
    drive(0);
    EXPECT_EQ(kart.stats.turn, 60);
    drive(num(CharacterId::Malgrim));
    EXPECT_EQ(kart.stats.turn, turn) << "each racer has his own";
    const auto isStored = [this] {
        const std::lock_guard guard(room.lock);
        const auto found = room.storage.find("vek_editstats_Player");
        // What is stored is the distance from 28 and not the constant itself, so 60 is kept as 32.
        return found != room.storage.end() && found->second[4 + Turning] == 60 - 28;
    };
    EXPECT_TRUE(until(isStored));
    // Takes the edits back, so that the next test begins without them.
    EditableStats_Reset();
}

// The room stores the player's changes to the karts' constants, and any player of the room can overwrite them.
TEST_F(Capabilities, NoStoredConstantsStopAKart) {
    seat({.tracks = 18, .modes = seed::EveryMode});
    room.slot(1).data["vek_options"].update({{"stat_source", 2}, {"stat_owner", 2}, {"stat_editing_allowed", true}});
    // Must be in the room before joining, because the test is about values that the client finds
    // there.
    room.storage["vek_editstats_Player"] = std::vector<i32>(68, -32767);
    join();
    ASSERT_TRUE(until([] { return ApSession_GetEditStats(); }));
    ApCapabilities.frame(Game());
    drive(0);
    // However low the stored numbers are, each constant has to stay above zero and agree with what
    // the setup screen asks for.
    for (const i32 setupStat : {0, 1, 2, 3}) {
        EXPECT_GT(Kart_ReadPhysStat(&kart, setupStat), 0);
        EXPECT_EQ(Kart_ReadPhysStat(&kart, setupStat), ApCap_WantedStat(setupStat, 0)) << "the setup screen shows it";
    }
    const i32 turn = kart.stats.turn;
    constexpr i32 Turning = 3;
    // One step must show at once. If the stored number were kept unlimited beneath the limited
    // one, many steps would pass before the kart changed.
    EditableStats_Step(0, Turning, 1);
    drive(0);
    EXPECT_EQ(kart.stats.turn, turn + 1);
    EditableStats_Reset();
}
