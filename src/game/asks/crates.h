// Crates, fruit and item boxes that are locations of the multiworld.
#pragma once
#include "game/engine/instance.h"

#include <span>

struct Driver;
struct GameState;

// Answered in ap/runtime/crate_sanity.cpp
// The tint that shows that a crate still hides a check, in the form of a texture page word; 0 none.
i32 ApSanity_MarkFor(const Instance* crate);

// Answered in ap/runtime/kestra.cpp
bool ApKestra_HoldsMask(const Instance& crate);  // true: this weapon crate gives a mask and nothing else

// Answered in ap/runtime/crate_sanity.cpp
void ApSanity_OnCrateBroken(const Instance* crate, const Driver* driver);  // crate: a weapon crate, a fruit crate or loose fruit

// Answered in ap/runtime/track_objects.cpp
void ApCrystal_OnCollected(const Instance& crystal);  // crystal: one of a crystal challenge

struct SanityEntry {
    Ptr<Instance> object;
    i32 location;
    u8 kind;       // 0 weapon crate, 1 fruit crate, 2 loose fruit
    u8 number;     // counted from 1 within the kind
    u8 unchecked;  // 0 once the location is checked
};

// Answered in ap/runtime/crate_sanity.cpp
std::span<const SanityEntry> ApSanity_CurrentEntries();  // up to 512; empty if the table doesn't fit this track

// Answered in ap/runtime/item_boxes.cpp
// Item boxes: each holds one check.
void ApBox_CollectInRadius(GameState& game, const Instance& centre, const Driver* owner, i32 radius);
bool ApBox_CollectOnSegment(GameState& game, const Instance& moving, const Driver* owner, const LVec3& previous);  // collects one box a call at most
