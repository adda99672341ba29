// The rooms of the saved adventures: where each of them connects.
#pragma once
#include "game/asks/save_rooms.h"

#include <functional>

void ConnectionPage_Open();  // of the options
// To set up the room of one save. `done` gets it when the player wants to use it, or to play without one; nothing is called when he goes back.
void ConnectionPage_OpenForSlot(u32 slot, std::function<void(const SaveRoomRecord& room)> done);
// The same of a room that no save has yet: nothing is stored.
void ConnectionPage_OpenForDraft(u32 slot, const SaveRoomRecord& draft, std::function<void(const SaveRoomRecord& room)> done);
