// The constants with which a kart drives, for example its top speed. They come from the racer's class; items, the seed and the player can change them.
#pragma once
#include "game/world/kart/kart_constants.h"

void Kart_ApplyStats(Driver* driver);  // sets all constants of the kart anew, from the racer's class and from everything that changes them
// sets the first player's constants anew; call when something that they depend on has changed, for example after a received item
void Stats_ReapplyPlayerOne();

i32 Kart_ReadPhysStat(const Driver* driver, i32 setupStat);  // setupStat: row of KartSetupTable. Returns the kart's present value, -1 without such a row
// the value before items and the player's changes: that of the character's class, or the best of all classes if the seed says so; -1: no such row or character
i32 Kart_PhysStatForClass(i32 setupStat, i32 character);
bool KartStat_ClassRange(i32 setupStat, i32& lowest, i32& highest);  // lowest and highest value of all classes; false: no such row
// out: the values that the setup screen calls VERY LOW, LOW, MEDIUM, HIGH and VERY HIGH; returns 0 if there is no such row, else 1
int KartStat_Thresholds(i32 setupStat, i32 out[5]);

// Items raise a constant of the player's kart from rank to rank. Ranks 0 to 3 are the values of the four classes in rising order, and rank 4 goes one step
// further.
inline constexpr i32 KartRanks = 5;
i32 KartStat_OfRank(const KartStatRow& row, i32 rank);
i32 KartStat_RankOfClass(const KartStatRow& row, i32 statsClass);
const KartStatRow* KartStat_RowAt(i32 place);                            // place: offset in Driver; null if no constant is there
void KartStat_Write(Driver& driver, const KartStatRow& row, i32 value);  // value: 0 or more; fields of one byte get at most 255
i32 Kart_StatsClass(const Driver& driver);  // EngineClass of the kart's custom racer, else the one that the seed gives the character, else the character's own

// What the player has changed in the setup screen, as differences from the class's values. ApStats_EditMode decides which changes count: those in `common` for
// all characters, or those in the character's own row of `character`.
struct EditableStats {
    i32 common[KartSetupCount], character[16][KartSetupCount];
};
static_assert(sizeof(EditableStats) == 68 * sizeof(i32));
EditableStats& EditableStats_Package();
// Returns the class's value with the player's change. A changed value stays within the limits of KartSetupTable.
i32 EditableStats_Apply(i32 setupStat, i32 character, i32 value);
i32 EditableStats_Step(i32 character, i32 chain, i32 direction);  // if `chain` is locked, changes the first unlocked chain; returns the changed chain, -1 none
void EditableStats_Reset();
