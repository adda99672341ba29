/*
 * Reads the block about hit characters from a seed's slot data, or refuses the seed.
 * `ContentPlan_ReadHitCharacterBlock` first makes sure that the option and the block agree;
 * `BlockReader` then checks the members one by one and gathers the results in `m_options`, which
 * it hands over only after the last check. Locations, unlock wins, fallback keys and bosses are no
 * free choice: they must equal values derived here from the ids and the roster. The seed number
 * and the orders of rivals are taken from the block.
 */
#include "ap/contract/hit_character.h"

#include "ap/contract/plan_texts.h"
#include "core/ids/location.h"
#include "core/ids/pad_number.h"

#include <algorithm>
#include <cstdarg>

namespace Loc = ids::Loc;
using Options = HitCharacterOptions;

// Computed at compile time, so it can be used even while other static objects are being set up.
constinit const HitRoster RetailRoster = [] {
    HitRoster roster{};
    std::ranges::transform(ids::CharacterOfBoss, roster.characters.begin(), [](ids::CharacterId boss) { return num(boss); });
    return roster;
}();

namespace {

// The members that a block must have. "content_cups" is optional and therefore not listed; `read`
// leaves it out of the count.
constexpr const char* Members[] = {"schema", "locations", "policy", "tracks", "cups", "unlock_triggers", "bosses"};
// By guest, counted from the first one: character 8 needs 4 Keys, character 10 needs 1.
constexpr std::array<i32, Options::Guests> FallbackKeys{4, 2, 1, 3, 3, 2, 1, 4};
constexpr i32 OldestSchema = 16;

// Callers go on as if the condition held, so a failure must leave by an exception. The arguments
// are evaluated even if the condition holds. The attribute lets the compiler compare them with the
// format.
[[gnu::format(printf, 2, 3)]] void require(bool holds, const char* format, ...) {
    if (holds) return;
    char sentence[256];
    std::va_list args;
    va_start(args, format);
    std::vsnprintf(sentence, sizeof sentence, format, args);
    // Has to come before the refusal, which doesn't return. A sentence longer than 255 characters
    // has been cut off by `vsnprintf`.
    va_end(args);
    ContentPlan_Refuse(sentence);
}

// An absent or unsuitable value gives the fallback. Callers choose one that their own next test
// refuses, such as 16 for a racer or 0 for a location, so they need no separate error path.
i64 integerOr(const Json* value, i64 fallback) {
    i64 number = fallback;
    if (value) ContentPlan_ReadIntInRange(*value, 0, UINT32_MAX, number);
    return number;
}

// Trophy Races whose checks unlock this guest (characters 8 to 15 are guests). Empty for guests who are bosses in the original game.
std::vector<i64> trackWins(i32 guest) {
    switch (ids::CharacterId(guest)) {
    case ids::CharacterId::Tickard: return {Loc::trophy(16), Loc::trophy(17)};
    case ids::CharacterId::PipFlipper: return {Loc::trophy(8), Loc::trophy(10)};
    case ids::CharacterId::FakeDax: return {Loc::trophy(0), Loc::trophy(3)};
    default: return {};
    }
}

// Builds the list of wins that the block must state for this guest. Being a boss in the roster
// comes first: a guest with track wins who is drawn as a boss is unlocked by the boss race
// instead. A guest who has neither gets an empty list, and `byTrack` stays false.
Options::Unlock approvedUnlock(i32 guest, const HitRoster& roster) {
    Options::Unlock unlock;
    for (int encounter = 0; encounter < Options::Encounters; ++encounter)
        if (roster.characters[static_cast<std::size_t>(encounter)] == guest) unlock.wins.push_back(Loc::boss(encounter));
    if (!unlock.wins.empty()) return unlock;
    unlock.wins = trackWins(guest);
    unlock.byTrack = !unlock.wins.empty();
    return unlock;
}

bool readOrder(const Json& value, Options::Order& order) {
    const Json* list = ContentPlan_Member(value, "order");
    if (!list || !list->is_array() || list->size() != order.size()) return false;
    // One bit for each racer already listed. As the list has a fixed length, entries in range
    // without a repeat make it a permutation.
    u32 seen = 0;
    for (std::size_t i = 0; i < order.size(); ++i) {
        const i64 racer = integerOr(&(*list)[i], Options::Racers);
        // The range must be tested before the shift: `integerOr` lets through numbers up to
        // UINT32_MAX, and shifting a u32 by 32 or more is undefined.
        if (racer >= Options::Racers || seen >> racer & 1) return false;
        seen |= 1u << racer;
        order[i] = static_cast<i32>(racer);
    }
    return true;
}

// Rules for a JSON object that gives an order of rivals for each track or cup. Its members are named by numbers from `lowest` to `highest`.
struct NumberedOrders {
    // `badKey` is a whole printf format with one %s for the key; `name` is only put into the
    // message about a bad order.
    const char *name, *badKey;
    i32 lowest, highest;
};
// Calls `store` once for each member, after both its key and its order have passed. Callers check
// the number of members themselves.
template <class Store> void readOrders(const Json& object, const NumberedOrders& rules, Store store) {
    for (const auto& [key, value] : object.items()) {
        i32 number = 0;
        Options::Order order;
        require(ContentPlan_ParseKeyNumber(key, rules.lowest, rules.highest, number), rules.badKey, key.c_str());
        require(readOrder(value, order), "%s[%d] is not {order: a permutation of 0..15}", rules.name, number);
        store(number, order);
    }
}

// Meant for a single `read`, which moves the options out. It keeps references to the block and the
// roster, so both must outlive it.
class BlockReader {
public:
    BlockReader(const Json& block, const HitRoster& roster) : m_block(block), m_roster(roster) {}

