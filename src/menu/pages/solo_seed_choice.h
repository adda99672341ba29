// The page on which a saved adventure gets its solo seed.
#pragma once
#include "game/asks/save_rooms.h"

#include <functional>

// If the player goes back, `chosen` isn't called.
void SoloMenu_ChooseSeed(u32 slot, std::function<void(const SaveRoomRecord& room)> chosen);
