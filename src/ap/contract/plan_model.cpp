/*
 * Compiles a plan's JSON into a `ContentPlanModel`, which holds conditions, races and checks in
 * flat lists. A check becomes a place with one way for each of its routes; a way names its race by
 * index, and races and places name their conditions by index into `nodes`. `Compiler` first reads
 * settings, items, requirements and encounters, because building the places looks all of these up.
 * A record that can't be resolved throws, so a model is returned only for a plan that compiled to
 * its end.
 */
#include "ap/contract/plan_model.h"

#include "ap/contract/hit_character.h"
#include "ap/contract/plan_records.h"
#include "ap/contract/track_origin.h"
#include "ap/contract/turbo_pads.h"
#include "core/ids/item.h"

#include <algorithm>

using namespace ids;

namespace {

// Awards that a player can earn without finishing the race, so the boosts that a finish requires don't matter.
constexpr std::array<std::string_view, 11> OnTheWay{"box",      "pickup",   "letter_v", "letter_e", "letter_k",  "quenna",
                                                    "held_1st", "held_3rd", "held_5th", "use",      "use_juiced"};
// Awards that count as winning a pad's first race, which opens the pad's other races.
constexpr std::array<std::string_view, 5> Wins{"win", "win_letters", "sapphire", "gold", "platinum"};

bool isOneOf(std::span<const std::string_view> words, std::string_view word) { return std::ranges::find(words, word) != words.end(); }

// Keeps a reference to the plan and pointers into it, so the plan must outlive the compiler. One
// compiler serves one call of `compile`, which moves the model out.
class Compiler {
public:
    Compiler(const Json& plan, const HitCharacterOptions* guests)
        : m_plan(plan), m_guests(guests), m_tracks(index("tracks")), m_entries(index("entries")), m_pads(index("pads")), m_packages(index("packages")),
          m_turboPads(m_tracks, m_packages, plan) {}

    // The order matters: `place` needs the settings, the handed-out items, the requirements, the
    // encounters and the first wins, so the checks come after all of them.
    ContentPlanModel compile() {
        readAbilities();
        readItems();
        // Maps the requirement's id to the node that stands for it, so that all races with this
        // requirement share the node.
        for (const Json& requirement : m_plan.at("requirements"))
            m_requirements.emplace(requirement.at("id").get<std::string>(), CompileGoalPredicate(m_model.nodes, requirement.at("predicate")));
        for (const Json& encounter : m_plan.at("encounters")) m_encounters.emplace(encounter.at("id").get<std::string>(), &encounter);
        findFirstWins();
        for (const Json& check : m_plan.at("checks")) m_model.places.push_back(place(check));
        m_model.goal = CompileGoalPredicate(m_model.nodes, m_plan.at("goal"));
        return std::move(m_model);
    }

private:
    RecordIndex index(const char* name) const { return ContentPlan_IndexRecordsById(m_plan.at(name), 160); }
    static const Json& find(const RecordIndex& records, const Json& id) {
        const Json* record = RecordIndex_Find(records, id.get_ref<const std::string&>());
        if (!record) throw Refusal("the plan lacks a record that it names: " + id.get<std::string>());
        return *record;
    }

    void readAbilities() {
        if (const Json* capability = ContentPlan_Member(m_plan, "capability")) {
            m_model.boosts = static_cast<ItemChain>(capability->at("boost_mode").get<int>());
            m_model.stats = static_cast<ItemChain>(capability->at("stats_mode").get<int>());
        }
        if (const Json* racers = ContentPlan_Member(m_plan, "racers")) {
            m_model.racersAreItems = true;
            // The mask keeps the id within 0 to 15, for example 18 becomes 2. The model stores
            // roster slots, not character ids, hence `toSlot`.
            m_model.startingRacer = num(toSlot(CharacterId(ContentPlan_ReadIntOr(*racers, "starting_character", 0) & 15)));
        }
        const Json* checks = ContentPlan_Member(m_plan, "global_checks");
        m_weaponsAreItems = checks && checks->value("itemsanity", false);
    }

    void readItems() {
        // The model tracks the 200 fixed ids and the items of the rows. The two can overlap, so
        // repeats are removed after sorting; `unique` finds only neighbours. `m_handedOut` takes
        // the rows alone, because `addLetters` must know what this seed really hands out.
        for (i64 item = Items::id(0); item < Items::id(200); ++item) m_model.trackedItems.push_back(item);
        for (const Json& row : m_plan.at("items").at("rows")) m_model.trackedItems.push_back(row.at("item").get<i64>());
        for (const Json& row : m_plan["items"]["rows"]) m_handedOut.insert(row["item"].get<i64>());
        std::ranges::sort(m_model.trackedItems);
        const auto repeats = std::ranges::unique(m_model.trackedItems);
        m_model.trackedItems.erase(repeats.begin(), repeats.end());
    }

