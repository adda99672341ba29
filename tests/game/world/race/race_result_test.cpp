/*
 * Checks how races of every kind end and what follows: rewards, the next level, music, cup points
 * and unlocked content. The tests don't drive; they write ranks, times, points or collected items
 * into the shared game state and then call the function that judges them. Race_End and its
 * relatives close a race, and RaceResult_Continue afterwards gives the reward and asks for the
 * next level through Globals().pendingModeArg. That request is made once in a race, which is why
 * the fixture's helper resets race.isLeft before each call.
 */
#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/progress.h"
#include "core/ids/sound.h"
#include "game/asks/seed_display.h"
#include "game/engine/cards/progress.h"
#include "game/engine/cards/saved_games.h"
#include "game/engine/coll_query.h"
#include "game/engine/driver.h"
#include "game/engine/race_time.h"
#include "game/engine/sound/sound_state.h"
#include "game/world/hazards/letters.h"
#include "game/world/hazards/level_crates.h"
#include "game/world/race/race_end.h"
#include "game/world/race/race_music.h"
#include "game/world/race/race_result.h"
#include "game/world/race/race_rewards.h"
#include "game/world/race/track_list.h"
#include "menu/game_menu.h"
#include "tests/support/fresh_game.h"

#include <gtest/gtest.h>

using namespace ids;

namespace {
// Fills all driver slots with zeroed drivers, so in each test everybody starts with rank 0, the
// first place, and without points, flags or crystals. A test sets only what its case needs.
class RaceResult : public testing::Test, protected FreshGame {
protected:
    RaceResult() {
        game.overlayIndex = Overlay::Race;
        Globals().loadStep = LoadStep::None;
        // The hub is where a player returns after a reward, so the tests expect this level as the
        // sign of a race that is done.
        Progress_Adventure().hubLevel = Level::DriftwoodShore;
        for (Ptr<Driver>& driver : game.drivers) {
            driver = static_cast<Driver*>(AllocMem(sizeof(Driver)));
            std::memset(static_cast<void*>(driver.get()), 0, sizeof(Driver));
        }
    }

    // Continues as if the race had not been left yet and returns the level that was asked for. If
    // nothing was asked for, the old value of pendingModeArg comes back, so tests for that case
    // set it to -1 first.
    i32 levelAfterContinue() {
        Game().race.isLeft = 0;
        RaceResult_Continue(game);
        return Globals().pendingModeArg;
    }
    // The bits lie in words of 32: bit 35, for example, is bit 3 of word 1.
    static bool holds(i32 bit) { return Progress_Adventure().rewardBits[bit / 32] >> bit % 32 & 1; }
    bool isOver() const { return game.gameMode & GameMode::RaceOver; }

    GameState& game = Game();
};
}  // namespace

TEST_F(RaceResult, EveryRaceHasItsReward) {
    const struct {
        u32 mode, mode2;
        i32 reward;
    } races[] = {{GameMode::Adventure, 0, RewardBit::Trophy0 + 3},
                 {GameMode::Adventure, GameMode2::TokenRace, RewardBit::Token0 + 3},
                 {GameMode::Adventure | GameMode::BossRace, 0, RewardBit::HubBoss0 + 2},
                 {GameMode::Adventure | GameMode::Cup, 0, RewardBit::GemCup0 + 1}};
    // Level, boss and cup are all set, and lead to the different offsets 3, 2 and 1, so a mode
    // that looked at the wrong one would give a wrong bit.
    game.levelId = Level::MarlinBay;
    game.bossId = 2;
    game.cupId = 1;
    for (const auto& race : races) {
        game.gameMode = race.mode;
        game.gameMode2 = race.mode2;
        EXPECT_EQ(RaceReward_Bit(game), race.reward);
    }
}

