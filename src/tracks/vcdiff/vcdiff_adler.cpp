// Adler-32 of whole windows. Every byte of a patched disc passes here, so it takes 32 at a time in vectors.
#include "tracks/vcdiff/vcdiff_window.h"
#include <algorithm>
#include <array>
#include <cstring>

static constexpr u32 Modulus = 65521;
static constexpr std::size_t Columns = 32;
static constexpr std::size_t MaxRows = 22;  // 255 * (1 + 2 + ... + 22) still fits 16 bits
static_assert(255 * MaxRows * (MaxRows + 1) / 2 <= 0xFFFF);

using Lanes8 [[gnu::vector_size(16)]] = u8;
using Lanes16 [[gnu::vector_size(16)]] = u16;

struct Sums {
    u64 first, second;
};

// The bytes as rows of 32. Each column keeps its sum, and the sum of its sums; their places weigh them only at the end.
static void addRows(Sums& sums, const u8* bytes, std::size_t rows) {
    Lanes16 column[4] = {};
    Lanes16 history[4] = {};
    for (std::size_t row = 0; row < rows; row++, bytes += Columns) {
        for (std::size_t half = 0; half < 2; half++) {
            Lanes8 in;
            std::memcpy(&in, bytes + 16 * half, sizeof in);
            const Lanes16 wide = reinterpret_cast<Lanes16>(in);
            column[2 * half] += wide & 0xFF;    // even places
            column[2 * half + 1] += wide >> 8;  // odd places
        }
        for (std::size_t i = 0; i < 4; i++) history[i] += column[i];
    }
    u64 total = 0;
    u64 weighted = 0;
    for (std::size_t i = 0; i < 4; i++) {
        for (std::size_t lane = 0; lane < 8; lane++) {
            const std::size_t place = 16 * (i / 2) + 2 * lane + i % 2;
            total += column[i][lane];
            weighted += u64{history[i][lane]} * Columns - u64{column[i][lane]} * place;
        }
    }
    sums.second += sums.first * rows * Columns + weighted;
    sums.first += total;
}

u32 Vcdiff_Adler32(std::span<const u8> bytes, u32 sum) {
    Sums sums = {sum & 0xFFFF, sum >> 16};
    while (bytes.size() >= Columns) {
        const std::size_t rows = std::min(bytes.size() / Columns, MaxRows);
        addRows(sums, bytes.data(), rows);
        sums.first %= Modulus;
        sums.second %= Modulus;
        bytes = bytes.subspan(rows * Columns);
    }
    for (const u8 byte : bytes) {
        sums.first += byte;
        sums.second += sums.first;
    }
    return static_cast<u32>(sums.second % Modulus << 16 | sums.first % Modulus);
}
