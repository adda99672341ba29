#include "game/world/race/race_result.h"
#include "game/engine/cards/progress.h"
#include "game/engine/cards/saved_games.h"

#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/progress.h"
#include "core/log.h"
#include "game/asks/boss_rules.h"
#include "game/asks/checks.h"
#include "game/asks/custom_tracks.h"
#include "game/asks/menus.h"
#include "game/asks/records.h"
#include "game/asks/seed_display.h"
#include "game/asks/seed_races.h"
#include "game/engine/driver.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/engine/race_time.h"
#include "game/world/hazards/letters.h"
#include "game/world/race/race_end.h"
#include "game/world/race/race_kind.h"
#include "game/world/race/track_list.h"
#include "game/world/scene/podium.h"

#include <algorithm>
#include <bitset>
#include <iterator>
#include <utility>

using namespace ids;

namespace {
constexpr i32 HubBosses = 4;

// ---- cups

bool isLastOfCup(const GameState& game) { return game.cupRaceIndex + 1 >= RacesOfCup; }
bool leadsCup(const GameState& game) { return game.cupPoints[0] >= *std::max_element(std::begin(game.cupPoints), std::end(game.cupPoints)); }

// A cup that is won opens its part of the next difficulty.
void winArcadeCup(const GameState& game) {
    constexpr i32 Players = 1, PaceStep = 80, CupsOfDifficulty = 4;
    if (game.playerCount != Players || !leadsCup(game)) return;
    const i32 difficulty = std::clamp(game.difficulty / PaceStep - 1, 0, 2);
    u32* const bits = Progress_Records().unlockBits;
    WordBits_Set(bits, UnlockBit::ArcadeCups0 + CupsOfDifficulty * difficulty + (game.cupId & 3));
    WordBits_Set(bits, UnlockBit::Tracks0 + (game.cupId & 3));  // a track and three arenas
    Progress_CopyUnlockBits();
    MemCardFlow_StoreSlots();
}

bool hasAllLetters(const GameState& game) { return !(game.gameMode2 & GameMode2::TokenRace) || ApLetter_ChallengeComplete(u32(game.drivers[0]->crystals)); }

// ---- rewards

i32 crystalBit(i32 level) {
    const auto* const arena = std::find(CrystalArenas.begin(), CrystalArenas.end(), level);
    return arena == CrystalArenas.end() ? -1 : RewardBit::Crystal0 + i32(arena - CrystalArenas.begin());
}

i32 relicTier(const GameState& game) {  // the best that the player's time is good for, -1 none
    if (game.timeCrateCount < 0) return -1;
    const i32 time = Race_CountedTime(*game.drivers[0]);
    i32 best = -1;
    for (i32 tier = 0; tier < 3; ++tier)
        if (const i32 target = ApRelic_TargetTime(tier); target > 0 && time <= target) best = tier;
    return best;
}

// The one way to a reward, or to the check that a seed has put in its place.
void take(i32 code) {
    if (!ApCheck_TryUnlockRewardBit(code) && code < RewardBit::Count) WordBits_Set(Progress_Adventure().rewardBits, code);
}

// Who is beaten joins the racers to choose from, and the gem cups bring the last two.
void openRacer(i32 bit) {
    constexpr i32 Hidden = num(CharacterId::Dapperton);
    i32 racer = -1;
    if (bit >= RewardBit::HubBoss0 && bit < RewardBit::HubBoss0 + HubBosses) racer = num(CharacterOfBoss[std::size_t(bit - RewardBit::HubBoss0)]);
    if (bit == RewardBit::GemCup0) racer = num(CharacterId::PipFlipper);
    if (bit == RewardBit::GemCup0 + GemCups - 1) racer = num(CharacterId::FakeDax);
    if (racer >= 0) WordBits_Set(Progress_Records().unlockBits, UnlockBit::Racer0 + racer - Hidden);
}

void tellOfArenaWithoutReward(i32 level) {  // once
    constexpr std::size_t Levels = 128;
    static std::bitset<Levels> told;
    const std::size_t number = std::min(std::size_t(u32(level)), Levels - 1);
    if (!told[number]) NativeLog_Print("[VEK 221] unmodeled CC reward residue: levelID=%d\n", level);
    told[number] = true;
}

bool takeRewards(const GameState& game) {  // true when there was one
    const i32 bit = RaceResult_RewardBit(game);
    if (Race_IsCrystalChallenge(game) && bit < 0) tellOfArenaWithoutReward(game.levelId);
    openRacer(bit);
    const RaceRewards rewards = RaceResult_New(game);
    for (i32 i = 0; i < rewards.count; ++i) take(rewards.codes[i]);
    return rewards.count;
}

// ---- what comes next

i32 levelAfterAdventureRace(const GameState& game, bool won, bool isNew) {
    const i32 hub = Progress_Adventure().hubLevel;
    if (isNew) return Podium_LevelAfterWin(RaceResult_PrizeModel(game), hub);
    return won || Race_IsGemCup(game) ? hub : game.levelId;  // the others are raced again until they are won
}

i32 nextOfGemCup(GameState& game) {
    const i32 race = ++game.cupRaceIndex;
    if (!ApCup_IsRunning()) return TrackList_GemCupLevel(game.cupId, race);
    const i32 level = ApCup_PrepareLeg(race);
    return level >= 0 ? level : i32(Progress_Adventure().hubLevel);
}

void endArcadeCup(const GameState& game) {
    winArcadeCup(game);
    Globals().mainMenuScreen = MenuPage::Main;
    ApLevel_RequestLoad(Level::MainMenu);
}
}  // namespace

