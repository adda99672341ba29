// Which item boxes a seed has on the raced track, and where they stand: at spots that the seed has picked, in place of a custom track's crates, or, on tracks
// of the disc, at the places of box_placements.h.
#pragma once
#include "game/engine/math_types.h"
#include <optional>
#include <vector>

struct GameState;
struct Instance;
struct PlanPad;

struct PlannedBox {
    i32 number;  // from 0; players see the number plus one
    i64 location;
    SVec3 position;  // on the ground
    i16 angle;
    Instance* crate = nullptr;  // crate that the box replaces; null: none
};
std::vector<PlannedBox> BoxPlan_OfRace(const GameState& game);  // the race's item boxes, also those that are already checked
std::vector<PlannedBox> BoxPlan_OnCrates(const GameState& game, const PlanPad& pad);
// for some Relic Races: reads the track's main level file, which would delay a frame if it were read during the race
void BoxPlan_OnLevelLoaded(const GameState& game);
bool BoxPlan_DiffersFromSeed();  // true: on some track of the disc, the player's file of box places has fewer places than the seed has boxes
// Pad that leads to the raced track alone, not to a cup; null: none. In a single race against a boss on a custom track, it can be the pad of another track: the
// one of the disc whose level number the custom track uses.
const PlanPad* BoxPlan_PadOfTrack(const GameState& game);
bool BoxPlan_IsBossOnCustomTrack(const GameState& game);  // true: a single race against a boss on a custom track; such a race has no item boxes

// For a track with too few places in the player's file of box places: the number of the seed's boxes, and the number of places. Such a track gets no boxes.
struct BoxMismatch {
    i32 ofSeed, here;
};
std::optional<BoxMismatch> BoxPlan_MismatchOn(i32 level, const PlanPad& pad);

struct BoxCensus {
    int planned = 0, ofSeed = 0, standing = 0, onCrates = 0;
};
void BoxPlan_Tell(const GameState& game, const BoxCensus& boxes);  // logs how many boxes stand on the track, or why there are none
