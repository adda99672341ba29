// Messages that the player should see in the window, too. The log has all of them.
#pragma once

[[gnu::format(printf, 1, 2)]] void Notice_Print(const char* format, ...);
void Notice_SetSink(void (*sink)(const char* text));  // the sink immediately gets the notices that have waited for one; null: new notices wait
