// Races without shortcuts, switched on by lines in ap-config.txt or a key. A kart that has skipped a part of the track is put back to where it left the road.
#pragma once
#include "core/types.h"

#include <string_view>

bool ApShortcut_ConfigLine(std::string_view line);  // applies a line such as "shortcutless=1"; false: the line is about something else
void ApShortcut_SetShortcutless(bool isOn);

// True if a kart that comes directly from checkpoint `from` to checkpoint `to` has skipped a part of the track. 255: ground without a checkpoint. `points`:
// number of the track's checkpoints.
bool ApShortcut_IsSkip(i32 level, i32 points, i32 from, i32 to);
