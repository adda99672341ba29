// The texts of a language file. One that is damaged is empty.
#pragma once
#include "core/types.h"

bool Lang_IsEnglish(const void* file, u32 size);        // all texts of the game, mostly of plain letters
bool Lang_LoadStringTable(const void* file, u32 size);  // false when this is no such file: the old texts stay then
