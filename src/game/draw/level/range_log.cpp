/*
 * Keeps up to 64 address ranges of packets with their list numbers, and finds the first that
 * contains a packet. Ends are exclusive; empty ranges aren't stored.
 */
#include "game/draw/level/range_log.h"

namespace {
struct Range {
    const u32 *start, *end;
    int list;
};
constexpr int Capacity = 64;
Range s_ranges[Capacity];
int s_count;
}  // namespace

void DrawRangeLog_Reset() { s_count = 0; }

void DrawRangeLog_Append(const u32* start, const u32* end, int list) {
    if (start < end && s_count < Capacity) s_ranges[s_count++] = {start, end, list};
}

int DrawRangeLog_Find(const u32* packet) {
    for (int i = 0; i < s_count; ++i)
        if (packet >= s_ranges[i].start && packet < s_ranges[i].end) return s_ranges[i].list;
    return -1;
}
