// What the screen that saves and loads adventures and ghosts was opened for.
#pragma once
#include "core/types.h"

namespace LoadSaveKind {  // upper half of the mode; the lower one is GameGlobals::memcardMenuMode
inline constexpr i32 Card = 0x00, ChooseAdventure = 0x10, SaveAdventure = 0x20, ChooseGhost = 0x30, SaveGhost = 0x40;
}

namespace SaveResult {  // what became of the last wish to save
inline constexpr i32 None = 0, Begun = 1, Refused = 2;
}

struct LoadSaveState {
    i32 kind;
    i32 profile;     // whose room is chosen for it, -1 none
    i32 currentRow;  // of the profiles
    i32 played;      // the profile that the running adventure belongs to
    i32 result;      // SaveResult
};
LoadSaveState& LoadSave_State();

void LoadSave_SetMode(i32 mode);  // LoadSaveKind and the action: 0 play, 1 save, 2 delete
void LoadSave_Open(i32 profile);  // to choose an adventure
void LoadSave_OpenNoProfile();
