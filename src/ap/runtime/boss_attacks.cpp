// How the bosses of a seed attack. A seed can give a boss a kit, which lists weapons along a lap. The kit is fitted to the track that is raced.
#include "ap/contract/boss_kits.h"
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/race_entry.h"
#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/pad_number.h"
#include "core/log.h"
#include "game/asks/boss_rules.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/game_globals.h"
#include "game/world/race/checkpoints.h"
#include "game/world/race/race_laps.h"
#include "game/world/weapons/boss_weapons.h"

#include <algorithm>
#include <array>

using namespace ids;

namespace {
constexpr i32 MostSteps = 15;
constexpr u8 EndOfLap = 255;
// A single step without a weapon that lasts the whole lap.
constexpr BossStep Peaceful = {Weapon::None, EndOfLap, BossLaunch::Usual, 0, 60, 0};

struct Attack {
    const BossKit* kit = nullptr;
    i32 madeFor = 0;    // number of checkpoints of the lap for which the kit was made; 0: the kit's checkpoints are 1/127 parts of a lap
    i32 certified = 0;  // for the log: number of checkpoints that the seed expects on the raced track; 0: unknown
};

// The checkpoint count of the boss's own track, used when the seed gives none.
i32 homeCheckpoints(std::size_t boss) { return TrackCheckpoints[std::size_t(LevelOfBoss[boss])]; }

// Chooses the kit by where the race was entered: a boss garage first, then the gauntlet cup, then
// any other boss race. An empty result means that the seed has no say. The kit pointer leads into
// the content plan and isn't a copy.
Attack attackOfRace(const GameState& game) {
    if (!ContentPlan_IsBound()) return {};
    const auto& encounters = ContentPlan_Get().encounters;
    const PlanPad* const pad = RaceEntry_Pad();
    const std::size_t leg = pad && pad->isCup ? std::size_t(RaceEntry_Current()->leg) : 0;
    if (pad && pad->physical >= PadNumber::Garage0) {
        const std::size_t number = std::size_t(pad->physical - PadNumber::Garage0);
        return {&encounters[number].kit, homeCheckpoints(number), encounters[number].legCheckpoints[leg]};
    }
    if (pad && pad->gemPad == PadNumber::FifthGemCup && ContentPlan_Get().bosses.gauntlet) {  // each leg of this cup has a boss of its own
        const PlanEncounter& boss = encounters[leg];
        return {&boss.kit, boss.checkpoints ? boss.checkpoints : homeCheckpoints(leg), 0};
    }
    if (!(game.gameMode & GameMode::BossRace) || u32(game.bossId) >= u32(PlanEncounter::Count)) return {};
    const PlanEncounter& boss = encounters[std::size_t(game.bossId)];
    const i32 checkpoints = game.bossId < i32(BossId::Zyrox) ? boss.checkpoints : 0;
    return {&boss.kit, checkpoints, checkpoints};
}

struct Road {  // own: number of checkpoints on the main road
    std::span<const Checkpoint> points;
    i32 own;
};

// Follows `next` from checkpoint 0 until it comes back there. The other two conditions end the
// walk on a link outside the table or on a ring that never returns to 0. Needs at least one
// checkpoint.
Road roadOf(const LevelHeader& level) {
    Road road = {Track_Checkpoints(&level), 1};
    const i32 all = i32(road.points.size());
    for (u32 at = road.points[0].next; at && at < road.points.size() && road.own < all; at = road.points[at].next) ++road.own;
    return road;
}

// Turns a kit's checkpoint into a share of the lap from 0 to 254; 255 is kept for the end of the
// lap. With a lap of 1000, a checkpoint whose distance is 750 gives 250 * 256 / 1000 = 64.
u8 shareAt(const Road& road, i32 place, i32 madeFor) {
    constexpr i32 WholeLap = 127;
    const i32 last = madeFor ? madeFor - 1 : WholeLap;
    // A kit made for this number of checkpoints is used as it is, others are scaled to the main
    // road: checkpoint 20 of 41, on a road of 21, becomes 20 * 20 / 40 = 10.
    const i32 number = madeFor == i32(road.points.size()) ? place : place * (road.own - 1) / last, lap = road.points[0].distance;
    u32 at = 0;
    for (i32 i = 0; i < std::min(number, road.own - 1); ++i) at = road.points[at].next;
    return u8(std::clamp((lap - road.points[at].distance) * 256 / std::max(lap, 1), 0, EndOfLap - 1));
}

// A step has no start of its own: it begins where the one before it ends. The first therefore
// starts with the lap, whatever its row says, and the last keeps `EndOfLap`.
bool compose(const Attack& attack, const LevelHeader& level, std::array<BossStep, MostSteps + 1>& script) {
    script = {};
    const Road road = roadOf(level);
    for (i32 i = 0; i < attack.kit->count; ++i) {
        const BossKitRow& row = attack.kit->rows[std::size_t(i)];
        const u8 from = shareAt(road, row.checkpoint, attack.madeFor);
        if (i) script[std::size_t(i - 1)].until = from;
        // Ends must rise strictly. Rows at 0, 64 and 64 fail here, since the second step would
        // have no length; the first step is checked at the return.
        if (i > 1 && from <= script[std::size_t(i - 2)].until) return false;
        script[std::size_t(i)] = {row.weapon, EndOfLap, row.launch, row.keepLane, i16(std::min<i32>(row.cooldown, 0x7FFF)), row.flags};
    }
    return script[0].until > 0;
}

void tellRemapped(const Attack& attack, const GameState& game) {
    static i32 s_told = -1;
    const i32 points = i32(game.level->checkpointCount);
    // The exchange stands last, so a level is remembered only when its line is written, and isn't
    // repeated until another level is told.
    if (!attack.certified || attack.certified == points || std::exchange(s_told, game.levelId) == game.levelId) return;
    ApLog_Print("[AP BOSS] checkpoint fallback: venue %d has %d restart points, certified %d: inherited attack remapped\n", game.levelId, points,
                attack.certified);
}
}  // namespace

const BossStep* ApBoss_OverrideScript() {
    // Static, because the caller gets a pointer to it. The next call overwrites the script.
    static std::array<BossStep, MostSteps + 1> s_script;
    const GameState& game = Game();
    const Attack attack = attackOfRace(game);
    if (!attack.kit || !attack.kit->count || !Track_LapLength(game.level)) return nullptr;
    tellRemapped(attack, game);
    if (!compose(attack, *game.level, s_script)) {
        ApLog_WriteLine("[AP BOSS] final record does not fit the loaded track: no attacks\n");
        s_script = {Peaceful};
    }
    return s_script.data();
}
