// Puts a test's static object into the console's memory, so that the game's records can point to the object.
#pragma once
#include "psx/fixed_blocks.h"

#include <type_traits>

inline u8* Console_TakeStatic(std::size_t size) {  // uses the memory behind the blocks of fixed_blocks.h
    static u32 next = 0xF40000;
    u8* const place = g_console + next;
    next += u32(size + 15) & ~15u;
    if (next > fixed_blocks::Last - ConsoleBase) PsxSpace_Outside(place + size);
    return place;
}
template <class T> T& Console_Static() {
    static_assert(alignof(T) <= 16 && std::is_trivially_destructible_v<T>);
    return *reinterpret_cast<T*>(Console_TakeStatic(sizeof(T)));  // all bytes are 0, and no constructor runs
}
