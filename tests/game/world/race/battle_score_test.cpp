/*
 * Lands hits directly on karts, without any weapon, and checks what they do to scores, lives,
 * standings and remarks. The fixture writes mode, target and teams into the shared Game() and only
 * then begins the battle; the tests read the outcome from that same Game(). Frames are stepped
 * just where a kart's state has to run on.
 */
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "core/ids/text.h"
#include "game/engine/game_globals.h"
#include "game/engine/race_time.h"
#include "game/world/kart/kart_states.h"
#include "game/world/race/battle_score.h"
#include "game/world/race/race_end.h"
#include "tests/support/kart_scene.h"

#include <gtest/gtest.h>

using namespace ids;

namespace {
class Battle : public KartScene {  // every kart has a team of its own
public:
    Battle(u32 mode, i32 target, int karts) : KartScene(18, karts) {
        GameState& game = Game();
        game.gameMode = GameMode::Battle | mode;
        game.playerCount = u8(karts);
        game.battle = {};
        game.battle.target = target;
        for (u8 i = 0; i < karts; ++i) game.battle.teams[i] = i;
        Battle_Begin(game);
    }
    // Game() outlives the scene, so a battle mode left set would reach into the next test.
    ~Battle() { Game().gameMode = 0; }
    void hit(int attacker, int victim) { Battle_ScoreHit(&kart(attacker), &kart(victim)); }
    bool isOver() const { return Game().gameMode & GameMode::RaceOver; }
};
}  // namespace

TEST(Battle, TheFirstTeamAtTheTargetWins) {
    Battle battle(GameMode::BattlePoints, 2, 3);
    BattleState& state = Game().battle;
    // At one point a hit, twelve would lead to -12; the expected -9 shows the floor.
    for (int i = 0; i < 12; ++i) battle.hit(1, 1);
    EXPECT_EQ(state.scores[1], -9) << "who hits himself loses points, up to a limit";
    battle.hit(0, 1);
    EXPECT_FALSE(battle.isOver());
    battle.hit(0, 2);
    EXPECT_TRUE(battle.isOver());
    battle.hit(2, 0);
    EXPECT_EQ(state.scores[2], 0) << "nothing counts after the end";
    // The first index is the place, the second the team: team 1 with -9 comes last, behind team 2
    // with 0.
    EXPECT_EQ(state.standings[0][0], 1);
    EXPECT_EQ(state.standings[2][1], 1);
    EXPECT_EQ(state.standings[1][2], 1);
    Battle_Begin(Game());
    EXPECT_EQ(state.scores[0], 0) << "the next one begins from nothing";
}

TEST(Battle, ABlownUpKartIsSafeForAWhile) {
    Battle battle(GameMode::BattlePoints, 2, 2);
    Driver& d = battle.kart(0);
    Kart_EnterBlownUpState(d.kartInstance->thread, &d);
    // The bound ends the wait even if the kart never returns to driving.
    for (int frame = 0; frame < 100 && d.kartState != KartState::Driving; ++frame) battle.step();
    EXPECT_GT(d.invulnerableTicks, 2 * TicksPerSecond);
}

TEST(Battle, TheLastTeamWithLivesWins) {
    // With lives the target is what each team starts with, so the second hit puts kart 2 out.
    Battle battle(GameMode::BattleLives, 2, 3);
    battle.hit(0, 2);
    EXPECT_FALSE(Battle_IsOut(battle.kart(2)));
    battle.hit(1, 2);
    EXPECT_TRUE(Battle_IsOut(battle.kart(2)));
    EXPECT_EQ(battle.kart(2).rank, 2);
    EXPECT_FALSE(battle.isOver());
    Driver& out = battle.kart(2);
    // Even a fresh driving state and a held button must not bring the kart back.
    Driver_EnterDrivingState(out.kartInstance->thread, &out);
    battle.hold(2, PadBit::Cross);
    battle.run(60);
    EXPECT_TRUE(out.kartInstance->flags & InstanceFlag::Hidden) << "it leaves the arena for good";
    EXPECT_EQ(out.speed, 0);

    battle.hit(0, 1), battle.hit(0, 1);
    EXPECT_TRUE(battle.isOver());
    const BattleState& state = Game().battle;
    EXPECT_EQ(state.standings[0][0], 1);
    EXPECT_EQ(state.standings[1][1], 1);
    EXPECT_EQ(state.standings[2][2], 1);
}

TEST(Battle, OutstandingPlayersGetARemark) {
    Battle battle(GameMode::BattlePoints, 0, 3);
    // Gives the number of the remark counted from BattleRemark0, or -1 for a kart without one.
    const auto remark = [&](int kart) { return battle.kart(kart).endMessage ? battle.kart(kart).endMessage->text - ClientText::BattleRemark0 : -1; };
    battle.kart(0).bombHitsLanded = battle.kart(1).bombHitsLanded = 2;
    battle.kart(1).hitLeadMax = battle.kart(2).hitLeadMax = 1;
    battle.kart(1).shotsFired = 9;
    battle.kart(2).hitLeadMax = 4;
    Battle_Remark(Game());
    EXPECT_EQ(remark(0), -1) << "two have hit as often";
    EXPECT_EQ(remark(1), 10);
    EXPECT_EQ(remark(2), 1) << "came back from far behind";
    Game().battle.scores[0] = 1;
    // A second call must also take back a remark that no longer holds.
    Battle_Remark(Game());
    EXPECT_EQ(remark(2), -1) << "but has not won";
    std::copy_n(std::begin({-2, -5, -1, 0}), 4, Game().battle.scores);  // everybody hit mostly themselves; nobody plays in the last team
    Battle_Remark(Game());
    EXPECT_EQ(remark(2), 1) << "the best of three bad scores wins, too";
}

TEST(Battle, HitsStandUntilEverybodyHasSeenThem) {
    Battle battle(GameMode::BattleLives, 1, 2);
    battle.hit(0, 1);
    // Only the results are stepped, not the karts, so the hit never plays out and the countdown
    // must not expire.
    for (int frame = 0; frame < 400; ++frame) Race_StepResults(Game());
    EXPECT_GT(Game().race.endCountdown, 0);
}
