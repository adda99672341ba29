// Writes a line to the client's log for every received item.
#pragma once
#include "core/types.h"

struct GameState;

void ItemLog_Write(i64 item, i32 held, const GameState& game);
const char* ApItem_ProgressName(i32 offset);  // offset: 0 to 14; for example "Sapphire Relic"
