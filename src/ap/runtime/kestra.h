// The item Kestra Helper puts Masks into the row of four crates near the start of Ogu's Ziggurat. On the track Kestra Madness a player without a weapon gets a
// Mask, unless the Mask is an item that hasn't arrived.
#pragma once
#include "core/types.h"
#include <array>
#include <span>

struct KestraRow {
    enum Refusal { None, TooFew, TooLong, NotAlone, NoTrack } refusal = None;
    std::array<i32, 4> crates{};  // indices in the `distances` of `KestraRow_Find`, in driving order; not set after a refusal
};
// `distances`: way from each crate to the end of the lap, in the unit of `lapLength`.
KestraRow KestraRow_Find(std::span<const i32> distances, i32 lapLength);
