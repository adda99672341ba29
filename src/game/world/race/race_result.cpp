/*
 * Decides whether a race or cup is won and where the game goes afterwards. RaceResult_Continue
 * acts once per race: it moves on within a cup, or else takes the prize and then loads a level or
 * opens the race menu. It relies on RaceResult_IsWon, which has its own rule for each kind of
 * race. Cup standings come from Race_CupPlace, and the leader is the seat with place 0.
 */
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
#include "game/world/race/race_rewards.h"
#include "game/world/race/track_list.h"
#include "game/world/scene/podium.h"

#include <algorithm>
#include <iterator>
#include <tuple>
#include <utility>

using namespace ids;

namespace {

// cupRaceIndex counts from 0, so the last race has the index RacesOfCup - 1.
bool isLastOfCup(const GameState& game) { return game.cupRaceIndex + 1 >= RacesOfCup; }
bool playersLeadCup(const GameState& game) { return Race_CupLeader(game) < game.playerCount; }

bool canBeWon(const GameState& game) { return !(game.gameMode2 & GameMode2::TokenRace) || ApLetter_AreReceived(); }
// Reads the first driver without a test for null; RaceResult_IsWon makes that test before it calls
// this.
bool hasAllLetters(const GameState& game) { return !(game.gameMode2 & GameMode2::TokenRace) || ApLetter_ChallengeComplete(u32(game.drivers[0]->crystals)); }

// A new prize decides first and may lead to the podium. Without one, only a plain loss leads back
// to the same track; a race that can't be won yet goes to the hub, so the player isn't sent round
// in circles.
i32 levelAfterAdventureRace(const GameState& game, bool won, bool isNew) {
    const i32 hub = Progress_Adventure().hubLevel;
    if (isNew) return Podium_LevelAfterWin(RaceReward_Model(game), hub);
    // game.levelId: the lost race is driven again
    return won || Race_IsGemCup(game) || ApEntry_HasWonTrophy() || !canBeWon(game) ? hub : game.levelId;
}

i32 nextOfGemCup(GameState& game) {
    // The index goes up before either source is asked for the next level. In a seed's cup a
    // negative level means that there is no next leg, and the hub is loaded instead.
    const i32 race = ++game.cupRaceIndex;
    if (!ApCup_IsRunning()) return TrackList_GemCupLevel(game.cupId, race);
    const i32 level = ApCup_PrepareNextLeg();
    return level >= 0 ? level : i32(Progress_Adventure().hubLevel);
}

void leaveArcadeCup() {
    Globals().mainMenuScreen = MenuPage::Main;
    ApLevel_RequestLoad(Level::MainMenu);
}
}  // namespace

bool RaceResult_IsWon(const GameState& game) {
    const Driver* const player = game.drivers[0];
    if (!player) return false;
    if (Race_IsCrystalChallenge(game)) return Race_HasAllCrystals(game);
    if (Race_IsRelicRace(game)) return RaceReward_RelicTier(game) >= 0;
    // A gem cup is won only after its last race and by points, whatever the rank in that race.
    // Other races need first place and, in a token race, the letters as well.
    return Race_IsGemCup(game) ? isLastOfCup(game) && playersLeadCup(game) : player->rank == 0 && hasAllLetters(game);
}

bool Race_EndsCup(const GameState& game) { return Race_IsCup(game) && isLastOfCup(game); }

// The search always ends, because the standings end with the seat number and so never tie: exactly
// one seat has place 0.
i32 Race_CupLeader(const GameState& game) {
    i32 seat = 0;
    while (Race_CupPlace(game, seat)) ++seat;
    return seat;
}

i32 Race_CupPlace(const GameState& game, i32 seat) {
    const auto standing = [&game](i32 of) {  // the seat with the smallest value is first
        const Driver* const driver = game.drivers[of];
        // Tuples are compared from left to right. Points are negated so that more points sort
        // first, and false sorts before true, which puts players ahead. If players in seats 0 and
        // 1 both have 20 points and ranks 3 and 1, seat 1 leads. A seat without a driver uses its
        // number as rank.
        return std::tuple(-game.cupPoints[of], of >= game.playerCount, driver ? driver->rank : of, of);
    };
    i32 place = 0;
    for (i32 other = 0; other < i32(std::size(game.cupPoints)); ++other) place += standing(other) < standing(seat);
    return place;
}

void RaceResult_KeepCup(const GameState& game) {
    constexpr i32 PaceStep = 80, CupsOfDifficulty = 4;
    if (!Race_IsArcadeCup(game) || !isLastOfCup(game) || !playersLeadCup(game)) return;
    // 80 gives 0, 160 gives 1 and 240 gives 2; values outside that range are clamped to the
    // nearest of the three.
    const i32 difficulty = std::clamp(game.difficulty / PaceStep - 1, 0, 2);
    u32* const bits = Progress_Records().unlockBits;
    // Each difficulty has four bits, one per cup: difficulty 160 and cup 3 set bit ArcadeCups0 + 4
    // + 3. The track bit below depends on the cup alone.
    WordBits_Set(bits, UnlockBit::ArcadeCups0 + CupsOfDifficulty * difficulty + (game.cupId & 3));
    WordBits_Set(bits, UnlockBit::Tracks0 + (game.cupId & 3));
    Progress_CopyUnlockBits();
    MemCardFlow_StoreSlots();
}

bool RaceResult_IsLeft() { return Game().race.isLeft; }

void RaceResult_Continue(GameState& game) {
    // Reads the old flag and sets it in one step, so a second call returns before it can count up
    // the cup or take the prize again.
    if (std::exchange(Game().race.isLeft, 1)) return;
    if (Race_IsArcadeCup(game)) return isLastOfCup(game) ? leaveArcadeCup() : ApLevel_RequestLoad(TrackList_CupLevel(game.cupId, ++game.cupRaceIndex));
    ApEntry_OnRaceLeft(game);
    if (Race_IsGemCup(game) && !isLastOfCup(game)) return ApLevel_RequestLoad(nextOfGemCup(game));

    const bool adventure = game.gameMode & GameMode::Adventure,
               gives = adventure || Race_IsCrystalChallenge(game) || (Race_IsRelicRace(game) && !ActiveTrack_ModeKind());
    // RaceReward_Take changes the saved progress, so the order of the && matters: it runs only for
    // a won race that gives prizes.
    const bool won = RaceResult_IsWon(game), isNew = won && gives && RaceReward_Take(game);
    // Only marks the cup flag for removal. The flag in `game` stays set, and
    // levelAfterAdventureRace still tests for a gem cup below.
    if (Race_IsGemCup(game)) Globals().pendingModeClear |= GameMode::Cup;
    // A relic race that brought nothing new stays on its track and opens the menu, even in the
    // adventure.
    const bool mayRetry = Race_IsRelicRace(game) && !isNew;
    if (adventure && !mayRetry) return ApLevel_RequestLoad(levelAfterAdventureRace(game, won, isNew));
    Race_HideResults(game);
    RaceMenu_Open();
}