TEST_F(RaceResult, AWonRaceGivesItsRewardAndALostOneIsRacedAgain) {
    game.levelId = Level::MarlinBay;
    game.gameMode = GameMode::Adventure;
    // Ranks count from 0, so this is the second place, which is not enough for a trophy.
    game.drivers[0]->rank = 1;
    EXPECT_EQ(levelAfterContinue(), Level::MarlinBay);
    EXPECT_FALSE(holds(RewardBit::Trophy0 + 3));
    game.drivers[0]->rank = 0;
    // Asked before continuing, because the reward counts as new only until it has been given.
    EXPECT_EQ(RaceReward_New(game).count, 1);
    EXPECT_EQ(levelAfterContinue(), Level::DriftwoodShore);
    EXPECT_TRUE(holds(RewardBit::Trophy0 + 3));
    EXPECT_EQ(RaceReward_New(game).count, 0);
    // This time isLeft stays set from the call before, so the second request must change nothing.
    Globals().pendingModeArg = -1;
    RaceResult_Continue(game);
    EXPECT_EQ(Globals().pendingModeArg, -1) << "once in a race";

    game.gameMode |= GameMode::Cup;
    // The last race of the cup. The player has won it with rank 0, but his rival's 9 points win
    // the cup.
    game.cupRaceIndex = 3;
    game.cupPoints[1] = 9;
    EXPECT_EQ(levelAfterContinue(), Level::DriftwoodShore) << "a lost cup begins anew at its pad, not with its last track";
    EXPECT_TRUE(Globals().pendingModeClear & GameMode::Cup);
}

// the player may have closed the window before the ending
TEST_F(RaceResult, TheLastBossGivesTheEndingEachTimeHeIsBeaten) {
    constexpr i32 LastBoss = 4;
    game.gameMode = GameMode::Adventure | GameMode::BossRace;
    game.bossId = LastBoss;
    // The first round is played without the boss's reward, the second with it already held; both
    // must lead to the ending.
    for (const bool again : {false, true}) {
        EXPECT_EQ(holds(RewardBit::FinalBoss), again);
        // Cleared so that the second round can't pass with the word left by the first.
        game.sceneWord = 0;
        EXPECT_EQ(levelAfterContinue(), Level::DriftwoodShore);
        EXPECT_EQ(game.sceneWord, Model::HudSize) << "the podium leads to the ending";
    }
}

TEST_F(RaceResult, ARelicThatWasMissedCanBeTriedAgain) {
    game.levelId = Level::MarlinBay;
    game.gameMode = GameMode::Adventure | GameMode::Relic;
    game.drivers[0]->raceTime = 600 * 960;
    Globals().pendingModeArg = -1;
    EXPECT_EQ(levelAfterContinue(), -1) << "the player is asked";
    ASSERT_TRUE(Globals().activeMenu);
    // Closed so that the last check of the test finds a menu opened by the later call and not this
    // one.
    GameMenu_Close(Globals().activeMenu);
    // One tick above the easiest target gives no relic at all, which is tier -1.
    game.drivers[0]->raceTime = ApRelic_TargetTime(0) + 1;
    EXPECT_EQ(RaceReward_RelicTier(game), -1);
    game.drivers[0]->raceTime = ApRelic_TargetTime(1);  // just fast enough for gold
    EXPECT_EQ(levelAfterContinue(), Level::DriftwoodShore);
    EXPECT_TRUE(holds(RewardBit::Sapphire0 + 3) && holds(RewardBit::Gold0 + 3)) << "which brings the lesser one, too";
    // The same gold time again wins nothing new, so the player is asked as after a miss.
    Globals().pendingModeArg = -1;
    EXPECT_EQ(levelAfterContinue(), -1) << "nor does he drive back to the pad for a better one";
    EXPECT_TRUE(Globals().activeMenu);
}

TEST_F(RaceResult, ALongerLapLeavesMoreTimeForARelic) {
    // Laid out like a loaded level: a word with the length, then the header, here followed by the
    // only checkpoint.
    struct ShortLevel {
        u32 length;
        LevelHeader header;
        Checkpoint line;
    };
    auto& level = *static_cast<ShortLevel*>(AllocMem(sizeof(ShortLevel)));
    std::memset(static_cast<void*>(&level), 0, sizeof level);
    // The length does not count its own word.
    level.length = sizeof level - sizeof level.length;
    level.header.checkpoints = &level.line;
    level.header.checkpointCount = 1;
    game.level = &level.header;
    game.lapCount = 3;
    // The distance at the first checkpoint stands for the length of a lap. Going from 4000 to
    // 12000 triples it, and the target times must triple as well, within three seconds.
    level.line.distance = 4000;
    // Taken before the distance changes, as the targets are worked out anew from the level at each
    // call.
    const i32 sapphire = ApRelic_TargetTime(0), platinum = ApRelic_TargetTime(2);
    level.line.distance = 12000;
    EXPECT_NEAR(ApRelic_TargetTime(0), 3 * sapphire, 3 * TicksPerSecond);
    EXPECT_NEAR(ApRelic_TargetTime(2), 3 * platinum, 3 * TicksPerSecond);
    EXPECT_GT(platinum, 0);
}

