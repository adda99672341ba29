// Finds the texts in the disc's language files.
#pragma once
#include "core/types.h"

u32 Lang_CountEnglish(const void* file, u32 size);      // more for more English sentences; 0: most texts have no plain letters
bool Lang_LoadStringTable(const void* file, u32 size);  // false: not a language file; the old texts stay
