// The constants of a driver's class, as they stand in its kart and as the player has changed them.
#pragma once
#include "game/world/kart/kart_constants.h"

void Kart_ApplyStats(Driver* driver);  // from the table into the kart, with everything that changes them
void Stats_ReapplyPlayerOne();         // after one of those has changed

i32 Kart_ReadPhysStat(const Driver* driver, i32 setupStat);          // as it stands in the kart; -1 for no such row of KartSetupTable
i32 Kart_PhysStatForClass(i32 setupStat, i32 character);             // of the table
bool KartStat_ClassRange(i32 setupStat, i32& lowest, i32& highest);  // over the classes
int KartStat_Thresholds(i32 setupStat, i32 out[5]);                  // five levels by which the setup screen rates it; 0 when there are none

// Karts that grow: four ranks are the values of the classes in order, and a fifth lies beyond them.
inline constexpr i32 KartRanks = 5;
i32 KartStat_OfRank(const KartStatRow& row, i32 rank);
i32 KartStat_RankOfClass(const KartStatRow& row, i32 statsClass);
const KartStatRow* KartStat_RowAt(i32 place);                            // of the field of the Driver; null: it is no constant
void KartStat_Write(Driver& driver, const KartStatRow& row, i32 value);  // capped at what the field holds
i32 Kart_StatsClass(const Driver& driver);                               // EngineClass

// What the player has changed in the setup screen, for all characters or for each: how far from the table.
struct EditableStats {
    i32 common[KartSetupCount], character[16][KartSetupCount];
};
static_assert(sizeof(EditableStats) == 68 * sizeof(i32));
EditableStats& EditableStats_Package();
i32 EditableStats_Change(i32 character, i32 setupStat);
i32 EditableStats_Step(i32 character, i32 chain, i32 direction);  // the chain that was changed: only unlocked ones can be; -1 none
void EditableStats_Reset();
