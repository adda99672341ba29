// Tracks of the game's stream files.
#pragma once
#include "core/types.h"

struct XaSectors;
bool Xa_ReadTrack(i32 category, i32 index, XaSectors& out);  // in the player's language
