// Messages for the log. Those that begin with "[VEK] " also appear in the window, unless the tracker covers it.
#pragma once

[[gnu::format(printf, 1, 2)]] void Notice_Print(const char* format, ...);
void Notice_SetSink(void (*sink)(const char* text));  // `sink` shows notices to the player, and immediately gets those that have waited; null: new notices wait
