// The constants that a kart gets from its driver's class, and the player's changes to them.
#pragma once
#include "game/world/kart/kart_constants.h"

void Kart_ApplyStats(Driver* driver);  // writes the class's constants into the kart, as changed by options, seed and setup screen
void Stats_ReapplyPlayerOne();         // call when an option, an item or the setup screen has changed the first player's constants

i32 Kart_ReadPhysStat(const Driver* driver, i32 setupStat);  // present value in the kart; -1 if KartSetupTable has no such row
i32 Kart_PhysStatForClass(i32 setupStat, i32 character);     // value of the character's class, or the best of all classes if the seed says so; -1 if unknown
bool KartStat_ClassRange(i32 setupStat, i32& lowest, i32& highest);  // lowest and highest value of all classes; false: no such row
int KartStat_Thresholds(i32 setupStat, i32 out[5]);  // out: values of the five levels that the setup screen shows; returns 0 without such a row, else 1

// Karts that grow with items: ranks 0 to 3 are the classes' values in rising order, and the last rank lies beyond them.
inline constexpr i32 KartRanks = 5;
i32 KartStat_OfRank(const KartStatRow& row, i32 rank);
i32 KartStat_RankOfClass(const KartStatRow& row, i32 statsClass);
const KartStatRow* KartStat_RowAt(i32 place);                            // place: offset in Driver; null if no constant is there
void KartStat_Write(Driver& driver, const KartStatRow& row, i32 value);  // value: 0 or more; fields of one byte get at most 255
i32 Kart_StatsClass(const Driver& driver);  // EngineClass of the kart's custom racer, else the one that the seed gives the character, else the character's own

// The player's changes in the setup screen, as differences from the class's values: `common` for all characters, or one row for each.
struct EditableStats {
    i32 common[KartSetupCount], character[16][KartSetupCount];
};
static_assert(sizeof(EditableStats) == 68 * sizeof(i32));
EditableStats& EditableStats_Package();
// Returns the class's value with the player's change. Any player of a room can write that change, so the result is always one that a kart can be driven with.
i32 EditableStats_Apply(i32 setupStat, i32 character, i32 value);
i32 EditableStats_Step(i32 character, i32 chain, i32 direction);  // changes an unlocked chain if this chain is locked; returns the changed chain, -1 none
void EditableStats_Reset();
