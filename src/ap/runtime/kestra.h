// Masks from crates. The seed's helper turns the row of four crates before the first corner of Ogu's Ziggurat into crates that always give a Mask. On the
// track named Kestra Madness the player always has a Mask.
#pragma once
#include "core/types.h"
#include <array>
#include <span>

struct KestraRow {
    enum Refusal { None, TooFew, TooLong, NotAlone, NoTrack } refusal = None;
    std::array<i32, 4> crates{};  // indexes in the list, in driving order
};
// Both the distances that remain after each crate and the lap's length are in the same unit.
KestraRow KestraRow_Find(std::span<const i32> distances, i32 lapLength);
