// Breaks every rule of a seed: each fault has a valid seed, one change, and the sentence with which the seed must be refused.
#pragma once
#include "tests/ap/contract/seed_maker.h"
#include <functional>

namespace seed {
struct Fault {
    const char* rule;  // the broken rule in a few words
    Switches (*base)();
    std::function<void(json& data)> spoil;  // changes the whole slot data
    std::string sentence;                   // the text after "content_plan: "
    bool renew = false;                     // the change adds or removes a feature, so the plan's list of features must be updated
};
using Faults = std::vector<Fault>;
// For changes to the plan itself.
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
Faults CommunityFaults();  // with the rows of community_rows.h

json Spoilt(const Fault& fault);  // returns the slot data with the fault

// Valid seeds to which the faults are added.
Switches Races();  // six tracks with every mode and check
Switches Cups();
Switches Arenas();
Switches Garages();   // retail bosses, Zyrox at the end
Switches Shuffled();  // drawn racers and tracks
Switches Boxes();     // boxes on picked spots
Switches Crates();    // boxes on a package's own crates
Switches Drawn();     // drawn requirements for the pads
Switches Vanilla();
Switches Stocked();  // every kind of item
Switches Shop();
Switches Pickups();
Switches Filled();  // packages with a fill
Switches Hits();

// Find a record in an array by its "id", and a check by its location.
json& Record(json& records, const std::string& id);
json& CheckAt(json& plan, i64 location);
json& CheckOf(json& plan, const std::string& kind);  // the first check of this kind
}  // namespace seed
