// Reads a whole file that must not change meanwhile.
#pragma once
#include "core/types.h"
#include <cstdio>
#include <vector>

std::vector<u8> File_ReadExactly(std::FILE* file, u64 most);  // returns 1 to `most` bytes, the whole file; closes the file; throws a Refusal
