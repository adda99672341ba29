/*
 * Scores battles by team, for points, for lives or for both. Battle_Begin has to run first, as it
 * notes which teams play and hands out the lives. Each hit then enters through Battle_ScoreHit,
 * which may end the race. In a battle for lives a team's place is counted when it drops out, and
 * Battle_Settle counts the teams still in play, so it should run once per battle. Battle_Remark
 * afterwards compares the players' counters.
 */
#include "game/world/race/battle_score.h"

#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/text.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/static_blocks.h"
#include "game/world/race/race_end.h"

#include <algorithm>
#include <bit>
#include <iterator>

using namespace ids;

namespace {
constexpr i32 Teams = 4, LastPlace = 2;  // LastPlace: the third place, which also stands for the fourth
constexpr i32 FewestPoints = -9, MostPoints = 99;

// The mask and the remainder keep both indexes within their arrays.
i32 teamOf(const BattleState& battle, const Driver& driver) { return battle.teams[driver.driverId & 7] % Teams; }
bool isInPlay(const BattleState& battle, i32 team) { return battle.teamsInPlay >> team & 1; }
i32 livesOf(const GameState& game, i32 team) {
    i32 lives = 0;
    for (i32 seat = 0; seat < game.playerCount; ++seat)
        if (game.battle.teams[seat] % Teams == team) lives += game.battle.lives[seat];
    return lives;
}

// Number of teams that are ahead, and so also the team's place; equal teams share a place.
i32 teamsAhead(const GameState& game, i32 team) {
    // With scores of 5, 5 and 3 the places are 0, 0 and 2. In a battle for lives the lives of all
    // team members are added up.
    const auto worth = [&](i32 of) { return game.gameMode & GameMode::BattleLives ? livesOf(game, of) : game.battle.scores[of]; };
    i32 ahead = 0;
    for (i32 other = 0; other < Teams; ++other) ahead += isInPlay(game.battle, other) && worth(other) > worth(team);
    return ahead;
}

// Places 2 and 3 share the last column of `standings`.
void countPlace(BattleState& battle, i32 team, i32 place) { ++battle.standings[team][std::min(place, LastPlace)]; }

void scorePoint(GameState& game, const Driver& attacker, const Driver& victim) {
    BattleState& battle = game.battle;
    const i32 team = teamOf(battle, attacker);
    i32& score = battle.scores[team];
    // A hit on a team mate costs a point, and so does a hit on oneself, since attacker and victim
    // then have the same team.
    score = std::clamp(score + (Battle_AreTeamMates(attacker, victim) ? -1 : 1), FewestPoints, MostPoints);
    // A target of 0 means that no score ends the battle.
    if (battle.target > 0 && score >= battle.target) Race_EndForAll(game);
}

void takeLife(GameState& game, Driver& victim) {
    BattleState& battle = game.battle;
    i32& lives = battle.lives[victim.driverId & 7];
    // Goes on only for the hit that takes the last life. A player who is already out returns at
    // the first test, so the count never falls below 0.
    if (lives <= 0 || --lives) return;
    victim.kartFlags |= KartFlag::Finished;
    const i32 team = teamOf(battle, victim);
    // The team stays in play as long as one of its members has a life left.
    if (!isInPlay(battle, team) || livesOf(game, team)) return;
    // The team's bit goes first, so the number of teams left is also its place: the first of three
    // teams to drop out gets place 2.
    battle.teamsInPlay &= ~(1u << team);
    const i32 left = std::popcount(battle.teamsInPlay);
    countPlace(battle, team, left);
    // Team mates who were out earlier get their rank only now, together with the last one.
    for (i32 seat = 0; seat < game.playerCount; ++seat)
        if (game.drivers[seat] && battle.teams[seat] % Teams == team) game.drivers[seat]->rank = i16(left);
    if (left <= 1) Race_EndForAll(game);
}
}  // namespace

void Battle_Begin(GameState& game) {
    BattleState& battle = game.battle;
    std::fill(std::begin(battle.scores), std::end(battle.scores), 0);
    std::fill(std::begin(battle.lives), std::end(battle.lives), 0);
    battle.teamsInPlay = 0;
    for (i32 seat = 0; seat < game.playerCount; ++seat) {
        battle.teamsInPlay |= 1u << battle.teams[seat] % Teams;
        // `target` has two meanings: the lives each player starts with here, and the score to
        // reach in scorePoint.
        if (game.gameMode & GameMode::BattleLives) battle.lives[seat] = battle.target;
        if (game.drivers[seat]) game.drivers[seat]->rank = 0;
    }
}