TEST_F(RaceResult, ATokenRaceIsWonWithAllLetters) {
    game.levelId = Level::MarlinBay;
    game.gameMode = GameMode::Adventure;
    game.gameMode2 = GameMode2::TokenRace;
    game.drivers[0]->rank = 0;
    Thread* const kart = static_cast<Thread*>(AllocMem(sizeof(Thread)));
    kart->object = game.drivers[0];
    CollQuery touch = {};
    // Tells the letter that it was a player's kart that touched it.
    touch.testModel = Model::PlayerKart;
    for (const i32 model : {Model::LetterV, Model::LetterE, Model::LetterK}) {
        // The player leads from the start, so only the missing letters can deny him the win.
        EXPECT_FALSE(RaceResult_IsWon(game)) << "one is missing";
        Thread* const letter = static_cast<Thread*>(AllocMem(sizeof(Thread)));
        letter->modelIndex = i16(model);
        letter->instance = static_cast<Instance*>(AllocMem(sizeof(Instance)));
        std::memset(static_cast<void*>(letter->instance.get()), 0, sizeof(Instance));
        // A visible size, so that the 0 after the touch proves that the letter was taken.
        letter->instance->scale[0] = 4096;
        ApLetter_OnTouched(letter, kart, &touch);
        EXPECT_EQ(letter->instance->scale[0], 0) << "it is taken";
    }
    EXPECT_TRUE(RaceResult_IsWon(game));
    game.drivers[0]->rank = 1;
    EXPECT_FALSE(RaceResult_IsWon(game)) << "somebody was faster";
}

TEST_F(RaceResult, BeatenBossesAndGemCupsBringTheirRacers) {
    // Cuts the seven bits of the racers out of the first word of the unlocks.
    const auto racers = [] { return Progress_Records().unlockBits[0] >> UnlockBit::Racer0 & 0x7F; };
    const auto bit = [](CharacterId racer) { return 1u << (num(racer) - num(CharacterId::Dapperton)); };
    game.gameMode = GameMode::Adventure | GameMode::BossRace;
    game.bossId = i32(BossId::GrandOgu);
    Progress_Records().unlockBits[0] = 0;
    // The card is checked, ready and idle, so a request to store can be made and shows up as its
    // next action.
    Globals().saveChecked = 1;
    Globals().memcardStage = CardStage::Ready;
    Globals().memcardAction = CardAction::None;
    levelAfterContinue();
    EXPECT_EQ(racers(), bit(CharacterId::GrandOgu));
    EXPECT_EQ(Globals().memcardAction, CardAction::StoreSlots) << "at once: the adventure may be left unsaved";
    game.gameMode = GameMode::Adventure | GameMode::Cup;
    // All points are 0 here; the player still wins the cup, because he goes before rivals with
    // equal points.
    game.cupRaceIndex = 3;
    levelAfterContinue();
    EXPECT_EQ(racers(), bit(CharacterId::GrandOgu) | bit(CharacterId::PipFlipper));
}

TEST_F(RaceResult, TheLastCrystalWinsTheChallenge) {
    game.levelId = Level::BlastYard;
    game.gameMode = GameMode::Adventure | GameMode::Crystal;
    game.race.crystalCount = 20;
    game.drivers[0]->crystals = 19;
    Race_EndWithClock(game);
    EXPECT_FALSE(isOver());
    game.drivers[0]->crystals = 20;
    // All 20 crystals are there, so only the pause can hold the end back.
    game.gameMode |= GameMode::Paused;
    Race_EndWithClock(game);
    EXPECT_FALSE(isOver()) << "nothing ends while the game stands still";
    game.gameMode &= ~GameMode::Paused;
    Race_EndWithClock(game);
    EXPECT_TRUE(isOver());
    EXPECT_EQ(levelAfterContinue(), Level::DriftwoodShore);
    EXPECT_TRUE(holds(RewardBit::Crystal0 + 3));
}

