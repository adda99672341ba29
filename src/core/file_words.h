// Reads 32-bit little-endian numbers from files. A number that isn't wholly inside the file is 0.
#pragma once
#include "core/digest.h"
#include <cstring>

inline u32 wordAt(Bytes file, u64 at) {
    u32 word = 0;
    if (at <= file.size() && file.size() - at >= sizeof word) std::memcpy(&word, file.data() + at, sizeof word);
    return word;
}