void Battle_ScoreHit(Driver* attacker, Driver* victim) {
    GameState& game = Game();
    if (!(game.gameMode & GameMode::Battle) || (game.gameMode & GameMode::RaceOver) || !attacker || !victim) return;
    // With both modes on, one hit counts for both, even if the point has just ended the race.
    if (game.gameMode & GameMode::BattlePoints) scorePoint(game, *attacker, *victim);
    if (game.gameMode & GameMode::BattleLives) takeLife(game, *victim);
}

void Battle_Settle(GameState& game) {
    BattleState& battle = game.battle;
    for (i32 team = 0; team < Teams; ++team)
        if (isInPlay(battle, team)) countPlace(battle, team, teamsAhead(game, team));
}

namespace {
struct Remark {
    u16 text;
    u8 Driver::*count;  // only a player whose value is higher than everybody else's gets the remark
    u8 least;
};
constexpr u16 First = ClientText::BattleRemark0;
// The order matters: Battle_Remark gives a player the first remark that fits, so earlier rows win
// over later ones.
constexpr Remark Remarks[] = {{First, &Driver::finalHitReasonDealt, 1}, {First + 1, &Driver::hitLeadMax, 3},       {First + 2, &Driver::missileHitsLanded, 2},
                              {First + 3, &Driver::bombHitsLanded, 2},  {First + 4, &Driver::potionHitsLanded, 2}, {First + 5, &Driver::squashHitsLanded, 1},
                              {First + 6, &Driver::clocksUsed, 2},      {First + 7, &Driver::hitByMissiles, 2},    {First + 8, &Driver::hitByCrates, 2},
                              {First + 9, &Driver::hitByBombs, 2},      {First + 10, &Driver::shotsFired, 5}};
static_assert(std::size(Remarks) == ClientText::BattleRemarks);

bool hasWon(const GameState& game, const Driver& driver) {
    // In a battle for lives the rank is still the 0 from Battle_Begin unless takeLife has put the
    // team out.
    return game.gameMode & GameMode::BattleLives ? driver.rank == 0 : !teamsAhead(game, teamOf(game.battle, driver));
}

bool fits(const GameState& game, const Driver& driver, const Remark& remark) {
    const u8 own = driver.*remark.count;
    if (own < remark.least || (remark.count == &Driver::hitLeadMax && !hasWon(game, driver)))
        return false;  // hitLeadMax: for a player who was far behind and has still won
    // A tie rules out everybody who shares the value: with 3 missile hits each, two players both
    // miss that remark.
    return std::none_of(game.drivers, game.drivers + game.playerCount, [&](Driver* o) { return o && o != &driver && o->*remark.count >= own; });
}
}  // namespace

void Battle_Remark(GameState& game) {
    for (i32 seat = 0; seat < game.playerCount; ++seat) {
        Driver* const driver = game.drivers[seat];
        if (!driver) continue;
        auto* const remark = std::find_if(std::begin(Remarks), std::end(Remarks), [&](const Remark& r) { return fits(game, *driver, r); });
        const bool isRemarkable = remark != std::end(Remarks);
        // The message lies in a static block, one for each seat, because the driver keeps a
        // pointer to it after this function returns.
        EndMessage& message = StaticBlock_As<EndMessage[4], static_blocks::Remarks>()[seat];
        if (isRemarkable) message = {remark->text, 0, 0};
        driver->endMessage = isRemarkable ? &message : nullptr;
    }
}

bool Battle_AreTeamMates(const Driver& a, const Driver& b) {
    const GameState& game = Game();
    return (game.gameMode & GameMode::Battle) && teamOf(game.battle, a) == teamOf(game.battle, b);
}

bool Battle_IsOut(const Driver& driver) {
    const GameState& game = Game();
    constexpr u32 ForLives = GameMode::Battle | GameMode::BattleLives;
    // `lives` is filled only for the players' seats, so the check of `driverId` has to come before
    // the array is read.
    return (game.gameMode & ForLives) == ForLives && driver.driverId < game.playerCount && game.battle.lives[driver.driverId] <= 0;
}
