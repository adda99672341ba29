/*
 * Draws random opponents for an arcade race and gets their models loaded. Candidates are the
 * unlocked characters and, if the setting allows, custom racers, without those that the players
 * use. The drawn roster stays in s_roster, so the later races of an arcade cup reuse it while the
 * cup and the players are the same. AiRoster_IsUsed tells whether a race qualifies;
 * AiRoster_SeatOpponents then draws or keeps the roster and fills each opponent's seat.
 */
#include "game/world/robot/ai_roster.h"

#include "core/fatal.h"
#include "core/ids/archive.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/progress.h"
#include "core/log.h"
#include "core/settings.h"
#include "game/engine/cards/progress.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/load_queue.h"
#include "game/engine/race_entry.h"
#include "game/world/kart/custom_racers.h"
#include "psx/vblank.h"

#include <vector>

using namespace ids;

namespace {
constexpr i32 Seats = 8, QueueSize = 8, WithCustomRacers = 2;
constexpr u32 NoRoster = GameMode::BossRace | GameMode::Cutscene | GameMode::Cup | GameMode::Crystal | GameMode::Relic | GameMode::Hub | GameMode::Adventure |
                         GameMode::TimeTrial | GameMode::MenuScene | GameMode::Battle;
// The mask is pinned to its exact value, so a changed mode bit stops the build instead of quietly
// changing which races get a roster.
static_assert(NoRoster == 0xBC1A2020u);

struct Roster {
    RosterCandidate seat[Seats];
    i32 cup, humans;  // cup: the arcade cup that keeps these opponents, -1: none; humans: number of players
};
Roster& s_roster = FixedBlock_As<Roster, fixed_blocks::Roster>();  // in the console's memory, so that quick states contain the roster

i32 cupOf(const GameState& game) { return game.gameMode2 & GameMode2::ArcadeCup ? game.cupId : -1; }

// Holds the racer's mark rather than its slot number; queueModel turns a mark back into a slot
// with Racer_OfMark.
RosterCandidate playerAt(i32 seat) { return {Globals().characterIds[seat], Racer_Mark(Kart_RacerSlotForDriver(seat))}; }

// Outside an arcade cup cupOf gives -1, so single races never keep their opponents. A change in
// the number of players, or in a player's character or racer, also leads to a new draw.
bool isSameCup(const GameState& game) {
    if (cupOf(game) < 0 || cupOf(game) != s_roster.cup || game.playerCount != s_roster.humans) return false;
    for (i32 seat = 0; seat < game.playerCount; ++seat) {
        const RosterCandidate player = playerAt(seat), &before = s_roster.seat[seat];
        if (player.character != before.character || player.racer != before.racer) return false;
    }
    return true;
}

// A player with a custom racer blocks only that racer, and its base character can still be an
// opponent. A player with a plain character blocks that character and also the custom racers based
// on it.
bool isTaken(const GameState& game, const RosterCandidate& candidate) {
    for (i32 seat = 0; seat < game.playerCount; ++seat) {
        const RosterCandidate player = playerAt(seat);
        if (player.racer >= 0 ? player.racer == candidate.racer : player.character == candidate.character) return true;
    }
    return false;
}

// Characters 0 to 7 are open from the start, and 8 to 14 each have an unlock bit: character 10
// tests Racer0 + 2. Character 15 is never offered.
bool isUnlocked(i32 character) {
    constexpr i32 Standard = 8, LastUnlockable = 14;
    if (character < Standard) return true;
    return character <= LastUnlockable && WordBits_Has(Progress_Records().unlockBits, UnlockBit::Racer0 + character - Standard);
}

// With at most two players, the eight standard characters alone leave at least six candidates.
std::vector<RosterCandidate> candidatesFor(const GameState& game) {
    std::vector<RosterCandidate> all;
    const auto offer = [&](const RosterCandidate& candidate) {
        if (!isTaken(game, candidate)) all.push_back(candidate);
    };
    for (i32 character = 0; character < 16; ++character)
        if (isUnlocked(character)) offer({character, -1});
    for (i32 racer = 0; g_settings.aiRacers == WithCustomRacers && racer < Racers_Count(); ++racer)
        if (Racer_HasModel(racer)) offer({Racer_BaseCharacter(racer), Racer_Mark(racer)});
    return all;
}

// Mixes timing values with the game's random state, which it only reads, so drawing a roster
// doesn't disturb the game's own random sequence.
u32 newSeed(const GameState& game) {
    constexpr u32 UnitsPerMs = 5246, Mark = 0x56454B;
    return ((u32(VBlank_Lines()) + u32(Globals().timerAdjustment) + u32(game.frameCount)) * 1000u / UnitsPerMs) ^ game.rngState[0] ^ Mark;
}

void draw(const GameState& game, i32 first, i32 end) {
    std::vector<RosterCandidate> left = candidatesFor(game);
    u32 seed = newSeed(game);
    for (i32 seat = first; seat < end && !left.empty(); ++seat) {
        const auto drawn = std::size_t(AiRoster_Next(seed, i32(left.size())));
        s_roster.seat[seat] = left[drawn];
        // The last candidate fills the gap of the drawn one, so nobody is drawn twice and nothing
        // else has to move.
        left[drawn] = left.back();
        left.pop_back();
    }
    // The players are stored as well, because isSameCup compares them before the next race.
    for (i32 seat = 0; seat < game.playerCount; ++seat) s_roster.seat[seat] = playerAt(seat);
    s_roster.cup = cupOf(game);
    s_roster.humans = game.playerCount;
}

void queueModel(const ArchiveDirectory* archive, i32 seat, bool kept) {
    GameGlobals& g = Globals();
    const RosterCandidate& opponent = s_roster.seat[seat];
    const i32 racer = Racer_OfMark(opponent.racer);
    g.characterIds[seat] = i16(opponent.character);
    Racer_SetDriverSlot(seat, racer);
    const i32 models = Game().playerCount > 1 ? Archive::MediumModel0 : Archive::SingleModel0;
    // A custom racer's own model is tried first. If there is none, the character's model from the
    // archive is queued, and the loader writes its address into the same field.
    Race_EntryState().opponentModels[seat] = Racer_LoadRaceModel(racer);
    if (!Race_EntryState().opponentModels[seat] &&
        !LoadQueue_Add(archive, LoadKind::Memory, models + opponent.character, &Race_EntryState().opponentModels[seat], nullptr))
        Native_Fatal("VEK Native - Opponent Roster", "Opponent models do not fit the load queue.");
    NativeLog_Print("[AI Racers] driver=%d character=%d custom=%d cup=%d preserve=%d\n", seat, opponent.character, racer, s_roster.cup, kept);
}
}  // namespace

