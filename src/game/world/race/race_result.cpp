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
#include "game/world/race/battle_score.h"
#include "game/world/race/race_laps.h"
#include "game/world/race/track_list.h"
#include "game/world/scene/podium.h"

#include <algorithm>
#include <bitset>
#include <iterator>
#include <utility>

using namespace ids;

namespace {
constexpr i32 HubBosses = 4;

// ---- kinds of races

bool isArcadeCup(const GameState& game) { return game.gameMode2 & GameMode2::ArcadeCup; }
bool isGemCup(const GameState& game) { return !isArcadeCup(game) && (game.gameMode & GameMode::Cup); }
bool isCrystalChallenge(const GameState& game) { return game.gameMode & GameMode::Crystal; }
bool isRelicRace(const GameState& game) {
    constexpr u32 Others = GameMode::Crystal | GameMode::TimeTrial | GameMode::Arcade;
    return (game.gameMode & GameMode::Relic) && !(game.gameMode & Others);
}

// ---- cups

bool isLastOfCup(const GameState& game) { return game.cupRaceIndex + 1 >= RacesOfCup; }
bool leadsCup(const GameState& game) { return game.cupPoints[0] >= *std::max_element(std::begin(game.cupPoints), std::end(game.cupPoints)); }

void countCupPoints(GameState& game) {
    constexpr i32 Points[] = {9, 6, 3, 1};
    for (i32 place = 0; place < i32(std::size(Points)); ++place)
        if (const Driver* const driver = game.driversByRank[place]) game.cupPoints[driver->driverId & 7] += Points[place];
}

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

// ---- the end

bool playersAreIn(const GameState& game) {
    i32 racing = 0;
    for (i32 seat = 0; seat < game.playerCount; ++seat)
        if (const Driver* const driver = game.drivers[seat]) racing += !(driver->kartFlags & KartFlag::Finished);
    return racing <= (game.playerCount > 1 ? 1 : 0);  // the last of several is beaten anyway
}

bool isTimeUp(const GameState& game) {
    constexpr u32 Timed = GameMode::BattleTimed | GameMode::Crystal;
    return (game.gameMode & Timed) && game.timeLimit > 0 && game.raceClock >= game.timeLimit;
}

bool hasAllLetters(const GameState& game) { return !(game.gameMode2 & GameMode2::TokenRace) || ApLetter_ChallengeComplete(u32(game.drivers[0]->crystals)); }
bool hasAllCrystals(const GameState& game) { return game.crystalCount && game.drivers[0]->crystals >= game.crystalCount; }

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
    if (isCrystalChallenge(game) && bit < 0) tellOfArenaWithoutReward(game.levelId);
    openRacer(bit);
    const RaceRewards rewards = RaceResult_New(game);
    for (i32 i = 0; i < rewards.count; ++i) take(rewards.codes[i]);
    return rewards.count;
}

// ---- what comes next

