// Which packets of a frame belong to which list of the level: for the developer's dump of a frame, which also starts the log anew.
#pragma once
#include "core/types.h"

void DrawRangeLog_Reset();
void DrawRangeLog_Append(const u32* start, const u32* end, int list);  // the first 64; 11 is the pass at the near plane
int DrawRangeLog_Find(const u32* packet);                              // its list, -1 none