bool AiRoster_IsUsed() {
    const GameState& game = Game();
    constexpr u32 NoRoster2 = GameMode2::CreditsScene | GameMode2::TokenRace;
    static_assert(NoRoster2 == 0x88);
    return g_settings.aiRacers >= 1 && g_settings.aiRacers <= WithCustomRacers && !game.demoMode && (game.gameMode & GameMode::Arcade) &&
           game.levelId <= Level::CellarWorks && game.playerCount >= 1 && game.playerCount <= 2 && !(game.gameMode & NoRoster) && !(game.gameMode2 & NoRoster2);
}

// isSameCup rejects -1, so the next call of AiRoster_SeatOpponents draws again.
void AiRoster_ForgetCup() { s_roster.cup = -1; }

// Uses the upper 16 bits of the seed, as the low bits of such a generator repeat after short
// periods. Seed 0 becomes 1013904223, whose upper half is 15470; with 6 candidates that gives
// index 2. `candidates` must be above 0, because it is the divisor.
i32 AiRoster_Next(u32& seed, i32 candidates) {
    seed = seed * 1664525u + 1013904223u;
    return i32((seed >> 16) % u32(candidates));
}

void AiRoster_SeatOpponents(const ArchiveDirectory* archive, i32 firstSeat, i32 seatEnd) {
    const GameState& game = Game();
    // Checked before anything is queued, as if each opponent needed a queue entry: 3 entries
    // waiting and seats 2 to 7 make 9, which is too many.
    if (LoadQueue_State().count + seatEnd - firstSeat > QueueSize) Native_Fatal("VEK Native - Opponent Roster", "Opponent models do not fit the load queue.");
    const bool kept = isSameCup(game);
    if (!kept) draw(game, firstSeat, seatEnd);
    // A kept roster goes through here too, since the seats and models have to be set up for each
    // race.
    for (i32 seat = firstSeat; seat < seatEnd; ++seat) queueModel(archive, seat, kept);
}
