// Playing a made seed on paper: where items lie, and what can be reached with what is held.
#pragma once
#include "tests/ap/contract/seed_maker.h"
#include <set>

namespace seed {
using Placement = std::map<i64, i64>;  // item by location

struct Reach {
    std::set<i64> locations;
    std::map<i64, int> held;  // with everything found on the way
    bool goal = false;
};
// From what is held, collecting every item that can be reached until nothing new turns up.
Reach Explore(const Made& seed, const Placement& items, std::map<i64, int> held);

// Every location gets an item, and all of them and the goal can be reached from the seed's start. Throws when no such order is found.
Placement Place(const Made& seed, u32 random = 1);
}  // namespace seed
