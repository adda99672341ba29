// Which item boxes a seed has on the raced track, and where they stand.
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
    SVec3 position;  // middle of the box's lower side
    i16 angle;
    Instance* crate = nullptr;  // crate that the box replaces; null: none
};
std::vector<PlannedBox> BoxPlan_OfRace(const GameState& game);  // also boxes that are already checked
std::vector<PlannedBox> BoxPlan_OnCrates(const GameState& game, const PlanPad& pad);
// For some Relic Races: reads a file now, since reading it later would delay a frame of the race.
void BoxPlan_OnLevelLoaded(const GameState& game);
bool BoxPlan_DiffersFromSeed();  // true: on some track of the disc, the player's file has too few places for the seed's boxes
// Pad of the raced track, not of a cup; null: none. In a boss race on a custom track, this can be another track's pad.
const PlanPad* BoxPlan_PadOfTrack(const GameState& game);
bool BoxPlan_IsBossOnCustomTrack(const GameState& game);

// A track with too few places for its boxes gets no boxes at all. ofSeed: number of the seed's last box there, from 1; here: number of places for this track in
// the player's file of box places.
struct BoxMismatch {
    i32 ofSeed, here;
};
std::optional<BoxMismatch> BoxPlan_MismatchOn(i32 level, const PlanPad& pad);

struct BoxCensus {
    int planned = 0, ofSeed = 0, standing = 0, onCrates = 0;
};
void BoxPlan_Tell(const GameState& game, const BoxCensus& boxes);  // logs how many boxes stand on the track, or why there are none
