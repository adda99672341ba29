// Adds the items of a test's seed, the racers that pads require, and what each race requires.
#include "tests/ap/contract/seed_draft.h"
#include <algorithm>

namespace seed {
using namespace ids;

// Lists the items in a fixed order, fillers first and the families last. makeRoom takes from the
// rows in this order, so moving a block can change which items the player starts with.
std::vector<Draft::Row> Draft::ledger() const {
    std::vector<Row> rows;
    const auto add = [&](i64 item, int base, Row::Use use) {
        rows.push_back({.item = item, .base = base, .extra = 0, .start = 0, .additional = 0, .selected = 0, .use = use});
    };
    const auto offset = [&](int offset, int base, Row::Use use) { add(Items::id(offset), base, use); };
    if (s.surfaces)
        for (int surface = 0; surface < 5; ++surface) offset(Items::Surface0 + surface, 1, Row::Filler);
    if (s.startQuenna) offset(Items::StartQuenna, s.startQuenna, Row::Filler);
    if (s.turboGrant) offset(Items::TurboGrant, 1, Row::Filler);
    if (s.kestraHelper) offset(Items::KestraHelper, 1, Row::Filler);
    if (s.spoilerItems) offset(Items::WarpPadPreview, 1, Row::Filler);
    if (s.spoilerItems && s.boxes && s.colourBoxes) offset(Items::ApBoxColours, 1, Row::Filler);
    const int boosts = s.blueFire ? 3 : 2;
    // Chain 0 follows `boost` with a base of 2 or 3, chains 1 to 3 follow `stats` with a base of
    // 4. Mode 1 adds one shared item per chain, mode 2 one per racer slot. With stats at 2 and
    // Zyrox kept, that makes 3 * 16 = 48 rows for the stats.
    for (int chain = 0; chain < 4; ++chain) {
        const int mode = chain ? s.stats : s.boost, base = chain ? 4 : boosts;
        if (mode == 1) offset(Items::SharedCapability0 + chain, base, Row::Progress);
        for (int slot = 0; mode == 2 && slot < 16; ++slot)
            if (RosterSlot(slot) != RosterSlot::Zyrox || !s.removeZyrox) add(Items::capability(RosterSlot(slot), CapabilityChain(chain)), base, Row::Progress);
    }
    for (int slot = 0; s.characterUnlocks && slot < 16; ++slot)
        if (const int racer = num(toCharacter(RosterSlot(slot))); racer != s.startingRacer && !(racer == 15 && s.removeZyrox))
            add(Items::racer(RosterSlot(slot)), 1, Row::Progress);
    for (int weapon = 0; s.itemsanity && weapon < 11; ++weapon) offset(Items::Weapon0 + weapon, 1, Row::Progress);
    for (const i64 letter : m_letterItems) add(letter, 1, Row::Progress);
    for (int family = 0; family < Families; ++family) {
        offset(family, m_base[std::size_t(family)], Row::Progress);
        Row& row = rows.back();
        row.extra = m_extra[std::size_t(family)];
        if (family == 0) row.additional = s.random % 5 == 3;
        // Selected copies are counted as locked in addItems and stay out of the pool, and makeRoom
        // doesn't move them to the start.
        if (family == Keys && s.fixedKeys) row.selected = row.base;
        // with fewer than four tracks, the first hub may have too few checks for the items that open the next one, so the player starts with two Keys
        if (family == Keys && !s.fixedKeys && s.tracks < 4) row.start = 2;
        if (family >= FirstGem && family < Keys && s.fixedGems) row.selected = row.base;
    }
    return rows;
}

// Returns the number of checks left for traps and Quenna. If it's too low, items move from the
// pool to the start, and each one frees a check. The target is 1 if there is a Zyrox check, plus,
// with an excluded shop, 5 per slot less the filler items in the pool: 10 slots and 12 such items
// need 50 - 12 = 38, or 39 with the Zyrox check. Rows stop at `selected`, so the result can stay
// below the target.
int Draft::makeRoom(int places) {
    int filler = places - s.fixedZyrox, spare = 0;
    for (const Row& row : m_rows) filler -= row.pool(), spare += row.use == Row::Filler ? row.pool() : 0;
    const int goal = m_zyroxCheck != 0;
    for (Row& row : m_rows)
        while (filler < goal + (s.shopExcluded ? std::max(0, 5 * s.shopSlots - spare) : 0) && row.pool() > row.selected) {
            ++row.start, ++filler;
            // While 5 * shopSlots is above `spare`, moving a filler item raises the target along
            // with `filler` and closes no gap; the Progress rows further down then have to.
            if (row.use == Row::Filler) --spare;
        }
    return filler;
}

// Needs the checks, pads and rules to be complete. makeRoom changes `start`, so it runs before the
// rows are written; made.start must be filled before addLocks reads it, and addNeeds comes last
// because it reads the locks.
void Draft::addItems() {
    m_rows = ledger();
    const int places = int(m_checks.size()), filler = makeRoom(places);
    json rows = json::array();
    int locked = s.fixedZyrox;
    for (const Row& row : m_rows) {
        const int remaining = row.pool() - row.selected;
        locked += row.selected;
        rows.push_back({{"item", row.item},
                        {"base", row.base},
                        {"extra", row.extra},
                        {"start_from_pool", row.start},
                        {"start_additional", row.additional},
                        {"locked_selected", row.selected},
                        {"remaining", remaining},
                        {"receipt_cap", row.base + row.extra + row.additional},
                        {"requirement_ceiling", row.base}});
        if (remaining) made.pool.push_back({row.item, remaining, row.use == Row::Progress});
        if (row.start + row.additional) made.start[row.item] = row.start + row.additional;
    }
    // Rounds down: 7 fillers at 40 percent give 280 / 100 = 2 traps, and the other 5 become
    // Quenna3.
    const int traps = filler * s.traps / 100;
    m_plan["items"] = {{"rows", rows}, {"coded_checks", places}, {"locked_checks", locked}, {"filler_count", filler}, {"trap_count", traps}};
    for (int trap = 0; trap < traps; ++trap) made.pool.push_back({Trap::item(trap % Trap::Count), 1, false});
    if (filler > traps) made.pool.push_back({Items::id(Items::Quenna3), filler - traps, false});
    if (s.characterUnlocks) addLocks();
    addNeeds();
}

// Lets some pads that are closed at the start require a racer.
void Draft::addLocks() {
    const bool drawn = s.padRules != PadRules::None && s.padRules != PadRules::Manual;
    // Under vanilla rules each pad counts as open, so none gets a lock. Otherwise a pad that asks
    // for Keys counts as closed even if the player starts with some, and a stage 1 rule is met
    // when the starting items add up to its count.
    const auto opensAtStart = [&](const Pad& pad) {
        if (drawn && (s.padRules == PadRules::Vanilla || pad.physical == 3 || pad.physical == 6 || pad.physical == 8 || pad.physical == 9)) return true;
        if (pad.keys) return false;
        if (pad.stage1.empty()) return true;
        const json& rule = m_rules[pad.stage1];
        int held = 0;
        for (const json& item : rule.contains("items") ? rule["items"] : json::array({rule["item"]})) held += made.start[item];
        return held >= rule["count"];
    };
    int locks = s.racerLocks, racer = int(s.random) % 16;
    for (Pad& pad : m_pads) {
        // The countdown stands last, so pads that are skipped for other reasons don't use up a
        // lock.
        if (pad.entry.is_null() || opensAtStart(pad) || locks-- <= 0) continue;
        // Moves on at least once, so one lock differs from the next: after racer 2, with 3 as the
        // starting racer, comes 4.
        do racer = (racer + 1) % 16;
        while (racer == s.startingRacer || (racer == 15 && s.removeZyrox));
        pad.lock = racer;
    }
}

// Turns a rule into a flat list of needs that all apply. Terms are resolved recursively; for `any`
// they become the parts of a single OneOf need. Another op without terms gives an empty list,
// which requires nothing.
std::vector<Need> Draft::needs(const json& predicate) const {
    const std::string op = predicate["op"];
    const int count = predicate.value("count", 0);
    if (op == "count") return {{.kind = Need::Sum, .ids = {predicate["item"]}, .count = count}};
    if (op == "sum") return {{.kind = Need::Sum, .ids = predicate["items"], .count = count}};
    if (op == "distinct") return {{.kind = Need::Distinct, .ids = predicate["items"], .count = count}};
    if (op == "checked") return {{.kind = Need::Places, .ids = predicate["locations"], .count = count}};
    std::vector<Need> all;
    if (predicate.contains("terms"))
        for (const json& term : predicate["terms"])
            for (const Need& need : needs(term)) all.push_back(need);
    return op == "any" ? std::vector<Need>{{.kind = Need::OneOf, .ids = {}, .count = 1, .parts = all}} : all;
}

// Collects what each race requires: Keys for its hub, the requirements of its pad or garage, and a racer. `addBoosts` adds boosts.
void Draft::addNeeds() {
    for (Race& race : made.races) {
        const auto add = [&](const std::string& rule) {
            for (const Need& need : rule.empty() ? std::vector<Need>{} : needs(m_rules[rule])) race.needs.push_back(need);
        };
        // A pad that isn't in m_pads is a garage, and the last digit of its id is its number:
        // garage:3 gives 3.
        const auto pad = std::ranges::find(m_pads, race.pad, &Pad::id);
        const int garage = pad == m_pads.end() ? race.pad.back() - '0' : 0, keys = pad == m_pads.end() ? garageKeys(garage) : pad->keys;
        if (keys) race.needs.push_back({.kind = Need::Sum, .ids = {KeyItem}, .count = keys});
        if (pad == m_pads.end()) {
            add(m_bossRules[std::size_t(garage + (race.encounter.back() == '1'))]);
            continue;
        }
        add(pad->stage1);
        if (race.mode != pad->modes[0]) add(pad->stage2);
        // The lock holds a character number, but racer items go by slot.
        if (pad->lock >= 0) race.needs.push_back({.kind = Need::Sum, .ids = {Items::racer(toSlot(CharacterId(pad->lock)))}, .count = 1});
    }
}
}  // namespace seed
