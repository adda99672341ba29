// Messages of start-up that the player should also see in the window. The log has all of them.
#pragma once

[[gnu::format(printf, 1, 2)]] void Notice_Print(const char* format, ...);
void Notice_SetSink(void (*sink)(const char* text));  // the sink immediately gets the notices that have waited; null: new ones wait
