// Finds shapes that lie completely beyond one edge of the screen.
#pragma once
#include "core/types.h"

#include <algorithm>
#include <iterator>

// Points in `xy` have x in the low half and y in the high half.
template <std::size_t N> bool Screen_IsBeside(const u32 (&xy)[N], i32 width, i32 height) {
    const auto all = [&](auto&& beyond) { return std::all_of(std::begin(xy), std::end(xy), [&](u32 p) { return beyond(i16(p), i16(p >> 16)); }); };
    return all([](i32 x, i32) { return x < 0; }) || all([](i32, i32 y) { return y < 0; }) || all([&](i32 x, i32) { return x >= width; }) ||
           all([&](i32, i32 y) { return y >= height; });
}
