// Hash tables for ids that other people choose, such as those of a room's items. Nobody can choose ids that make the look-ups slow.
#pragma once
#include "core/split_mix.h"
#include <chrono>
#include <unordered_map>
#include <unordered_set>

struct IdHash {
    std::size_t operator()(i64 id) const {
        // the time in nanoseconds at the first call, which strangers can't know
        static const u64 secret = u64(std::chrono::steady_clock::now().time_since_epoch().count());
        return SplitMix(u64(id) ^ secret);
    }
};
template <class T> using IdTable = std::unordered_map<i64, T, IdHash>;
using IdSet = std::unordered_set<i64, IdHash>;
