/*
 * Queues the model files that a race needs, chosen by load type and game mode.
 * Race_QueueDriverModels first clears the shared RaceEntryState, then loads the custom racers into
 * it, and then hands over to one queue function. That function adds any single models, which go
 * into Globals().driverModels, and after them the pack or character set that carries the
 * completion callback. The seats passed along are the global character ids themselves, so a change
 * made here is seen by the rest of the game.
 */
#include "game/world/race/race_models.h"
#include "game/asks/custom_tracks.h"
#include "game/world/kart/custom_racers.h"

#include "core/fatal.h"
#include "core/ids/archive.h"
#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/settings.h"
#include "core/suspect.h"
#include "game/asks/race_field.h"
#include "game/engine/game_globals.h"
#include "game/engine/race_entry.h"
#include "game/world/race/race_field.h"
#include "game/world/race/race_kind.h"
#include "game/world/robot/ai_roster.h"

#include <algorithm>

using namespace ids;

namespace {
constexpr i32 ModelSlots = 3;

// Binds the archive and the callback, so that the functions below only name files. Only last
// passes the callback on; model passes a destination slot instead and reports nothing.
struct Queue {
    const ArchiveDirectory* archive;
    LoadDone completion;

    void last(i32 file) const { LoadQueue_Add(archive, LoadKind::Memory, file, nullptr, completion); }
    void model(i32 file, i32 slot) const { LoadQueue_Add(archive, LoadKind::Memory, file, &Globals().driverModels[slot], nullptr); }
};

// Overwrites seats 1 to 4 and leaves seat 0, the player, and seats 5 to 7 as they are.
void seatFourBosses(i16 (&seats)[8]) {
    for (i32 boss = 0; boss < 4; ++boss) seats[1 + boss] = i16(num(CharacterOfBoss[std::size_t(boss)]));
}

bool isScene(const GameState& game) {
    return (game.gameMode & (GameMode::Cutscene | GameMode::Hub)) || (game.gameMode2 & GameMode2::CreditsScene) || game.levelId == Level::Garage;
}

// A model's file number is a base plus the character id, so character 5 loads base + 5. Three
// models are loaded singly and the fourth comes with the pack. Three-player races take this path
// too, so seats[3] must hold a valid character even then.
void queueSplitScreen(const Queue& queue, const i16 (&seats)[8]) {
    const i32 base = g_settings.fullSplitScreenDetail ? Archive::SingleModel0 : Archive::LowModel0;
    for (i32 slot = 0; slot < ModelSlots; ++slot) queue.model(base + seats[slot], slot);
    queue.last(Archive::PackFourPlayers0 + seats[3]);
}

void queueTwoPlayers(const Queue& queue, const i16 (&seats)[8]) {
    for (i32 slot = 0; slot < 2; ++slot) queue.model(Archive::MediumModel0 + seats[slot], slot);
    LoadQueue_AddCharacterSet(queue.archive, seats[0], seats[1], queue.completion);
    if (AiRoster_IsUsed()) AiRoster_SeatOpponents(queue.archive, 2, 6);
}

void queueDuel(const Queue& queue, const i16 (&seats)[8]) {
    queue.model(Archive::SingleModel0 + seats[0], 0);
    // Slot 1 takes the character of seat 2 and slot 2 that of seat 3, since seat 1 is already
    // covered by the pack queued below.
    if (Game().gameMode & GameMode::TimeTrial)  // the ghosts that come with the game; a restart may bring the other one
        for (i32 slot = 1; slot < ModelSlots; ++slot) queue.model(Archive::SingleModel0 + seats[slot + 1], slot);
    queue.last(Archive::PackDuel0 + seats[1]);
}

void queueBossModel(const Queue& queue, i32 boss) {
    constexpr i32 MostWaiting = 7;
    // The count is tested before the boss is recorded and queued: with seven entries waiting, an
    // eighth isn't added and the game stops with a message.
    if (LoadQueue_State().count >= MostWaiting) Native_Fatal("VEK Native - Boss Opponent", "Boss opponent model does not fit the load queue.");
    Race_EntryState().bossModelCharacter = boss;
    queue.model(Archive::SingleModel0 + boss, 1);
}

// Falls back to a plain duel unless the boss's opponent is replaced or the final boss has a chosen
// racer. For example, pack 9 with replacement 12 queues the duel pack of 9 and puts model 12 into
// slot 1. If the replacement stays -1, the pack alone is enough.
void queueBossRace(const Queue& queue, const GameState& game, const i16 (&seats)[8]) {
    i32 replacement = -1;
    const i32 pack = ApBoss_OpponentCharacter(seats[0], &replacement);
    const bool finalBoss = game.bossId >= i32(BossId::Zyrox) && !(game.gameMode & GameMode::Cup);
    const i32 finalRacer = finalBoss ? ContentPlan_GetFinalRacer() : -1;
    if (pack < 0 && finalRacer < 0) return queueDuel(queue, seats);
    queue.model(Archive::SingleModel0 + seats[0], 0);
    // A replaced opponent takes precedence over the final racer. The final racer needs no model of
    // its own if it is the player's character, loaded just above, or Zyrox, whose pack is queued
    // below.
    const i32 boss = pack >= 0 ? replacement : finalRacer == seats[0] || finalRacer == num(CharacterId::Zyrox) ? -1 : finalRacer;
    if (boss >= 0) queueBossModel(queue, boss);
    queue.last(Archive::PackDuel0 + (pack >= 0 ? pack : num(CharacterId::Zyrox)));
}

bool racesFourBosses(const GameState& game) {
    return Race_IsFifthCup(game) && !ApRace_GetForcedCharacter() && !ApRace_IsFifthCupEntry() && !CustomTrack_AppliesToLevel(game.levelId);
}

// The order of the tests matters, since several mode flags can be set together: a time trial
// outside the menus wins over a scene, a scene over a boss race, and a boss race over the cup
// against four bosses.
void queueOnePlayer(const Queue& queue, const GameState& game, i16 (&seats)[8]) {
    const bool menu = game.gameMode & GameMode::MenuScene;
    if ((game.gameMode & GameMode::TimeTrial) && !menu) return queueDuel(queue, seats);
    if (isScene(game)) return queue.last(Archive::PackAdventure0 + seats[0]);
    if ((game.gameMode & GameMode::BossRace) && !ApRace_IsRosterOverrideLive()) return queueBossRace(queue, game, seats);
    if (racesFourBosses(game)) {
        // Changes the global character ids before the pack is queued, so that seats 1 to 4 name
        // the four bosses.
        seatFourBosses(seats);
        queue.model(Archive::SingleModel0 + seats[0], 0);
        return queue.last(Archive::PackFourBosses);
    }
    if (!menu) Field_Draw(queue.archive);
    queue.last(Archive::PackOnePlayer0 + seats[0]);
    if (AiRoster_IsUsed()) AiRoster_SeatOpponents(queue.archive, 1, 8);
}

// Clears what the previous race left behind. Seats and characters use -1 for none, because 0 is a
// valid number there; counts go back to 0 and model pointers to null.
void resetEntry(RaceEntryState& entry) {
    std::fill(std::begin(entry.opponentModels), std::end(entry.opponentModels), nullptr);
    std::fill(std::begin(entry.racerSeat), std::end(entry.racerSeat), -1);
    entry.rosterCount = entry.bossModelCharacter = -1;
    entry.sideloadCount = entry.chaosExtraCount = 0;
    std::fill(std::begin(entry.chaosModelSlots), std::end(entry.chaosModelSlots), nullptr);
    Suspect_Clear(SuspectKind::Racer);
}

// loads the models of custom racers that players have chosen; where an entry stays null, the character's own model is used
void loadRacerModels(RaceEntryState& entry) {
    for (i32 seat = 0; seat < Game().playerCount; ++seat) entry.opponentModels[seat] = Racer_LoadRaceModel(Kart_RacerSlotForDriver(seat));
}
}  // namespace

void Race_QueueDriverModels(const ArchiveDirectory* archive, i32 loadType, LoadDone completion) {
    GameGlobals& g = Globals();
    const GameState& game = Game();
    const Queue queue = {archive, completion};
    resetEntry(Race_EntryState());
    // Must follow resetEntry, which sets the same opponentModels to null.
    loadRacerModels(Race_EntryState());
    if (!AiRoster_IsUsed()) AiRoster_ForgetCup();
    if (loadType == DriverModels::ThreePlayers || loadType == DriverModels::FourPlayers) return queueSplitScreen(queue, g.characterIds);
    if (loadType == DriverModels::OnePlayer) return queueOnePlayer(queue, game, g.characterIds);
    // The time trial flag leads to a duel even if the load type says otherwise. Whatever is left
    // after this test is queued as a race for two players.
    if (loadType == DriverModels::Duel || (game.gameMode & GameMode::TimeTrial)) return queueDuel(queue, g.characterIds);
    queueTwoPlayers(queue, g.characterIds);
}

// Asks about the whole load queue, so an unrelated load that is still waiting also keeps this
// false.
bool Race_DriverModelsArrived() { return LoadQueue_IsIdle(); }
