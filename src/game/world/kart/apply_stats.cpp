/*
 * Fills in the constants with which a kart drives and keeps the player's changes to them.
 * Kart_ApplyStats is the centre: it writes the values of the kart's class, lets the option, the
 * seed, the player's changes and ApCap_ApplyToKart alter them in that order, and scales the result
 * last. Fields of `Driver` are reached by offset and size through the rows of KartStatTable;
 * KartSetupTable numbers the ones that can be edited. The edits live in one shared `package`, and
 * a kart on the track feels a change to it only after Stats_ReapplyPlayerOne.
 */
#include "game/world/kart/apply_stats.h"
#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/sound.h"
#include "core/settings.h"
#include "game/asks/hub_doors.h"
#include "game/asks/kart_limits.h"
#include "game/asks/recording.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_mode.h"
#include "game/engine/sound/racer_voice.h"
#include "game/engine/sound/sound.h"
#include "game/world/kart/custom_racers.h"
#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

namespace {
using namespace ids;

// height of the collision sphere's centre; as large as the radius, so that the sphere rests on the ground
constexpr i16 SphereHeight = 25;
EditableStats package;

// A field of one byte is read as unsigned, so 0xFF gives 255 and not -1. Sizes other than 1 and 4
// count as two bytes, with sign.
i32 read(const Driver& d, i32 place, i32 size) {
    const char* const at = reinterpret_cast<const char*>(&d) + place;
    if (size == 1) return u8(*at);
    if (size == 4) return *reinterpret_cast<const i32*>(at);
    i16 value;
    std::memcpy(&value, at, sizeof value);
    return value;
}
// Copies the first `row.size` bytes of `value`, on a little-endian machine the lowest ones. A
// value too large for its field is cut, not limited.
void write(Driver& d, const KartStatRow& row, i32 value) { std::memcpy(reinterpret_cast<char*>(&d) + row.place, &value, std::size_t(row.size)); }

// The cast to unsigned turns a negative number into a huge one, so one comparison rejects both
// ends.
const KartStatRow* rowOf(i32 setupStat) { return u32(setupStat) < u32(KartSetupCount) ? KartStat_RowAt(KartSetupTable[setupStat].place) : nullptr; }

i32 characterOf(i32 driverId) { return Globals().characterIds[driverId & 7]; }
i32 classOf(i32 character) {
    if (u32(character) >= u32(CharacterCount)) return 0;
    // A class from the seed goes before the character's own; a negative one means that the seed
    // sets none.
    const i32 ofSeed = ApStats_OfSeed(character).statsClass;
    return ofSeed >= 0 ? ofSeed : i32(info(CharacterId(character)).engine);
}

std::array<i32, KartRanks> ranksOf(const KartStatRow& row) {
    std::array<i32, KartRanks> ranks;
    std::copy(std::begin(row.value), std::end(row.value), ranks.begin());
    // The last element is left out, since it has no value until the next line.
    std::sort(ranks.begin(), ranks.end() - 1);
    // Repeats the step between the two highest classes: 10, 20, 30, 40 give 2 * 40 - 30 = 50. If
    // the two highest are equal, rank 4 equals rank 3.
    ranks[4] = 2 * ranks[3] - ranks[2];
    return ranks;
}

// Applies the option that makes Pip Flipper's kart stronger. The option has no effect on custom racers and in a seed's adventure.
void applySpecial(Driver& d) {
    const bool wanted = g_settings.pipStats && characterOf(d.driverId) == num(CharacterId::PipFlipper);
    const bool isOfSeed = ApHub_Access().seedLoaded && (Game().gameMode & GameMode::AdventureRaceAny);
    if (!wanted || isOfSeed || Kart_RacerSlotForDriver(d.driverId) >= 0) return;
    d.stats.acceleration = 544;
    d.stats.speedLow = 13900;
    d.stats.speedHigh = 15400;
}

// Gives the kart the best class value of each editable constant, because Kart_PhysStatForClass
// returns the maximum when `isBest` is set. Custom racers keep the values of their class.
void applySeed(Driver& d) {
    const i32 character = characterOf(d.driverId);
    if (!ApStats_OfSeed(character).isBest || Kart_RacerSlotForDriver(d.driverId) >= 0) return;
    for (i32 stat = 0; stat < KartSetupCount; ++stat)
        if (const KartStatRow* const row = rowOf(stat)) write(d, *row, Kart_PhysStatForClass(stat, character));
}

// Makes a kart faster in races of the 200CC class (`Game_IsPlainRaceMode`).
void scaleForFastClass(KartStats& s) {
    if (!Game_IsPlainRaceMode()) return;
    // The division drops the fraction: an acceleration of 544 becomes 3264 / 5 = 652.
    for (i16 KartStats::*const value : {&KartStats::acceleration, &KartStats::speedLow, &KartStats::speedHigh}) s.*value = i16(s.*value * 6 / 5);
    s.turn = i8(s.turn * 11 / 10);
}

void applyEdited(Driver& d) {
    if (!ApStats_EditsApply()) return;
    const i32 character = characterOf(d.driverId);
    for (i32 stat = 0; stat < KartSetupCount; ++stat) {
        // Starts from the value now in the kart, not from the class table, so the change is added
        // to what applySpecial and applySeed have written.
        if (const KartStatRow* const row = rowOf(stat)) write(d, *row, EditableStats_Apply(stat, character, read(d, row->place, row->size)));
    }
}

// chain: CapabilityChain; direction: 1 up, -1 down, 0 back to the values without the player's changes.
void edit(i32 character, i32 chain, i32 direction) {
    for (i32 stat = 0; stat < KartSetupCount; ++stat) {
        const KartSetupRow& setup = KartSetupTable[stat];
        if (setup.chain != chain) continue;
        i32& change = ApStats_EditMode() == StatEditing::Common ? package.common[stat] : package.character[character][stat];
        const i32 own = Kart_PhysStatForClass(stat, character);
        // Stores the distance from `own`, not the new value. With own 100, a change of 10 and a
        // step of 5, going up stores 115 - 100 = 15. At a limit the clamp keeps further steps from
        // piling up unseen.
        change = direction ? std::clamp(EditableStats_Apply(stat, character, own) + direction * setup.step, setup.lowest, setup.highest) - own : 0;
    }
    if (characterOf(0) == character) Stats_ReapplyPlayerOne();
    ApStats_SendEditStats();
}
}  // namespace