    Options read() {
        require(!m_block.is_null(), "hit_character_encounters is null");
        require(m_block.is_object(), "hit_character_encounters is not an object");
        // `contains` counts as 1 if true: a block with "content_cups" has 8 members, and 7 are
        // left to compare.
        const std::size_t members = m_block.size() - m_block.contains("content_cups");
        require(members == std::size(Members), "hit_character_encounters has %d keys, expected 7", static_cast<int>(members));
        // With the count right, finding each name also proves that there is no unknown member. It
        // must happen before the `m_block[...]` below, because a const Json object must not be
        // indexed with an absent key.
        for (const char* name : Members) require(m_block.contains(name), "hit_character_encounters is missing '%s'", name);
        // Has to be known before `readUnlocks`, which accepts "fallback_keys" only in schema 3.
        m_options.schema = static_cast<i32>(integerOr(&m_block["schema"], 0));
        require(m_options.schema == 2 || m_options.schema == 3, "hit_character_encounters.schema is not a known block schema (%d or %d)", 2, 3);
        checkLocations(m_block["locations"]);
        readPolicy(m_block["policy"]);
        readTracksAndCups();
        readUnlocks(m_block["unlock_triggers"]);
        readBosses(m_block["bosses"]);
        m_options.present = true;
        return std::move(m_options);
    }

private:
    // Stores nothing: the block must merely repeat the location that `Loc::hitCharacter` gives for
    // each racer.
    static void checkLocations(const Json& locations) {
        require(locations.is_object() && locations.size() == Options::Racers, "locations must map exactly %d engine ids", Options::Racers);
        for (const auto& [key, value] : locations.items()) {
            i32 racer = 0;
            require(ContentPlan_ParseKeyNumber(key, 0, Options::Racers - 1, racer), "locations key '%s' is not a distinct canonical engine id", key.c_str());
            const i64 location = Loc::hitCharacter(ids::CharacterId(racer));
            // The type is tested too, because Json treats 5 and 5.0 as equal.
            require(value.is_number_integer() && value == location, "locations[%d] is not the canonical code %ld", racer, static_cast<long>(location));
        }
    }

    void readPolicy(const Json& policy) {
        const bool isWhole = policy.is_object() && policy.size() == 4 && policy.contains("seed") && policy.contains("self_character") &&
                             policy.contains("draw") && policy.contains("max_guests");
        require(isWhole, "policy must have exactly seed, self_character, draw and max_guests");
        i64 seed = 0;
        require(ContentPlan_ReadIntInRange(policy["seed"], 0, UINT32_MAX, seed), "policy.seed is not a uint32 integer");
        m_options.seed = static_cast<u32>(seed);
        // From here on the policy only confirms fixed rules; of its four members, just the seed is
        // kept.
        require(policy["self_character"] == "never_seat_player", "policy.self_character is not never_seat_player");
        require(policy["draw"] == "unhit_first_rotation", "policy.draw is not unhit_first_rotation");
        require(policy["max_guests"] == Options::MostGuests, "policy.max_guests is not %d", Options::MostGuests);
    }

