// Removes the middle of a file that otherwise only grows at its end.
#pragma once
#include "core/types.h"
#include <cstdio>
#include <string>

bool Plat_CutEnd(std::FILE* file, u64 place);  // removes everything after `place`

// The file must be open for reading and appending. Replaces all from `place` on by the note and the whole lines among the file's last `last` bytes.
bool Plat_CutMiddle(std::FILE* file, u64 place, std::size_t last, std::string note);
