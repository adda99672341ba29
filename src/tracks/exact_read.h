// Reads a whole file, and refuses a file that grows or shrinks meanwhile.
#pragma once
#include "core/types.h"
#include <cstdio>
#include <vector>

std::vector<u8> File_ReadExactly(std::FILE* file, u64 most);  // returns the whole file, 1 to `most` bytes, and closes it; throws a Refusal if that fails
