// Seeds with a fault, for example in their pads, cups, tracks or arenas.
#include "core/ids/location.h"
#include "tests/ap/contract/seed_faults.h"

namespace seed {
namespace {
// Builds two lists of broken seeds, each fault joining a base, one change to its plan and the
// sentence that names the broken rule. A base is a function that returns Switches, and the change
// is a lambda that gets the plan as mutable json. The helpers find a record in that plan and
// return a reference, so an assignment through them alters the seed itself. PadFaults deals with
// pads, garages and cups, TrackFaults with entries, tracks, arenas, track_checks and the
// capability record. A change has to break the named rule and leave its neighbours whole, or
// another sentence could come first.
const std::string Fields = "unsupported or incomplete record fields", Bounds = "integer outside supported bounds";
// Sentences that several faults share. These are constant pointers, ready before any code runs,
// while Fields and Bounds are strings built during static initialisation, so the two lists must
// not be asked for from another source file's static initialiser.
constexpr const char *Gates = "unsupported mode gates", *Retail = "retail metadata mismatch", *Custom = "custom metadata mismatch",
                     *Arena = "arena identity, target or timer mismatch";

// Takes the bare number and makes the id, so 23 becomes "pad:23". Garages have ids such as
// "garage:2" and are looked up with Record directly.
json& pad(json& p, int number) { return Record(p["pads"], "pad:" + std::to_string(number)); }
// Goes from the pad to its entry_id and from there to the entry, so the pad must hold an entry.
// Pad 3 does in the bases used here, while pad 23 of Smallest is empty and would give no id to
// look for.
json& entryOf(json& p, int number) { return Record(p["entries"], pad(p, number)["entry_id"]); }
// Finds the cup by its id, so once a lambda has renamed the cup this lookup no longer reaches it.
// The renaming faults therefore write the id as their last step.
json& cup(json& p) { return Record(p["entries"], "entry/gem_cup:0"); }
// Returns the first track whose origin is "custom". The base has to contain one, as Crates does;
// faults that need two such tracks loop over the list themselves.
json& customTrack(json& p) {
    for (json& track : p["tracks"])
        if (track["origin"] == "custom") return track;
    // A base without such a track stops here, as otherwise the fault would have nothing to change.
    throw std::logic_error("the made seed has no track of a package");
}
// Takes the first track that no entry of kind "track" names. Cup legs are not looked at, so the
// result is a cup track only because a plan may not list an unused track, which is a fault of its
// own in TrackFaults.
json& legOnlyTrack(json& p) {  // a track that is raced only in cups
    for (json& track : p["tracks"]) {
        bool alone = true;
        // The kind is tested before track_id is read, because reading an absent key of a const
        // json with [] is undefined. One entry of kind "track" with this id turns alone to false,
        // and it stays false for the rest of the entries.
        for (const json& entry : p["entries"]) alone = alone && (entry["kind"] != "track" || entry["track_id"] != track["id"]);
        if (alone) return track;
    }
    throw std::logic_error("all tracks of the made seed have a pad");
}
// Only bases with the vortex switch on are used with this lookup.
json& venue(json& p) { return Record(p["tracks"], "malgrim_vortex"); }
// Races with one more switch. It is a function and not a value because a fault keeps its base as
// something to call.
Switches vekFirst() {
    Switches s = Races();
    s.vekFirst = true;
    return s;
}
}  // namespace

// Most changes touch one field. Where a pad and an entry refer to each other, both are written, so
// that the reference still holds and only the rule in the sentence is broken.
Faults PadFaults() {
    // Indexes count from 0: erase(3) removes the fourth leg and leaves three, and
    // "entry/gem_cup:5" is the sixth Gem Cup. In a chained assignment the right side is done
    // first, so pad 100 gets the new id before the cup is looked up by its old one. The two lap
    // faults differ by value: 2 is neither the track's laps nor the shortened number, while 1 is
    // the shortened number but stands in one leg of four.
    return {
        InPlan(
            "a pad under another name", Smallest, [](json& p) { pad(p, 23)["id"] = "pad:24"; }, "missing canonical physical pad: pad:23"),
        InPlan(
            "a pad with something more", Smallest, [](json& p) { pad(p, 23)["colour"] = 1; }, Fields),
        InPlan(
            "a pad in another hub", Smallest, [](json& p) { pad(p, 23)["hub_id"] = "hub:27"; }, "pad hub, gate or kind mismatch"),
        InPlan(
            "a pad for one key less", Smallest, [](json& p) { pad(p, 100)["entrance_req"] = "keys:1"; }, "pad hub, gate or kind mismatch"),
        InPlan(
            "a garage that is a pad", Smallest, [](json& p) { Record(p["pads"], "garage:0")["kind"] = "normal"; }, "pad hub, gate or kind mismatch"),
        InPlan(
            "a garage without its keys", Garages, [](json& p) { Record(p["pads"], "garage:2")["entrance_req"] = "free"; }, "pad hub, gate or kind mismatch"),
        InPlan(
            "a lock without racers", Smallest, [](json& p) { pad(p, 3)["racer_lock"] = 1; }, "a racer lock needs Character Unlocks (the racers record)"),
        InPlan(
            "a lock on a garage", Drawn, [](json& p) { Record(p["pads"], "garage:1")["racer_lock"] = 1; },
            "a racer lock needs Character Unlocks (the racers record)"),
        InPlan(
            "a lock for the first racer", Drawn, [](json& p) { pad(p, 3)["racer_lock"] = 0; },
            "a racer lock names the starting racer, a removed Zyrox or no racer"),
        InPlan(
            "a race on two pads", Races, [](json& p) { pad(p, 8)["entry_id"] = pad(p, 3)["entry_id"]; }, "invalid or repeated pad entry"),
        InPlan(
            "a race that is none", Smallest, [](json& p) { pad(p, 3)["entry_id"] = "entry/nowhere"; }, "invalid or repeated pad entry"),
        InPlan(
            "gates without a race", Smallest, [](json& p) { pad(p, 23)["mode_gates"] = pad(p, 3)["mode_gates"]; }, "empty pad has mode gates"),
        InPlan(
            "a lock without a race", Drawn, [](json& p) { pad(p, 23)["racer_lock"] = 1; }, "a racer lock on a pad that opens at the start or holds no entry"),

        InPlan(
            "a cup through another gate", Cups, [](json& p) { pad(p, 100)["mode_gates"][0]["stage"] = 2; }, Gates),
        InPlan(
            "a cup with a leading zero", Cups, [](json& p) { cup(p)["id"] = pad(p, 100)["entry_id"] = "entry/gem_cup:00"; },
            "cup entry id is not entry/cup:<name index> or entry/gem_cup:<colour>"),
        InPlan(
            "a sixth Gem Cup", Cups, [](json& p) { cup(p)["id"] = pad(p, 100)["entry_id"] = "entry/gem_cup:5"; }, "unknown or repeated cup name"),
        InPlan(
            "a cup with a name of its own", Cups, [](json& p) { cup(p)["display_name"] = "Grey Gem Cup"; }, "cup display name is not its Gem Cup or pool name"),
        InPlan(
            "a cup for seven", Cups, [](json& p) { cup(p)["field_size"] = 7; }, "cup roster or field size is not the Adventure field"),
        InPlan(
            "a cup from the second place", Cups, [](json& p) { cup(p)["roster"][0]["slot"] = 1; }, "cup roster or field size is not the Adventure field"),
        InPlan(
            "a cup of three", Cups, [](json& p) { cup(p)["legs"].erase(3); }, "a cup has exactly four legs"),
        InPlan(
            "legs in disorder", Cups, [](json& p) { std::swap(cup(p)["legs"][0]["id"], cup(p)["legs"][1]["id"]); }, "cup leg id is not <entry>/leg:<n>"),
        InPlan(
            "a leg nowhere", Cups, [](json& p) { cup(p)["legs"][0]["track_id"] = "retail:17"; }, "a cup leg names a track the plan does not list"),
        InPlan(
            "a leg of two laps", Cups, [](json& p) { cup(p)["legs"][0]["laps"] = 2; }, "a cup leg's laps are not its track's laps or the shortened-cup laps"),
        InPlan(
            "one leg shortened", Cups, [](json& p) { cup(p)["legs"][0]["laps"] = 1; }, "cup legs shorten their laps in some legs and not in others"),
        InPlan(
            "a leg of another name", Cups, [](json& p) { legOnlyTrack(p)["display_name"] = "Elsewhere"; },
            "a retail cup leg is not a race track or its metadata differs"),
        InPlan(
            "the first Gem Cup not Red", Cups,
            [](json& p) {
                // std::erase_if works on the vector inside the json value, not on the json value
                // itself, hence get_ref. It removes the whole entry, so the cups that remain no
                // longer begin with number 0.
                std::erase_if(p["entries"].get_ref<json::array_t&>(), [](const json& e) { return e["id"] == "entry/gem_cup:0"; });
                // Pad 100 held the removed cup and would now name an entry that does not exist. It
                // becomes an empty pad, and its gates go too, because an empty pad with mode gates
                // is a fault in its own right.
                pad(p, 100)["entry_id"] = nullptr, pad(p, 100)["mode_gates"] = json::array();
            },
            "a plan's first five cups are the Gem Cups, Red first"),
    };
}

// Faults of a raced track start at pad 3 and follow its entry to the track, so no track id is
// written here. Faults of a package's track use customTrack on Crates.
Faults TrackFaults() {
    // Some faults need two steps. For relic laps alone, standalone_laps is erased before
    // relic_laps is set, since with both present the rule would be kept. Others differ only in the
    // kind of value: placed_letters as 1 is a wrong flag, while true is a proper flag that lacks
    // its block.
    return {
        InPlan(
            "two races in one", Smallest, [](json& p) { entryOf(p, 3)["merged"] = true; }, "unsupported entry kind or merged mode"),
        InPlan(
            "no modes", Smallest, [](json& p) { entryOf(p, 3)["modes"] = json::array(); }, "entry mode list bounds", true),
        InPlan(
            "a mode twice", Races,
            [](json& p) {
                // A braced list of plain strings becomes a json array, here with two equal modes.
                // Both are known modes, so only the repetition is wrong.
                entryOf(p, 3)["modes"] = {"trophy", "trophy"};
            },
            "unknown or repeated entry mode"),
        InPlan(
            "a track with two pads", Races, [](json& p) { entryOf(p, 8)["track_id"] = entryOf(p, 3)["track_id"]; }, "missing or repeated standalone track"),
        InPlan(
            "the challenge not first", vekFirst,
            [](json& p) {
                // With vekFirst as the base the entry has to be "vek", then "relic"; the "trophy"
                // in front breaks that.
                entryOf(p, 3)["modes"] = {"trophy", "vek", "relic"};
            },
            "a vek_first entry is not the VEK Challenge, then the Relic Race"),
        InPlan(
            "a track that offers less", Races, [](json& p) { Record(p["tracks"], entryOf(p, 3)["track_id"])["capabilities"].erase(0); },
            "unsupported track modes or capabilities"),
        InPlan(
            "a race through another gate", Races, [](json& p) { pad(p, 3)["mode_gates"][0]["requirement_id"] = "keys:1"; }, Gates),
        InPlan(
            "five laps on the disc's track", Smallest, [](json& p) { p["tracks"][0]["laps"] = 5; }, Retail),
        InPlan(
            "a track under another name", Smallest, [](json& p) { p["tracks"][0]["display_name"] = "Marlin Cove"; }, Retail),
        InPlan(
            "a venue under another name", [] { return Switches{.vortex = true}; }, [](json& p) { venue(p)["display_name"] = "Vortex"; },
            "Malgrim Vortex metadata mismatch"),
        InPlan(
            "a venue with one lap", [] { return Switches{.vortex = true}; }, [](json& p) { venue(p)["standalone_laps"] = 1; }, Bounds),
        InPlan(
            "relic laps alone", [] { return Switches{.vortex = true}; }, [](json& p) { venue(p).erase("standalone_laps"), venue(p)["relic_laps"] = 3; },
            "relic_laps without standalone_laps"),
        InPlan(
            "letters placed or not", Crates, [](json& p) { customTrack(p)["placed_letters"] = 1; }, "invalid placed letter flag", true),
        InPlan(
            "letters without a block", Crates, [](json& p) { customTrack(p)["letters"] = "ABC"; }, "invalid origin letter code", true),
        InPlan(
            "placed letters without a block", Crates, [](json& p) { customTrack(p)["placed_letters"] = true; }, "invalid placed letter revision", true),
        InPlan(
            "a track from nowhere", Smallest, [](json& p) { p["tracks"][0]["origin"] = "moon"; }, Fields),
        InPlan(
            "a track without its package", Crates, [](json& p) { customTrack(p)["package_id"] = "package/none/1"; }, "unsupported custom origin or package"),
        InPlan(
            "two tracks in one slot", Crates,
            [](json& p) {
                // Every custom track gets the same slot, so the clash does not depend on the slots
                // that the base gave them. Changing only the first track might miss it.
                for (json& track : p["tracks"])
                    if (track["origin"] == "custom") track["custom_slot"] = 7;
            },
            Custom),
        InPlan(
            "more laps than the package", Crates, [](json& p) { customTrack(p)["laps"] = 7; }, Custom),
        InPlan(
            "a title with brackets", Crates, [](json& p) { customTrack(p)["room_title"] = "[Track]"; }, "invalid room title"),
        InPlan(
            "a title of the disc", Crates, [](json& p) { customTrack(p)["room_title"] = "GLIDE forum"; },
            "generic-slot room title takes a retail or named track's name"),
        InPlan(
            "one title for two", Crates,
            [](json& p) {
                for (json& track : p["tracks"])
                    if (track["origin"] == "custom") track["room_title"] = "Twins";
            },
            "two custom tracks share a room title"),
        InPlan(
            "a package that can't",
            [] {
                // The base asks for the trophy and vek modes only, so a package without vek_tokens
                // is at odds with a mode that the plan really lists.
                Switches s = Crates();
                s.modes = Trophy | Vek;
                return s;
            },
            [](json& p) {
                // All packages lose the capability, so it does not matter which of them a raced
                // track comes from.
                for (json& package : p["packages"]) package["capabilities"]["vek_tokens"] = false;
            },
            "a track mode its capabilities do not allow"),
        InPlan(
            "a title with a tab", Crates, [](json& p) { customTrack(p)["room_title"] = "a\tb"; }, "control character in display label"),
        InPlan(
            "letters without a challenge of its own", Cups, [](json& p) { legOnlyTrack(p)["letters"] = "ABC"; }, Fields, true),
        InPlan(
            "a track of cups with relics", Cups,
            [](json& p) {
                // Modes and capabilities change together, so they still agree with each other and
                // only the rule for cup tracks is broken. Neither field plays a part in
                // legOnlyTrack, so both calls find the same track.
                legOnlyTrack(p)["modes"] = legOnlyTrack(p)["capabilities"] = {"trophy", "relic"};
            },
            "a track raced only in cups lists the trophy mode only"),
        InPlan(
            "a track for nobody", Smallest,
            [](json& p) {
                // This is a copy, not a reference, so the first track keeps its own identity when
                // the fields below are overwritten.
                json track = p["tracks"][0];
                // Replaces the three identity fields and keeps the rest. With the old id the copy
                // would be a duplicate record, and with only the id changed its name would not
                // fit.
                track.update({{"id", "retail:6"}, {"retail_id", 6}, {"display_name", "Loopy Drains"}});
                p["tracks"].push_back(track);
            },
            "unused entry, track or package"),

        InPlan(
            "a longer time for crystals", Arenas, [](json& p) { Record(p["entries"], "entry/arena:24")["time_limit_ticks"] = 48001; }, Arena),
        InPlan(
            "fewer crystals", Arenas, [](json& p) { Record(p["entries"], "entry/arena:24")["target"] = 19; }, Arena),
        InPlan(
            "an arena twice", Arenas, [](json& p) { Record(p["entries"], "entry/arena:24")["arena_id"] = 18; }, Arena),
        InPlan(
            "an arena that is a hub", Arenas, [](json& p) { Record(p["entries"], "entry/arena:24")["arena_id"] = 25; }, Bounds),

        InPlan(
            "no checks of tracks", Smallest, [](json& p) { p["track_checks"] = json::object(); }, "track_checks must be a nonempty record"),
        InPlan(
            "a check that nobody knows", Smallest,
            [](json& p) {
                // A braced list of pairs that begin with a string becomes an object, here
                // {"jumps": 1}. It replaces the whole record, so nothing that the base had in
                // track_checks remains.
                p["track_checks"] = {{"jumps", 1}};
            },
            "unknown track_checks field"),
        InPlan(
            "no rungs", Smallest,
            [](json& p) {
                // The record itself is not empty, so the bounds of the inner list are what fails.
                p["track_checks"] = {{"podium_rungs", json::array()}};
            },
            "podium_rungs list bounds"),
        InPlan(
            "rungs in disorder", Smallest,
            [](json& p) {
                p["track_checks"] = {{"podium_rungs", {"held_3rd", "held_1st"}}};
            },
            "podium_rungs must list known rungs in slot order"),
        InPlan(
            "Quenna here and there", Smallest,
            [](json& p) {
                p["track_checks"] = {{"quenna", "both"}};
            },
            "track_checks.quenna must be global or per_track"),
        InPlan(
            "letters without a number", Races, [](json& p) { p["track_checks"].erase("letters_per_track"); },
            "letters_per_track belongs to Lettersanity modes 1 and 2 only"),
        InPlan(
            "one letter less", Races, [](json& p) { p["track_checks"]["letters_per_track"] = 1; }, "letter checks do not match letters_per_track"),
        InPlan(
            "perfection switched off", Races, [](json& p) { p["track_checks"]["relic_perfect"] = false; },
            "track_checks.relic_perfect must be true when present"),

        InPlan(
            "an ability that does nothing", Stocked,
            [](json& p) {
                // Both modes go to 0 while the record stays. The faults below that set only
                // boost_mode to 0 leave stats_mode as it was, so the record still has a reason to
                // be there.
                p["capability"].update({{"boost_mode", 0}, {"stats_mode", 0}});
            },
            "capability is present only when Progressive Boost or Progressive Stats is on"),
        InPlan(
            "blue fire as a number", Stocked, [](json& p) { p["capability"]["boost_blue_fire"] = 1; }, "capability.boost_blue_fire must be true or false"),
        InPlan(
            "blue fire without boosts", Stocked, [](json& p) { p["capability"]["boost_mode"] = 0; }, "capability.boost_blue_fire needs Progressive Boost"),
        InPlan(
            "no floors", Stocked, [](json& p) { p["capability"]["finish_floors"] = json::array(); }, "finish_floors needs track ids"),
        InPlan(
            "floors in disorder", Stocked,
            [](json& p) {
                // The two names differ, so only their order is wrong.
                p["capability"]["finish_floors"] = {"b", "a"};
            },
            "finish_floors needs sorted unique track ids"),
        InPlan(
            "floors without boosts", Stocked,
            [](json& p) {
                // One name is a sorted list without repeats, which leaves the absent boosts as the
                // only thing wrong.
                p["capability"].update({{"finish_floors", {"a"}}, {"boost_mode", 0}});
            },
            "finish_floors needs Progressive Boost"),
        InPlan(
            "nobody finishes free", Stocked, [](json& p) { p["capability"]["finish_free"] = json::array(); }, "finish_free needs track ids"),
        InPlan(
            "free finishes in disorder", Stocked,
            [](json& p) {
                // Here the order is right and the repetition is wrong, the other half of the rule
                // for sorted unique ids.
                p["capability"]["finish_free"] = {"a", "a"};
            },
            "finish_free needs sorted unique track ids"),
        InPlan(
            "free finishes without boosts", Stocked,
            [](json& p) {
                p["capability"].update({{"finish_free", {"a"}}, {"boost_mode", 0}});
            },
            "finish_free needs Progressive Boost"),
        InPlan(
            "free and with a floor", Stocked,
            [](json& p) {
                // Each list is in order when taken alone; the fault is that "a" stands in both.
                p["capability"].update({{"finish_free", {"a"}}, {"finish_floors", {"a"}}});
            },
            "finish_free and finish_floors name the same track"),
    };
}
}  // namespace seed