    // For pads with several races: finds the checks for winning the first race. The pad's other races open only after one of these checks.
    void findFirstWins() {
        for (const Json& check : m_plan.at("checks"))
            for (const Json& route : check.at("routes")) {
                const Json* pad = RecordIndex_Find(m_pads, route.at("own_pad_id").get_ref<const std::string&>());
                // Skips pads with a single race and routes of a pad's later races. If the gates
                // are trophy and then vek, a check for winning the trophy race is noted for the
                // pad, and one for winning the vek race is not. An unknown pad is passed over
                // here, but `makeRace` refuses it later.
                if (!pad || pad->at("mode_gates").size() < 2 || route.at("mode") != (*pad)["mode_gates"][0].at("mode")) continue;
                if (isOneOf(Wins, route.at("award").get_ref<const std::string&>())) m_firstWins[(*pad)["id"]].push_back(check.at("location"));
            }
    }

    // This and the next two functions append a node and return its index. Indices stay valid when
    // `nodes` grows, which pointers would not.
    i32 count(i64 item, i32 needed) {
        m_model.nodes.push_back({PredicateNode::Count, needed, {item}, {}});
        return static_cast<i32>(m_model.nodes.size()) - 1;
    }
    // A single node with threshold 1 for the whole list: one copy of any of the items is enough.
    i32 anyOf(std::vector<i64> items) {
        m_model.nodes.push_back({PredicateNode::Sum, 1, std::move(items), {}});
        return static_cast<i32>(m_model.nodes.size()) - 1;
    }
    i32 checkedOneOf(std::vector<i64> locations) {
        m_model.nodes.push_back({PredicateNode::Checked, 1, std::move(locations), {}});
        return static_cast<i32>(m_model.nodes.size()) - 1;
    }
    void addRequirement(ModelRace& race, const Json& id) const {
        const auto found = m_requirements.find(id.get_ref<const std::string&>());
        // "free" stands for no condition and adds nothing. Any other unknown id is refused, since
        // ignoring it would make the race look open too early.
        if (found != m_requirements.end())
            race.needs.push_back(found->second);
        else if (id != "free")
            throw Refusal("the plan lacks a requirement that it names: " + id.get<std::string>());
    }

    // Returns the index of the route's race and builds the race when it is first met. The award is
    // not part of the key: two routes that differ only in "win" and "gold" share one race.
    i32 race(const Json& route) {
        const auto text = [&](const char* name) { return route.at(name).is_null() ? std::string() : route[name].get<std::string>(); };
        const std::array key{text("entry_id"), text("mode"), text("leg_id"), text("own_pad_id")};
        // The new index is the size before the push below, so `makeRace` must not add races
        // itself.
        const auto [known, isNew] = m_races.emplace(key, static_cast<i32>(m_model.races.size()));
        if (isNew) m_model.races.push_back(makeRace(route));
        return known->second;
    }

    ModelRace makeRace(const Json& route) {
        ModelRace race;
        const Json &pad = find(m_pads, route["own_pad_id"]), &entry = find(m_entries, route["entry_id"]);
        addRequirement(race, pad.at("entrance_req"));
        // A boss race follows the requirement of its encounter instead of the pad's gates. The
        // pad's entrance requirement applies to both.
        if (route["encounter_id"].is_null())
            addGates(race, pad, route["mode"]);
        else {
            addRequirement(race, m_encounters.at(route["encounter_id"].get<std::string>())->at("requirement_id"));
            race.opponent = entry.at("opponent").at("character_id").get<i32>();
        }
        // A pad with a lock can be raced only with this one racer, so the racer's item becomes a
        // further condition.
        if (const Json& lock = pad.at("racer_lock"); !lock.is_null()) {
            race.racer = num(toSlot(CharacterId(lock.get<int>() & 15)));
            race.needs.push_back(count(Items::racer(RosterSlot(race.racer)), 1));
        }
        if (m_model.boosts != ItemChain::Off) race.boost = m_turboPads.boostBefore(entry, route["leg_id"]);
        race.banksQuenna = route["mode"] != "relic" && banksQuenna(entry, route["leg_id"]);
        return race;
    }

