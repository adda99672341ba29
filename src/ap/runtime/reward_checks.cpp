// The seed's checks for rewards of races.
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/check_codes.h"
#include "ap/runtime/checks.h"
#include "ap/runtime/death_link.h"
#include "ap/runtime/features.h"
#include "ap/runtime/goal.h"
#include "ap/runtime/item_names.h"
#include "ap/runtime/race_entry.h"
#include "ap/runtime/race_rules.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/item.h"
#include "core/ids/level.h"
#include "core/ids/location.h"
#include "core/ids/pad_number.h"
#include "core/ids/progress.h"
#include "core/log.h"
#include "game/asks/checks.h"
#include "game/asks/custom_tracks.h"
#include "game/asks/seed_display.h"
#include "game/asks/seed_races.h"
#include "game/engine/cards/progress.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/race_time.h"
#include "game/world/race/checkpoints.h"
#include "game/world/race/race_result.h"
#include "game/world/race/race_rewards.h"

#include <algorithm>

using namespace ids;

namespace {
constexpr i32 HubBosses = 4;
// Location of the check that the latest `ApCheck_TryUnlockRewardBit` found; -1 if there was none,
// or after the race or the room was left.
i64 s_lastCheck = -1;

i64 checkOf(i32 code) {  // -1: the seed has no check for this reward
    const i64 location = ApLocation_ResolveId(code);
    return ApSession_IsSlotLocation(location) ? location : -1;
}

// Prefers the name made from the item's id and falls back to the scouted name if that is empty. An
// item that has not been scouted is treated as the player's own.
FoundItem describe(i32 code, i32 rung, i64 location) {
    const ScoutedItem* const item = ApSession_GetScoutedItem(location);
    const auto names = ApSession_GetScoutedItemNames(location);
    const std::string own = item ? ApItem_FormatName(item->item) : "";
    const bool isKnown = names.has_value();
    return {code, rung, !own.empty() || !isKnown ? own : std::string(names->item), isKnown ? std::string(names->player) : "",
            !item || item->player == ApSession_GetSlotNumber()};
}

// Relies on the trophy bits ending where the sapphire bits begin.
bool isTrophy(i32 code) { return code >= RewardBit::Trophy0 && code < RewardBit::Sapphire0; }

void tellNativeGrant(i32 code) {
    if (!ContentPlan_IsSeedLoaded()) return;
    if (Loc::ofRewardBit(code) == Loc::None) return ApLog_Print("[AP CHECK] non-location reward granted: bit %d (no AP code)\n", code);
    const std::string_view track = isTrophy(code) ? LevelTable[std::size_t(code - RewardBit::Trophy0)].title : "";
    ApLog_Print("[AP LOCAL-GRANT] bit %d has no AP location this seed -- granted natively, no check sent%s%.*s\n", code, track.empty() ? "" : " -- ",
                int(track.size()), track.data());
}

// For races and cups that exist only in seeds, for example on custom tracks.
void reportPlanReward(i32 code, i64 location, const PlanPad& pad) {
    const CheckNote note = {location, code, -1};
    const char* const name = pad.displayName.c_str();
    if (pad.isCup) {
        ApCheck_Report(note, true, "[AP CHECK] cup %s Win location=%ld\n", name, long(location));
    } else if (pad.crystalTarget) {
        ApCheck_Report(note, true, "[AP CHECK] arena entry=%s track=%s slot=%d location=%ld\n", pad.entryId.c_str(), name, pad.customSlot, long(location));
    } else if (code >= CheckCode::PlanRelic0 && code < CheckCode::ArenaCrystal0) {
        // Reverses `ApEntry_RelicCode`, which reserves three codes for each pad: pad 5 with tier 2
        // has offset 3 * 5 + 2 = 17, and 17 % 3 is 2 again.
        const i32 tier = (code - CheckCode::PlanRelic0) % 3;
        ApCheck_Report(note, true, "[AP CHECK] standalone relic entry=%s track=%s tier=%d location=%ld (race time %d, target %d)\n", pad.entryId.c_str(), name,
                       tier, long(location), Game().drivers[0]->raceTime, ApRelic_TargetTime(tier));
    } else {
        ApCheck_Report(note, true, "[AP CHECK] standalone entry=%s track=%s slot=%d mode=%d location=%ld\n", pad.entryId.c_str(), name, pad.customSlot,
                       RaceEntry_Current()->mode, long(location));
    }
}

void reportReward(i32 code, i64 location) {
    // Codes from RewardBit::Count on have no bit in the saved adventure, so they get the messages
    // for seed races. Smaller codes are real reward bits and are logged as such.
    if (const PlanPad* const pad = RaceEntry_Pad(); pad && code >= RewardBit::Count) return reportPlanReward(code, location, *pad);
    const std::string_view track = isTrophy(code) ? LevelTable[std::size_t(code - RewardBit::Trophy0)].title : "";
    ApCheck_Report({location, code, -1}, true, "[AP CHECK] location: AP code %ld (bit %d)%s%.*s\n", long(location), code, track.empty() ? "" : " -- ",
                   int(track.size()), track.data());
}

// The goal counts beaten bosses, even if there is no check.
void noteBoss(i32 code) {
    // Called both at the end of a race and when a reward is unlocked, so the same win can arrive
    // twice.
    if (!ContentPlan_IsSeedLoaded()) return;
    if (code >= RewardBit::HubBoss0 && code < RewardBit::HubBoss0 + HubBosses) {
        // The mask names the boss: HubBoss0 + 2 gives 1 << 2 = 4. The win is recorded before the
        // goal is told about it.
        ApBoss_RecordWin(1u << (code - RewardBit::HubBoss0));
        ApGoal_OnBossWon();
    }
    if (code == RewardBit::FinalBoss || code == RewardBit::FinalChallenge) ApGoal_OnFinalWin(code == RewardBit::FinalChallenge);
}

// The check for a won reward is stored at the end of the race, and sent when the player leaves the results.

void holdRewards(const GameState& game) {
    // Without a win nothing is held, and races in which checks are not allowed leave here too.
    if (!ContentPlan_IsSeedLoaded() || !Race_AllowsChecks() || !RaceResult_IsWon(game)) return;
    const RaceRewards rewards = RaceReward_New(game);
    for (i32 i = 0; i < rewards.count; ++i)
        if (const i64 location = checkOf(rewards.codes[i]); location >= 0) ApSession_HoldCheck(location);
    // a win counts even if another player has already collected the check
    const i32 code = RaceReward_Bit(game);
    if (const i64 location = checkOf(code); location >= 0) ApSession_NoteWin(location);
    noteBoss(code);
}

void leaveCupLeg(const PlanPad& cup, const Driver& player) {
    // `rank` counts from 0, so any value other than 0 means that the leg was not won.
    if (player.rank) return;
    const char* const name = cup.displayName.c_str();
    const i64 leg = RaceEntry_Leg()->location;
    if (ApSession_IsSlotLocation(leg))
        ApCheck_ReportLocation(leg, "[AP CHECK] cup %s leg %d Cup Leg Victory location=%ld\n", name, RaceEntry_Current()->leg + 1, long(leg));
    // `RaceEntry_CountWonLeg` must stay on the left: it has to run for each won leg, even if the
    // slot has no check for winning all legs.
    if (RaceEntry_CountWonLeg() && ApSession_IsSlotLocation(cup.sweepLocation))
        ApCheck_ReportLocation(cup.sweepLocation, "[AP CHECK] cup %s Win All Legs location=%ld\n", name, long(cup.sweepLocation));
}

// A negative `retailId` has no track of the game behind it; ids from GlideForum on are left out as
// well.
bool isTrackOfGame(const PlanPad& pad) { return pad.retailId >= 0 && pad.retailId < Level::GlideForum; }

// If the VEK Challenge is also the Trophy Race, first place earns the Trophy Race's check, even without the letters.
void winVekFirst() {
    // Also ensures that there is a pad, which the next line dereferences.
    if (!ApEntry_HasWonTrophy()) return;
    const PlanPad& pad = *RaceEntry_Pad();
    // Tracks of the game use their own trophy bit, others a code made from the pad number. The
    // code only labels the check; the location comes from the pad.
    const i32 code = isTrackOfGame(pad) ? RewardBit::Trophy0 + pad.retailId : CheckCode::PlanTrophy0 + pad.physical;
    if (ApSession_IsSlotLocation(pad.winLocation))
        ApCheck_Report({pad.winLocation, code, -1}, true, "[AP CHECK] vek_first: content-plan VEK Challenge entry=%s first place, Trophy Race location %ld\n",
                       pad.displayName.c_str(), long(pad.winLocation));
}

void reportPerfectRelicRace(const GameState& game, const Driver& player) {
    // The cast turns a negative level id into a huge number, so one comparison rejects both ends
    // of the range.
    const i32 crates = game.race.timeCrateCount, track = u32(game.levelId) < LevelCount ? LevelTable[std::size_t(game.levelId)].apTrack : -1;
    // A track without time crates must not count, or 0 of 0 broken crates would be perfect.
    if (!crates || player.cratesBroken != crates || track < 0) return;
    const PlanPad* const pad = RaceEntry_Pad();
    // Within a seed race the pad names the location; otherwise it follows from the track.
    const i64 location = pad ? pad->perfectLocation : Loc::perfect(track);
    if (ApSession_IsSlotLocation(location))
        ApCheck_ReportLocation(location, "[AP CHECK] Relic Race perfect level=%d crates=%d/%d location %ld\n", game.levelId, player.cratesBroken, crates,
                               long(location));
}

void earnBesides(const GameState& game) {
    const Driver* const player = game.drivers[0];
    if (!player || !ContentPlan_IsBound() || !Race_AllowsChecks()) return;
    const PlanPad* const pad = RaceEntry_Pad();
    // A cup leg ends here, so it gives no check for a perfect Relic Race.
    if (pad && pad->isCup) return leaveCupLeg(*pad, *player);
    if (game.gameMode & GameMode::Relic) reportPerfectRelicRace(game, *player);
}
}  // namespace

