// Finds the texts in the disc's language files.
#pragma once
#include "core/types.h"

bool Lang_IsEnglish(const void* file, u32 size);        // true: most of the file's texts have plain letters
bool Lang_LoadStringTable(const void* file, u32 size);  // false: not a language file; the old texts stay
