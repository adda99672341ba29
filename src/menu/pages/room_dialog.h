// Between the choice of a saved adventure and its start: its room is joined first. And what became of a room that was saved or left.
#pragma once
#include "core/types.h"

// Calls start once the room is ready, or at once for an adventure without a room; isNew: in place of what the slot holds. Calls back when the player
// went back.
void RoomDialog_Open(u32 slot, void (*start)(bool isNew), void (*back)());
void ApSession_ConnectFromMenu(u32 slot);        // over an open page: the adventure that is played joins its room anew
void RoomDialog_AskForSeed(void (*whenLeft)());  // in a pause: behind the address of its room is another seed now

bool RoomDialog_HasNews();  // of the last save or deletion: the player has to know
void RoomDialog_OpenNews(void (*whenLeft)());
