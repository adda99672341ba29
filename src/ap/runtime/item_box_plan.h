// Which boxes a seed has for the track that is raced, and where they stand: on spots that the seed has picked, in the places of a custom track's crates,
// or where the program has them on the tracks of the disc.
#pragma once
#include "game/engine/math_types.h"
#include <optional>
#include <vector>

struct GameState;
struct Instance;
struct PlanPad;

struct PlannedBox {
    i32 number;  // from 0
    i64 location;
    SVec3 position;  // on the ground
    i16 angle;
    Instance* crate = nullptr;  // that gives way to it
};
std::vector<PlannedBox> BoxPlan_OfRace(const GameState& game);  // also those that are checked
std::vector<PlannedBox> BoxPlan_OnCrates(const GameState& game, const PlanPad& pad);
void BoxPlan_OnLevelLoaded(const GameState& game);         // reads what would hold up a frame
bool BoxPlan_DiffersFromSeed();                            // some track of the disc has fewer places than the seed counts boxes there
const PlanPad* BoxPlan_PadOfTrack(const GameState& game);  // on which the track stands alone; null none
bool BoxPlan_IsBossOnCustomTrack(const GameState& game);   // whose places nobody knows

// Some boxes of the seed would have no place, so nobody knows which ones its numbers mean: none stands there.
struct BoxMismatch {
    i32 ofSeed, here;
};
std::optional<BoxMismatch> BoxPlan_MismatchOn(i32 level, const PlanPad& pad);

struct BoxCensus {
    int planned = 0, ofSeed = 0, standing = 0, onCrates = 0;
};
void BoxPlan_Tell(const GameState& game, const BoxCensus& boxes);  // the log
