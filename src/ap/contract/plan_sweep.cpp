/*
 * Simulates how far a player can get, starting from the items held and the locations already
 * checked. Sweep alternates between opening races and collecting places, whose items may in turn
 * open more, until a round changes nothing. Items, checked locations and open races are only ever
 * added, so a place once reached stays reached. Predicates see this progress through m_world, and
 * the report is made after the last round.
 */
#include "ap/contract/plan_sweep.h"

#include "ap/contract/seed_state.h"
#include "core/id_table.h"
#include "core/ids/item.h"

#include <algorithm>

using namespace ids;

namespace {

class Sweep {
public:
    Sweep(const ContentPlanModel& model, const SweepOps& ops) : m_model(model), m_ops(ops), m_open(model.races.size()), m_places(model.places.size()) {
        // Only counts above zero are stored; held() reads a missing item as 0.
        for (const i64 item : model.trackedItems)
            if (const i32 count = ops.heldCount(item); count > 0) m_held[item] = count;
        for (std::size_t i = 0; i < m_places.size(); ++i) {
            const i64 location = model.places[i].location;
            m_places[i].isDeclared = ops.declared(location).has_value();
            // Locations that are already checked count as collected.
            if (ops.alreadyChecked(location)) collect(i);
        }
        m_world.held = [this](i64 item) { return held(item); };
        m_world.isChecked = [this](i64 location) { return m_checked.contains(location); };
    }

    void run() {
        // The single | runs both passes in every round; || would skip the places whenever a race
        // had opened. The loop must end, because each further round needs a newly opened race or
        // collected place and both are finite.
        while (openRaces() | collectPlaces()) {}
    }

    void report(SweepOutcome& outcome) const {
        for (std::size_t i = 0; i < m_places.size(); ++i) {
            if (!m_places[i].isDeclared) continue;
            ++outcome.declared;
            if (m_places[i].isCollected) {
                ++outcome.reachable;
                continue;
            }
            const i64 location = m_model.places[i].location;
            // The count stops when the array is full, but the callback still gets every location.
            // With 20 unreachable ones, unreachableCount is 16 and `declared` minus `reachable` is
            // 20.
            if (static_cast<std::size_t>(outcome.unreachableCount) < outcome.unreachable.size())
                outcome.unreachable[static_cast<std::size_t>(outcome.unreachableCount++)] = location;
            if (m_ops.reportUnreachable) m_ops.reportUnreachable(location);
        }
        outcome.keys = held(Items::id(Items::Key));
        outcome.goalReachable = holds(m_model.goal);
    }

private:
    struct Place {
        bool isDeclared = false, isCollected = false;
    };

    i32 held(i64 item) const {
        const auto found = m_held.find(item);
        return found == m_held.end() ? 0 : found->second;
    }
    bool holds(i32 node) const { return EvaluatePredicate(m_model.nodes, node, m_world); }
    void collect(std::size_t place) {
        m_places[place].isCollected = true;
        m_checked.insert(m_model.places[place].location);
    }

    bool openRaces() {
        bool more = false;
        for (std::size_t i = 0; i < m_open.size(); ++i) {
            const ModelRace& race = m_model.races[i];
            // any_of is false for an empty list, so a race without predecessors needs the separate
            // test.
            const bool first = race.afterOneOf.empty() || std::ranges::any_of(race.afterOneOf, m_world.isChecked);
            if (m_open[i] || !first || !std::ranges::all_of(race.needs, [this](i32 node) { return holds(node); })) continue;
            if (!canDrive(race.racer, race.boost, false)) continue;
            m_open[i] = more = true;
            m_world.bankOpen |= race.banksQuenna;
        }
        return more;
    }

    // An item counts as soon as its place is collected, so later places in the same pass can
    // already use it. Places that the seed doesn't declare are collected too: they give no item,
    // but predicates see them as checked.
    bool collectPlaces() {
        bool more = false;
        for (std::size_t i = 0; i < m_places.size(); ++i) {
            if (m_places[i].isCollected || !isReachable(m_model.places[i])) continue;
            collect(i);
            more = true;
            if (const auto item = m_ops.declared(m_model.places[i].location); item && *item > 0) ++m_held[*item];
        }
        return more;
    }

    // A shop place depends on the open bank instead of ways; `needs` apply to both sorts. A held
    // Mask lowers the boosts a way requires to 0 if the place allows it, but the way's stats are
    // still required.
    bool isReachable(const ModelPlace& place) const {
        const bool masked = place.maskHelps && held(Items::weapon(Weapon::Mask)) > 0;
        const auto leadsThere = [&](const ModelWay& way) {
            return m_open[static_cast<std::size_t>(way.race)] && (way.need < 0 || holds(way.need)) &&
                   canDrive(m_model.races[static_cast<std::size_t>(way.race)].racer, masked ? 0 : way.boost, way.stats);
        };
        return (place.isShop ? m_world.bankOpen : std::ranges::any_of(place.ways, leadsThere)) &&
               std::ranges::all_of(place.needs, [this](i32 node) { return holds(node); });
    }

    // Whether the racer (-1: any racer) is unlocked and has enough boosts and stats.
    bool canDrive(i32 racer, i32 boost, bool stats) const {
        const auto item = [&](ItemChain chain, i32 slot, CapabilityChain which) {
            // Any chain other than PerRacer gives the shared item, even Off, so callers must rule
            // out Off first.
            return chain == ItemChain::PerRacer ? Items::capability(RosterSlot(slot), which) : Items::id(Items::SharedCapability0 + static_cast<int>(which));
        };
        // A racer of -1 tries all slots, while 5 tries slot 5 alone. One and the same racer must
        // meet all conditions; boosts of one and stats of another don't add up.
        for (i32 slot = std::max(racer, 0); slot <= (racer < 0 ? CharacterCount - 1 : racer); ++slot) {
            if (m_model.racersAreItems && slot != m_model.startingRacer && held(Items::racer(RosterSlot(slot))) == 0) continue;
            if (m_model.boosts != ItemChain::Off && held(item(m_model.boosts, slot, CapabilityChain::Boost)) < boost) continue;
            const auto lacks = [&](CapabilityChain chain) { return held(item(m_model.stats, slot, chain)) == 0; };
            if (stats && m_model.stats != ItemChain::Off &&
                (lacks(CapabilityChain::TopSpeed) || lacks(CapabilityChain::Acceleration) || lacks(CapabilityChain::Turning)))
                continue;
            return true;
        }
        return false;
    }

    const ContentPlanModel& m_model;
    const SweepOps& m_ops;
    std::vector<u8> m_open;
    std::vector<Place> m_places;
    IdTable<i32> m_held;
    IdSet m_checked;
    // Its functions capture `this`, so a Sweep must not be copied or moved.
    PredicateWorld m_world;
};

}  // namespace

void SweepModel(const ContentPlanModel& model, const SweepOps& ops, SweepOutcome& outcome) {
    outcome = {};
    Sweep sweep(model, ops);
    sweep.run();
    sweep.report(outcome);
}

bool RunContentPlanSweep(const SweepOps& ops, SweepOutcome& outcome) {
    // Cleared before the test, so that results of an earlier call don't survive a return of false.
    outcome = {};
    if (!ContentPlan_IsActive() || !g_seed.model) return false;
    SweepModel(*g_seed.model, ops, outcome);
    return true;
}
