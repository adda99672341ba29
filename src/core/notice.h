// Messages for the log. Those that begin with "[VEK] " also appear in the window, unless a page covers it.
#pragma once

[[gnu::format(printf, 1, 2)]] void Notice_Print(const char* format, ...);
void Notice_SetSink(void (*sink)(const char* text));  // the sink immediately gets the notices that have waited for one; null: new notices wait
