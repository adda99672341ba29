// The constants with which a kart drives, for example its top speed.
#pragma once
#include "game/world/kart/kart_constants.h"

void Kart_ApplyStats(Driver* driver);
// call when something has changed on which the first player's constants depend
void Stats_ReapplyPlayerOne();

i32 Kart_ReadPhysStat(const Driver* driver, i32 setupStat);  // setupStat: row of KartSetupTable; returns -1 without such a row
// the value before items and the player's changes; -1: no such row or character
i32 Kart_PhysStatForClass(i32 setupStat, i32 character);
bool KartStat_ClassRange(i32 setupStat, i32& lowest, i32& highest);  // lowest and highest value of all classes; false: no such row
// out: values from VERY LOW to VERY HIGH; returns 0 if there is no such row, else 1
int KartStat_Thresholds(i32 setupStat, i32 out[5]);

// Ranks 0 to 3 are the values of the four classes in rising order; rank 4 goes one step further.
inline constexpr i32 KartRanks = 5;
i32 KartStat_OfRank(const KartStatRow& row, i32 rank);
i32 KartStat_RankOfClass(const KartStatRow& row, i32 statsClass);
const KartStatRow* KartStat_RowAt(i32 place);                            // place: offset in Driver; null: no constant is there
void KartStat_Write(Driver& driver, const KartStatRow& row, i32 value);  // value: 0 or more; fields of one byte get at most 255
i32 Kart_StatsClass(const Driver& driver);                               // the kart's EngineClass

// The player's changes: numbers that are added to the kart's constants. `ApStats_EditMode` decides whether `common` or `character` counts.
struct EditableStats {
    i32 common[KartSetupCount], character[16][KartSetupCount];
};
static_assert(sizeof(EditableStats) == 68 * sizeof(i32));
EditableStats& EditableStats_Package();
// Returns `value` with the player's change.
i32 EditableStats_Apply(i32 setupStat, i32 character, i32 value);
// takes the first unlocked chain if `chain` is locked; returns the chain taken, -1: all chains are locked
i32 EditableStats_Step(i32 character, i32 chain, i32 direction);
void EditableStats_Reset();