TEST_F(RaceResult, AFinishedKartCollectsNoMoreCrystals) {
    game.gameMode = GameMode::Adventure | GameMode::Crystal;
    game.race.crystalCount = 20;
    // The first touch makes 19. The second comes after the end and must not make 20, which would
    // complete the challenge.
    game.drivers[0]->crystals = 18;
    Thread kart = {}, crystal = {};
    CollQuery touch = {};
    kart.object = game.drivers[0];
    crystal.instance = static_cast<Instance*>(AllocMem(sizeof(Instance)));
    *crystal.instance = {};
    touch.testModel = Model::PlayerKart;
    Crystal_TouchCheck(&crystal, &kart, &touch);
    Race_EndForAll(game);
    Crystal_TouchCheck(&crystal, &kart, &touch);
    EXPECT_EQ(game.drivers[0]->crystals, 19);
}

TEST_F(RaceResult, ATimedBattleEndsForAllWithItsClock) {
    game.gameMode = GameMode::Battle | GameMode::BattleTimed;
    game.playerCount = 2;
    game.timeLimit = 960;
    game.raceClock = 959;
    Race_EndWithClock(game);
    EXPECT_FALSE(isOver());
    game.raceClock = 960;
    // Takes away the battle bit but leaves BattleTimed set, so the limit must depend on both; the
    // same operation below puts the bit back.
    game.gameMode ^= GameMode::Battle;
    Race_EndWithClock(game);
    EXPECT_FALSE(isOver()) << "no other race has its limit";
    game.gameMode ^= GameMode::Battle;
    Race_EndWithClock(game);
    EXPECT_TRUE(isOver());
    EXPECT_TRUE(game.drivers[1]->kartFlags & KartFlag::Finished);
    EXPECT_EQ(game.race.endCountdown, 150) << "it begins to run with the next frame";
    // Assigning the mode also drops RaceOver, so the next check needs a new end. The clock still
    // stands at the limit of 960.
    game.gameMode = GameMode::Adventure | GameMode::Crystal;
    Race_EndWithClock(game);
    EXPECT_TRUE(isOver()) << "a crystal challenge ends with its clock, too";
}

TEST_F(RaceResult, TheLastPlayerDrivesOnWhileHeHasOtherRivals) {
    game.gameMode = GameMode::Arcade;
    game.playerCount = 2;
    game.aiCount = 4;
    // Any place but 0 will do: the end must not hand out the ranks again.
    game.drivers[1]->rank = 3;
    game.drivers[0]->kartFlags = KartFlag::Finished;
    Race_EndWhenPlayersAreIn(game);
    EXPECT_FALSE(isOver());
    // Without computer karts, player 1 has nobody left to race against, since the other player is
    // already in.
    game.aiCount = 0;
    Race_EndWhenPlayersAreIn(game);
    EXPECT_TRUE(isOver());
    EXPECT_TRUE(game.drivers[1]->kartFlags & KartFlag::Finished) << "his buttons are for the results";
    EXPECT_EQ(game.drivers[1]->rank, 3) << "places stand";
}

TEST_F(RaceResult, ASinglePlayerHearsTheWinnersTuneOnlyAfterAWin) {
    game.levelId = Level::BlastYard;
    game.gameMode = GameMode::Crystal | GameMode::RaceOver;
    game.race.crystalCount = 2;
    // With one of two crystals the challenge is lost and the track after Result4 plays; with both
    // it is won.
    for (const i16 found : {1, 2}) {
        game.drivers[0]->crystals = found;
        // Starts the music anew for each round; otherwise the second would go on from the stage
        // where the first stopped.
        game.race.musicStage = 0;
        RaceMusic_Update(game);
        RaceMusic_Update(game);
        EXPECT_EQ(Sound_State().xaEventTrack, found == 2 ? XaMusic::Result4 : XaMusic::Result4 + 1);
    }
}

