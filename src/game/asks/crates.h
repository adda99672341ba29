// What the multiworld does with crates, fruit, crystals and item boxes.
#pragma once
#include "game/engine/instance.h"

#include <span>

struct Driver;
struct GameState;

// Answered in ap/runtime/crate_sanity.cpp
// The tint of a crate that is an open check, in the form of a texture page word; 0 for all others.
i32 ApSanity_MarkFor(const Instance* crate);

// Answered in ap/runtime/kestra.cpp
bool ApKestra_HoldsMask(const Instance& crate);  // true: this weapon crate holds a mask instead of a random weapon, thanks to the item Kestra Helper

// Answered in ap/runtime/crate_sanity.cpp
// reports the check of a crate or loose fruit, if there is one and the player has broken or taken the object
void ApSanity_OnCrateBroken(const Instance* crate, const Driver* driver);

// Answered in ap/runtime/track_objects.cpp
void ApCrystal_OnCollected(const Instance& crystal);

struct SanityEntry {
    Ptr<Instance> object;
    i32 location;
    u8 kind;    // 0 weapon crate, 1 fruit crate, 2 loose fruit
    u8 number;  // counts the objects of the same kind from 1
    u8 unchecked;
};

// Answered in ap/runtime/crate_sanity.cpp
std::span<const SanityEntry> ApSanity_CurrentEntries();  // crates and loose fruit of this race that have a check, open or done; at most 512

// Answered in ap/runtime/item_boxes.cpp
// Item boxes are crates of the seed, each with one check.
void ApBox_CollectInRadius(GameState& game, const Instance& centre, const Driver* owner, i32 radius);
bool ApBox_CollectOnSegment(GameState& game, const Instance& moving, const Driver* owner, const LVec3& previous);  // collects at most one box; false: none