    void addGates(ModelRace& race, const Json& pad, const Json& mode) const {
        const Json& gates = pad.at("mode_gates");
        // The first gate holds for every race of the pad, and a later race adds its own. With the
        // gates trophy, vek and relic, a relic race needs the requirements of trophy and relic,
        // but not that of vek.
        for (std::size_t i = 0; i < gates.size(); ++i)
            if (i == 0 || gates[i].at("mode") == mode) addRequirement(race, gates[i].at("requirement_id"));
        const auto wins = m_firstWins.find(pad["id"].get<std::string>());
        // Only later races wait for a win. If no check records a win of the first race,
        // `afterOneOf` stays as it is.
        if (!gates.empty() && gates[0].at("mode") != mode && wins != m_firstWins.end()) race.afterOneOf = wins->second;
    }

    // Only a custom track can lack it; its package tells.
    bool hasQuenna(const Json& trackId) const {
        const Json& track = find(m_tracks, trackId);
        if (track.at("origin") != "custom") return true;
        return find(m_packages, track.at("package_id")).at("capabilities").at("quenna").get<bool>();
    }
    // For a cup, a given leg is judged by its own track alone. Without a leg the whole cup is
    // meant, and one suitable track among the legs is enough. An entry with neither legs nor a
    // track gives false.
    bool banksQuenna(const Json& entry, const Json& legId) const {
        if (const Json* legs = ContentPlan_Member(entry, "legs"))
            return std::ranges::any_of(*legs, [&](const Json& leg) { return (legId.is_null() || leg.at("id") == legId) && hasQuenna(leg.at("track_id")); });
        const Json* track = ContentPlan_Member(entry, "track_id");
        return track && hasQuenna(*track);
    }

    ModelPlace place(const Json& check) {
        ModelPlace place;
        place.location = check.at("location").get<i64>();
        const std::string& kind = check.at("kind").get_ref<const std::string&>();
        // -1 means that the plan states no boosts for the check, while 0 states that it needs
        // none. The tests for `marked < 0` below depend on this difference.
        const i32 marked = ContentPlan_ReadIntOr(check, "boost", -1);
        const bool stats = check.value("stats", false);
        place.maskHelps = check.value("boost_with_mask", false);
        // With "boost_with_mask" the Mask can replace the boosts that a check requires. Unless weapons are items, any weapon crate may give the Mask, so the
        // check requires no boosts.
        const bool hasMask = place.maskHelps && !m_weaponsAreItems;
        // When weapons are items, the Mask has to be received first. If the plan states the
        // boosts, it isn't added as a condition: with `marked` 2 the ways then ask for 2 boosts,
        // and `maskHelps` stays set on the place.
        if (place.maskHelps && !hasMask && marked < 0) place.needs.push_back(count(Items::weapon(Weapon::Mask), 1));
        place.isPlainFinish = marked < 0;
        for (const Json& route : check.at("routes")) {
            ModelWay way = {.race = race(route), .boost = hasMask ? 0 : std::max(marked, 0), .stats = stats};
            const std::string& award = route.at("award").get_ref<const std::string&>();
            const bool isFinish = !isOneOf(OnTheWay, award) && award != "hit";
            // One route that is earned on the way or by a hit is enough to clear this for the
            // whole place.
            place.isPlainFinish &= isFinish;
            // Without a stated number, the boosts for a finish come from the turbo pads of the
            // entry or leg. Awards on the way and hits keep 0.
            if (marked < 0 && m_model.boosts != ItemChain::Off && isFinish)
                way.boost = m_turboPads.boostToFinish(find(m_entries, route["entry_id"]), route["leg_id"]);
            place.ways.push_back(way);
        }
        // These steps follow the loop because `addWeapon` and `meetGuest` change the ways that it
        // has built.
        if (kind == "quenna_shop") addShop(place, check.at("owner"));
        if (kind == "itemsanity") addWeapon(place);
        if (kind == "hit" || kind == "hit_character") addHit(place);
        if (kind == "vek" || kind == "letter") addLetters(place, check);
        return place;
    }

    // The owner has the form "hub:" and the hub's level. The shop needs as many Keys as travelling
    // to that hub.
    void addShop(ModelPlace& place, const std::string& owner) {
        place.isShop = true;
        const auto hub = std::ranges::find_if(Hubs, [&](const HubInfo& row) { return owner == "hub:" + std::to_string(row.level); });
        if (hub == Hubs.end()) throw Refusal("a shop check without its hub");
        place.needs.push_back(count(Items::id(Items::Key), hub->keysForTravel));
    }

