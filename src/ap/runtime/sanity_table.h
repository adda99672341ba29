// The crates and fruit of the track that are locations of the multiworld.
#pragma once
#include "game/engine/instance.h"

#include <span>

struct SanityEntry {
    Ptr<Instance> object;
    i32 location;
    u8 kind;       // 0 weapon crate, 1 and 2 fruit
    u8 number;     // from 1 within its kind
    u8 unchecked;  // 0 once the location is checked
};
std::span<const SanityEntry> ApSanity_CurrentEntries();  // up to 512; none unless the table holds for this track