i32 levelAfterAdventureRace(const GameState& game, bool won, bool isNew) {
    const i32 hub = Progress_Adventure().hubLevel;
    if (isNew) return Podium_LevelAfterWin(RaceResult_PrizeModel(game), hub);
    return won || isGemCup(game) ? hub : game.levelId;  // the others are raced again until they are won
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

bool Race_IsRunning(const GameState& game) {
    constexpr u32 Stands = GameMode::AnyPause | GameMode::StartIntro | GameMode::RaceOver | GameMode::NoHudMask;
    return game.overlayIndex == Overlay::Race && !(game.gameMode & Stands) && Globals().loadStep == LoadStep::None;
}

// ---- 1

void Race_EndWhenPlayersAreIn(GameState& game) {
    if (!(game.gameMode & GameMode::RaceOver) && playersAreIn(game)) Race_End(game);
}

void Race_EndWithClock(GameState& game) {
    if (!Race_IsRunning(game) || !game.drivers[0]) return;
    if (isTimeUp(game))
        Race_EndForAll(game);
    else if (isCrystalChallenge(game) && hasAllCrystals(game))
        Race_End(game);
}

void Race_EndForAll(GameState& game) {
    if (game.gameMode & GameMode::RaceOver) return;
    for (const Ptr<Driver> driver : game.drivers)
        if (driver) driver->kartFlags |= KartFlag::Finished;
    Race_End(game);
}

void Race_End(GameState& game) {
    constexpr i16 ResultFrames = 150;
    game.gameMode |= GameMode::RaceOver;
    game.endOfRaceCountdown = ResultFrames;
    Globals().endOfRaceFrames = 0;
    Race_EstimateTimes(game);
    if (game.gameMode & GameMode::Battle) Battle_Settle(game);
    if (isArcadeCup(game) || isGemCup(game)) countCupPoints(game);
    Records_OnRaceFinish();
}

static void loseRelicRace(GameState& game) {                                  // its records know no such time
    constexpr i32 Usual = 599 * TicksPerSecond, Bonus = 11 * TicksPerSecond;  // custom tracks may ask for less than any usual time
    Race_EndForDriver(*game.drivers[0]);
    game.drivers[0]->raceTime = std::max(Usual, ApRelic_TargetTime(0) + Bonus);
    Race_EndWhenPlayersAreIn(game);
}

static void comeInLast(GameState& game) {
    Driver* order[std::size(game.drivers)];
    i32 count = 0;
    for (const Ptr<Driver> driver : game.driversByRank)
        if (driver && driver != game.drivers[0]) order[count++] = driver;
    order[count++] = game.drivers[0];
    std::copy_n(order, count, std::begin(game.driversByRank));
    for (i32 place = 0; place < count; ++place) order[place]->rank = i16(place);
    Race_End(game);
    for (i32 place = 0; place < count; ++place) Race_EndForDriver(*order[place]);
}

void Race_Lose(GameState& game) {
    if (!game.drivers[0] || (game.gameMode & GameMode::RaceOver)) return;
    if (isCrystalChallenge(game)) return Race_EndForAll(game);
    if (isRelicRace(game))
        loseRelicRace(game);
    else
        comeInLast(game);
}

// ---- 2

void Race_StepResults(GameState& game) {
    constexpr i32 HitsStand = 30;      // until each player of a battle has seen his
    constexpr i32 TrialStands = 1018;  // then the menu opens by itself
    const bool isBattle = game.gameMode & GameMode::Battle;
    if (++Globals().endOfRaceFrames == 1 && isBattle) Battle_Remark(game);
    if (game.modelSetKind == ModelSetKind::TimeTrial && Globals().endOfRaceFrames > frames(TrialStands) && Globals().loadStep == LoadStep::None)
        RaceResult_Continue(game);
    if (game.endOfRaceCountdown <= (isBattle ? HitsStand : 0)) return;
    if (game.gameMode & GameMode::Arcade)
        game.endOfRaceCountdown = 0;
    else if (!fps60Mode || (Globals().frameCounter & 1))
        --game.endOfRaceCountdown;
}

void Race_SkipResults(GameState& game) {
    constexpr i32 SkipTo = 110;
    Globals().endOfRaceFrames = SkipTo;
    Globals().finishedRacers = game.playerCount + game.aiCount;
}

void Race_HideResults(GameState& game) { game.endOfRaceCountdown = 0; }

// ---- 3

bool RaceResult_IsWon(const GameState& game) {
    const Driver* const player = game.drivers[0];
    if (!player) return false;
    if (isCrystalChallenge(game)) return hasAllCrystals(game);
    if (isRelicRace(game)) return relicTier(game) >= 0;
    return isGemCup(game) ? isLastOfCup(game) && leadsCup(game) : player->rank == 0 && hasAllLetters(game);
}

i32 RaceResult_RelicCode(const GameState& game, i32 tier) {
    const i32 code = ApEntry_RelicCode(tier);
    return code >= 0 ? code : i32(RewardBit::relic(tier, game.levelId));
}

i32 RaceResult_RewardBit(const GameState& game) {
    constexpr i32 TrophyTracks = 16;
    if (const i32 code = ApEntry_RewardCode(); code >= 0) return code;
    if (isCrystalChallenge(game)) return crystalBit(game.levelId);
    if (isRelicRace(game)) return RaceResult_RelicCode(game, std::max(relicTier(game), 0));
    if (isGemCup(game)) return RewardBit::GemCup0 + game.cupId;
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
    if (isCrystalChallenge(game)) return Model::Token;
    if (isRelicRace(game)) return Model::Relic;
    if (isBossCup()) return Model::Key;
    if (game.gameMode & GameMode::BossRace) return game.bossId < HubBosses ? Model::Key : Model::HudSize;  // nothing to hold: the adventure is won
    if (isGemCup(game)) return Model::Gem;
    return game.gameMode2 & GameMode2::TokenRace ? Model::Token : Model::Trophy;
}

RaceRewards RaceResult_New(const GameState& game) {
    RaceRewards rewards;
    const auto add = [&rewards](i32 code) {
        if (code >= 0 && !RewardBit_IsDone(code)) rewards.codes[rewards.count++] = code;
    };
    if (!RaceResult_IsWon(game)) return rewards;
    const i32 best = isRelicRace(game) ? relicTier(game) : 0;
    for (i32 lesser = 0; lesser < best; ++lesser) add(RaceResult_RelicCode(game, lesser));
    add(RaceResult_RewardBit(game));
    return rewards;
}

// ---- 4

bool Race_EndsCup(const GameState& game) { return (isArcadeCup(game) || isGemCup(game)) && isLastOfCup(game); }
bool RaceResult_IsLeft() { return Globals().raceLeft; }

void RaceResult_Continue(GameState& game) {
    if (std::exchange(Globals().raceLeft, 1)) return;
    if (isArcadeCup(game)) return isLastOfCup(game) ? endArcadeCup(game) : ApLevel_RequestLoad(TrackList_CupLevel(game.cupId, ++game.cupRaceIndex));
    ApEntry_OnRaceLeft(game);
    if (isGemCup(game) && !isLastOfCup(game)) return ApLevel_RequestLoad(nextOfGemCup(game));

    const bool adventure = game.gameMode & GameMode::Adventure, gives = adventure || isCrystalChallenge(game) || (isRelicRace(game) && !ActiveTrack_ModeKind());
    const bool won = RaceResult_IsWon(game), isNew = won && gives && takeRewards(game);
    if (isGemCup(game)) Globals().pendingModeClear |= GameMode::Cup;
    const bool mayRetry = isRelicRace(game) && !won;
    if (adventure && !mayRetry) return ApLevel_RequestLoad(levelAfterAdventureRace(game, won, isNew));
    Race_HideResults(game);
    RaceMenu_Open();
}
