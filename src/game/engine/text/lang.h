// Finds the texts in the disc's language files.
#pragma once
#include "core/types.h"

u32 Lang_CountEnglish(const void* file, u32 size);      // the higher, the more English are the texts; 0: most have no plain letters
bool Lang_LoadStringTable(const void* file, u32 size);  // false: not a language file; the old texts stay
