// The variable-length codes in a movie's pictures, which are those of MPEG-1.
#pragma once
#include "core/types.h"
#include <array>
#include <bit>
#include <iterator>

struct VideoCode {
    u8 run;  // number of zero coefficients before the coefficient `level`
    u8 level;
    u8 length;  // in bits; 0: no code
};

namespace video_codes {
inline constexpr u8 EndOfBlock = 64, Escape = 65;  // special values of `run`; a sign bit follows all other codes
struct Pair {
    u8 run, level;
};
struct Group {  // codes of one length, whose values are `first`, `first` + 1 and so on
    int length, first, count;
    Pair pairs[16];
};
inline constexpr Group Groups[] = {
    {2, 0b10, 2, {{EndOfBlock, 0}, {0, 1}}},
    {3, 0b011, 1, {{1, 1}}},
    {4, 0b0100, 2, {{0, 2}, {2, 1}}},
    {5, 0b00101, 3, {{0, 3}, {4, 1}, {3, 1}}},
    {6, 0b000100, 4, {{7, 1}, {6, 1}, {1, 2}, {5, 1}}},
    {7, 0b0000100, 4, {{2, 2}, {9, 1}, {0, 4}, {8, 1}}},
    {6, 0b000001, 1, {{Escape, 0}}},
    {8, 0b00100000, 8, {{13, 1}, {0, 6}, {12, 1}, {11, 1}, {3, 2}, {1, 3}, {0, 5}, {10, 1}}},
    {10, 0b1000, 8, {{16, 1}, {5, 2}, {0, 7}, {2, 3}, {1, 4}, {15, 1}, {14, 1}, {4, 2}}},
    {12, 16, 16, {{0, 11}, {8, 2}, {4, 3}, {0, 10}, {2, 4}, {7, 2}, {21, 1}, {20, 1}, {0, 9}, {19, 1}, {18, 1}, {1, 5}, {3, 3}, {0, 8}, {6, 2}, {17, 1}}},
    {13, 16, 16, {{10, 2}, {9, 2}, {5, 3}, {3, 4}, {2, 5}, {1, 7}, {1, 6}, {0, 15}, {0, 14}, {0, 13}, {0, 12}, {26, 1}, {25, 1}, {24, 1}, {23, 1}, {22, 1}}},
    {14,
     16,
     16,
     {{0, 31}, {0, 30}, {0, 29}, {0, 28}, {0, 27}, {0, 26}, {0, 25}, {0, 24}, {0, 23}, {0, 22}, {0, 21}, {0, 20}, {0, 19}, {0, 18}, {0, 17}, {0, 16}}},
    {15,
     16,
     16,
     {{0, 40}, {0, 39}, {0, 38}, {0, 37}, {0, 36}, {0, 35}, {0, 34}, {0, 33}, {0, 32}, {1, 14}, {1, 13}, {1, 12}, {1, 11}, {1, 10}, {1, 9}, {1, 8}}},
    {16,
     16,
     16,
     {{1, 18}, {1, 17}, {1, 16}, {1, 15}, {6, 3}, {16, 2}, {15, 2}, {14, 2}, {13, 2}, {12, 2}, {11, 2}, {31, 1}, {30, 1}, {29, 1}, {28, 1}, {27, 1}}}};

// Indices: the number of zeros at the start of a code, then the five bits after its first 1.
using Table = std::array<std::array<VideoCode, 32>, 12>;
consteval Table makeTable() {
    Table table{};
    for (const Group& group : Groups)
        for (int i = 0; i < group.count; ++i) {
            const u32 code = u32(group.first + i);
            const int width = std::bit_width(code), rest = 5 - (width - 1);
            const u32 first = (code - (1u << (width - 1))) << rest;
            for (u32 j = 0; j < 1u << rest; ++j)
                table[std::size_t(group.length - width)][first + j] = {group.pairs[i].run, group.pairs[i].level, u8(group.length)};
        }
    return table;
}
inline constexpr Table Codes = makeTable();
static_assert(
    [] {
        for (const auto& row : Codes)
            for (const VideoCode& code : row)
                if (!code.length) return false;
        return true;
    }(),
    "no gap between the codes");
}  // namespace video_codes
