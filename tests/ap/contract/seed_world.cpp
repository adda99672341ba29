/*
 * Finds an item for each location of a made seed so that the seed can be played to its end. Place
 * makes up to 50 random attempts with one generator. Each attempt puts progress items where
 * Explore says the player can get without them, then adds the fillers and plays the result through
 * once more. Explore is the model of play: it opens races and collects checks until nothing new
 * turns up.
 */
#include "tests/ap/contract/seed_world.h"
#include <algorithm>
#include <random>
#include <stdexcept>

namespace seed {
namespace {
// Sum adds up all copies while Distinct counts each id once: three copies of one item give 3 and
// 1. OneOf tests its parts by recursion and needs `count` of them to hold.
bool holds(const Need& need, const Reach& reach) {
    const auto held = [&](i64 item) {
        const auto found = reach.held.find(item);
        return found == reach.held.end() ? 0 : found->second;
    };
    int count = 0;
    switch (need.kind) {
    case Need::Sum:
        for (const i64 item : need.ids) count += held(item);
        break;
    case Need::Distinct: count = int(std::ranges::count_if(need.ids, [&](i64 item) { return held(item) > 0; })); break;
    case Need::Places: count = int(std::ranges::count_if(need.ids, [&](i64 place) { return reach.locations.contains(place); })); break;
    case Need::OneOf: count = int(std::ranges::count_if(need.parts, [&](const Need& part) { return holds(part, reach); })); break;
    }
    return count >= need.count;
}
bool allHold(const std::vector<Need>& needs, const Reach& reach) {
    return std::ranges::all_of(needs, [&](const Need& need) { return holds(need, reach); });
}
}  // namespace

Reach Explore(const Made& seed, const Placement& items, std::map<i64, int> held) {
    Reach reach{.locations = {}, .held = std::move(held)};
    std::vector<char> open(seed.races.size());
    std::vector<const Check*> left;
    for (const Check& check : seed.checks) left.push_back(&check);
    // Starts one above the real size so that the first pass runs even without checks. The loop
    // ends after a pass that collects nothing.
    for (std::size_t before = left.size() + 1; before != left.size();) {
        before = left.size();
        bool bank = false;
        for (std::size_t i = 0; i < open.size(); ++i) {
            open[i] = open[i] || allHold(seed.races[i].needs, reach);
            bank = bank || (open[i] && seed.races[i].fruit);
        }
        std::erase_if(left, [&](const Check* check) {
            // A check without races belongs to the bank, which is there once any open race has
            // fruit. Otherwise one open race is enough, with `finish` holding the extra needs per
            // race in the same order as `races`.
            bool there = check->races.empty() && bank;
            for (std::size_t i = 0; i < check->races.size() && !there; ++i)
                there = open[std::size_t(check->races[i])] && (check->finish.empty() || allHold(check->finish[i], reach));
            if (!there || !allHold(check->needs, reach)) return false;
            reach.locations.insert(reach.locations.end(), check->location);
            // A collected item counts at once for the checks still to come in this pass; races are
            // tested again in the next one.
            if (const auto item = items.find(check->location); item != items.end()) ++reach.held[item->second];
            return true;
        });
        // Set anew in each pass. The last pass collects nothing, so its value fits the final
        // state.
        reach.goal = allHold(seed.goal, reach) && (bank || !seed.goalNeedsBank);
    }
    return reach;
}

static void collect(const std::vector<Need>& needs, std::set<i64>& items) {
    for (const Need& need : needs) {
        items.insert(need.ids.begin(), need.ids.end());
        // OneOf needs keep their ids in nested parts, hence the recursion.
        collect(need.parts, items);
    }
}
static std::set<i64> openers(const Made& seed) {  // ids that the requirements of races and checks name
    std::set<i64> items;
    for (const Race& race : seed.races) collect(race.needs, items);
    for (const Check& check : seed.checks) {
        collect(check.needs, items);
        for (const std::vector<Need>& needs : check.finish) collect(needs, items);
    }
    return items;
}

// Tries to give every location an item: fixed items first, then those that open something, fillers last. True: all locations and the goal can be reached.
static bool tryPlace(const Made& seed, std::mt19937& random, Placement& placement) {
    std::vector<i64> progress, filler;
    std::map<i64, int> held = seed.start;
    placement.clear();
    for (const Check& check : seed.checks)
        if (check.fixedItem) placement[check.location] = check.fixedItem;
    for (const Item& item : seed.pool) {
        (item.progress ? progress : filler).insert((item.progress ? progress : filler).end(), std::size_t(item.count), item.id);
        if (item.progress) held[item.id] += item.count;
    }
    std::shuffle(progress.begin(), progress.end(), random);
    std::shuffle(filler.begin(), filler.end(), random);
    const std::set<i64> first = openers(seed);
    // Items that open something go first, while the other progress items still count as held and
    // many locations are within reach. The partition is stable, so the shuffled order survives
    // within both parts.
    std::ranges::stable_partition(progress, [&](i64 item) { return first.contains(item); });
    for (const i64 item : progress) {
        // The item must not help to reach its own place. Items not yet placed stay in `held`;
        // those already placed count only once Explore collects them.
        --held[item];
        const Reach reach = Explore(seed, placement, held);
        std::vector<i64> plain, other;
        for (const Check& check : seed.checks)
            if (reach.locations.contains(check.location) && !placement.contains(check.location)) (check.plain ? plain : other).push_back(check.location);
        // Other locations are used only when no plain one is free and within reach.
        const std::vector<i64>& places = plain.empty() ? other : plain;
        if (places.empty()) return false;
        placement[places[random() % places.size()]] = item;
    }
    // The pool must have enough items for all checks without a fixed item, or the fillers run out
    // here.
    for (const Check& check : seed.checks)
        if (!placement.contains(check.location)) placement[check.location] = filler.back(), filler.pop_back();
    // The proof starts with nothing but the starting items, so the rest must be found by play.
    const Reach whole = Explore(seed, placement, seed.start);
    return whole.goal && whole.locations.size() == seed.checks.size();
}

Placement Place(const Made& seed, u32 random) {
    std::mt19937 dice(random);
    Placement placement;
    // The generator runs on between attempts, so each one shuffles differently.
    for (int attempt = 0; attempt < 50; ++attempt)
        if (tryPlace(seed, dice, placement)) return placement;
    throw std::runtime_error("no placement of the made seed can be played to its end");
}
}  // namespace seed
