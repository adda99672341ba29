// The page that shows and changes the room of each saved adventure.
#pragma once
#include "game/asks/save_rooms.h"

#include <functional>

void ConnectionPage_Open();  // opened from the options
// Sets up the room of one save. `done` gets the room when the player wants to use it, or to play without one. Going back calls nothing.
void ConnectionPage_OpenForSlot(u32 slot, std::function<void(const SaveRoomRecord& room)> done);
// Sets up a room that no save has yet. Nothing is stored.
void ConnectionPage_OpenForDraft(u32 slot, const SaveRoomRecord& draft, std::function<void(const SaveRoomRecord& room)> done);