static void onRaceEnd(const FinishedRace&) {
    GameState& game = Game();
    winVekFirst();
    earnBesides(game);
    holdRewards(game);
}

// Held checks go out with the next loaded level. Another room makes the last check meaningless, so
// it is reset.
extern const ApFeature ApRewardChecks{
    .levelLoaded = [](GameState&) { ApSession_SendHeldChecks(); }, .raceEnd = onRaceEnd, .otherRoom = [] { s_lastCheck = -1; }};

bool RewardBit_IsDone(i32 code) {
    // If there is a check, its state in the session decides and not the reward bit, since received
    // items set and clear those bits independently of who won the race.
    if (const i64 location = checkOf(code); location >= 0) return ApSession_IsLocationChecked(location);
    // The range test keeps codes of seed races, which have no bit, from reading beyond the saved
    // words.
    return code >= 0 && code < RewardBit::Count && WordBits_Has(Progress_Adventure().rewardBits, code);
}

// Lists the rewards that have checks first, then other recent checks. A recent check whose code is
// among the rewards is skipped, so that it does not appear twice.
std::vector<FoundItem> ApCheck_FoundInRace(std::span<const i32> rewards) {
    std::vector<FoundItem> found;
    for (const i32 code : rewards)
        if (const i64 location = checkOf(code); location >= 0) found.push_back(describe(code, -1, location));
    for (const CheckNote& note : ApCheck_RecentChecks())
        if (std::ranges::count(rewards, note.code) == 0) found.push_back(describe(note.code, note.rung, note.location));
    return found;
}

