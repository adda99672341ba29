// Adler-32 of a whole window. A patched disc has hundreds of megabytes, so vectors add 32 bytes at a time. The bytes are arranged in rows of 32. Adler-32's
// second sum counts each byte as often as there are bytes from this one to the end: 32 times for each row from the byte's own to the last, less the index of
// the byte's column. So each column has a `sum` of its bytes, and a `history` to which `sum` is added after each row. In `history` a byte therefore counts once
// for each row from its own to the last.
#include "tracks/vcdiff/vcdiff_window.h"
#include <algorithm>
#include <cstring>

static constexpr u32 Modulus = 65521;
static constexpr u32 RowSize = 32;
static constexpr u32 GroupRows = 16;
static constexpr u64 GroupSize = RowSize * GroupRows;
static constexpr u64 MaxGroups = 256;

static_assert(255 * GroupRows * (GroupRows + 1) / 2 <= 0xFFFF, "a group's history fits 16 bits");
static_assert(255 * (GroupRows * MaxGroups) * (GroupRows * MaxGroups + 1) / 2 <= 0xFFFFFFFF, "and all of them 32");

using Lanes16 [[gnu::vector_size(16)]] = u16;
using Lanes32 [[gnu::vector_size(16)]] = u32;

struct Sums {
    u64 first, second;
};

// Sums for the 32 columns of bytes, in four vectors: vector 2 * i + j has the even (j = 0) or odd (j = 1) columns of a row's first (i = 0) or second half.
struct GroupColumns {
    Lanes16 sum[4] = {};
    Lanes16 history[4] = {};
};

static GroupColumns addGroup(const u8* bytes) {
    GroupColumns columns;
    for (u32 row = 0; row < GroupRows; row++, bytes += RowSize) {
        Lanes16 in[2];
        std::memcpy(in, bytes, sizeof in);
        for (int i = 0; i < 2; i++) {
            columns.sum[2 * i] += in[i] & 0xFF;
            columns.sum[2 * i + 1] += in[i] >> 8;
        }
        for (int i = 0; i < 4; i++) columns.history[i] += columns.sum[i];
    }
    return columns;
}

static void addGroups(Sums& sums, const u8* bytes, u64 groups) {
    Lanes32 sum[8] = {};
    Lanes32 history[8] = {};
    for (u64 group = 0; group < groups; group++) {
        const GroupColumns columns = addGroup(bytes + group * GroupSize);
        for (int i = 0; i < 4; i++) {
            const Lanes32 groupSum = reinterpret_cast<Lanes32>(columns.sum[i]);
            const Lanes32 groupHistory = reinterpret_cast<Lanes32>(columns.history[i]);
            history[2 * i] += sum[2 * i] * GroupRows + (groupHistory & 0xFFFF);
            history[2 * i + 1] += sum[2 * i + 1] * GroupRows + (groupHistory >> 16);
            sum[2 * i] += groupSum & 0xFFFF;
            sum[2 * i + 1] += groupSum >> 16;
        }
    }
    sums.second += sums.first * groups * GroupSize;
    for (u32 i = 0; i < 8; i++) {
        for (u32 lane = 0; lane < 4; lane++) {
            const u32 place = 16 * (i / 4) + 4 * lane + 2 * (i % 2) + i / 2 % 2;
            sums.first += sum[i][lane];
            sums.second += u64{history[i][lane]} * RowSize - u64{sum[i][lane]} * place;
        }
    }
}

u32 Vcdiff_Adler32(std::span<const u8> bytes, u32 sum) {
    Sums sums = {sum & 0xFFFF, sum >> 16};
    while (bytes.size() >= GroupSize) {
        const u64 groups = std::min(bytes.size() / GroupSize, MaxGroups);
        addGroups(sums, bytes.data(), groups);
        sums.first %= Modulus;
        sums.second %= Modulus;
        bytes = bytes.subspan(groups * GroupSize);
    }
    for (const u8 byte : bytes) {
        sums.first += byte;
        sums.second += sums.first;
    }
    return static_cast<u32>(sums.second % Modulus << 16 | sums.first % Modulus);
}
