// Seeds with a fault and with tracks that the program knows from its own lists.
#include "tests/ap/contract/community_rows.h"
#include "tests/ap/contract/seed_faults.h"

namespace seed {
namespace {
// Lists faulty seeds built on the community tracks, whose named blocks, letters, seats, ledges and
// crates are checked against known lists. Each case again pairs a maker of Switches with a change
// to the plan and an expected message. Several helpers find their record by content and throw
// std::logic_error when the made seed lacks it, so a changed seed stops the case instead of being
// edited in the wrong place. This one takes the first track whose id starts with "custom/" and the
// key, so a key must be long enough to tell tracks apart.
json& track(json& p, const char* key) {
    for (json& track : p["tracks"])
        if (std::string(track["id"]).starts_with(std::string("custom/") + key)) return track;
    throw std::logic_error("the made seed has no such track");
}
json& seats(json& p) { return p["item_boxes"]["seat_spots"]; }
// Returns the first check in list order that carries a spot. The seat case then changes one
// coordinate of it, so that check has to be one of the reviewed seats.
json& seatedBox(json& p) {
    for (json& check : p["checks"])
        if (check.contains("spot")) return check;
    throw std::logic_error("the made seed has no seats");
}
constexpr const char *Catalogue = "unrecognized or misplaced Velmira Heights spot catalog", *Block = "named block does not match this build's registry";

// One auto declares all three, so they must have the same type. A maker with another signature
// needs a declaration of its own.
constexpr auto known = CommunityRows::named, ledges = CommunityRows::ledges, crates = CommunityRows::crates;
// Looks for the key's presence, not its value. Once a change has erased the key, a second call
// would return a different check or throw.
json& ledge(json& p) {
    for (json& check : p["checks"])
        if (check.contains("boost_with_mask")) return check;
    throw std::logic_error("the made seed has no ledges");
}
// Compares the whole track id, unlike the prefix match in track, so callers pass a full id such as
// "retail:3" or one read from a track.
json& spots(json& p, const std::string& track) {
    for (json& set : p["item_boxes"]["spot_sets"])
        if (set["track_id"] == track) return set;
    throw std::logic_error("the made seed has no spots on " + track);
}
// Goes straight to the crates of the first excluded track. The cases below change index 1, so the
// made seed needs at least two crates there.
json& exclusion(json& p) { return p["item_boxes"]["crate_exclusions"][0]["crates"]; }

// The named tracks with exactly two modes, so that the letters case can take one away and still
// leave a valid trophy mode.
Switches letters() {
    Switches s = known();
    s.modes = Trophy | Vek;
    return s;
}
// Sets customTracks to 0, and both cases that use it change the first sanity track.
Switches pickups() {
    Switches s = Pickups();
    s.customTracks = 0;
    return s;
}
}  // namespace

Faults CommunityFaults() {
    return {
        InPlan(
            "another's block", known, [](json& p) { track(p, "pebble-run")["named_block"] = 4; }, Block),
        InPlan(
            "a block under another title", known, [](json& p) { track(p, "pebble-run")["room_title"] = "Pebbles"; }, Block),
        InPlan(
            "letters in small", known, [](json& p) { track(p, "old-harbour")["letters"] = "a7K"; }, "invalid origin letter code"),
        InPlan(
            "a letter twice", known, [](json& p) { track(p, "old-harbour")["letters"] = "A7A"; }, "invalid origin letter code"),
        InPlan(
            "placed letters that nobody placed", known, [](json& p) { track(p, "pebble-run")["placed_letters"] = true; }, "invalid placed letter revision",
            true),
        InPlan(
            "a named title for another", known, [](json& p) { track(p, "made-track-3")["room_title"] = "moss GATE"; },
            "generic-slot room title takes a retail or named track's name"),
        InPlan(
            "seats that are not listed", known, [](json& p) { p["item_boxes"].erase("seat_spots"); }, "a box spot on a check that is not a spot box", true),
        InPlan(
            "another seat", known, [](json& p) { seats(p)[0]["picked"].push_back(15); }, "seat spots disagree with reviewed fallback seats"),
        InPlan(
            "seats of another track", known, [](json& p) { seats(p)[0]["track_id"] = "custom/none/1"; }, "missing reviewed seat spots"),
        InPlan(
            "a seat a little higher", known, [](json& p) { seatedBox(p)["spot"]["pos"][1] = 6; },
            "box spot position disagrees with the reviewed fallback seat"),
        InPlan(
            "other crates than the program knows", pickups, [](json& p) { p["sanity"]["tracks"][0]["counts"][0] = 7; }, "sanity revision/count mismatch"),
        InPlan(
            "a known track without pickups", pickups, [](json& p) { p["sanity"]["tracks"].erase(0); }, "sanity track count mismatch"),
        InPlan(
            "letters without a challenge", letters,
            [](json& p) {
                // The inner function runs at once and yields the id of the entry for this track,
                // which Record then looks up. The result is a reference, so the new modes are
                // written into the plan.
                json& entry = Record(p["entries"], [&] {
                    // Kind is tested first because e is const: reading a key that an entry does
                    // not have is not allowed there, and && skips track_id for other kinds.
                    for (const json& e : p["entries"])
                        if (e["kind"] == "track" && e["track_id"] == track(p, "old-harbour")["id"]) return std::string(e["id"]);
                    // Spelled as std::string so that both returns have one type, which the deduced
                    // return type requires.
                    return std::string();
                }());
                // The entry's modes and the track's modes and capabilities change together, so
                // that the records agree and the letters are left as the fault.
                entry["modes"] = {"trophy"}, track(p, "old-harbour")["modes"] = track(p, "old-harbour")["capabilities"] = {"trophy"};
                // Drops the second gate of each pad on this entry, matching the one mode that
                // remains. The library throws if there is no index 1.
                for (json& pad : p["pads"])
                    if (pad["entry_id"] == entry["id"]) pad["mode_gates"].erase(1);
            },
            "origin letters require a VEK Challenge"),

        InPlan(
            "ledges elsewhere", ledges, [](json& p) { spots(p, "retail:3")["file_sha256"] = Digest("spots of Velmira Heights"); }, Catalogue),
        InPlan(
            "a ledge less", ledges,
            [](json& p) {
                json& set = spots(p, track(p, "velmira")["id"]);
                // Lowers the pool and drops the first pick together. A dropped pick by itself is
                // the box case that expects the message about picks.
                set["pool"] = 47, set["picked"].erase(0);
            },
            "Velmira Heights box pool disagrees with its capability or track"),
        InPlan(
            "ledges of another level", ledges,
            [](json& p) {
                // Assigns from right to left, so the package file and the spot set end with the
                // same new digest. Changing only one would make them disagree with each other
                // before the catalog is consulted.
                p["packages"][0]["files"][0]["sha256"] = spots(p, track(p, "velmira")["id"])["lev_sha256"] = Digest("other");
                // Emptied along with the new digest, since the evidence was made while the file
                // still had its former one.
                p["packages"][0]["evidence"] = json::array();
            },
            "Velmira Heights box catalog does not cover this track"),
        InPlan(
            "a ledge without the Mask", ledges, [](json& p) { ledge(p).erase("boost_with_mask"); },
            "Velmira Heights Mask alternative disagrees with its spot or capability"),
        InPlan(
            "a mask on a common spot", ledges, [](json& p) { CheckOf(p, "box")["boost_with_mask"] = true; },
            "Velmira Heights Mask alternative disagrees with its spot or capability"),
        InPlan(
            "a Mask by a number", ledges, [](json& p) { ledge(p)["boost_with_mask"] = 1; }, "Velmira Heights Mask alternative must be true"),
        InPlan(
            "a ledge for little", ledges, [](json& p) { ledge(p)["boost"] = 1; }, "Velmira Heights ledge boost rank disagrees with its capability"),

        InPlan(
            "a crate given back", crates, [](json& p) { exclusion(p).erase(1); }, "missing reviewed fallback exclusions"),
        InPlan(
            "another crate given back", crates, [](json& p) { exclusion(p)[1]["ordinal"] = 6; }, "mismatched reviewed fallback exclusion ordinal"),
        InPlan(
            "an excluded crate that has moved", crates, [](json& p) { exclusion(p)[1]["pos"][2] = 8; }, "mismatched reviewed fallback exclusion position"),
        InPlan(
            "the first list of crates", crates, [](json& p) { p["sanity"].erase("exclusion_version"); },
            "fallback exclusions require the updated sanity catalog", true),
    };
}
}  // namespace seed
