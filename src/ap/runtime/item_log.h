// Log lines about received items, and the names of trophies, relics, tokens, gems and keys.
#pragma once
#include "core/types.h"

struct GameState;

void ItemLog_Write(i64 item, i32 held, const GameState& game);
const char* ApItem_ProgressName(i32 offset);  // offset: Items::Trophy to Items::Key. Returns a name such as "Sapphire Relic"