EditableStats& EditableStats_Package() { return package; }

i32 EditableStats_Apply(i32 setupStat, i32 character, i32 value) {
    if (u32(character) >= u32(CharacterCount) || u32(setupStat) >= u32(KartSetupCount) || ApStats_EditMode() == StatEditing::Off) return value;
    const i32 change = ApStats_EditMode() == StatEditing::Common ? package.common[setupStat] : package.character[character][setupStat];
    // Without a change the value is returned as it is, even if it lies outside the limits of the
    // row.
    return change ? std::clamp(value + change, KartSetupTable[setupStat].lowest, KartSetupTable[setupStat].highest) : value;
}

const KartStatRow* KartStat_RowAt(i32 place) {
    const KartStatRow* const end = std::end(KartStatTable);
    const KartStatRow* const row = std::find_if(std::begin(KartStatTable), end, [place](const KartStatRow& r) { return r.place == place; });
    return row == end ? nullptr : row;
}
i32 KartStat_OfRank(const KartStatRow& row, i32 rank) { return ranksOf(row)[std::size_t(std::clamp(rank, 0, KartRanks - 1))]; }
i32 KartStat_RankOfClass(const KartStatRow& row, i32 statsClass) {
    const auto ranks = ranksOf(row);
    // The search always succeeds, as the ranks hold the same four values. Classes with equal
    // values share the lowest of their ranks.
    return i32(std::find(ranks.begin(), ranks.end() - 1, row.value[statsClass & 3]) - ranks.begin());
}
void KartStat_Write(Driver& driver, const KartStatRow& row, i32 value) {
    constexpr i32 MostOfByte = 255;
    // Without the limit, `write` would keep just the low byte, and 256 would become 0.
    write(driver, row, row.size == 1 ? std::min(value, MostOfByte) : value);
}
i32 Kart_StatsClass(const Driver& d) { return Kart_StatsClassForDriver(d.driverId, classOf(characterOf(d.driverId))) & 3; }

void Kart_ApplyStats(Driver* driver) {
    Driver& d = *driver;
    const i32 statsClass = Kart_StatsClass(d);
    // Each call starts again from the class values, so for these fields the changes below don't
    // add up when the constants are applied repeatedly.
    for (const KartStatRow& row : KartStatTable) write(d, row, row.value[statsClass]);
    d.sphereOffset = {0, SphereHeight, 0};
    applySpecial(d);
    if (d.driverId == 0) {
        applySeed(d);
        applyEdited(d);
        ApCap_ApplyToKart(d);
    }
    // Comes last, so the player's changes are scaled too and the result may exceed the limits of
    // KartSetupTable.
    scaleForFastClass(d.stats);
}

void Stats_ReapplyPlayerOne() {
    constexpr u32 NoKart = GameMode::LoadPending | GameMode::MenuScene;
    if (!Recording_LeavesPads()) return;  // a recorded race needs the constants with which it was driven
    if (Driver* const driver = Game().drivers[0]; driver && !(Game().gameMode & NoKart)) Kart_ApplyStats(driver);
}

i32 Kart_ReadPhysStat(const Driver* driver, i32 setupStat) {
    const KartStatRow* const row = rowOf(setupStat);
    return row ? read(*driver, row->place, row->size) : -1;
}

i32 Kart_PhysStatForClass(i32 setupStat, i32 character) {
    const KartStatRow* const row = rowOf(setupStat);
    if (!row || u32(character) >= u32(CharacterCount)) return -1;
    // The maximum is taken for each constant by itself, so the best values may come from different
    // classes. A custom racer's class plays no part here.
    return ApStats_OfSeed(character).isBest ? *std::max_element(std::begin(row->value), std::end(row->value)) : row->value[classOf(character)];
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
    // Without a row only this element is set; the other four stay as the caller left them.
    out[0] = -1;
    if (!row) return 0;
    const auto ranks = ranksOf(*row);
    std::copy(ranks.begin(), ranks.end(), out);
    return 1;
}

i32 EditableStats_Step(i32 character, i32 chain, i32 direction) {
    const u32 unlocked = ApCap_UnlockedChainMask(character) & 15;
    if (u32(character) >= u32(CharacterCount) || !unlocked) return -1;
    // The range check also protects the shift, which is undefined for a negative count. With the
    // mask 0b1100, a locked chain is replaced by chain 2.
    if (u32(chain) >= u32(KartSetupCount) || !(unlocked >> chain & 1)) chain = std::countr_zero(unlocked);
    // A chain with a ceiling is stepped through ApCap_StepSelection and leaves `package` alone;
    // the others change the player's numbers.
    const bool hasRanks = ApCap_ChainCeiling(chain, character) >= 0;
    if (!hasRanks) edit(character, chain, direction);
    if (!hasRanks || ApCap_StepSelection(chain, character, direction)) Sound_PlayEffectDefault(Sound::MenuMove, SoundRetrigger);
    return chain;
}

void EditableStats_Reset() {
    package = {};
    Stats_ReapplyPlayerOne();
}
