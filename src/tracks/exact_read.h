// Reads a file that must stay as it is while it is read.
#pragma once
#include "core/types.h"
#include <cstdio>
#include <vector>

std::vector<u8> File_ReadExactly(std::FILE* file, u64 most);  // 1 to `most` bytes, all there are; closes the file; throws a Refusal
