// The rooms of the saved adventures: where each of them connects.
#pragma once
#include "core/types.h"

void ConnectionPage_Open();                 // of the options
void ConnectionPage_OpenForSlot(u32 slot);  // to set up the room of this one
