// The page on which a saved adventure gets its solo seed.
#pragma once
#include "game/asks/save_rooms.h"

#include <functional>

void SoloMenu_ChooseSeed(u32 slot, std::function<void(const SaveRoomRecord& room)> chosen);  // opens over the present page
