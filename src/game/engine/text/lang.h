// The texts of a language file.
#pragma once
#include "core/types.h"

bool Lang_LoadStringTable(const void* file, u32 size);  // false when the file is damaged: the old texts stay then
