// Races without shortcuts, switched on by lines in ap-config.txt or a key. A kart that has skipped a part of the track is put back to where it left the road.
#pragma once
#include "core/types.h"

#include <string_view>

bool ApShortcut_ConfigLine(std::string_view line);  // applies the line's rule; false: the line is none of these rules
void ApShortcut_SetShortcutless(bool isOn);

// True if driving from one point of the track to another is a shortcut. `points`: number of the track's points; `from` and `to`: 255 for ground that belongs
// to no point.
bool ApShortcut_IsSkip(i32 level, i32 points, i32 from, i32 to);