    void readTracksAndCups() {
        static constexpr NumberedOrders Tracks{"tracks", "tracks key '%s' is not a distinct canonical destination id", 0, Options::Tracks - 1},
            Cups{"cups", "cups key '%s' is not a distinct canonical cup id", ids::PadNumber::GemCup0, ids::PadNumber::FifthGemCup},
            PoolCups{"content_cups", "content_cups key '%s' is not a distinct cup name index", 0, Options::PoolCups - 1};
        const Json &tracks = m_block["tracks"], &cups = m_block["cups"];
        require(tracks.is_object() && tracks.size() == Options::Tracks, "tracks must have exactly %d keys", Options::Tracks);
        readOrders(tracks, Tracks, [this](i32 track, const Options::Order& order) { m_options.tracks[static_cast<std::size_t>(track)] = order; });
        require(cups.is_object() && cups.size() == Options::GemCups, "cups must have exactly %d keys", Options::GemCups);
        // Cups are named by pad number but stored from 0, so the cup at GemCup0 + 2 goes to index
        // 2.
        readOrders(cups, Cups,
                   [this](i32 cup, const Options::Order& order) { m_options.cups[static_cast<std::size_t>(cup - ids::PadNumber::GemCup0)] = order; });
        // May be absent, and may list just some of the cups, so whoever uses `poolCups` must
        // expect cups without an order.
        const Json* pool = ContentPlan_Member(m_block, "content_cups");
        if (!pool) return;
        require(pool->is_object() && !pool->empty() && pool->size() <= Options::PoolCups, "content_cups must map 1..%d cup name indices", Options::PoolCups);
        readOrders(*pool, PoolCups, [this](i32 cup, const Options::Order& order) { m_options.poolCups[cup] = order; });
    }

    void readUnlocks(const Json& triggers) {
        require(triggers.is_object() && triggers.size() == Options::Guests, "unlock_triggers must have exactly %d guest keys", Options::Guests);
        for (const auto& [key, trigger] : triggers.items()) {
            i32 guest = 0;
            require(ContentPlan_ParseKeyNumber(key, Options::FirstGuest, Options::FirstGuest + Options::Guests - 1, guest),
                    "unlock_triggers key '%s' is not a distinct guest engine id 8..15", key.c_str());
            readUnlock(guest, trigger);
        }
    }

    void readUnlock(i32 guest, const Json& trigger) {
        // In schema 2, `keys` stays null even if the member exists. The trigger then has three
        // members instead of two and is refused.
        const Json *kind = ContentPlan_Member(trigger, "kind"), *wins = ContentPlan_Member(trigger, "any_of"),
                   *keys = m_options.schema == 3 ? ContentPlan_Member(trigger, "fallback_keys") : nullptr;
        const bool isWhole = kind && wins && trigger.size() == (keys ? 3 : 2);
        require(isWhole,
                m_options.schema == 3 ? "unlock_triggers[%d] must have exactly kind and any_of, optionally with fallback_keys"
                                      : "unlock_triggers[%d] must have exactly kind and any_of",
                guest);
        // The stored wins come from the roster; the block's list is only compared with them.
        Options::Unlock unlock = approvedUnlock(guest, m_roster);
        const char* approvedKind = unlock.byTrack ? "track" : "boss";
        require(*kind == approvedKind, "unlock_triggers[%d].kind is not '%s'", guest, approvedKind);
        checkWins(guest, *wins, unlock.wins);
        if (keys) unlock.fallbackKeys = readFallback(guest, *keys, unlock.wins.empty());
        // A seed that draws its bosses may leave out one of the usual ones. No win can unlock this character then, so the list of wins may be empty.
        const bool mayLackWins = m_roster.isDrawn && (guest <= 11 || guest == 15);
        // If `keys` is set, `readFallback` has already insisted on a win, so this test matters
        // only for triggers without a fallback.
        require(keys || !unlock.wins.empty() || mayLackWins, "unlock_triggers[%d] has no unlock win and no fallback_keys", guest);
        m_options.unlocks[static_cast<std::size_t>(guest - Options::FirstGuest)] = std::move(unlock);
    }

