// Rows of the lists of saved games and ghosts.
#pragma once
#include "core/types.h"

struct AdventureProfile;
struct GhostEntry;

// slot: saved adventure whose icons are shown in the box; -1: no icons and no counts of trophies, relics and keys
void SaveSlot_DrawEntry(const AdventureProfile& profile, i32 x, i32 y, bool highlighted, i32 slot, u16 boxStyle);

struct GhostRow {
    const GhostEntry* ghost;  // null: an empty place, or a ghost that is dimmed
    bool modern;              // true: there is a recording of the ghost's race
    bool newGhost;            // true: an empty place for the new ghost
    bool dimmed;              // true: the ghost can't be chosen
};
void Ghost_DrawEntry(const GhostRow& entry, i32 x, i32 y, bool highlighted, u16 boxStyle);
