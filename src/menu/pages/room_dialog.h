// Between the choice of a saved adventure and its start: its room is joined first.
#pragma once
#include "core/types.h"

// Calls start once the room is ready, or at once for an adventure without a room; back when the player went back.
void RoomDialog_Open(u32 slot, void (*start)(), void (*back)());