i64 ApCheck_LastReward() { return s_lastCheck; }
bool ApCheck_GaveLastReward() { return s_lastCheck >= 0; }

// Returns true if the reward is settled without a native grant: a check stands for it, or the race
// belongs to another seed. False leaves the reward to the game.
bool ApCheck_TryUnlockRewardBit(i32 code) {
    // Reset before the early returns, so that they don't leave the check of an earlier reward
    // behind.
    s_lastCheck = -1;
    if (RaceEntry_IsOfOtherSeed()) return true;  // a race of another seed gives neither a check nor a reward
    if (!Race_AllowsChecks()) return false;
    const i64 location = s_lastCheck = checkOf(code);
    location >= 0 ? reportReward(code, location) : tellNativeGrant(code);
    // Runs with or without a check, because the goal needs the win in both cases.
    noteBoss(code);
    return location >= 0;
}

i32 ApEntry_RelicCode(i32 tier) {
    const PlanPad* const pad = RaceEntry_Pad();
    // Three codes for each pad: pad 5 with tier 1 gives PlanRelic0 + 16. Tracks with a `retailId`
    // get -1, as they have relic bits of their own.
    return pad && pad->retailId < 0 ? CheckCode::PlanRelic0 + 3 * pad->physical + tier : -1;
}

// Returns the code for winning the current seed race; -1 means that the seed supplies no code of
// its own here.
i32 ApEntry_RewardCode() {
    const PlanPad* const pad = RaceEntry_Pad();
    if (!pad) return -1;
    if (pad->isCup) {
        // A cup at a boss garage stands for that hub's boss: Garage0 + 1 gives HubBoss0 + 1. Must
        // be tested before the Gem Cups.
        if (pad->physical >= PadNumber::Garage0) return RewardBit::HubBoss0 + pad->physical - PadNumber::Garage0;
        // A Gem Cup gives the Gem of its own colour, whichever pad leads to the cup.
        return pad->gemPad ? RewardBit::GemCup0 + pad->gemPad - PadNumber::GemCup0 : CheckCode::Cup0 + 8 * pad->physical;
    }
    // Arenas and tracks are looked up differently, but both ask whether the game already has a
    // reward bit for the place.
    const bool hasOwn = pad->crystalTarget ? std::ranges::find(CrystalArenas, pad->retailId) != CrystalArenas.end() : isTrackOfGame(*pad);
    const i32 mode = RaceEntry_Current()->mode;
    // Relic Races get their codes from `ApEntry_RelicCode`, which also needs the tier.
    if (hasOwn || mode == TrackMode::Relic) return -1;
    return (mode == TrackMode::Token ? CheckCode::PlanToken0 : CheckCode::PlanTrophy0) + pad->physical;
}

