/*
 * Fills a kart's stats from KartStatTable and lets the setup screen change them. Kart_ApplyStats
 * writes the values of the driver's class and then lays the special character, the player's edits,
 * the caps and the fast class on top, where each stage sees the result of the one before. The
 * table names a field by its byte place and size in Driver, which is why reading and writing go
 * through raw bytes. EditableStats_Step changes the shared `package`, and Stats_ReapplyPlayerOne
 * brings such a change into the kart.
 */
#include "game/world/kart/kart_stats.h"
#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/sound.h"
#include "core/settings.h"
#include "game/asks/kart_limits.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_mode.h"
#include "game/engine/sound/racer_voice.h"
#include "game/engine/sound/sound.h"
#include "game/world/kart/racers.h"
#include <algorithm>
#include <bit>
#include <cstring>

namespace {
using namespace ids;

constexpr i16 SphereHeight = 25;  // as its radius: the kart's place is where it stands
EditableStats package{{0, 0, -1, 0}, 0, {}, {}};

// Copies the low bytes of `value`, which relies on little-endian order; `size` may be at most 4.
void write(Driver& d, i32 place, i32 size, i32 value) { std::memcpy(reinterpret_cast<char*>(&d) + place, &value, std::size_t(size)); }
// One byte comes back as 0 to 255, two bytes with their sign. A size other than 1 or 4 is read as
// two bytes.
i32 read(const Driver& d, i32 place, i32 size) {
    const char* const at = reinterpret_cast<const char*>(&d) + place;
    if (size == 1) return u8(*at);
    if (size == 4) return *reinterpret_cast<const i32*>(at);
    i16 value;
    std::memcpy(&value, at, sizeof value);
    return value;
}

const KartStatRow* rowAt(i32 place) {
    const KartStatRow* const end = std::end(KartStatTable);
    const KartStatRow* const row = std::find_if(std::begin(KartStatTable), end, [place](const KartStatRow& r) { return r.place == place; });
    return row == end ? nullptr : row;
}
// The cast turns a negative index into a huge one, so a single comparison covers both ends.
const KartStatRow* rowOf(i32 setupStat) { return u32(setupStat) < u32(KartSetupCount) ? rowAt(KartSetupTable[setupStat].place) : nullptr; }

i32 characterOf(i32 driverId) { return Globals().characterIds[driverId & 7]; }
i32 classOf(i32 character) { return u32(character) < u32(CharacterCount) ? i32(info(CharacterId(character)).engine) : 0; }

// The option for more of a kart than its class has; not for custom racers, nor in the multiworld's races.
void applySpecial(Driver& d) {
    const bool wanted = g_settings.pipStats && characterOf(d.driverId) == num(CharacterId::PipFlipper);
    // Runs after the table and before the player's edits, so an edit still replaces these values.
    if (!wanted || Kart_RacerSlotForDriver(d.driverId) >= 0 || (Game().gameMode & GameMode::AdventureRaceAny)) return;
    d.stats.acceleration = 544;
    d.stats.speedLow = 13900;
    d.stats.speedHigh = 15400;
}

// The 200CC class.
void scaleForFastClass(KartStats& s) {
    if (!Game_IsPlainRaceMode()) return;
    // Whole-number factors: a speedLow of 13900 becomes 16680. This stage is last, so edits are
    // scaled too, and it doesn't build up over repeated calls for fields that the table writes
    // afresh each time.
    for (i16 KartStats::*const value : {&KartStats::acceleration, &KartStats::speedLow, &KartStats::speedHigh}) s.*value = i16(s.*value * 6 / 5);
    s.turn = i8(s.turn * 11 / 10);
}

// Edits belong to driver 0 only. An entry of 0 leaves the value of the earlier stages.
void applyEdited(Driver& d) {
    const i32 character = characterOf(d.driverId);
    if (d.driverId != 0 || u32(character) >= u32(CharacterCount)) return;
    for (int i = 0; i < KartSetupCount; ++i)
        if (const u16 value = package.character[character][i])
            if (const KartStatRow* const row = rowOf(i)) write(d, row->place, row->size, value);
}
}  // namespace

EditableStats& EditableStats_Package() { return package; }