    void addWeapon(ModelPlace& place) {
        // Each weapon has two neighbouring locations, so halving the offset gives the weapon:
        // offsets 0 and 1 give 0, offsets 6 and 7 give 3. The range is tested on the location,
        // because an offset of -1 would also be halved to 0 and pass for the first weapon.
        const i64 first = Loc::itemsanity(1, false), flag = (place.location - first) / 2;
        if (place.location < first || place.location > Loc::itemsanity(11, true)) throw Refusal("itemsanity check outside its block");
        place.needs.push_back(count(Items::id(Items::Weapon0) + flag, 1));
        if (flag > 0 || m_model.boosts == ItemChain::Off) return;
        for (ModelWay& way : place.ways) way.boost = std::max(way.boost, 1);  // only the turbo gets here; it has no effect on a kart without boosts
    }

    void addHit(ModelPlace& place) {
        if (place.location < Loc::hitCharacter(CharacterId(0)) || place.location > Loc::hitCharacter(CharacterId(15)))
            throw Refusal("hit check outside its block");
        meetGuest(place);
        // All of a place's `needs` must hold. Four separate counts would therefore ask for all
        // four weapons, while this node asks for one of them.
        if (m_weaponsAreItems)
            place.needs.push_back(
                anyOf({Items::weapon(Weapon::Bomb), Items::weapon(Weapon::Missile), Items::weapon(Weapon::Bomb3), Items::weapon(Weapon::Missile3)}));
    }

    // A guest (characters 8 to 15) races only when unlocked, except in the guest's own boss race.
    void meetGuest(ModelPlace& place) {
        const i64 racer = place.location - Loc::hitCharacter(CharacterId(0));
        // Without guest options, or for the characters before the first guest, a hit needs no
        // unlocking.
        if (!m_guests || racer < HitCharacterOptions::FirstGuest) return;
        const HitCharacterOptions::Unlock& unlock = m_guests->unlocks[static_cast<std::size_t>(racer - HitCharacterOptions::FirstGuest)];
        if (unlock.isFromStart()) return;
        // A number of fallback Keys other than 0 takes the place of the wins. Otherwise one
        // checked location among `wins` unlocks the guest.
        const i32 unlocked = unlock.fallbackKeys ? count(Items::id(Items::Key), unlock.fallbackKeys) : checkedOneOf(unlock.wins);
        // The condition belongs to the single way, not to the place, so that the guest's own boss
        // race stays open while the guest is locked elsewhere.
        for (ModelWay& way : place.ways)
            if (m_model.races[static_cast<std::size_t>(way.race)].opponent != racer) way.need = unlocked;
    }

    // If letters of the track are items of the seed, the check for a letter requires this letter, and the check for the VEK Token requires all of them.
    void addLetters(ModelPlace& place, const Json& check) {
        const Json* track = RecordIndex_Find(m_tracks, check.at("owner").get_ref<const std::string&>());
        // An owner that is no track has no letters, so nothing is added.
        if (!track) return;
        const TrackLocations at = Track_Locations(*track);
        // The place of one letter matches for a single `k`, the token's place for all three. If
        // only the first and third letters are handed out, the token needs these two, and the
        // check for the second letter needs none.
        for (std::size_t k = 0; k < 3; ++k)
            if (m_handedOut.contains(at.letterItems[k]) && (place.location == at.token || place.location == at.letters[k]))
                place.needs.push_back(count(at.letterItems[k], 1));
    }

    const Json& m_plan;
    const HitCharacterOptions* const m_guests;
    // Members are initialized in the order of their declaration. `index` reads `m_plan`, and
    // `m_turboPads` is built from `m_tracks` and `m_packages`, so these must stay above their
    // users.
    const RecordIndex m_tracks, m_entries, m_pads, m_packages;
    const TurboPads m_turboPads;
    ContentPlanModel m_model;
    bool m_weaponsAreItems = false;
    std::set<i64> m_handedOut;
    std::map<std::string, i32> m_requirements;
    std::map<std::string, const Json*> m_encounters;
    std::map<std::string, std::vector<i64>> m_firstWins;
    // From entry, mode, leg and pad to the index in `m_model.races`.
    std::map<std::array<std::string, 4>, i32> m_races;
};

}  // namespace

// `guests` may be null; checks for hitting a guest then get no unlock condition.
ContentPlanModel CompileContentPlan(const Json& plan, const HitCharacterOptions* guests) { return Compiler(plan, guests).compile(); }
