// Adds checks to a test's seed, for example those of tracks, weapons and the shop.
#include "tests/ap/contract/seed_draft.h"
#include <algorithm>

namespace seed {
using namespace ids;

namespace {
// Turns the races already in the seed into checks, so the races must be added first. addChecks
// sets the relic counts, then adds checks by track, by cup leg, for the whole seed, for crates and
// at last for the shop. Each goes through check, which keeps two lists in step: made.checks for
// the logic and m_checks for the plan. everywhere finds the races in which an award can be earned.
// Later steps often change the newest check through made.checks.back(), so they must run before
// another check is added.
constexpr std::array RungAwards{"held_1st", "held_3rd", "held_5th", "finish_podium", "finish_any"};
// Same order as RungAwards, as the five podium locations of a track and as the bits of
// podiumRungs: a value of 17 (binary 10001) selects "Held 1st" and "Finish (Any Position)".
constexpr std::array RungNames{"Held 1st", "Held 3rd", "Held 5th", "Finish on Podium", "Finish (Any Position)"};
constexpr std::array TierAwards{"sapphire", "gold", "platinum"};
constexpr std::array TierNames{"Sapphire Time Trial", "Gold Time Trial", "Platinum Time Trial"};
constexpr int FrozenBoxes = 13;  // item boxes on a track of the disc, if the seed picks no spots for them

json textOrNull(const std::string& text) { return text.empty() ? json(nullptr) : json(text); }
// True for a race on a pad itself: legs of cups, races against bosses and entries without a track
// do not count.
bool isPadRace(const Race& race) { return race.track >= 0 && race.leg.empty() && race.encounter.empty(); }
}  // namespace

// Appends to made.checks and m_checks together, so one index fits both, and route n belongs to
// race n of the check. addBoosts depends on both rules. Use the returned reference before the next
// call, since adding another check may move the stored ones.
json& Draft::check(i64 location, const std::string& owner, const std::string& kind, const std::string& name, const Awards& awards) {
    json routes = json::array();
    Check check{.location = location, .kind = kind, .name = name, .races = {}};
    for (const auto& [number, award] : awards) {
        const Race& race = made.races[std::size_t(number)];
        routes.push_back({{"entry_id", race.entry},
                          {"mode", race.mode},
                          {"leg_id", textOrNull(race.leg)},
                          {"encounter_id", textOrNull(race.encounter)},
                          {"own_pad_id", race.pad},
                          {"award", award}});
        check.races.push_back(number);
    }
    made.checks.push_back(check);
    m_checks.push_back({{"location", location}, {"owner", owner}, {"kind", kind}, {"display_name", name}, {"routes", routes}});
    return m_checks.back();
}

// Returns the races on a track, each with `award`: the races of its pad in the modes `padModes`, the legs of cups on pads, and with `bosses` also all races
// against bosses.
Draft::Awards Draft::everywhere(int track, const std::string& award, u32 padModes, bool bosses) const {
    Awards awards;
    for (std::size_t i = 0; i < made.races.size(); ++i) {
        const Race& race = made.races[i];
        if (race.track != track) continue;
        // Any mode other than "trophy" and "vek" counts as Relic here. This matters for pad races
        // alone, because the next line does not test the mode of other races.
        const u32 mode = race.mode == "trophy" ? u32(Trophy) : race.mode == "vek" ? u32(Vek) : u32(Relic);
        // With padModes 0 and bosses false, what remains are the legs of cups that are not against
        // a boss.
        if (isPadRace(race) ? (mode & padModes) != 0 : bosses || race.encounter.empty()) awards.emplace_back(int(i), award);
    }
    return awards;
}

void Draft::addChecks() {
    m_relicRaces = int(std::ranges::count(made.races, "relic", &Race::mode));
    // A relic race on pad 17 is guarded if the pad rules are vanilla and the gems are fixed.
    // addTrackChecks then gives it no time trial checks.
    m_guarded = s.padRules == PadRules::Vanilla && s.fixedGems &&
                std::ranges::any_of(made.races, [](const Race& race) { return race.pad == "pad:17" && race.mode == "relic"; });
    const int relics = s.relicsPerTier < 0 ? m_relicRaces : s.relicsPerTier;
    // The guarded race is taken off the races that can carry time trials. With 18 relic races, one
    // of them guarded, and no fixed number per tier, m_base gets 18 for each tier but only 17
    // races get the three checks.
    m_tierChecks = std::min(relics, m_relicRaces - m_guarded);
    for (int tier = 0; tier < 3; ++tier) m_base[std::size_t(FirstRelic + tier)] = relics;
    for (int track = 0; track < int(m_tracks.size()); ++track) {
        // Tracks off the pads get their checks later, from the legs and other races that use them.
        if (m_tracks[std::size_t(track)].onPad)
            addTrackChecks(track);
        else
            m_tracks[std::size_t(track)].modes = Trophy;
    }
    addLegChecks();
    // Must follow the track checks, because addMeeting finds the wins that open a racer only among
    // checks already in the list.
    addGlobalChecks();
    if (s.crateSanity || s.quennaSanity) addCrateSanity();
    if (s.shopSlots) addShop();  // the program requires the shop's checks at the end of the list
}

void Draft::addTrackChecks(int number) {
    const Track track = m_tracks[std::size_t(number)];
    const auto add = [&](i64 location, const char* kind, const std::string& text, int race, const std::string& award) -> json& {
        return check(location, track.id, kind, track.title + ": " + text, {{race, award}});
    };
    std::vector<int> races;
    // Collects pad races only. Legs of cups join later through everywhere, for the podium rungs.
    for (std::size_t i = 0; i < made.races.size(); ++i)
        if (made.races[i].track == number && isPadRace(made.races[i])) races.push_back(int(i));
    for (const int race : races) {
        const std::string mode = made.races[std::size_t(race)].mode;
        if (mode == "trophy") add(track.trophy, "trophy", "Trophy Race", race, "win");
        if (mode == "vek") {
            add(track.vek, "vek", "VEK Token Challenge", race, "win_letters");
            // With vekFirst, the trophy check is earned in the VEK race, and so are the podium
            // rungs below.
            if (track.vekFirst) add(track.trophy, "trophy", "Trophy Race", race, "win");
            // Needs the VEK check in the list already, because addLetters looks it up by its
            // location and replaces its requirements.
            addLetters(number, race);
        }
        if (mode == "relic") {
            const bool guarded = m_guarded && made.races[std::size_t(race)].pad == "pad:17";
            // m_tierChecks is a budget shared by all tracks and spent in their order, one per
            // race. The order of the test matters: a guarded race must not use up a part of it.
            const bool tiers = !guarded && m_tierChecks-- > 0;
            for (std::size_t tier = 0; tiers && tier < 3; ++tier) {
                json& trial = add(track.relic[tier], "relic", TierNames[tier], race, TierAwards[tier]);
                // On tracks with an odd number, the platinum trial carries its own boost count.
                // boostsOfCheck then uses this count instead of working one out from the track.
                if (tier == 2 && s.boost && number % 2) trial["boost"] = 1 + int(s.blueFire), made.checks.back().plain = false;
            }
            if (s.perfect) add(track.perfect, "perfect", "Relic Race Perfect", race, "perfect");
        }
        // Podium rungs belong to a single mode of the track, so that a track with both a trophy
        // and a VEK race does not get them twice.
        if (mode != (track.vekFirst ? "vek" : "trophy")) continue;
        for (std::size_t rung = 0; rung < 5; ++rung) {
            if (!(s.podiumRungs >> rung & 1)) continue;
            Awards awards{{race, RungAwards[rung]}};
            // A leg of a cup on this track earns the same rung, so it becomes another route of
            // this check instead of a new check.
            for (const auto& leg : everywhere(number, RungAwards[rung], 0, false)) awards.push_back(leg);
            check(track.podium[rung], track.id, "podium", track.title + ": " + RungNames[rung], awards);
        }
    }
    if (s.boxes) addBoxes(number, races);
}

// Adds the checks of a track's letters. If a letter is also an item, its check requires this item, and so does the check of the VEK Challenge.
void Draft::addLetters(int number, int race) {
    const Track& track = m_tracks[std::size_t(number)];
    std::vector<Need> all;
    // Kept as an index, not a reference, because the letter checks added below may move the
    // elements of made.checks.
    const std::size_t challenge = std::size_t(std::ranges::find(made.checks, track.vek, &Check::location) - made.checks.begin());
    for (int k = 0; k < 3; ++k) {
        // Shifts the choice from track to track. With one letter per track, track 4 lists letter
        // 2, since (2 + 4) % 3 is 0, while letters 0 and 1 give 1 and 2.
        const bool listed = (s.letters == 1 || s.letters == 2) && (k + number) % 3 < s.lettersPerTrack;
        const Need item{.kind = Need::Sum, .ids = {track.letterItems[std::size_t(k)]}, .count = 1};
        if (listed)
            check(track.letters[std::size_t(k)], track.id, "letter", track.title + ": Letter " + track.letterNames[std::size_t(k)],
                  {{race, std::string("letter_") + "vek"[k]}});
        // In mode 3 all three letters are items without checks, in mode 2 the listed ones are
        // both, and in mode 1 the listed ones are checks without items.
        if (s.letters != 3 && !(s.letters == 2 && listed)) continue;
        m_letterItems.push_back(item.ids[0]);
        all.push_back(item);
        if (listed) made.checks.back().needs.push_back(item);
    }
    made.checks[challenge].needs = all;
}

// Picks a run of neighboring spots whose start moves with the track's number but never passes the
// pool's end. Track 5 with 10 boxes has a pool of 12, so it starts at 1 + 5 % 3 = 3 and ends at
// spot 12.
std::vector<Draft::Box> Draft::boxesOnSpots(const Track& track, int number) {
    // Of each four tracks, one has only 12 spots, and on another one the seed picks at most fifteen, even if `boxes` allows more.
    const int pool = number % 4 == 1 ? 12 : 40, most = std::min(pool, number % 4 == 3 && s.boxes > 15 ? 15 : s.boxes), first = 1 + number % (pool - most + 1);
    json set = {{"track_id", track.id}, {"file_sha256", Digest("spots" + track.id)}, {"pool", pool}, {"picked", json::array()}};
    if (track.package >= 0) set["lev_sha256"] = m_packages[std::size_t(track.package)]["files"][0]["sha256"];
    std::vector<Box> boxes;
    for (int spot = first; spot < first + most; ++spot) boxes.push_back({.number = spot});
    // Replaces the run chosen above and also overwrites the digest and pool size in `set`, so this
    // must happen before the set is stored in the plan.
    if (track.id.starts_with("custom/velmira-heights/")) boxes = boxesOnLedges(set);
    for (Box& box : boxes) {
        const int spot = box.number;
        // Spots count from 1 but a named block counts its boxes from 0, hence the subtraction.
        box.location =
            track.level >= 0 ? Loc::box(LevelTable[std::size_t(track.level)].apTrack, spot) : Loc::Named::base(track.block) + Loc::Named::Box0 + spot - 1;
        box.more["spot"] = {{"number", spot}, {"pos", {spot * 100, number, -spot}}, {"rot_y", 64 * spot}};
        set["picked"].push_back(spot);
    }
    m_plan["item_boxes"]["spot_sets"].push_back(set);
    return boxes;
}

// Returns the boxes of Velmira Heights. Some of its spots are on ledges, which a kart reaches only with the strongest boost or with the Mask. Some seeds leave
// these spots out.
std::vector<Draft::Box> Draft::boxesOnLedges(json& set) {
    // The Mask route exists only if boosts are items and a Trophy or VEK race is in the seed. If
    // neither this route nor the strongest boost is available, the ledges are left out.
    const bool withMask = s.boost && (s.modes & (Trophy | Vek)), ledges = withMask || s.blueFire;
    std::vector<Box> boxes;
    for (int spot = 1; spot < 50; ++spot) {
        const bool ledge = (spot >= 32 && spot <= 35) || (spot >= 38 && spot <= 46);
        if (spot == 4 || (ledge && !ledges)) continue;
        boxes.push_back({.number = spot, .ledge = ledge});
        // A ledge can carry both marks. boostsOfCheck then accepts either the boosts or the Mask
        // if weapons are items, and requires nothing if they are not.
        if (ledge && s.blueFire) boxes.back().more["boost"] = 3;
        if (ledge && withMask) boxes.back().more["boost_with_mask"] = true;
    }
    set["file_sha256"] = Digest("spots of Velmira Heights");
    set["pool"] = boxes.size();
    // Keeps the last boxes rather than the first, so that ledges are among them. With ledges there
    // are 48 spots, and 15 boxes leave 35 to 49. The pool size was stored before this cut.
    boxes.erase(boxes.begin(), boxes.end() - std::min(s.boxes, int(boxes.size())));
    return boxes;
}

// Boxes that replace a package's weapon crates, spread evenly over those that may be replaced.
std::vector<Draft::Box> Draft::boxesOnCrates(const Track& track) {
    const json& package = m_packages[std::size_t(track.package)];
    const int own = package["capabilities"]["weapon_crates"], slot = track.record["custom_slot"];
    // A package without weapon crates of its own uses those its fill adds.
    int crates = own ? own : int(package["fill"]["families"]["weapon_crates"].size());
    std::vector<int> excluded;
    // Two of the package's own crates may not be replaced, so they are taken off the number to
    // spread over and skipped by ordinal further down.
    if (s.crateExclusions && own) {
        excluded = {2, 5};
        crates -= 2;
        m_plan["item_boxes"]["crate_exclusions"].push_back(
            {{"track_id", track.id},
             {"lev_sha256", package["files"][0]["sha256"]},
             {"crates", {{{"ordinal", 2}, {"pos", {100, 0, -100}}}, {{"ordinal", 5}, {"pos", {-32768, 32767, 7}}}}}});
    }
    std::vector<Box> boxes;
    json seated = json::array();
    const int count = std::min({s.boxes, 15, crates});
    for (int box = 0; box < count; ++box) {
        boxes.push_back({box + 1, track.block >= 0 ? Loc::Named::base(track.block) + Loc::Named::Box0 + box : Loc::customBox(slot, box)});
        // Spreads the boxes over the allowed crates, then steps over the excluded ones, which must
        // be in ascending order. With 8 allowed crates and 4 boxes this gives 1, 3, 5 and 7, and
        // skipping 2 and 5 turns them into 1, 4, 7 and 9.
        int crate = box * crates / count + 1;
        for (const int other : excluded) crate += crate >= other;
        const auto seat = std::ranges::find(s.seats, crate, &Seat::crate);
        // Seats apply to package 0 alone. A box without a seat keeps its check but gets no spot of
        // its own.
        if (track.package || seat == s.seats.end()) continue;
        boxes.back().more["spot"] = {{"number", box + 1}, {"pos", seat->pos}, {"rot_y", seat->rotY}};
        seated.push_back(box + 1);
    }
    if (!seated.empty()) m_plan["item_boxes"]["seat_spots"] = {{{"track_id", track.id}, {"picked", seated}}};
    return boxes;
}

void Draft::addBoxes(int number, const std::vector<int>& races) {
    const Track track = m_tracks[std::size_t(number)];
    std::vector<Box> boxes;
    // Spots need a disc level or a named block. Other packages fall back to their crates, and a
    // track that fits none of the three cases gets no boxes.
    if (s.boxSpots && (track.level >= 0 || track.block >= 0))
        boxes = boxesOnSpots(track, number);
    else if (track.package >= 0)
        boxes = boxesOnCrates(track);
    else if (track.level >= 0)
        for (int box = 1; box <= FrozenBoxes; ++box) boxes.push_back({box, Loc::box(LevelTable[std::size_t(track.level)].apTrack, box)});
    Awards awards;
    for (const int race : races) awards.emplace_back(race, "box");
    for (const Box& box : boxes) {
        json& one = check(box.location, track.id, "box", track.title + ": Item Box " + std::to_string(box.number), awards);
        one.update(box.more);
        if (box.ledge) made.checks.back().plain = false;
        // A ledge box already has its boost or Mask mark, which the rules below must not
        // overwrite.
        if (box.ledge) continue;
        // Boxes 5, 10, 15 and so on are marked for stats, and boxes 1, 6, 11 and so on for one
        // boost, so no box gets both.
        if (s.stats && box.number % 5 == 0) one["stats"] = true, made.checks.back().plain = false;
        if (s.boost && box.number % 5 == 1) one["boost"] = 1, made.checks.back().plain = false;
    }
}

// Adds the tracks' checks in legs of cups, for laps and for ten Quenna.
void Draft::addLegChecks() {
    for (int number = 0; number < int(m_tracks.size()); ++number) {
        const Track track = m_tracks[std::size_t(number)];
        const Awards legs = everywhere(number, "leg_win", 0, false);
        // A track that has a trophy race gets a leg victory check only with cupLegsEverywhere.
        if (!legs.empty() && (!track.trophyRace || s.cupLegsEverywhere)) check(track.cupLeg, track.id, "cup_leg", track.title + ": Cup Leg Victory", legs);
        // Limited to tracks off the pads: addTrackChecks handles the same podium locations for
        // tracks on pads and already includes their legs there.
        for (std::size_t rung = 0; s.legRungs && !track.onPad && !legs.empty() && rung < 5; ++rung)
            if (s.podiumRungs >> rung & 1)
                check(track.podium[rung], track.id, "podium", track.title + ": " + RungNames[rung], everywhere(number, RungAwards[rung], 0, false));
        if (const Awards laps = everywhere(number, "lap", EveryMode); s.laps && !laps.empty())
            check(track.lap, track.id, "lap", track.title + ": Complete One Lap", laps);
        // Mode 2 gives each fitting track its own Quenna check, while mode 1 gives one check for
        // the whole seed in addGlobalChecks.
        if (const Awards fruit = everywhere(number, "quenna", Trophy | Vek); s.quenna == 2 && track.fruit && !fruit.empty())
            check(track.quenna, track.id, "quenna", track.title + ": Reach 10 Quenna", fruit);
    }
}

void Draft::addGlobalChecks() {
    Awards pads, others, fruit;
    for (std::size_t i = 0; i < made.races.size(); ++i) {
        const Race& race = made.races[i];
        // Skips relic races and entries without a track, such as the one for a whole cup.
        if (race.track < 0 || race.mode == "relic") continue;
        (isPadRace(race) ? pads : others).emplace_back(int(i), "");
        if (isPadRace(race) && race.fruit) fruit.emplace_back(int(i), "quenna");
    }
    if (s.quenna == 1 && !fruit.empty()) check(Loc::QuennaGlobal, "global", "quenna", "Quenna: Reach 10 Quenna", fruit);
    // Legs and boss races serve as routes only if no pad race is left to use.
    Awards& races = pads.empty() ? others : pads;
    const auto add = [&](i64 location, const char* kind, const std::string& name, const char* award) {
        // The same list of races serves all of these checks, so the award must be rewritten before
        // each one.
        for (auto& race : races) race.second = award;
        check(location, "global", kind, name, races);
        made.checks.back().plain = false;
    };
    for (int flag = 1; s.itemsanity && flag <= 11; ++flag)
        for (const bool juiced : {false, true}) {
            add(Loc::itemsanity(flag, juiced), "itemsanity", "Itemsanity: Weapon " + std::to_string(flag) + (juiced ? " (Juiced)" : ""),
                juiced ? "use_juiced" : "use");
            // Both the plain and the juiced check require the item of that weapon. Flags start at
            // 1 and the item ids at Weapon0, hence the subtraction.
            made.checks.back().needs.push_back({.kind = Need::Sum, .ids = {Items::id(Items::Weapon0) + flag - 1}, .count = 1});
        }
    for (int racer = 0; s.hitCharacter && racer < CharacterCount; ++racer) {
        add(Loc::hitCharacter(CharacterId(racer)), "hit", "Hit " + std::string(info(CharacterId(racer)).name), "hit");
        if (racer >= 8) addMeeting(made.checks.back(), guest(racer));
        if (s.itemsanity)
            made.checks.back().needs.push_back(
                {.kind = Need::Sum,
                 .ids = {Items::weapon(Weapon::Bomb), Items::weapon(Weapon::Missile), Items::weapon(Weapon::Bomb3), Items::weapon(Weapon::Missile3)},
                 .count = 1});
    }
}

// Keys take precedence: if the guest has a key count, its wins are ignored. With neither, nothing
// is added. The term names only those wins that are checks of this seed, while `ids` keeps the
// full list.
void Draft::addMeeting(Check& hit, const Guest& guest) const {
    if (guest.keys) hit.needs.push_back({.kind = Need::Sum, .ids = {KeyItem}, .count = guest.keys});
    if (guest.keys || guest.wins.empty()) return;
    json term = {"any"};
    for (const Check& check : made.checks)
        if (std::ranges::count(guest.wins, check.location)) term.push_back({"ref", check.location});
    hit.needs.push_back({.kind = Need::Places, .ids = guest.wins, .count = 1, .parts = {}, .term = term});
}

// Adds checks for the crates and the fruit of the tracks. A track with nothing but a Relic Race gets none.
void Draft::addCrateSanity() {
    // `own` is the number of such objects on a track without a package, and `most` limits the
    // checks for each track.
    struct Family {
        const char *kind, *name;
        int own, most;
    };
    // The order must match the capability names below and the family number in the location. Bit 1
    // of quennaSanity turns on the crates and bit 2 the loose fruit, with 0 as the limit if the
    // bit is off.
    const std::array families{Family{"weapon_crate", "Weapon Crate", 6, s.crateSanity}, Family{"quenna_crate", "Quenna Crate", 3, s.quennaSanity & 1 ? 99 : 0},
                              Family{"quenna_fruit", "Quenna Fruit", 2, s.quennaSanity & 2 ? 99 : 0}};
    json tracks = json::array();
    for (int number = 0; number < int(m_tracks.size()); ++number) {
        const Track track = m_tracks[std::size_t(number)];
        Awards races = everywhere(number, "pickup", Trophy | Vek);
        // Drops Zyrox's two races from the routes if the seed declares them. A track used nowhere
        // else then ends up without routes and is skipped.
        std::erase_if(races, [&](const auto& race) {
            const std::string& encounter = made.races[std::size_t(race.first)].encounter;
            return (s.declaredPickups && encounter == "encounter/garage:4/0") || (s.declaredVenue && encounter == "encounter/garage:4/1");
        });
        if (races.empty()) continue;
        const json* const package = track.package < 0 ? nullptr : &m_packages[std::size_t(track.package)];
        json record = {
            {"track_id", track.id}, {"lev_sha256", package ? std::string((*package)["files"][0]["sha256"]) : Digest(track.id)}, {"counts", json::array()}};
        for (int family = 0; family < 3; ++family) {
            const auto& [kind, name, own, most] = families[std::size_t(family)];
            int count = package ? int((*package)["capabilities"][std::array{"weapon_crates", "fruit_crates", "loose_fruit"}[std::size_t(family)]]) : own;
            record["counts"].push_back(count);
            // Crates added by the fill get checks too, but the count recorded above leaves them
            // out.
            if (package && package->contains("fill") && family == 0) count += int((*package)["fill"]["families"]["weapon_crates"].size());
            record[kind] = json::array();
            const bool reviewed = s.reviewedCrates && track.package == 0 && family == 0;
            for (int ordinal = 1, left = most; ordinal <= count && left > 0; ++ordinal) {
                // Skipped crates do not use up the limit. With a limit of 4 and 10 crates, the
                // checks go to 1, 3, 4 and 6.
                if (reviewed && (ordinal == 2 || ordinal == 5)) continue;
                --left;
                record[kind].push_back(ordinal);
                check(Loc::crateSanity(number, family, ordinal), track.id, kind, track.title + ": " + name + " " + std::to_string(ordinal), races);
            }
        }
        tracks.push_back(record);
    }
    m_plan["sanity"] = {{"itemboxsanity", s.crateSanity}, {"quennasanity", s.quennaSanity}, {"shortcut_knowledge", s.shortcuts}, {"tracks", tracks}};
    if (s.reviewedCrates) m_plan["sanity"]["exclusion_version"] = 2;
}

void Draft::addShop() {
    struct Hub {
        int level, first, last;
        const char* name;
    };
    constexpr std::array hubs{Hub{26, 10, 30, "Driftwood Shore"}, Hub{25, 20, 45, "Prism Hollow"}, Hub{27, 20, 45, "Sunken Vaults"},
                              Hub{28, 30, 60, "Frostfen Reach"}, Hub{29, 40, 80, "Ironspire Keep"}};
    // The first slots of each shop need no banked Quenna: up to two if there are fewer than five
    // slots, otherwise half of them, rounded up. Nine slots give five.
    const int slots = s.shopSlots, percent = s.shopPrices, free = slots < 5 ? std::min(slots, 2) : (slots + 1) / 2;
    for (int h = 0; h < 5; ++h)
        for (int slot = 1; slot <= slots; ++slot) {
            const auto& [level, first, last, name] = hubs[std::size_t(h)];
            // The amount stays between first and last, both included. In the first hub, slot 2
            // with a random value of 20 gives 10 + 26 % 21 = 15.
            const int amount = first + (slot * 3 + int(s.random)) % (last - first + 1), behind = slot - free;
            // Shop checks have no routes, because no race earns them.
            json& shop =
                check(Loc::shop(h, slot - 1), "hub:" + std::to_string(level), "quenna_shop", std::string(name) + " Shop: Slot " + std::to_string(slot), {});
            // Half of behind * percent, rounded up, but at least 1 for a slot that is not free,
            // even at 0 percent. The third slot past the free ones at 25 percent gives (75 + 1) /
            // 2 = 38.
            shop["unlock_banked"] = behind <= 0 ? 0 : behind * percent < 3 ? 1 : (behind * percent + 1) / 2;
            // Rounds to the nearest whole price and never goes below 1. An amount of 15 at 50
            // percent gives 800 / 100 = 8.
            shop["price"] = amount * percent <= 149 ? 1 : (amount * percent + 50) / 100;
            made.checks.back().plain = false;
            // Looked up by level, not by h, because the list above does not start with level 25.
            made.checks.back().needs.push_back({.kind = Need::Sum, .ids = {KeyItem}, .count = Hubs[std::size_t(level - 25)].keysForTravel});
        }
    m_plan["quenna_shop"] = {{"slots", slots}, {"prices", percent}, {"progression", s.shopExcluded ? "excluded" : "allowed"}, {"hints", s.random % 2 == 0}};
    if (s.shopLogicScale) m_plan["quenna_shop"]["logic_scale"] = s.shopLogicScale;
}
}  // namespace seed
