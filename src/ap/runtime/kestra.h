// Masks from crates: the helper of a seed makes the row of four crates before the first corner of Ogu's Ziggurat hold nothing else, and on the track
// named Kestra Madness the player is never without one.
#pragma once
#include "core/types.h"
#include <array>
#include <span>

struct KestraRow {
    enum Refusal { None, TooFew, TooLong, NotAlone, NoTrack } refusal = None;
    std::array<i32, 4> crates{};  // places in the list, the first of the lap first
};
// From the way that is left behind each crate, and the length of a lap, both in the same unit.
KestraRow KestraRow_Find(std::span<const i32> distances, i32 lapLength);
