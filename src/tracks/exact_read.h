// Reads a whole file, and refuses a file that grows or shrinks meanwhile.
#pragma once
#include "core/types.h"
#include <cstdio>
#include <vector>

std::vector<u8> File_ReadExactly(std::FILE* file, u64 most);  // closes `file`; throws a Refusal if the file can't be read or doesn't have 1 to `most` bytes
