// Removes the middle of a file that otherwise only grows at its end.
#pragma once
#include "core/types.h"
#include <cstdio>
#include <string>

bool Plat_CutEnd(std::FILE* file, u64 place);  // removes everything after `place`

// The file must be open for reading and appending. Moves the last `last` bytes, from the start of a line, to `place` and writes the note before them.
bool Plat_CutMiddle(std::FILE* file, u64 place, std::size_t last, std::string note);
