// Opens the screen to choose a saved adventure or starts an adventure directly, and binds an adventure to a server. Also stores whether the screens for
// adventures and ghosts are open to load or to save.
#pragma once
#include "core/types.h"
#include "game/asks/menus.h"
#include "menu/menu_screens.h"

#include <string>

namespace LoadSaveKind {  // upper four bits of the mode for `LoadSave_SetMode`; the lower four are the action
inline constexpr i32 Card = 0x00, ChooseAdventure = 0x10, SaveAdventure = 0x20, ChooseGhost = 0x30, SaveGhost = 0x40;
}

LoadSaveState& LoadSave_State();

void LoadSave_SetMode(i32 mode);  // mode: LoadSaveKind plus the action, 0 load or 1 save. Also puts the cursor on the running adventure's place.
void LoadSave_Open(i32 profile);  // opens the screen to choose an adventure; profile: where the cursor begins
void LoadSave_Play(i32 profile);  // opens the profile's adventure, or begins a new one, as if the player had chosen the profile on the screen

// Binds the profile to a server and opens the screen to choose an adventure, with the cursor on this profile. False: the profile keeps its room.
bool SaveRoom_BindServer(u32 profile, const std::string& host, u32 port, const std::string& slotName);
