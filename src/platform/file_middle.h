// Takes out the middle of a file that only grows at its end.
#pragma once
#include "core/types.h"
#include <cstdio>
#include <string>

bool Plat_CutEnd(std::FILE* file, u64 place);  // all that stands behind it

// The file is open to read and to append. Its last bytes, from the start of a line, move to this place, and the note stands before them.
bool Plat_CutMiddle(std::FILE* file, u64 place, std::size_t last, std::string note);
