// Rows of the lists of saved games and ghosts.
#pragma once
#include "core/types.h"

struct AdventureProfile;
struct GhostEntry;

// slot: number of the icons beside the entry; -1 over a scene, where there are none
void SaveSlot_DrawEntry(const AdventureProfile& profile, i32 x, i32 y, bool highlighted, i32 slot, u16 boxStyle);

struct GhostRow {
    const GhostEntry* ghost;  // null: an empty place
    bool modern;              // has a recording of its race, which only this program makes
    bool newGhost;            // the empty place takes the ghost that is being saved
    bool dimmed;              // drawn dark: the ghost can't be used in this list
};
void Ghost_DrawEntry(const GhostRow& entry, i32 x, i32 y, bool highlighted, u16 boxStyle);
