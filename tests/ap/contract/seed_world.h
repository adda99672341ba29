// Plays a test's seed without the game: places the items and finds out what can be reached.
#pragma once
#include "tests/ap/contract/seed_maker.h"
#include <set>

namespace seed {
using Placement = std::map<i64, i64>;  // location to item

struct Reach {
    std::set<i64> locations;
    std::map<i64, int> held;  // items held at the start, and all that were found at the `locations`
    bool goal = false;
};
// Starts with the held items and collects every reachable item until no more can be found.
Reach Explore(const Made& seed, const Placement& items, std::map<i64, int> held);

// Puts an item at every location so that all locations and the goal can be reached from the seed's start. Throws if no such arrangement is found.
Placement Place(const Made& seed, u32 random = 1);
}  // namespace seed
