// Adds requirements for boosts to a test's seed, for example to finish certain tracks.
#include "tests/ap/contract/seed_draft.h"
#include <algorithm>

namespace seed {
using namespace ids;

namespace {
bool isOnTheWay(const std::string& award) {  // in races with laps: true if the award can be earned without a complete lap
    constexpr std::array starts{"box", "pickup", "letter_", "quenna", "held_", "use", "hit"};
    return std::ranges::any_of(starts, [&](const char* start) { return award.starts_with(start); });
}
}  // namespace

int Draft::boostsOver(const Track& track) const {
    constexpr int Full = 2;
    if (track.package >= 0) return m_packages[std::size_t(track.package)]["capabilities"]["super_turbo_pads"] ? Full : 0;
    const bool hardLogic = s.random % 3 == 2;
    return track.level < 0 || track.level == Level::BalloonHighway || track.level == Level::MalgrimKeep || (track.level == Level::ZyroxOutpost && !hardLogic)
               ? Full
               : 0;
}

// Returns how many boosts a player needs to start a race, or to finish it if `withFinish` is set. A leg of a cup starts only after all earlier legs were
// finished.
int Draft::boostsFor(const Race& race, bool withFinish) const {
    if (race.leg.empty() && !withFinish) return 0;
    int most = 0;
    for (const Race& other : made.races) {
        if (other.entry != race.entry || other.track < 0) continue;
        const bool last = !race.leg.empty() && other.leg == race.leg;
        if (!last || withFinish) most = std::max(most, boostsOver(m_tracks[std::size_t(other.track)]));
        if (last) break;
    }
    return most;
}

// Returns the requirement of `count` boosts for a racer who may drive this race.
std::vector<Need> Draft::boosts(int count, const Race& race) const {
    if (!count) return {};
    const auto pad = std::ranges::find(m_pads, race.pad, &Pad::id);
    const int lock = pad == m_pads.end() || pad->lock < 0 ? -1 : num(toSlot(CharacterId(pad->lock)));
    Need need{.kind = Need::Sum, .ids = {Items::id(Items::SharedCapability0)}, .count = count};
    if (s.boost == 2) {
        need = {.kind = Need::OneOf, .ids = {}, .count = 1};
        for (int slot = std::max(lock, 0); slot <= (lock < 0 ? 15 : lock); ++slot) {
            const Need own{.kind = Need::Sum, .ids = {Items::capability(RosterSlot(slot), CapabilityChain::Boost)}, .count = count},
                racer{.kind = Need::Sum, .ids = {Items::racer(RosterSlot(slot))}, .count = 1};
            const bool isThere = !s.characterUnlocks || RosterSlot(slot) == toSlot(CharacterId(s.startingRacer));
            need.parts.push_back(isThere ? own : Need{.kind = Need::OneOf, .ids = {}, .count = 2, .parts = {own, racer}});
        }
    }
    need.term = {"cap", count, lock};
    return {need};
}

std::vector<Need> Draft::boostsOfCheck(const json& check, const json& route, const Race& race) const {
    const bool marked = check.contains("boost");
    if (check.contains("boost_with_mask")) {  // crates can give the Mask from the start, unless weapons are items of the seed
        if (!s.itemsanity) return {};
        const Need mask{.kind = Need::Sum, .ids = {Items::weapon(Weapon::Mask)}, .count = 1};
        if (!marked) return {mask};
        return {{.kind = Need::OneOf, .ids = {}, .count = 1, .parts = {mask, boosts(check["boost"], race)[0]}}};
    }
    if (marked) return boosts(check["boost"], race);
    const i64 location = check["location"];
    // the checks for using a Turbo, which has no effect on a kart without boosts
    if (location == Loc::itemsanity(1, false) || location == Loc::itemsanity(1, true)) return boosts(1, race);
    return isOnTheWay(route["award"]) ? std::vector<Need>{} : boosts(boostsFor(race, true), race);
}

void Draft::addBoosts() {
    if (!s.boost) return;
    for (Race& race : made.races) {
        // The other races of a pad open after a win in its first race, so they also require the boosts for a finish on this track.
        const auto pad = std::ranges::find(m_pads, race.pad, &Pad::id);
        const bool afterFirst = pad != m_pads.end() && race.mode != pad->modes[0];
        for (const Need& need : boosts(boostsFor(race, afterFirst), race)) race.needs.push_back(need);
    }
    for (std::size_t i = 0; i < made.checks.size(); ++i) {
        Check& check = made.checks[i];
        for (std::size_t way = 0; way < check.races.size(); ++way) {
            check.finish.push_back(boostsOfCheck(m_checks[i], m_checks[i]["routes"][way], made.races[std::size_t(check.races[way])]));
            if (!check.finish.back().empty()) check.plain = false;
        }
    }
}
}  // namespace seed
