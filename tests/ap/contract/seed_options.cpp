// Adds to a test's seed the slot data besides the plan, for example options and logic.
#include "tests/ap/contract/seed_draft.h"
#include <algorithm>

namespace seed {
using namespace ids;

namespace {
// The position in this list is the trap's number, which `addOptions` uses as the index. The
// assertion below catches a missing or surplus name but not two that have changed places.
constexpr std::array TrapKeys{"icy",         "lowgrav",    "usf",       "boost",          "fp",          "quenna",         "flatten",        "reroll",
                              "use",         "empty",      "weakened",  "blocker",        "wireframe",   "nitro",          "reverse",        "potion",
                              "upside",      "mirror",     "warpball",  "democam",        "clocked_out", "reverse_camera", "always_jumping", "no_drifting",
                              "rival_surge", "mud_season", "limp_mode", "stuck_steering", "quenna_leak"};
static_assert(TrapKeys.size() == Trap::Count);

// 5 and 16 have no common factor, so the steps reach each racer once before they repeat; a step of
// 4 would not. `turn` only shifts the start: turn 1 gives 1, 6, 11, 0, 5 and so on.
json order(int turn) {  // the order of rivals on a track or in a cup: a permutation of the sixteen racers
    json racers = json::array();
    for (int i = 0; i < 16; ++i) racers.push_back((i * 5 + turn) % 16);
    return {{"order", racers}};
}
}  // namespace

// Reads the plan's "required_features", `m_entries` and, for Hit Character, `made.checks`, so
// these must be complete before the call.
void Draft::addOptions() {
    const json& plan = made.plan();
    const bool filled = std::ranges::count(plan["required_features"], "track_fill_v1") > 0,
               arenas = std::ranges::count(m_entries, "crystal", [](const json&entry) { return std::string(entry["kind"]); }) > 0;
    // The number is written twice, here in the options and below in the slot data itself, and both
    // must come from this one value.
    const int schema = filled ? 19 : 18;
    json options = {{"schema_version", schema},
                    {"world_version", "0.3.0"},
                    {"content_plan", true},
                    {"goal", -1},
                    {"goal_zyrox", s.bosses ? s.bosses->zyroxGoal : 3},
                    {"goal_bosses", s.bosses ? s.bosses->required : 0},
                    {"goal_gems", s.goalGems},
                    {"starting_character", s.startingRacer},
                    {"character_unlocks", s.characterUnlocks},
                    {"progressive_boost", s.boost},
                    {"progressive_stats", s.stats},
                    {"hit_character", s.hitCharacter},
                    {"death_link", int(s.random % 5)},
                    {"deathlink_amnesty", 1 + int(s.random % 30)}};
    // The rest of `random` decides which optional members a seed has, so seeds with and without
    // them occur. With `random` 6 and no stat items, a seed gets both this group and the player's
    // own stats below; with 7 it gets neither.
    if (s.random % 2 == 0)
        options.update({{"death_link_send", 7},
                        {"warp_pad_item_display", 1},
                        {"ap_item_type_colors", false},
                        {"relic_progression", {{"Sapphire Relic", true}, {"Gold Relic", false}, {"Platinum Relic", true}}}});
    if (s.stats)
        options.update({{"stat_source", 1}, {"stat_owner", s.stats}, {"stat_editing_allowed", false}});
    else if (s.random % 3 == 0)
        options.update({{"stat_source", 2}, {"stat_owner", 1}, {"stat_editing_allowed", true}, {"starting_stat_class", 4}, {"pip_stats", 1}});
    if (s.boxes) options.update({{"box_locations", true}, {"color_boxes_by_item", s.colourBoxes}});
    // A count of 15 is left unsaid, so there are also seeds with boxes whose options don't name a
    // number.
    if (s.boxes && s.boxes != 15) options["item_box_count"] = s.boxes;
    if (arenas) {
        const bool arcade = std::ranges::count(plan["required_features"], "arcade_crystals_v1") > 0;
        options.update({{"include_battle_arenas", true}, {"include_arcade_arenas", arcade}, {"crystalsanity", s.crystalPickups}});
    }
    if (s.spoilerItems) options["spoiler_items"] = true;
    made.slotData["schema_version"] = schema;
    made.slotData["vek_options"] = options;
    if (s.hitCharacter) made.slotData["hit_character_encounters"] = hitBlock();
    // What follows belongs to the trap identities alone. Options for other seeds must be added
    // above this return.
    if (!s.trapIdentities) return;
    json& traps = made.slotData["trap_identities"] = {{"version", 1}, {"items", json::object()}};
    for (int trap = 0; trap < Trap::Count; ++trap) traps["items"][std::to_string(Trap::item(trap))] = TrapKeys[std::size_t(trap)];
}

// Gives the racer for each of six places: 0-3 are the garages, 4 and 5 the two races against
// Zyrox. With shuffled opponents the fifth seat is repeated, so both of those races have the same
// opponent, and `m_seats` must hold five racers. If the seed has neither race, these places get
// racer 15, as they do without the shuffle.
std::vector<int> Draft::bossRoster() const {
    if (!s.bosses || !s.bosses->opponentShuffle) return {10, 9, 11, 8, 15, 15};
    std::vector<int> roster = m_seats;
    roster.push_back(m_seats[4]);
    if (s.bosses->zyroxGoal == 3) roster[4] = roster[5] = 15;
    return roster;
}

// Finds what unlocks a guest: wins against the bosses that this racer plays, else wins on two
// tracks for racers 12 to 14. `racer` must be 8 to 15, because the number of Keys is looked up at
// `racer - 8`.
Draft::Guest Draft::guest(int racer) const {
    constexpr std::array fallback{4, 2, 1, 3, 3, 2, 1, 4};
    static const std::map<int, std::vector<i64>> tracks{
        {12, {Loc::trophy(16), Loc::trophy(17)}}, {13, {Loc::trophy(8), Loc::trophy(10)}}, {14, {Loc::trophy(0), Loc::trophy(3)}}};
    const std::vector<int> roster = bossRoster();
    Guest guest{};
    // A racer may sit in several places. In the roster without shuffle, racer 15 has places 4 and
    // 5 and so gets two wins, while racer 10 gets only that of garage 0.
    for (int boss = 0; boss < 6; ++boss)
        if (roster[std::size_t(boss)] == racer) guest.wins.push_back(Loc::boss(boss));
    guest.byTrack = guest.wins.empty() && tracks.contains(racer);
    if (guest.byTrack) guest.wins = tracks.at(racer);
    // If the seed has none of these wins as a check, a number of Keys is given as well. Racer 13
    // without a check at Trophy 8 or 10 gets 2, for example. One win in the plan is enough to
    // leave the Keys at 0, and a racer without wins gets none either.
    const bool inPlan = std::ranges::any_of(made.checks, [&](const Check& check) { return std::ranges::count(guest.wins, check.location) > 0; });
    if (!guest.wins.empty() && !inPlan) guest.keys = fallback[std::size_t(racer - 8)];
    return guest;
}

// The data for Hit Character: orders of rivals, the bosses, and the wins that unlock each of the eight guests.
json Draft::hitBlock() const {
    const std::vector<int> roster = bossRoster();
    json block = {{"schema", 3},
                  {"policy", {{"seed", s.random}, {"self_character", "never_seat_player"}, {"draw", "unhit_first_rotation"}, {"max_guests", 3}}}};
    for (int racer = 0; racer < 16; ++racer) block["locations"][std::to_string(racer)] = Loc::hitCharacter(CharacterId(racer));
    for (int track = 0; track < 18; ++track) block["tracks"][std::to_string(track)] = order(track);
    for (int cup = 100; cup < 105; ++cup) block["cups"][std::to_string(cup)] = order(cup);
    // "entry/cup:" has ten characters, so the rest of the id becomes the name. The length of the
    // id serves as the turn: "entry/cup:abc" is stored as "abc" with the order of turn 13. Without
    // such entries the block has no "content_cups".
    for (const json& entry : m_entries)
        if (const std::string id = entry["id"]; id.starts_with("entry/cup:")) block["content_cups"][id.substr(10)] = order(int(id.size()));
    for (int boss = 0; boss < 6; ++boss) block["bosses"][std::to_string(Loc::boss(boss))] = roster[std::size_t(boss)];

    for (int racer = 8; racer < 16; ++racer) {
        const Guest one = guest(racer);
        json& trigger = block["unlock_triggers"][std::to_string(racer)] = {{"kind", one.byTrack ? "track" : "boss"}, {"any_of", one.wins}};
        // 0 means that no Keys are needed as a substitute, and then the member is left out rather
        // than written as 0.
        if (one.keys) trigger["fallback_keys"] = one.keys;
    }
    return block;
}

// Turns one requirement into an array that begins with its operator. A ready-made `term` goes
// first, so a check can state its requirement in another form.
json Draft::term(const Need& need) const {
    if (!need.term.is_null()) return need.term;
    if (need.kind == Need::OneOf) {
        json any = {"any"};
        for (const Need& part : need.parts) any.push_back(term(part));
        return any;
    }
    if (need.kind == Need::Places) return {"bosses", need.count};
    // The kinds handled above return before `ids` is read; from here on it must hold at least one
    // item. `family` is the item's distance from the first item number.
    const i64 item = need.ids[0], family = item - Items::id(0);
    // The short forms below count copies of a single item, so different items, or several kinds
    // added up, need the list of ids.
    if (need.kind == Need::Distinct || need.ids.size() > 1) return {"items", need.kind == Need::Sum ? "sum" : "distinct", need.count, need.ids};
    if (family == 0) return {"req", RequirementKind::Trophies, need.count, -1};
    if (family == Keys) return {"req", RequirementKind::Keys, need.count, -1};
    if (family > 0 && family < Keys) {
        // `token` is true for relics as well, so the choices below must ask for `relic` first.
        // Subtracting the first member of the group leaves an index from 0, so the first Token
        // colour is written as 0.
        const bool relic = family < FirstToken, token = family < FirstGem;
        return {"req",
                relic   ? RequirementKind::RelicTier
                : token ? RequirementKind::TokenColour
                        : RequirementKind::GemColour,
                need.count,
                family - (relic   ? FirstRelic
                          : token ? FirstToken
                                  : FirstGem)};
    }
    // This form has no place for `need.count`; it names just the racer, 0 to 15.
    if (family >= Items::Racer0 && family < Items::Racer0 + 16) return {"cap", 0, family - Items::Racer0};
    return {"items", "sum", need.count, need.ids};
}

json Draft::terms(const std::vector<Need>& needs) const {
    if (needs.empty()) return true;
    if (needs.size() == 1) return term(needs[0]);
    json all = {"all"};
    for (const Need& need : needs) all.push_back(term(need));
    return all;
}

// Writes the seed's own logic. Its regions say what the races of a check require: at least one of these races must be open. Checks with the same requirements
// share a region.
void Draft::addLogic() {
    constexpr std::array<const char*, 3> tiers{"sapphire", "gold", "platinum"};
    std::map<std::string, int> regions;
    // The json library takes a braced list as an object only if its elements are pairs that begin
    // with a text. "families" holds pairs of numbers and therefore becomes a list of lists.
    json block = {
        {"version", 2},
        {"families", {{Items::weapon(Weapon::Bomb), Items::weapon(Weapon::Bomb3)}, {Items::weapon(Weapon::Missile), Items::weapon(Weapon::Missile3)}}},
        {"regions", json::array()},
        {"checks", json::object()},
        {"start", json::object()}};
    for (std::size_t i = 0; i < made.checks.size(); ++i) {
        // The index `i` is also used for `m_checks`, so both lists must have the same order.
        const Check& check = made.checks[i];
        json region = {"any"};
        for (std::size_t r = 0; r < check.races.size(); ++r) {
            // This is a copy, because the requirements for finishing are appended to it and other
            // checks use the same race.
            std::vector<Need> needs = made.races[std::size_t(check.races[r])].needs;
            if (!check.finish.empty()) needs.insert(needs.end(), check.finish[r].begin(), check.finish[r].end());
            if (const json way = terms(needs); !std::ranges::count(region, way)) region.push_back(way);
        }
        // The first element is "any", so a size of 2 means a single way, which is written without
        // the wrapper. Two races with equal requirements also end up here, since a repeated way
        // isn't added. Shop slots have no races and are always open.
        region = check.races.empty() ? json(true) : region.size() == 2 ? json(region[1]) : region;
        // The number of regions is taken before the insertion, so a new region gets the index at
        // which it is then appended. A known one keeps its old index and isn't written again.
        const auto [known, fresh] = regions.emplace(region.dump(), int(regions.size()));
        if (fresh) block["regions"].push_back(region);
        std::string kind = "hint";
        if (check.kind == "trophy" || check.kind == "vek" || check.kind == "crystal") kind = check.kind;
        if (check.kind == "relic")
            for (const char* const tier : tiers)
                if (m_checks[i]["routes"][0]["award"] == tier) kind = tier;
        // These tests come last so that the location decides over the kind set above. Location
        // `boss(2)` gives "boss", `boss(4)` "zyrox" and `boss(5)` "zyrox_final".
        if (check.location >= Loc::boss(0) && check.location <= Loc::boss(5))
            kind = check.location < Loc::boss(4) ? "boss" : check.location == Loc::boss(4) ? "zyrox" : "zyrox_final";
        if (check.location >= Loc::gemCup(0) && check.location <= Loc::gemCup(4)) kind = "gem";
        block["checks"][std::to_string(check.location)] = {{"kind", kind}, {"region", known->second}, {"rule", terms(check.needs)}};
    }
    for (const auto& [item, count] : made.start) block["start"][std::to_string(item)] = count;
    made.slotData["win_logic"] = block;
}
}  // namespace seed
