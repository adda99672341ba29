/*
 * Finds the prize of a race and gives it to the player. RaceReward_Bit turns the kind of race into
 * one code, RaceReward_New lists the codes that a won race adds, and RaceReward_Take hands them
 * out one by one. A code is either a bit of the adventure's progress or a check code from a seed,
 * and a seed's code comes first where there is one. A negative code means no prize.
 */
#include "game/world/race/race_rewards.h"

#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/progress.h"
#include "core/log.h"
#include "game/asks/boss_rules.h"
#include "game/asks/checks.h"
#include "game/asks/records.h"
#include "game/asks/seed_display.h"
#include "game/asks/seed_races.h"
#include "game/engine/cards/progress.h"
#include "game/engine/cards/saved_games.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/race_time.h"
#include "game/world/race/race_kind.h"
#include "game/world/race/race_result.h"
#include "game/world/race/track_list.h"

#include <algorithm>
#include <bitset>

using namespace ids;

namespace {
constexpr i32 HubBosses = 4;

// The arena's place in the list is its offset: the third arena gives Crystal0 + 2. A level that
// isn't listed gives -1.
i32 crystalBit(i32 level) {
    const auto* const arena = std::find(CrystalArenas.begin(), CrystalArenas.end(), level);
    return arena == CrystalArenas.end() ? -1 : RewardBit::Crystal0 + i32(arena - CrystalArenas.begin());
}

// Gives a reward. In a seed, a check usually takes the reward's place.
void take(i32 code) {
    // The check is tried first. Only if it declines is a bit set, and only for codes below
    // RewardBit::Count, since higher ones don't index rewardBits.
    if (!ApCheck_TryUnlockRewardBit(code) && code < RewardBit::Count) WordBits_Set(Progress_Adventure().rewardBits, code);
}

// Unlocked racers are saved immediately, even if the adventure isn't.
void openRacer(i32 bit) {
    constexpr i32 Hidden = num(CharacterId::Dapperton);
    i32 racer = -1;
    if (bit >= RewardBit::HubBoss0 && bit < RewardBit::HubBoss0 + HubBosses) racer = num(CharacterOfBoss[std::size_t(bit - RewardBit::HubBoss0)]);
    if (bit == RewardBit::GemCup0) racer = num(CharacterId::PipFlipper);
    if (bit == RewardBit::GemCup0 + GemCups - 1) racer = num(CharacterId::FakeDax);
    // Unlock bits count from the first hidden racer, so the racer with id Hidden + 2 has bit
    // Racer0 + 2. For a reward without a racer this number is meaningless, and the test for racer
    // < 0 comes first so that it isn't used.
    const i32 unlock = UnlockBit::Racer0 + racer - Hidden;
    if (racer < 0 || WordBits_Has(Progress_Records().unlockBits, unlock)) return;
    WordBits_Set(Progress_Records().unlockBits, unlock);
    MemCardFlow_StoreSlots();
}

void tellOfArenaWithoutReward(i32 level) {
    constexpr std::size_t Levels = 128;
    // Lasts as long as the program runs, so a level is logged once and not after every race.
    static std::bitset<Levels> told;
    // A negative level becomes a huge unsigned number and lands on 127, as do levels above that;
    // they share one entry, and only the first of them is logged.
    const std::size_t number = std::min(std::size_t(u32(level)), Levels - 1);
    if (!told[number]) NativeLog_Print("[VEK 221] unmodeled CC reward residue: levelID=%d\n", level);
    told[number] = true;
}
}  // namespace

// Needs a first driver. A target of 0 or less can't be reached, and the highest matching tier
// stays. With targets of 9000, 8000 and 7000, a time of 7500 matches tiers 0 and 1 and gives 1.
i32 RaceReward_RelicTier(const GameState& game) {
    if (game.race.timeCrateCount < 0) return -1;
    const i32 time = Time_Counted(*game.drivers[0]);
    i32 best = -1;
    for (i32 tier = 0; tier < 3; ++tier)
        if (const i32 target = ApRelic_TargetTime(tier); target > 0 && time <= target) best = tier;
    return best;
}

i32 RaceReward_RelicCode(const GameState& game, i32 tier) {
    const i32 code = ApEntry_RelicCode(tier);
    return code >= 0 ? code : i32(RewardBit::relic(tier, game.levelId));
}

