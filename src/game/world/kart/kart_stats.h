// The constants of a driver's class, as they stand in its kart and as the player has changed them.
#pragma once
#include "game/world/kart/kart_tables.h"

void Kart_ApplyStats(Driver* driver);  // from the table into the kart, with everything that changes them
void Stats_ReapplyPlayerOne();         // after one of those has changed

i32 Kart_ReadPhysStat(const Driver* driver, i32 setupStat);          // as it stands in the kart; -1 for no such row of KartSetupTable
i32 Kart_PhysStatForClass(i32 setupStat, i32 character);             // of the table
bool KartStat_ClassRange(i32 setupStat, i32& lowest, i32& highest);  // over the classes
int KartStat_Thresholds(i32 setupStat, i32 out[5]);                  // five levels by which the setup screen rates it; 0 when there are none

// What the player has set in the setup screen: for each character, and one for all of them. 0: as the table has it.
struct EditableStats {
    i32 header[4], generation;
    u16 common[KartSetupCount], character[16][KartSetupCount];
};
EditableStats& EditableStats_Package();
i32 EditableStats_Step(i32 character, i32 stat, i32 direction);  // the stat that was changed: only unlocked ones can be; -1 none
i32 EditableStats_StepPlayerOne(i32 stat, i32 direction);
void EditableStats_Reset();
