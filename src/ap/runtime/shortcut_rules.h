// Races without shortcuts, switched on by lines in ap-config.txt or a key. If the player's kart skips a part of the track, a mask carries the kart back.
#pragma once
#include "core/types.h"

#include <string_view>

bool ApShortcut_ConfigLine(std::string_view line);  // applies a line such as "shortcutless=1"; false: the line is about something else
void ApShortcut_SetShortcutless(bool isOn);

// True: the kart has skipped a part of the track. `from`, `to`: checkpoint numbers of the ground, 255 for ground without a checkpoint. `points`: number of
// checkpoints.
bool ApShortcut_IsSkip(i32 level, i32 points, i32 from, i32 to);