// Boss 2 gives HubBoss0 + 2, boss 4 the final boss, and a higher number the final challenge.
i32 RaceReward_OfBoss(i32 boss) { return boss < HubBosses ? RewardBit::HubBoss0 + boss : boss == HubBosses ? RewardBit::FinalBoss : RewardBit::FinalChallenge; }

i32 RaceReward_Bit(const GameState& game) {
    constexpr i32 TrophyTracks = 16;
    if (const i32 code = ApEntry_RewardCode(); code >= 0) return code;
    if (Race_IsCrystalChallenge(game)) return crystalBit(game.levelId);
    // If the time wins no relic, the tier is -1; it is raised to 0, so the code of the lowest
    // relic is returned. A code here therefore doesn't mean that the race is won.
    if (Race_IsRelicRace(game)) return RaceReward_RelicCode(game, std::max(RaceReward_RelicTier(game), 0));
    if (Race_IsGemCup(game)) return RewardBit::GemCup0 + game.cupId;
    if (game.gameMode & GameMode::BossRace) return RaceReward_OfBoss(game.bossId);
    // Trophies and tokens are numbered by level, so a level outside the first sixteen would reach
    // into other rewards' bits.
    if (game.levelId < 0 || game.levelId >= TrophyTracks) return -1;
    return (game.gameMode2 & GameMode2::TokenRace ? RewardBit::Token0 : RewardBit::Trophy0) + game.levelId;
}

static bool isBossCup() {  // true: a seed has put this cup into a boss's garage, so the prize is that boss's key
    const i32 code = ApEntry_RewardCode();
    return code >= RewardBit::HubBoss0 && code < RewardBit::HubBoss0 + HubBosses;
}

i32 RaceReward_Model(const GameState& game) {
    if (Race_IsCrystalChallenge(game)) return Model::Token;
    if (Race_IsRelicRace(game)) return Model::Relic;
    // Has to come before the test for a gem cup, which would show a gem for the same race.
    if (isBossCup()) return Model::Key;
    if (game.gameMode & GameMode::BossRace) return game.bossId < HubBosses ? Model::Key : Model::HudSize;  // HudSize: the last boss has no prize to show
    if (Race_IsGemCup(game)) return Model::Gem;
    return game.gameMode2 & GameMode2::TokenRace ? Model::Token : Model::Trophy;
}

RaceRewards RaceReward_New(const GameState& game) {
    RaceRewards rewards;
    const auto add = [&rewards](i32 code) {
        // Three places are enough: at most two lesser relics and the race's own prize.
        if (code >= 0 && !RewardBit_IsDone(code)) rewards.codes[rewards.count++] = code;
    };
    if (!RaceResult_IsWon(game)) return rewards;
    const i32 best = Race_IsRelicRace(game) ? RaceReward_RelicTier(game) : 0;
    // A time good enough for tier 2 adds tiers 0 and 1 here, and RaceReward_Bit adds the best one
    // after them. In other races `best` is 0 and the loop doesn't run.
    for (i32 lesser = 0; lesser < best; ++lesser) add(RaceReward_RelicCode(game, lesser));
    add(RaceReward_Bit(game));
    return rewards;
}

bool RaceReward_Take(const GameState& game) {
    const i32 bit = RaceReward_Bit(game);
    if (Race_IsCrystalChallenge(game) && bit < 0) tellOfArenaWithoutReward(game.levelId);
    // Runs even if the reward itself isn't new, so a racer that is still locked is opened by a
    // repeated win.
    openRacer(bit);
    const bool isEnding = bit == RewardBit::FinalBoss || bit == RewardBit::FinalChallenge;
    // The list is made before the first reward is given, because taking a reward may mark its code
    // as done.
    const RaceRewards rewards = RaceReward_New(game);
    for (i32 i = 0; i < rewards.count; ++i) take(rewards.codes[i]);
    if (isEnding) WordBits_Set(Progress_Adventure().rewardBits, bit);  // a seed has no item for the ending, so this bit is set in a seed, too
    // An ending counts as new each time, so winning it again also returns true.
    return rewards.count || isEnding;
}
