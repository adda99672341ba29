// The rooms of the saved adventures: where each of them connects.
#pragma once
#include "game/asks/save_rooms.h"

#include <functional>

void ConnectionPage_Open();                 // of the options
void ConnectionPage_OpenForSlot(u32 slot);  // to set up the room of this one
// A room that no slot has yet. Nothing is stored; `done` gets it when the player wants to use it, or to play without one.
void ConnectionPage_OpenForDraft(u32 slot, const SaveRoomRecord& draft, std::function<void(const SaveRoomRecord& room)> done);
