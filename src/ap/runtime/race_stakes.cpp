/*
 * Decides whether a loss may send a death, by collecting the locations that a win would check and
 * asking the seed's logic about each. The verdict is made at the start of a race or cup and
 * stored, so checks collected on the way don't change it. `ApDeath_CurrentStakes` returns the
 * stored verdict and judges on the spot only if there is none.
 */
#include "ap/runtime/race_stakes.h"

#include "ap/contract/plan_pad.h"
#include "ap/contract/seed.h"
#include "ap/contract/win_logic.h"
#include "ap/runtime/check_codes.h"
#include "ap/runtime/entry_state.h"
#include "ap/runtime/features.h"
#include "ap/runtime/race_entry.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/log.h"
#include "game/engine/game_state.h"
#include "game/world/race/race_rewards.h"

#include <optional>
#include <string>

using namespace ids;

namespace {
struct {
    // Kept apart because a cup's verdict has to last through all its races, while `race` is
    // renewed at each start.
    std::optional<RaceStakes> race, cup;
} s_stakes;

bool isCup(const GameState& game) { return game.gameMode & GameMode::Cup; }

const char* kindOf(const GameState& game) {
    struct Kind {
        u32 mode, mode2;
        const char* name;
    };
    // The first match wins, so the order decides when several bits are set. A 0 in a column never
    // matches.
    static constexpr Kind Kinds[] = {{GameMode::BossRace, 0, "Boss Race"},
                                     {GameMode::Crystal, 0, "Crystal Challenge"},
                                     {GameMode::Cup, 0, "Gem Cup"},
                                     {GameMode::Relic, 0, "Relic Race"},
                                     {0, GameMode2::TokenRace, "VEK Token Challenge"}};
    for (const Kind& kind : Kinds)
        if ((game.gameMode & kind.mode) || (game.gameMode2 & kind.mode2)) return kind.name;
    return game.levelId >= 0 && game.levelId <= Level::GlideForum + 1 ? "Trophy Race" : "unidentified race";
}

struct Wins {
    // Three places are enough: a relic race has three tiers, and other races add at most the
    // reward, the cup leg and the pad's win.
    i64 locations[3];
    i32 count = 0;

    void add(i64 location) {
        // Locations that the slot lacks are left out, so they can't raise the stakes.
        if (location > 0 && count < i32(std::size(locations)) && ApSession_IsSlotLocation(location)) locations[count++] = location;
    }
};

Wins winsOf(const GameState& game) {
    Wins wins;
    if (game.gameMode & GameMode::Relic) {
        for (i32 tier = 0; tier < 3; ++tier) wins.add(ApLocation_ResolveId(RaceReward_RelicCode(game, tier)));
        return wins;
    }
    wins.add(ApLocation_ResolveId(RaceReward_Bit(game)));
    if (const PlanCupLeg* const leg = RaceEntry_Leg()) wins.add(leg->location);
    const PlanPad* const pad = RaceEntry_Pad();
    if (pad && pad->vekFirst && (game.gameMode2 & GameMode2::TokenRace)) wins.add(pad->winLocation);  // this race is also the Trophy Race
    return wins;
}

std::string listOf(const Wins& wins) {
    std::string list;
    for (i32 i = 0; i < wins.count; ++i) list += (i ? "," : "") + std::to_string(wins.locations[i]);
    return list.empty() ? "none" : list;
}

// Without the seed's logic, every loss can send a death.

RaceStakes judge(const Wins& wins) {
    switch (ContentPlan_Logic().state) {
    case WinLogic::State::Absent: return {true, "seed has no win_logic block, 0.2.3 rule"};
    case WinLogic::State::Refused: return {true, "win_logic block invalid, 0.2.3 rule"};
    case WinLogic::State::Newer: return {true, "win_logic block newer than this client, 0.2.3 rule"};
    default: break;
    }
    // One open win in logic is enough for high stakes and ends the loop. Example: of three relic
    // tiers, one is checked, one is out of logic and one is unknown; both counters are 1, the
    // unknown tier is ignored, and the loss is exempt.
    i32 collected = 0, outOfLogic = 0;
    for (i32 i = 0; i < wins.count; ++i) {
        const LogicStatus status = ApLogic_LocationStatus(wins.locations[i]);
        if (status == LogicStatus::Unknown) continue;
        if (ApSession_IsLocationChecked(wins.locations[i]))
            ++collected;
        else if (status == LogicStatus::InLogic)
            return {true, "win open and in logic"};
        else
            ++outOfLogic;
    }
    if (!collected && !outOfLogic) return {false, "race has no win check in this seed"};
    return {false, !outOfLogic ? "win already collected" : collected ? "wins collected or out of logic" : "win out of logic"};
}

RaceStakes stakesOf(const GameState& game, const char* moment) {
    const Wins wins = winsOf(game);
    const RaceStakes stakes = judge(wins);
    ApLog_Print("[AP DEATH] race stakes %s: %s level=%d win=%s -> %s (%s)\n", moment, RaceEntry_Pad() ? "content-plan" : kindOf(game), game.levelId,
                listOf(wins).c_str(), stakes.areHigh ? "a loss sends" : "exempt", stakes.reason);
    return stakes;
}

void prime(GameState& game) {
    const bool isRace = (game.gameMode & GameMode::Adventure) && !(game.gameMode & (GameMode::Hub | GameMode::Cutscene | GameMode::MenuScene));
    s_stakes.race.reset();
    // The cup's verdict survives from one cup race to the next and ends as soon as something else
    // starts.
    if (!isRace || !isCup(game)) s_stakes.cup.reset();
    if (!isRace || !ContentPlan_IsSeedLoaded()) return;
    if (!isCup(game))
        s_stakes.race = stakesOf(game, "at race start");
    else if (!s_stakes.cup || !game.cupRaceIndex)
        s_stakes.cup = stakesOf(game, "at cup start");
}

// The verdicts rest on the locations and logic of the room that was left, so they must not reach
// the next one.
void forget() {
    s_stakes = {};
    if (ApSession_IsSlotConnected()) ApLog_WriteLine("[AP DEATH] race stakes forgotten: connected to another seed or slot\n");
}
}  // namespace

extern const ApFeature ApRaceStakes{.raceStart = prime, .otherRoom = forget};

const RaceStakes& ApDeath_CurrentStakes(const GameState& game) {
    std::optional<RaceStakes>& stakes = isCup(game) ? s_stakes.cup : s_stakes.race;
    // Storing the late verdict makes further calls agree with it. The returned reference points
    // into `s_stakes`, so don't keep it beyond the next race start or change of room.
    if (!stakes) stakes = stakesOf(game, "at the loss (none at race start)");
    return *stakes;
}
