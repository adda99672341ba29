// Seeds with a fault, for example in their item boxes or in crate and fruit checks.
#include "core/ids/location.h"
#include "tests/ap/contract/seed_faults.h"

namespace seed {
namespace {
// Lists faulty seeds around item boxes, crate exclusions, seat spots and pickup sanity. Each case
// hands InPlan a title, a maker of Switches, a change to the plan's JSON and the message expected
// for it. The small helpers return references into that JSON, so a change written through them
// lands in the plan itself. The changes capture nothing and depend only on the p they are given.
// Most break one thing and keep the rest well formed, because a second fault could bring up
// another message first.
const std::string Fields = "unsupported or incomplete record fields", Bounds = "integer outside supported bounds";
// Hands out a reference, not a copy. The non-const operator[] adds a missing key as null, so a
// misspelt name here would make a new member instead of failing.
json& boxes(json& p) { return p["item_boxes"]; }
// Reaches the first spot set by position, so the seed must be made with at least one. On a shorter
// list the non-const index would fill in a null and the case would test something else.
json& set(json& p) { return boxes(p)["spot_sets"][0]; }
// Holds the first excluded track, not a single crate; its own "crates" member is the list of
// crates. Cases that use it start from Crates, which has to supply that list.
json& crates(json& p) { return boxes(p)["crate_exclusions"][0]; }
json& spotCheck(json& p) { return CheckOf(p, "box"); }
// Shared by the case with a pick too few and the one with two picks swapped, so both a wrong count
// and a wrong order must lead to this same text.
constexpr const char* Picks = "box spot picks disagree with box_count or the pool";
// Starts from the Crates switches but turns the exclusions off, so the seat cases carry no crate
// exclusions that could raise a message of their own.
Switches seats() {
    Switches s = Crates();
    s.crateExclusions = false;
    return s;
}
}  // namespace

Faults BoxFaults() {
    return {
        InPlan(
            "a foreign member of the boxes", Boxes, [](json& p) { boxes(p)["size"] = 1; }, Fields),
        InPlan(
            "no pickup rules", Boxes, [](json& p) { boxes(p)["pickup_rules"] = json::array(); }, "pickup_rules needs track ids"),
        InPlan(
            "a pickup rule twice", Boxes,
            [](json& p) {
                // Becomes a list of two strings. The JSON library reads braces as an object only
                // when each element is itself a pair that starts with a string.
                boxes(p)["pickup_rules"] = {"a", "a"};
            },
            "pickup_rules needs unique track ids"),
        InPlan(
            "a pickup rule for a track of the disc", Boxes, [](json& p) { boxes(p)["pickup_rules"] = {"retail:3"}; },
            "pickup_rules names an unsupported physical pickup revision"),
        InPlan(
            "the usual count in writing", Crates, [](json& p) { boxes(p)["box_count"] = 15; }, "default box_count must be omitted", true),
        InPlan(
            "more boxes than places", Boxes, [](json& p) { boxes(p)["box_count"] = 51; }, Bounds),
        InPlan(
            "no exclusions", Crates, [](json& p) { boxes(p)["crate_exclusions"] = json::array(); }, "crate exclusions must be a nonempty list"),
        InPlan(
            "exclusions of no level", Crates, [](json& p) { crates(p)["lev_sha256"] = "abc"; }, "crate exclusions need a track and LEV digest"),
        InPlan(
            "an exclusion of nothing", Crates, [](json& p) { crates(p)["crates"] = json::array(); }, "crate exclusions need 1 to 16 crates"),
        InPlan(
            "a crate excluded twice", Crates, [](json& p) { crates(p)["crates"][1]["ordinal"] = 2; }, "excluded crate ordinals must be strictly increasing"),
        InPlan(
            "a crate with a place and one without", Crates, [](json& p) { crates(p)["crates"][1]["pos"] = nullptr; },
            "mixed exact and carried crate exclusions"),
        InPlan(
            "a flat crate", Crates, [](json& p) { crates(p)["crates"][1]["pos"].erase(0); }, "excluded crate needs three coordinates"),
        InPlan(
            "a track excluded twice", Crates, [](json& p) { boxes(p)["crate_exclusions"].push_back(crates(p)); }, "duplicate excluded track"),
        InPlan(
            "exclusions of another level", Crates, [](json& p) { crates(p)["lev_sha256"] = Digest("other"); }, "crate exclusions disagree with package"),
        InPlan(
            "a crate that is not there", Crates, [](json& p) { crates(p)["crates"][1]["ordinal"] = 65536; }, "crate exclusions disagree with package"),
        InPlan(
            "carried without a review", Crates,
            [](json& p) {
                // Clears the position of every crate, not just one. With a single null the list
                // would be mixed, which is the fault of an earlier case with another message.
                for (json& crate : crates(p)["crates"]) crate["pos"] = nullptr;
            },
            "carried crate exclusions disagree with reviewed ordinals"),
        InPlan(
            "exclusions of a track without a pad", Crates,
            [](json& p) {
                // Copies by value, so that the new track id does not also rename the first entry.
                // Appending the copy unchanged would be the duplicate track case instead.
                json other = crates(p);
                other["track_id"] = "custom/none/1";
                boxes(p)["crate_exclusions"].push_back(other);
            },
            "crate exclusions name no fallback pad track"),
        InPlan(
            "no seats", seats, [](json& p) { boxes(p)["seat_spots"] = json::array(); }, "seat spots must be a nonempty list", true),
        InPlan(
            "seats without numbers", seats,
            [](json& p) {
                // The outer braces give a list of one, the next an object with two members.
                // Dropping a pair of braces would store an object where a list is expected.
                boxes(p)["seat_spots"] = {{{"track_id", "a"}, {"picked", json::array()}}};
            },
            "a seat spot set needs a track and picked numbers", true),
        InPlan(
            "a seat twice", seats,
            [](json& p) {
                // Two equal numbers break a strictly increasing order, since the second 2 is not
                // greater than the first.
                boxes(p)["seat_spots"] = {{{"track_id", "a"}, {"picked", {2, 2}}}};
            },
            "seat spot numbers must be strictly increasing", true),
        InPlan(
            "a track with seats twice", seats,
            [](json& p) {
                // The count constructor makes a list of two equal objects. Each is well formed
                // with picked as [2], which leaves the repeated track as the fault.
                boxes(p)["seat_spots"] = json(2, {{"track_id", "a"}, {"picked", {2}}});
            },
            "duplicate fallback seat spot set", true),
        InPlan(
            "seats of no track", seats,
            [](json& p) {
                // The same single object as one half of the case before, so neither its form nor a
                // repeat is at fault, only the track it names.
                boxes(p)["seat_spots"] = {{{"track_id", "a"}, {"picked", {2}}}};
            },
            "seat spots name no fallback pad track", true),
        InPlan(
            "no spots", Boxes, [](json& p) { boxes(p)["spot_sets"] = json::array(); }, "item_boxes.spot_sets must be a nonempty list"),
        InPlan(
            "spots without a pool", Boxes, [](json& p) { set(p).erase("pool"); },
            "a box spot set holds track_id, file_sha256, pool, picked and a custom track's lev_sha256"),
        InPlan(
            "spots without a file", Boxes, [](json& p) { set(p)["file_sha256"] = "x"; }, "a box spot set names its track and spot file digest"),
        InPlan(
            "picks that are no list", Boxes, [](json& p) { set(p)["picked"] = 3; }, "box spot picks must be a list"),
        InPlan(
            "a pick too few", Boxes, [](json& p) { set(p)["picked"].erase(0); }, Picks),
        InPlan(
            "picks in disorder", Boxes, [](json& p) { std::swap(set(p)["picked"][0], set(p)["picked"][1]); }, Picks),
        InPlan(
            "spots of a broken level", Boxes, [](json& p) { set(p)["lev_sha256"] = "x"; }, "a box spot LEV pin is a SHA-256"),
        InPlan(
            "two sets for a track", Boxes, [](json& p) { boxes(p)["spot_sets"].push_back(set(p)); }, "two box spot sets for one track"),
        InPlan(
            "a level's spots on a track of the disc", Boxes, [](json& p) { set(p)["lev_sha256"] = Digest("x"); },
            "a box spot set's LEV pin does not match its custom track"),
        InPlan(
            "spots on a track without a block",
            [] {
                // Adds one custom track to the Boxes switches, which gives the change below a
                // track to point at.
                Switches s = Boxes();
                s.customTracks = 1;
                return s;
            },
            [](json& p) {
                json other = set(p);
                // Takes the id of whichever track stands last, so the case leans on the custom
                // track being at the end of the list.
                other["track_id"] = p["tracks"].back()["id"];
                // A digest made by Digest rather than a bare "x", which another case uses to draw
                // the message about a malformed LEV pin.
                other["lev_sha256"] = Digest("x");
                boxes(p)["spot_sets"].push_back(other);
            },
            "box spots need a retail track or a named custom track"),
        InPlan(
            "a track without spots among others", Boxes, [](json& p) { boxes(p)["spot_sets"].erase(0); }, "a retail pad track has no box spot set"),
        InPlan(
            "spots for a track without a pad", Boxes,
            [](json& p) {
                // Copies the first set whole, so pool, picks and file digest stay as made and only
                // the track id differs. Without the new id this would be a second set for one
                // track.
                json other = set(p);
                other["track_id"] = "retail:17";
                boxes(p)["spot_sets"].push_back(other);
            },
            "a box spot set names no pad track"),

        InPlan(
            "a box without its spot", Boxes, [](json& p) { spotCheck(p).erase("spot"); }, "a box spot check carries no spot"),
        InPlan(
            "a spot without a box", Boxes, [](json& p) { CheckOf(p, "trophy")["spot"] = spotCheck(p)["spot"]; },
            "a box spot on a check that is not a spot box"),
        InPlan(
            "a spot of another number", Boxes, [](json& p) { spotCheck(p)["spot"]["number"] = 50; }, "a box spot's number differs from its location"),
        InPlan(
            "a flat spot", Boxes, [](json& p) { spotCheck(p)["spot"]["pos"].erase(0); }, "a box spot position is three LEV units"),
        InPlan(
            "a mask on no spot", Boxes, [](json& p) { CheckOf(p, "trophy")["boost_with_mask"] = true; },
            "Velmira Heights Mask alternative disagrees with its spot or capability", true),

        InPlan(
            "blue fire in words",
            [] {
                // Raises boost on top of Pickups, because the settings below belong with boosts;
                // the case without boosts has its own message further down.
                Switches s = Pickups();
                s.boost = 1;
                return s;
            },
            [](json& p) {
                // Merges both keys into sanity and leaves its other members alone. They go in
                // together because one without the other is refused as incomplete fields; the
                // fault is the string "no" where the other cases hold a boolean.
                p["sanity"].update({{"logic_difficulty", 1}, {"boost_blue_fire", "no"}});
            },
            "sanity Blue Fire setting"),
        InPlan(
            "another difficulty",
            [] {
                Switches s = Pickups();
                s.boost = 1;
                return s;
            },
            [](json& p) {
                // Here both values have the right type, so the difficulty of 2 is compared with
                // the rest of the seed instead of failing on its form.
                p["sanity"].update({{"logic_difficulty", 2}, {"boost_blue_fire", false}});
            },
            "sanity object settings mismatch"),
        InPlan(
            "half of the settings", Pickups, [](json& p) { p["sanity"]["logic_difficulty"] = 1; }, Fields),
        InPlan(
            "blue fire without boosts", Pickups,
            [](json& p) {
                // Uses plain Pickups without raising boost, so a well-formed true is what clashes
                // with the seed.
                p["sanity"].update({{"logic_difficulty", 2}, {"boost_blue_fire", true}});
            },
            "sanity Blue Fire needs boost"),
        InPlan(
            "the first list in writing", Pickups, [](json& p) { p["sanity"]["exclusion_version"] = 1; }, Bounds, true),
        InPlan(
            "no pickups at all", Pickups,
            [](json& p) {
                // Both have to be zero: the message is about a feature with nothing left in it,
                // and one remaining kind would still be something.
                p["sanity"].update({{"itemboxsanity", 0}, {"quennasanity", 0}});
            },
            "empty sanity feature", true),
        InPlan(
            "another tier of shortcuts",
            [] {
                // Boost is raised as in the difficulty cases, and the change then touches nothing
                // but the shortcut tier.
                Switches s = Pickups();
                s.boost = 1;
                return s;
            },
            [](json& p) { p["sanity"]["shortcut_knowledge"] = 1; }, "sanity shortcut tier mismatch"),
        InPlan(
            "a track with pickups twice", Pickups, [](json& p) { p["sanity"]["tracks"][1] = p["sanity"]["tracks"][0]; }, "unknown or duplicate sanity track"),
        InPlan(
            "a pick too few", Pickups, [](json& p) { p["sanity"]["tracks"][0]["weapon_crate"].erase(0); }, "sanity pick count mismatch"),
        InPlan(
            "a crate that is not there", Pickups, [](json& p) { p["sanity"]["tracks"][0]["weapon_crate"][3] = 7; }, "invalid sanity ordinal"),
        InPlan(
            "a crate twice", Pickups, [](json& p) { p["sanity"]["tracks"][0]["weapon_crate"][1] = 1; }, "invalid sanity ordinal"),
    };
}
}  // namespace seed
