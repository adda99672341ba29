// Opens the screen for saved adventures, starts an adventure directly, or binds an adventure to a server.
#pragma once
#include "core/types.h"
#include "game/asks/menus.h"
#include "menu/menu_screens.h"

#include <string>

namespace LoadSaveKind {  // bits 4 to 7 of the mode for `LoadSave_SetMode`
inline constexpr i32 Card = 0x00, ChooseAdventure = 0x10, SaveAdventure = 0x20, ChooseGhost = 0x30, SaveGhost = 0x40;
}

LoadSaveState& LoadSave_State();

void LoadSave_SetMode(i32 mode);  // `mode`: LoadSaveKind, plus 1 for the screens that save
void LoadSave_Open(i32 profile);  // `profile`: where the cursor begins
void LoadSave_Play(i32 profile);  // opens the profile's adventure, or begins a new one

// Binds the profile to a server and opens the screen to choose an adventure, with the cursor on this profile. False: the profile keeps its room.
bool SaveRoom_BindServer(u32 profile, const std::string& host, u32 port, const std::string& slotName);
