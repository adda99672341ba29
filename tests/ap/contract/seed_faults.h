// Seeds that break one rule each: a fault is a valid seed, a change to it, and the sentence with which the program must refuse the changed seed.
#pragma once
#include "tests/ap/contract/seed_maker.h"
#include <functional>

namespace seed {
struct Fault {
    const char* rule;  // names the fault in the message of a failed test
    Switches (*base)();
    std::function<void(json& data)> spoil;  // puts the fault into a valid seed; `data`: the whole slot data
    std::string sentence;                   // the expected refusal, without "content_plan: "
    bool renew = false;  // true: the plan's list of required features is updated after the change, so that the program doesn't refuse the seed for this list
};
using Faults = std::vector<Fault>;
// A fault in the plan: `spoil` gets the plan, not the whole slot data.
Fault InPlan(const char* rule, Switches (*base)(), std::function<void(json& plan)> spoil, std::string sentence, bool renew = false);

Faults EnvelopeFaults();
Faults SectionFaults();
Faults PadFaults();
Faults TrackFaults();
Faults BoxFaults();
Faults BossFaults();
Faults ItemFaults();
Faults CheckFaults();
Faults PackageFaults();
Faults KitFaults();
Faults HitFaults();
Faults CommunityFaults();  // faults in seeds with tracks of the program's own lists; use them only while a `CommunityRows` exists, because it fills these lists

json Spoilt(const Fault& fault);

// Valid seeds to which faults are added.
Switches Races();  // six tracks, each with a Trophy Race, a VEK Challenge and a Relic Race
Switches Cups();
Switches Arenas();
Switches Garages();   // the original bosses; the goal requires a win against each of them
Switches Shuffled();  // bosses with randomly chosen racers and tracks
Switches Boxes();     // boxes on spots that the seed picks
Switches Crates();    // item boxes that replace weapon crates of custom tracks
Switches Drawn();     // randomly chosen requirements for the pads
Switches Vanilla();
Switches Stocked();  // many kinds of items, some of them at fixed locations
Switches Shop();
Switches Pickups();
Switches Filled();  // the seed adds crates to custom tracks without crates
Switches Hits();

// Find a record in an array by its "id", a check by its location, and the first check of a kind. They throw if there is none.
json& Record(json& records, const std::string& id);
json& CheckAt(json& plan, i64 location);
json& CheckOf(json& plan, const std::string& kind);
}  // namespace seed