bool ApEntry_HasWonTrophy() {
    const PlanPad* const pad = RaceEntry_Pad();
    const GameState& game = Game();
    // First place is enough here; the letters are not tested.
    return pad && pad->vekFirst && (game.gameMode2 & GameMode2::TokenRace) && game.drivers[0] && !game.drivers[0]->rank;
}

void ApEntry_OnRaceLeft(GameState& game) {
    s_lastCheck = -1;
    // Applies when the cup ends without a win; losing a leg while the cup goes on does not count.
    if (Race_EndsCup(game) && !RaceResult_IsWon(game)) ApDeath_OnLoss(game, DeathLoss::GemCup);
}

bool ApCup_IsRunning() { return RaceEntry_Leg(); }
i32 ApCup_PrepareNextLeg() { return RaceEntry_StartNextLeg(); }

// The seed's relic times for the raced custom track; null: none.
static const RelicTargets* seedTargets() {
    const PlanPad* const pad = RaceEntry_Pad();
    // A cup pad is excluded, so its legs use the other sources of relic times.
    const PlanPackage* const track = pad && !pad->isCup ? ContentPlan_GetEntryRecord(pad->packageIndex) : nullptr;
    return track && track->hasRelicTargets ? &track->relicTargets : nullptr;
}

// Times for the tracks of the disc: a longer lap gives more time.
static i64 scaledToLap(i64 ticks) {
    constexpr i64 UsualLap = 57600;  // world units; a good driver needs 105 s for three such laps
    // A custom track gets lap 0, which leaves its times unscaled below.
    const i32 lap = CustomTrack_LevelIdOrCustom() == ReportedLevelCustom ? 0 : Track_LapLength(Game().level);
    // Multiplies first to keep precision, which needs 64 bits, then rounds down to a whole second.
    // For 139200 ticks and a lap of 60000: 139200 * 60000 / 57600 = 145000, which is 151 whole
    // seconds or 144960 ticks.
    return lap > 0 ? ticks * lap / UsualLap / TicksPerSecond * TicksPerSecond : ticks;
}

i32 ApRelic_TargetTime(i32 tier) {
    constexpr i32 Ticks[] = {182400, 139200, 100800}, UsualLaps = 3;  // Ticks: usual times for three laps, in 1/960 s
    if (tier < 0 || tier >= i32(std::size(Ticks))) return 0;
    // The seed's own times come first, then those of the custom track, where 0 means none, and
    // last the usual times.
    if (const RelicTargets* const own = seedTargets()) return std::array{own->sapphire, own->gold, own->platinum}[std::size_t(tier)];
    if (const i32 chosen = CustomTrack_RelicTarget(tier)) return chosen;
    // Scales to the number of laps, at least one: five laps for tier 0 give 182400 * 5 / 3 =
    // 304000 ticks before the lap length is applied.
    return i32(scaledToLap(i64(Ticks[tier]) * std::max<i32>(Game().lapCount, 1) / UsualLaps));
}
