// Empties the memory of `Arena_Alloc`, and restores the old contents at the end.
#pragma once
#include "psx/console_space.h"

#include <algorithm>
#include <cstring>
#include <vector>

class FreshArena {
public:
    FreshArena() { std::memset(g_console + MainMemorySize, 0, 16); }
    ~FreshArena() { std::ranges::copy(m_before, g_console + MainMemorySize); }

private:
    const std::vector<unsigned char> m_before{g_console + MainMemorySize, g_console + ConsoleSize};
};
