// The page that shows and changes the room of each saved adventure.
#pragma once
#include "game/asks/save_rooms.h"

#include <functional>

void ConnectionPage_Open();  // for the options: the player can choose the save on the page
// Sets up the room of one save. `done` gets the room when the player wants to use it, or to play without one. Going back calls nothing.
void ConnectionPage_OpenForSlot(u32 slot, std::function<void(const SaveRoomRecord& room)> done);
// Like ConnectionPage_OpenForSlot, but the page begins with the room `draft`, and the save keeps its own room: only `done` gets the result.
void ConnectionPage_OpenForDraft(u32 slot, const SaveRoomRecord& draft, std::function<void(const SaveRoomRecord& room)> done);
