// Finds the texts in the disc's language files.
#pragma once
#include "core/types.h"

bool Lang_IsEnglish(const void* file, u32 size);        // true: the file has all texts of the game, mostly in plain letters
bool Lang_LoadStringTable(const void* file, u32 size);  // false: not a language file; the old texts stay
