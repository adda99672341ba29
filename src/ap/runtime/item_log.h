// A line in the client's log for every item that comes.
#pragma once
#include "core/types.h"

struct GameState;

void ItemLog_Write(i64 item, i32 held, const GameState& game);
const char* ApItem_ProgressName(i32 offset);  // "Sapphire Relic", of the fifteen base items
