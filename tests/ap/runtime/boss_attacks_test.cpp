// Tests that attacks of a seed's bosses fit the raced tracks.
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/race_entry.h"
#include "game/asks/boss_rules.h"
#include "game/asks/level_entry.h"
#include "game/engine/game_globals.h"
#include "game/world/weapons/boss_weapons.h"
#include "tests/ap/runtime/seeded_game.h"
#include "tests/support/test_level.h"

using namespace ids;

namespace {
class DealtAttacks : public SeededGame {
protected:
    // BossCup: pad number of the first garage's cup; LastStep: checkpoint from which the boss uses his last weapon on his home track; HomeSteps: that track's
    // last checkpoint
    static constexpr i32 Boss = 0, BossCup = 1000, LastStep = 70, HomeSteps = 77;

    void race(i32 pad) {
        const i32 level = RaceEntry_Start(*ContentPlan_GetTrackRecord(pad), 0);
        ASSERT_GE(level, 0);
        RaceEntry_OnLevelRequest(level);
        Game().level = TestLevel_Load();
        Game().gameMode |= GameMode::Cup;
    }
    void expectHomeAttack() {
        const BossStep* const script = ApBoss_OverrideScript();
        ASSERT_TRUE(script);
        EXPECT_NEAR(script[3].until, 256 * LastStep / HomeSteps, 12) << "his last weapon comes near the end of a lap, however long that is";
    }
    ~DealtAttacks() override { RaceEntry_OnLevelRequest(Level::MainMenu); }
};
}  // namespace

TEST_F(DealtAttacks, OfABossCupSpreadOverEachOfItsTracks) {
    constexpr int LongTrack = 12;  // with this random number the first leg's track has 175 checkpoints
    seat({.random = LongTrack, .tracks = 18, .modes = seed::EveryMode, .bosses = seed::Bosses{.cups = {Boss}, .kits = seed::Bosses::Mixed}});
    join();
    race(BossCup + Boss);
    expectHomeAttack();
}

TEST_F(DealtAttacks, EachBossHasALegOfThePurpleGemCupWhereTheSeedWantsIt) {
    seat({.tracks = 4, .gemCups = 5, .bosses = seed::Bosses{.kits = seed::Bosses::Mixed}});
    join();
    for (const PlanPad& pad : ContentPlan_Get().pads) {
        if (!pad.gemPad) continue;
        race(pad.physical);
        const bool isLast = pad.gemPad == 104;
        EXPECT_EQ(ApRace_CupBoss(), isLast ? ContentPlan_Get().encounters[Boss].seat : -1);
        if (isLast) expectHomeAttack();
        EXPECT_EQ(ApBoss_OverrideScript() != nullptr, isLast);
        RaceEntry_OnLevelRequest(Level::DriftwoodShore);
    }
}
