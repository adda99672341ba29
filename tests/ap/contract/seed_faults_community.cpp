// Rules about tracks that the program knows from its own lists.
#include "tests/ap/contract/community_rows.h"
#include "tests/ap/contract/seed_faults.h"

namespace seed {
namespace {
json& track(json& p, const char* key) {
    for (json& track : p["tracks"])
        if (std::string(track["id"]).starts_with(std::string("custom/") + key)) return track;
    throw std::logic_error("the made seed has no such track");
}
json& seats(json& p) { return p["item_boxes"]["seat_spots"]; }
json& seatedBox(json& p) {
    for (json& check : p["checks"])
        if (check.contains("spot")) return check;
    throw std::logic_error("the made seed has no seats");
}
constexpr const char* Block = "named block does not match this build's registry";

Switches known() { return CommunityRows::switches(); }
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
    };
}
}  // namespace seed
