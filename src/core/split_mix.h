// SplitMix64: makes numbers that look random from any value.
#pragma once
#include "core/types.h"

inline u64 SplitMix(u64 value) {
    value += 0x9E3779B97F4A7C15u;
    value = (value ^ value >> 30) * 0xBF58476D1CE4E5B9u;
    value = (value ^ value >> 27) * 0x94D049BB133111EBu;
    return value ^ value >> 31;
}
