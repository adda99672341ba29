// Between the choice of a saved adventure and its start: its room is joined first. And what became of a room that was saved or left.
#pragma once
#include "core/types.h"

// Calls start once the room is ready, or at once for an adventure without a room; isNew: in place of what the slot holds. Calls back when the player
// went back.
void RoomDialog_Open(u32 slot, void (*start)(bool isNew), void (*back)());
void ApSession_ConnectFromMenu(u32 slot);  // over an open page: the adventure that is played joins its room anew

// In a pause, when the room of the adventure is not as it was: it has another seed now, or can't be played, or is not joined at all.
bool RoomDialog_HasQuestion();  // each of them is asked once, but the last until it is answered
void RoomDialog_Ask(void (*whenLeft)());

bool RoomDialog_HasNews();  // of the last save or deletion: the player has to know
void RoomDialog_OpenNews(void (*whenLeft)());