void Kart_ApplyStats(Driver* driver) {
    Driver& d = *driver;
    // The mask keeps the column within 0 to 3.
    const i32 statsClass = Kart_StatsClassForDriver(d.driverId, classOf(characterOf(d.driverId))) & 3;
    for (const KartStatRow& row : KartStatTable) write(d, row.place, row.size, row.value[statsClass]);
    d.sphereOffset = {0, SphereHeight, 0};
    applySpecial(d);
    applyEdited(d);
    if (d.driverId == 0) ApCap_ApplyToKart(d.stats);
    scaleForFastClass(d.stats);
}

void Stats_ReapplyPlayerOne() {
    constexpr u32 NoKart = GameMode::LoadPending | GameMode::MenuScene;
    if (Driver* const driver = Game().drivers[0]; driver && !(Game().gameMode & NoKart)) Kart_ApplyStats(driver);
}

i32 Kart_ReadPhysStat(const Driver* driver, i32 setupStat) {
    const KartStatRow* const row = rowOf(setupStat);
    return row ? read(*driver, row->place, row->size) : -1;
}

// Uses the character's own class, without the change that Kart_StatsClassForDriver may make for a
// driver, so it can differ from what stands in the kart.
i32 Kart_PhysStatForClass(i32 setupStat, i32 character) {
    const KartStatRow* const row = rowOf(setupStat);
    return row && u32(character) < u32(CharacterCount) ? row->value[classOf(character)] : -1;
}

bool KartStat_ClassRange(i32 setupStat, i32& lowest, i32& highest) {
    const KartStatRow* const row = rowOf(setupStat);
    if (!row) return false;
    const auto [low, high] = std::minmax_element(std::begin(row->value), std::end(row->value));
    lowest = *low, highest = *high;
    return true;
}

int KartStat_Thresholds(i32 setupStat, i32 out[5]) {
    const KartStatRow* const row = rowOf(setupStat);
    out[0] = -1;
    if (!row) return 0;
    i32 value[5];
    std::copy(std::begin(row->value), std::end(row->value), value);
    std::sort(value, value + 4);
    // The fifth level goes on by the last gap: 10, 20, 30 and 45 give 60. If a level is negative,
    // the result is 0 with `out` only partly filled, so use it only after a 1.
    value[4] = 2 * value[3] - value[2];
    for (int i = 0; i < 5; ++i)
        if ((out[i] = value[i]) < 0) return 0;
    return 1;
}

i32 EditableStats_Step(i32 character, i32 stat, i32 direction) {
    const u32 unlocked = ApCap_UnlockedChainMask(character) & 15;
    if (u32(character) >= u32(CharacterCount) || !unlocked) return -1;
    // A locked or unknown stat is replaced by the lowest unlocked one: with the mask 0110 that is
    // stat 1. `unlocked` isn't 0 here, so a bit is found.
    if (u32(stat) >= u32(KartSetupCount) || !(unlocked >> stat & 1)) stat = std::countr_zero(unlocked);
    const i32 ceiling = stat ? ApCap_ChainCeiling(stat, character) : ApCap_MainChainCeiling(character);
    // With a ceiling, the step changes a selection kept elsewhere and not `package`. The stat is
    // returned even if nothing moved; only the sound is left out.
    if (ceiling >= 0) {
        if (ApCap_StepSelection(stat, character, direction)) Sound_PlayEffectDefault(Sound::MenuMove, SoundRetrigger);
        return stat;
    }
    const KartSetupRow& row = KartSetupTable[stat];
    u16& level = package.character[character][stat];
    // An untouched level starts from the table's value. A step is 1/256 of the highest value, so
    // 15400 gives steps of 60, and at least 1 so that small stats can move.
    const i32 now = level ? level : Kart_PhysStatForClass(stat, character), step = std::max(row.highest / 256, 1);
    level = u16(std::clamp(now + (direction > 0 ? step : direction < 0 ? -step : 0), row.lowest, row.highest));
    if (characterOf(0) == character) Stats_ReapplyPlayerOne();
    Sound_PlayEffectDefault(Sound::MenuMove, SoundRetrigger);
    return stat;
}
i32 EditableStats_StepPlayerOne(i32 stat, i32 direction) { return EditableStats_Step(characterOf(0), stat, direction); }

// The generation outlives the reset, while all edits go back to 0; player one's kart then gets its
// stats without them.
void EditableStats_Reset() {
    package = {{0, 0, -1, 0}, package.generation, {}, {}};
    Stats_ReapplyPlayerOne();
}

void Session_ResetRacerState() { EditableStats_Reset(); }
