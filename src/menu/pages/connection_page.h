// The page for the room of a saved adventure.
#pragma once
#include "game/asks/save_rooms.h"

#include <functional>

void ConnectionPage_Open();  // for the options: the player can choose the save on the page
// `done` isn't called when the player goes back.
void ConnectionPage_OpenForSlot(u32 slot, std::function<void(const SaveRoomRecord& room)> done);
// The page begins with the room `draft`; an empty draft is filled from the settings. The save keeps its own room.
void ConnectionPage_OpenForDraft(u32 slot, const SaveRoomRecord& draft, std::function<void(const SaveRoomRecord& room)> done);