// ---- who has won, and what for

bool RaceResult_IsWon(const GameState& game) {
    const Driver* const player = game.drivers[0];
    if (!player) return false;
    if (Race_IsCrystalChallenge(game)) return Race_HasAllCrystals(game);
    if (Race_IsRelicRace(game)) return relicTier(game) >= 0;
    return Race_IsGemCup(game) ? isLastOfCup(game) && leadsCup(game) : player->rank == 0 && hasAllLetters(game);
}

i32 RaceResult_RelicCode(const GameState& game, i32 tier) {
    const i32 code = ApEntry_RelicCode(tier);
    return code >= 0 ? code : i32(RewardBit::relic(tier, game.levelId));
}

i32 RaceResult_RewardBit(const GameState& game) {
    constexpr i32 TrophyTracks = 16;
    if (const i32 code = ApEntry_RewardCode(); code >= 0) return code;
    if (Race_IsCrystalChallenge(game)) return crystalBit(game.levelId);
    if (Race_IsRelicRace(game)) return RaceResult_RelicCode(game, std::max(relicTier(game), 0));
    if (Race_IsGemCup(game)) return RewardBit::GemCup0 + game.cupId;
    if (game.gameMode & GameMode::BossRace)
        return game.bossId < HubBosses ? RewardBit::HubBoss0 + game.bossId : game.bossId == HubBosses ? RewardBit::FinalBoss : RewardBit::FinalChallenge;
    if (game.levelId < 0 || game.levelId >= TrophyTracks) return -1;
    return (game.gameMode2 & GameMode2::TokenRace ? RewardBit::Token0 : RewardBit::Trophy0) + game.levelId;
}

static bool isBossCup() {  // of a seed: a hub's boss drives along in it
    const i32 code = ApEntry_RewardCode();
    return code >= RewardBit::HubBoss0 && code < RewardBit::HubBoss0 + HubBosses;
}

i32 RaceResult_PrizeModel(const GameState& game) {
    if (Race_IsCrystalChallenge(game)) return Model::Token;
    if (Race_IsRelicRace(game)) return Model::Relic;
    if (isBossCup()) return Model::Key;
    if (game.gameMode & GameMode::BossRace) return game.bossId < HubBosses ? Model::Key : Model::HudSize;  // nothing to hold: the adventure is won
    if (Race_IsGemCup(game)) return Model::Gem;
    return game.gameMode2 & GameMode2::TokenRace ? Model::Token : Model::Trophy;
}

RaceRewards RaceResult_New(const GameState& game) {
    RaceRewards rewards;
    const auto add = [&rewards](i32 code) {
        if (code >= 0 && !RewardBit_IsDone(code)) rewards.codes[rewards.count++] = code;
    };
    if (!RaceResult_IsWon(game)) return rewards;
    const i32 best = Race_IsRelicRace(game) ? relicTier(game) : 0;
    for (i32 lesser = 0; lesser < best; ++lesser) add(RaceResult_RelicCode(game, lesser));
    add(RaceResult_RewardBit(game));
    return rewards;
}

// ---- CONTINUE

bool Race_EndsCup(const GameState& game) { return (Race_IsArcadeCup(game) || Race_IsGemCup(game)) && isLastOfCup(game); }
bool RaceResult_IsLeft() { return Globals().raceLeft; }

void RaceResult_Continue(GameState& game) {
    if (std::exchange(Globals().raceLeft, 1)) return;
    if (Race_IsArcadeCup(game)) return isLastOfCup(game) ? endArcadeCup(game) : ApLevel_RequestLoad(TrackList_CupLevel(game.cupId, ++game.cupRaceIndex));
    ApEntry_OnRaceLeft(game);
    if (Race_IsGemCup(game) && !isLastOfCup(game)) return ApLevel_RequestLoad(nextOfGemCup(game));

    const bool adventure = game.gameMode & GameMode::Adventure,
               gives = adventure || Race_IsCrystalChallenge(game) || (Race_IsRelicRace(game) && !ActiveTrack_ModeKind());
    const bool won = RaceResult_IsWon(game), isNew = won && gives && takeRewards(game);
    if (Race_IsGemCup(game)) Globals().pendingModeClear |= GameMode::Cup;
    const bool mayRetry = Race_IsRelicRace(game) && !won;
    if (adventure && !mayRetry) return ApLevel_RequestLoad(levelAfterAdventureRace(game, won, isNew));
    Race_HideResults(game);
    RaceMenu_Open();
}
