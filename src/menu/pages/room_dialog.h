// The dialog about the rooms of saved adventures.
#pragma once
#include "core/types.h"

// Calls `start` when the slot's room is joined or the player goes on without a room, and `back` when the player goes back.
void RoomDialog_Open(u32 slot, void (*start)(bool isNew), void (*back)());
void ApSession_ConnectFromMenu(u32 slot);  // joins the slot's room without starting an adventure

// In a pause the player is asked about the adventure's room, for example if the room has another seed now.
bool RoomDialog_HasQuestion();  // true once for a changed room, and while `SaveConnection_IsRoomMissing`
void RoomDialog_Ask(void (*whenLeft)());

bool RoomDialog_HasNews();  // true: storing, copying or deleting an adventure has failed or leaves a question; call `RoomDialog_OpenNews`
void RoomDialog_OpenNews(void (*whenLeft)());