TEST_F(RaceResult, AfterTheTuneOfTheLastLapEverybodySpeaksAgain) {
    game.levelId = Level::MarlinBay;
    game.gameMode = GameMode::Arcade;
    game.lapCount = 3;
    game.playerCount = 2;
    // Laps count from 0: of three laps, 1 is the second and 2 the last.
    game.drivers[1]->lapIndex = 1;
    game.race.musicStage = 2;  // the stage that lasts until a player comes near the last lap
    for (int frame = 0; frame < 3; ++frame) RaceMusic_Update(game);
    game.drivers[1]->lapIndex = 2;
    for (int frame = 0; frame < 3; ++frame) RaceMusic_Update(game);
    EXPECT_FALSE(Globals().voiceLineEnabled);
    // Only the clock jumps ahead, far past the tune, and a single update must then give the voices
    // back.
    game.raceClock = 60 * TicksPerSecond;
    RaceMusic_Update(game);
    EXPECT_TRUE(Globals().voiceLineEnabled);
}

TEST_F(RaceResult, ACupGoesOnToItsNextRaceAndOpensTheNextDifficulty) {
    // Cup bits lie in groups of four for each difficulty: cup 1 of the second group is 4 + 1 = 5,
    // while the easy group has it at 1.
    constexpr i32 CupsOfDifficulty = 4;
    Progress_Records() = {};
    game.gameMode = GameMode::Arcade;
    game.playerCount = 2;
    game.gameMode2 = GameMode2::ArcadeCup;
    game.cupId = 1;
    game.difficulty = 160;
    // The first race of cup 1 is over, so the second one, with index 1, comes next.
    EXPECT_EQ(levelAfterContinue(), TrackList_CupLevel(1, 1));
    // Puts the player in second place, which brings 6 points on top of his 9.
    game.driversByRank[1] = game.drivers[0];
    game.cupPoints[0] = 9;
    Race_End(game);
    EXPECT_EQ(game.cupPoints[0], 9 + 6) << "each race gives points";
    // With the slot empty again, the following ends add no more points to him.
    game.driversByRank[1] = nullptr;
    game.cupRaceIndex = 3;
    // With two players, seat 2 belongs to a computer kart, and its 30 points beat the player's 15.
    game.cupPoints[2] = 30;
    Race_End(game);
    EXPECT_FALSE(Progress_Records().unlockBits[0]) << "a rival has won it";
    game.cupPoints[1] = 30;
    Race_End(game);
    EXPECT_EQ(Race_CupLeader(game), 1) << "of equal ones a player is before a rival";
    EXPECT_EQ(levelAfterContinue(), Level::MainMenu);
    for (const i32 bit : {UnlockBit::Tracks0 + 1, UnlockBit::ArcadeCups0 + CupsOfDifficulty + 1, UnlockBit::CupCopies0 + CupsOfDifficulty + 1})
        EXPECT_TRUE(WordBits_Has(Progress_Records().unlockBits, bit)) << bit;
    EXPECT_FALSE(WordBits_Has(Progress_Records().unlockBits, UnlockBit::ArcadeCups0 + 1)) << "that of the easy ones";
}

TEST_F(RaceResult, APlayerWhoGivesUpComesInLast) {
    game.levelId = Level::MarlinBay;
    game.gameMode = GameMode::Adventure;
    // Everybody starts in the order of the seats, with the player in front, so that giving up has
    // to move him behind all the others.
    for (i16 seat = 0; seat < 8; ++seat) {
        game.drivers[seat]->driverId = u8(seat);
        game.drivers[seat]->rank = seat;
        game.driversByRank[seat] = game.drivers[seat];
    }
    Race_Lose(game);
    EXPECT_TRUE(isOver());
    EXPECT_EQ(game.drivers[0]->rank, 7);
    // The next kart takes over the lead that he left.
    EXPECT_EQ(game.drivers[1]->rank, 0);
}

TEST_F(RaceResult, TheLastRaceDecidesACupOfEqualPoints) {
    game.playerCount = 2;
    game.cupPoints[0] = game.cupPoints[1] = 30;
    // Both players win once, so the seat can't be what decides; only the rank in the last race
    // differs.
    for (const i32 winner : {0, 1}) {
        game.drivers[winner]->rank = 2, game.drivers[!winner]->rank = 4;
        EXPECT_EQ(Race_CupLeader(game), winner);
        EXPECT_EQ(Race_CupPlace(game, !winner), 1);
    }
}