    // Takes `approved` by value because it strikes out each win it finds, while the caller still
    // needs the full list. Equal sizes and one strike for each entry mean that both lists hold the
    // same wins, in whatever order.
    static void checkWins(i32 guest, const Json& list, std::vector<i64> approved) {
        bool isApproved = list.is_array() && list.size() == approved.size();
        for (std::size_t i = 0; isApproved && i < list.size(); ++i) {
            const i64 win = integerOr(&list[i], 0);
            require(win > 0, "unlock_triggers[%d].any_of carries a non-code", guest);
            isApproved = std::erase(approved, win) == 1;  // false also for a win that is listed twice
        }
        require(isApproved, "unlock_triggers[%d].any_of is not the approved win set", guest);
    }

    i32 readFallback(i32 guest, const Json& value, bool hasNoWins) const {
        const i32 fixed = FallbackKeys[static_cast<std::size_t>(guest - Options::FirstGuest)];
        const i32 keys = static_cast<i32>(integerOr(&value, 0));
        require(keys >= 1 && keys <= 4, "unlock_triggers[%d].fallback_keys is not an integer 1..4", guest);
        // A seed can state the guest's fixed number or leave it out, but not choose another. For
        // character 9 the number is 2, so 3 passes the range test and is refused here.
        require(keys == fixed, "unlock_triggers[%d].fallback_keys is %d, but this guest's fixed fallback is %d", guest, keys, fixed);
        require(!hasNoWins, "unlock_triggers[%d] has fallback_keys with no unlock win", guest);
        return keys;
    }

    void readBosses(const Json& bosses) {
        require(bosses.is_object() && bosses.size() == Options::Encounters, "bosses must have exactly %d keys", Options::Encounters);
        for (int encounter = 0; encounter < Options::Encounters; ++encounter) {
            const long location = static_cast<long>(Loc::boss(encounter));
            // The members are named by the location of the boss's check, written as text, not by
            // the encounter's number.
            const Json* value = ContentPlan_Member(bosses, std::to_string(location).c_str());
            const i32 racer = static_cast<i32>(integerOr(value, Options::Racers)), expected = m_roster.characters[static_cast<std::size_t>(encounter)];
            // A missing value has become 16 and fails here. The test for negative numbers is
            // needed as well, since 4294967295 turns into -1 in the cast to i32.
            require(racer >= 0 && racer < Options::Racers, "bosses[%ld] is missing or not an engine identity 0..15", location);
            require(racer == expected, "bosses[%ld] is engine id %d, but the %s encounter is %d", location, racer, m_roster.isDrawn ? "drawn" : "retail",
                    expected);
            m_options.bosses[static_cast<std::size_t>(encounter)] = racer;
        }
    }

    const Json& m_block;
    const HitRoster& m_roster;
    Options m_options;
};

}  // namespace

Options ContentPlan_ReadHitCharacterBlock(const Json& slotData, const HitRoster& roster) {
    const Json *options = ContentPlan_Member(slotData, "vek_options"), *block = ContentPlan_Member(slotData, "hit_character_encounters");
    const Json* option = options ? ContentPlan_Member(*options, "hit_character") : nullptr;
    require(!option || option->is_boolean(), "vek_options.hit_character is present but not a boolean");
    // An absent option counts as off. Off without a block gives default options; if only one of
    // the two is there, the seed is refused.
    const bool isOn = option && option->get<bool>();
    require(block || !isOn, "hit_character is enabled but hit_character_encounters is absent");
    require(isOn || !block, "hit_character_encounters is present but hit_character is not true");
    if (!block) return {};
    // `options` can't be null here: a block got this far only with the option on, and that was
    // read from `options`. A missing schema version counts as 0 and is refused.
    require(integerOr(ContentPlan_Member(*options, "schema_version"), 0) >= OldestSchema,
            "hit_character is enabled but the global schema is not an integer >= 16");
    return BlockReader(*block, roster).read();
}
