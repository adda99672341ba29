// Races without shortcuts, by lines of ap-config.txt: who gets further along the track than its road leads is put back where he left it.
#pragma once
#include "core/types.h"

#include <string_view>

bool ApShortcut_ConfigLine(std::string_view line);  // true when the line is one of these rules
void ApShortcut_SetShortcutless(bool isOn);

// From one point of the track to another, of so many. 255: the ground belongs to none.
bool ApShortcut_IsSkip(i32 level, i32 points, i32 from, i32 to);
