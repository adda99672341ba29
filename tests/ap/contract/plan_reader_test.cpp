// Tests that good plans are read and broken ones refused.
#include "ap/contract/content_plan_reader.h"
#include "tests/ap/contract/seed_maker.h"
#include <gtest/gtest.h>

namespace {

using seed::json;
using seed::Switches;

// Reads a plan into a new ContentPlan, all within the reader's constructor, and gives the
// refusal's text or an empty string. The two options are passed beside the plan, so the switches
// must be the ones the seed was made with.
std::string refusalOf(const json& plan, const Switches& switches) {
    const auto read = std::make_unique<ContentPlan>();
    try {
        ContentPlanReader(plan, *read, {.spoilerItems = switches.spoilerItems, .colouredBoxes = switches.colourBoxes});
    } catch (const std::exception& refusal) { return refusal.what(); }
    return {};
}

// Finds a record by its id and returns a reference into the plan, so that an assignment to it
// changes the plan. Don't keep the reference once the section's array grows or shrinks or the plan
// is replaced.
json& record(json& plan, const char* section, const std::string& id) {
    for (json& one : plan[section])
        if (one["id"] == id) return one;
    // Thrown while a test edits the plan, outside refusalOf, so a mistyped id fails the test
    // instead of passing for a refusal by the reader.
    throw std::runtime_error("the made seed has no " + id);
}
json& pad(json& plan, int number) { return record(plan, "pads", "pad:" + std::to_string(number)); }
json& entry(json& plan, const char* id) { return record(plan, "entries", std::string("entry/") + id); }
json& track(json& plan, const std::string& id) { return record(plan, "tracks", id); }
json& rule(json& plan, const char* id) { return record(plan, "requirements", id)["predicate"]; }
// Takes the first check of the kind, so repeated calls give the same one and edits to it come
// together.
json& checkOf(json& plan, const char* kind) {
    for (json& one : plan["checks"])
        if (one["kind"] == kind) return one;
    throw std::runtime_error(std::string("the made seed has no check of kind ") + kind);
}
json& row(json& plan, i64 item) {
    for (json& one : plan["items"]["rows"])
        if (one["item"] == item) return one;
    throw std::runtime_error("the made seed has no item " + std::to_string(item));
}
void rename(json& plan, const std::string& from, const std::string& to) {  // replaces a text everywhere in the plan
    // Works on the dumped text, so references and longer ids that contain the text change too and
    // the plan still agrees with itself. References into the old plan are no longer valid
    // afterwards.
    std::string text = plan.dump();
    // Goes on behind the inserted text; a replacement that contains the searched text, such as a
    // to aa, would otherwise never end.
    for (std::size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size()) text.replace(at, from.size(), to);
    plan = json::parse(text);
}

// A change that breaks a good plan and the exact refusal it must lead to. The change is a plain
// function pointer, so its lambda can't capture anything.
struct Break {
    const char* sentence;
    void (*change)(json& plan);
};
// Needs a plan that reads well unchanged, then breaks a new copy for each case. The whole sentence
// is compared, so new wording in the reader has to be carried over here. A new order of the
// reader's checks matters too, if another refusal then comes first.
void expectRefusals(const Switches& switches, std::initializer_list<Break> breaks) {
    const json good = seed::Make(switches).plan();
    ASSERT_EQ(refusalOf(good, switches), "");
    for (const Break& one : breaks) {
        json broken = good;
        one.change(broken);
        // Runs after the change and before the read, so that the refusal is about the change and
        // not about features that no longer fit it.
        seed::RenewFeatures(broken);
        EXPECT_EQ(refusalOf(broken, switches), one.sentence);
    }
}

// The starting racer and the removed Zyrox are needed for the racer locks in BrokenPads, which
// must name neither.
Switches adventure() {
    Switches s;
    s.tracks = 4, s.modes = seed::EveryMode, s.gemCups = 2, s.arenas = 1, s.podiumRungs = 3, s.letters = 2, s.lettersPerTrack = 2, s.cupSweeps = true;
    s.characterUnlocks = true, s.startingRacer = 3, s.removeZyrox = true;
    return s;
}
// Garage 1 holds a boss cup while garages 0 and 2 hold single races, so both kinds can be broken.
// Shuffled venues keep the home track rule out of the way until a case turns it on.
Switches bosses() {
    Switches s;
    s.tracks = 2, s.laps = true;
    s.bosses = seed::Bosses{.zyroxGoal = 1, .required = 2, .trackShuffle = true, .cups = {1}};
    return s;
}
// Stats and boost are on, so that a misplaced stats or boost term is refused for its place or
// range and not for a switched off feature.
Switches customs() {
    Switches s;
    s.tracks = 2, s.customTracks = 3, s.modes = seed::Trophy | seed::Vek, s.boxes = 20, s.crateExclusions = true, s.boost = s.stats = 1, s.quenna = 2;
    return s;
}

}  // namespace

// Groups refused seeds by sentence, so one wrong rule gives one failure and not a hundred. A
// number from the loop can be given to seed::Random to make that seed again.
TEST(PlanReader, EveryGoodSeedIsRead) {
    std::map<std::string, std::vector<u32>> refused;
    const auto read = [&](const Switches& switches) {
        if (const std::string refusal = refusalOf(seed::Make(switches).plan(), switches); !refusal.empty()) refused[refusal].push_back(switches.random);
    };
    read(seed::Smallest());
    read(seed::Richest());
    for (u32 random = 1; random <= 100; ++random) read(seed::Random(random));
    for (const auto& [sentence, seeds] : refused) ADD_FAILURE() << sentence << ": " << seeds.size() << " seeds, the first is " << seeds.front();
}

TEST(PlanReader, BrokenPads) {
    // Pad 23 holds no entry here and pad 3 is open from the start, so a lock for racer 0 is
    // refused on both. For racers 3 (the starting one) and 15 (the removed Zyrox) pad 3 gets
    // another sentence, so the racer is judged before the pad. 27 requested locks break the count,
    // which must be the smaller of the request and the eligible pads.
    expectRefusals(adventure(), {{"missing canonical physical pad: pad:23", [](json& p) { pad(p, 23)["id"] = "pad:24"; }},
                                 {"unsupported or incomplete record fields", [](json& p) { pad(p, 23)["more"] = 1; }},
                                 {"pad hub, gate or kind mismatch", [](json& p) { pad(p, 23)["kind"] = "garage"; }},
                                 {"pad hub, gate or kind mismatch", [](json& p) { pad(p, 100)["entrance_req"] = "free"; }},
                                 {"a racer lock needs Character Unlocks (the racers record)", [](json& p) { record(p, "pads", "garage:1")["racer_lock"] = 1; }},
                                 {"a racer lock names the starting racer, a removed Zyrox or no racer", [](json& p) { pad(p, 3)["racer_lock"] = 3; }},
                                 {"a racer lock names the starting racer, a removed Zyrox or no racer", [](json& p) { pad(p, 3)["racer_lock"] = 15; }},
                                 {"invalid or repeated pad entry", [](json& p) { pad(p, 3)["entry_id"] = pad(p, 6)["entry_id"]; }},
                                 {"unsupported mode gates", [](json& p) { pad(p, 3)["mode_gates"].erase(0); }},
                                 {"empty pad has mode gates", [](json& p) { pad(p, 23)["mode_gates"].push_back(1); }},
                                 {"a racer lock on a pad that opens at the start or holds no entry", [](json& p) { pad(p, 23)["racer_lock"] = 0; }},
                                 {"a racer lock on a pad that opens at the start or holds no entry", [](json& p) { pad(p, 3)["racer_lock"] = 0; }},
                                 {"racer lock count is not min(requested_locks, eligible pads)", [](json& p) { p["racers"]["requested_locks"] = 27; }},
                                 {"arena identity, target or timer mismatch", [](json& p) { entry(p, "arena:18")["time_limit_ticks"] = 115201; }}});
}

TEST(PlanReader, BrokenCups) {
    // Renaming through the whole plan keeps references to the cup intact, so the form of the id is
    // what's wrong: 07 has a leading zero and 100 is no valid index. 44 has the right form but no
    // usable name.
    constexpr const char* wrongId = "cup entry id is not entry/cup:<name index> or entry/gem_cup:<colour>";
    // A leg of 2 laps fits neither length. 1 lap is the shortened length and fits by itself, but
    // not next to legs with full laps. The leg at index 2 may not be called leg:3, as legs count
    // from 0.
    expectRefusals(adventure(),
                   {{wrongId, [](json& p) { rename(p, "entry/gem_cup:1", "entry/cup:07"); }},
                    {wrongId, [](json& p) { rename(p, "entry/gem_cup:1", "entry/cup:100"); }},
                    {"unknown or repeated cup name", [](json& p) { rename(p, "entry/gem_cup:1", "entry/cup:44"); }},
                    {"cup display name is not its Gem Cup or pool name", [](json& p) { entry(p, "gem_cup:1")["display_name"] = "Red Gem Cup"; }},
                    {"cup roster or field size is not the Adventure field", [](json& p) { entry(p, "gem_cup:1")["roster"][0]["slot"] = 1; }},
                    {"a cup has exactly four legs", [](json& p) { entry(p, "gem_cup:1")["legs"].erase(3); }},
                    {"cup leg id is not <entry>/leg:<n>", [](json& p) { entry(p, "gem_cup:1")["legs"][2]["id"] = "entry/gem_cup:1/leg:3"; }},
                    {"a cup leg names a track the plan does not list", [](json& p) { entry(p, "gem_cup:1")["legs"][2]["track_id"] = "retail:17"; }},
                    {"a cup leg's laps are not its track's laps or the shortened-cup laps", [](json& p) { entry(p, "gem_cup:1")["legs"][2]["laps"] = 2; }},
                    {"cup legs shorten their laps in some legs and not in others", [](json& p) { entry(p, "gem_cup:1")["legs"][2]["laps"] = 1; }},
                    {"a plan's first five cups are the Gem Cups, Red first", [](json& p) {
                         rename(p, "gem_cup:1", "gem_cup:2");
                         // The display name has to change with the id, or the cup would be refused
                         // for its name instead of for the order of the colours.
                         rename(p, "Green Gem Cup", "Blue Gem Cup");
                     }}});
}

TEST(PlanReader, BrokenTracks) {
    // retail:3 has an entry of its own while retail:0 is raced only in cups, so the same field
    // size of 6 leads to different refusals. Giving entry 6 the track of entry 3 makes one track
    // repeated and another missing at once.
    expectRefusals(adventure(), {{"unsupported entry kind or merged mode", [](json& p) { entry(p, "track:3")["merged"] = true; }},
                                 {"entry mode list bounds", [](json& p) { entry(p, "track:3")["modes"] = json::array(); }},
                                 {"unknown or repeated entry mode",
                                  [](json& p) {
                                      entry(p, "track:3")["modes"] = {"trophy", "trophy"};
                                  }},
                                 {"missing or repeated standalone track", [](json& p) { entry(p, "track:6")["track_id"] = entry(p, "track:3")["track_id"]; }},
                                 {"a vek_first entry is not the VEK Challenge, then the Relic Race", [](json& p) { p["adventure_structure"] = "vek_first"; }},
                                 {"unsupported track modes or capabilities", [](json& p) { track(p, "retail:3")["field_size"] = 6; }},
                                 {"retail metadata mismatch", [](json& p) { track(p, "retail:3")["laps"] = 5; }},
                                 {"a track raced only in cups lists the trophy mode only", [](json& p) { track(p, "retail:0")["field_size"] = 6; }},
                                 {"letter checks do not match letters_per_track", [](json& p) { p["track_checks"]["letters_per_track"] = 3; }},
                                 {"unused entry, track or package", [](json& p) {
                                      // A copy, since appending to the array may move its
                                      // elements. It gets its own id and retail number, and no
                                      // entry uses it.
                                      json unused = track(p, "retail:0");
                                      unused["id"] = "retail:17", unused["retail_id"] = 17;
                                      p["tracks"].push_back(unused);
                                  }}});

    Switches named = customs();
    // The first two custom tracks become named blocks and the third keeps a generic slot as
    // made-track-2, so both kinds are in one plan. The last number of each version is the track's
    // place: 1.0.0, 1.0.1, 1.0.2.
    named.namedBlocks = {{"some-track", "Some Track", 7}, {"another-track", "Another Track", 8}};
    // placed_letters must be a boolean, so 1 is refused as a flag, and true is refused for a
    // revision that isn't known to have them. AAK repeats a letter, and A7K is refused on the
    // generic track. Titles are compared without regard to case: marlin bay counts as Marlin Bay.
    expectRefusals(named, {{"invalid placed letter flag", [](json& p) { track(p, "custom/some-track/1.0.0")["placed_letters"] = 1; }},
                           {"invalid placed letter revision", [](json& p) { track(p, "custom/another-track/1.0.1")["placed_letters"] = true; }},
                           {"invalid origin letter code", [](json& p) { track(p, "custom/another-track/1.0.1")["letters"] = "AAK"; }},
                           {"invalid origin letter code", [](json& p) { track(p, "custom/made-track-2/1.0.2")["letters"] = "A7K"; }},
                           {"unsupported custom origin or package", [](json& p) { track(p, "custom/some-track/1.0.0")["package_id"] = "package/none/1"; }},
                           {"custom metadata mismatch", [](json& p) { track(p, "custom/some-track/1.0.0")["laps"] = 7; }},
                           {"invalid room title", [](json& p) { track(p, "custom/some-track/1.0.0")["room_title"] = "[Some Track]"; }},
                           {"named block does not match this build's registry", [](json& p) { track(p, "custom/some-track/1.0.0").erase("room_title"); }},
                           {"duplicate named block", [](json& p) { track(p, "custom/another-track/1.0.1")["named_block"] = 7; }},
                           {"generic-slot room title takes a retail or named track's name",
                            [](json& p) { track(p, "custom/made-track-2/1.0.2")["room_title"] = "marlin bay"; }}});
    // Uses the seed without named blocks, in which custom track 0 keeps its made title for track 2
    // to repeat.
    expectRefusals(customs(),
                   {{"two custom tracks share a room title", [](json& p) { track(p, "custom/made-track-2/1.0.2")["room_title"] = "made track 0"; }}});
}

TEST(PlanReader, BrokenBosses) {
    // Garage 0's requirement shows two limits: 99 is more than the seed supplies, while 3 is in
    // supply but not the four that a Trophy garage asks. The requirement is erased through the
    // underlying array, as std::erase_if works on standard containers. A boss cup leg may have
    // three laps or the shortened one, so 2 is refused.
    expectRefusals(
        bosses(), {{"encounter count does not match the bosses record", [](json& p) { p["encounters"].erase(5); }},
                   {"encounter record does not match its garage", [](json& p) { p["encounters"][2]["completion_location"] = 35011101; }},
                   {"an encounter names no boss race entry", [](json& p) { entry(p, "boss:2/0")["id"] = "entry/boss:2/1"; }},
                   {"boss cup garages do not match the bosses record", [](json& p) { p["bosses"]["cups"] = {2}; }},
                   {"Zyrox's encounters hold no boss cup", [](json& p) { entry(p, "boss:4/0")["kind"] = "boss_cup"; }},
                   {"boss race entry does not match its garage's retail opponent", [](json& p) { entry(p, "boss:0/0")["opponent"]["character_id"] = 9; }},
                   {"boss cup entry does not match its garage's retail opponent", [](json& p) { entry(p, "boss:1/0")["opponent"]["slot"] = 2; }},
                   {"a boss cup races four legs", [](json& p) { entry(p, "boss:1/0")["legs"].erase(0); }},
                   {"a boss cup leg is not its garage's leg, or repeats a track",
                    [](json& p) { entry(p, "boss:1/0")["legs"][1]["track_id"] = entry(p, "boss:1/0")["legs"][0]["track_id"]; }},
                   {"a boss cup leg races neither three laps nor the shortened-cup lap", [](json& p) { entry(p, "boss:1/0")["legs"][1]["laps"] = 2; }},
                   {"a boss cup leg is not a Trophy track", [](json& p) { entry(p, "boss:1/0")["legs"][1]["track_id"] = "retail:16"; }},
                   {"a custom boss cup leg the plan does not race", [](json& p) { entry(p, "boss:1/0")["legs"][1]["track_id"] = "custom/none/1"; }},
                   {"unknown boss venue", [](json& p) { entry(p, "boss:0/0")["track_id"] = "retail:07"; }},
                   {"a custom boss venue the plan does not race", [](json& p) { entry(p, "boss:0/0")["track_id"] = "custom/none/1"; }},
                   {"a custom boss venue needs track_shuffle",
                    [](json& p) {
                        // The same unknown track gets another refusal than in the case above:
                        // without track_shuffle a custom venue is refused before the plan is
                        // searched for it.
                        p["bosses"]["track_shuffle"] = false;
                        entry(p, "boss:0/0")["track_id"] = "custom/none/1";
                    }},
                   {"without track_shuffle a boss races its home track",
                    [](json& p) {
                        p["bosses"]["track_shuffle"] = false;
                        entry(p, "boss:0/0")["track_id"] = "retail:3";
                    }},
                   {"boss venues repeat without repeats", [](json& p) { entry(p, "boss:2/0")["track_id"] = entry(p, "boss:0/0")["track_id"]; }},
                   {"Zyrox's Challenge races Zyrox Outpost", [](json& p) { entry(p, "boss:4/0")["track_id"] = "retail:3"; }},
                   {"Zyrox's Final Challenge races Malgrim Vortex or Zyrox Outpost", [](json& p) { entry(p, "boss:4/1")["track_id"] = "retail:3"; }},
                   {"a boss venue raced nowhere else is not its trophy-only record", [](json& p) { track(p, "retail:13")["display_name"] = "Zyrox' Outpost"; }},
                   {"a boss garage has no requirement record",
                    [](json& p) { std::erase_if(p["requirements"].get_ref<json::array_t&>(), [](const json& one) { return one["id"] == "boss:0"; }); }},
                   {"a boss garage requirement is one item count or one family sum", [](json& p) { rule(p, "boss:0")["op"] = "always"; }},
                   {"a boss garage asks for more than the base supply", [](json& p) { rule(p, "boss:0")["count"] = 99; }},
                   {"a Trophy garage asks exactly four Trophies", [](json& p) { rule(p, "boss:0")["count"] = 3; }},
                   {"encounter requirement ids do not match the bosses record", [](json& p) { p["encounters"][4]["requirement_id"] = "boss:0"; }},
                   {"boss requirement records do not match the encounters",
                    [](json& p) {
                        rule(p, "zyrox:final") = {{"op", "always"}};
                    }},
                   {"origin letters require a standalone VEK Challenge", [](json& p) { track(p, "retail:13")["letters"] = "ABC"; }},
                   {"placed letters require a standalone VEK Challenge", [](json& p) { track(p, "retail:13")["placed_letters"] = true; }},
                   {"goal does not match the bosses record", [](json& p) { p["bosses"]["bosses_required"] = 3; }}});

    Switches drawn = bosses();
    drawn.tracks = 5;
    // With fixed opponents a changed racer is refused as not the retail one, as for racer 9 in
    // garage 0 above. These cases need drawn opponents, so that the rules on repeated racers are
    // reached.
    drawn.bosses->opponentShuffle = drawn.bosses->zyroxInPool = true;
    expectRefusals(drawn, {{"two boss encounters seat the same racer",
                            [](json& p) { entry(p, "boss:0/0")["opponent"]["character_id"] = entry(p, "boss:2/0")["opponent"]["character_id"]; }},
                           {"Zyrox's two encounters seat different racers or kits",
                            [](json& p) { entry(p, "boss:4/1")["opponent"]["character_id"] = entry(p, "boss:2/0")["opponent"]["character_id"]; }},
                           {"with character_home_track a garage's venue is not its racer's home track", [](json& p) {
                                // Racer and venue are set together, so the mismatch doesn't depend
                                // on what was drawn: retail:3 is not the home track of racer 9.
                                p["bosses"]["track_assignment"] = "character_home_track";
                                entry(p, "boss:0/0")["opponent"]["character_id"] = 9;
                                entry(p, "boss:0/0")["track_id"] = "retail:3";
                            }}});
}

TEST(PlanReader, BrokenItems) {
    constexpr const char* unlisted = "item family registry mismatch";
    constexpr const char* category = "a pack, racer, capability, weapon or surface item row disagrees with its record";
    Switches s = adventure();
    s.surfaces = s.turboGrant = true, s.startQuenna = 3;
    expectRefusals(s, {{unlisted, [](json& p) { p["items"]["rows"].erase(p["items"]["rows"].size() - 1); }},
                       {category, [](json& p) { row(p, 35010122)["base"] = 4; }},
                       {category, [](json& p) { row(p, 35010189)["item"] = 35010122; }},
                       {"a letter item is pooled once", [](json& p) { row(p, 35010139)["extra"] = 1; }},
                       {"duplicate item family", [](json& p) { row(p, 35010000)["item"] = 35010004; }},
                       {"selected item ledger mismatch", [](json& p) { row(p, 35010000)["requirement_ceiling"] = 1; }},
                       {"four base Keys are mandatory",
                        [](json& p) {
                            // All four numbers rise to 5 together, so the row still adds up and
                            // the rule of four Keys is what's broken. One number changed alone
                            // gives a ledger mismatch, as in the case of requirement_ceiling
                            // above.
                            json& keys = row(p, 35010014);
                            for (const char* name : {"base", "remaining", "receipt_cap", "requirement_ceiling"}) keys[name] = 5;
                        }},
                       {"base Gems must be distinct colours",
                        [](json& p) {
                            // Two of one colour, again with the row's numbers in step. The start
                            // counts go to 0, so that nothing of the 2 is taken off.
                            json& gem = row(p, 35010009);
                            for (const char* name : {"base", "remaining", "receipt_cap", "requirement_ceiling"}) gem[name] = 2;
                            gem["start_from_pool"] = gem["start_additional"] = 0;
                        }},
                       {"item/check capacity mismatch", [](json& p) { p["items"]["trap_count"] = p["items"]["filler_count"].get<int>() + 1; }},
                       {"goal must count selected distinct base Gems", [](json& p) { p["goal"]["count"] = 5; }},
                       {"two Gem arms in the goal", [](json& p) {
                            p["goal"] = {{"op", "all"}, {"terms", {p["goal"], p["goal"]}}};
                        }}});
}

TEST(PlanReader, BrokenPadRules) {
    Switches s;
    s.tracks = 16, s.modes = seed::EveryMode, s.padRules = seed::PadRules::Vanilla, s.arenas = 4, s.gemColours = 5;
    const char* const first = "vanilla stage 1 requirements do not match the physical pads";
    // The vanilla rules fix the count, so stage1:4 is refused at 3 even though the seed has
    // enough. At 17, one more than its 16 tracks, the supply check answers instead.
    expectRefusals(s, {{first, [](json& p) { rule(p, "stage1:4")["count"] = 3; }},
                       {first,
                        [](json& p) {
                            rule(p, "stage1:18") = {{"op", "count"}, {"item", 35010000}, {"count", 4}};
                        }},
                       {"vanilla stage 2 requirements do not match the physical pads", [](json& p) { rule(p, "stage2:4")["count"] = 1; }},
                       {"pad rule count outside the base supply", [](json& p) { rule(p, "stage1:4")["count"] = 17; }},
                       {"unsupported manual predicate", [](json& p) { rule(p, "stage1:4")["op"] = "any"; }},
                       {"a distinct rule is only a vanilla stage 1", [](json& p) { rule(p, "stage2:4")["op"] = "distinct"; }}});

    // Randomized rules aren't held against the vanilla list, so a sum rule gets as far as the
    // check of its items.
    s.padRules = seed::PadRules::Randomized;
    expectRefusals(s, {{"sum rule items are not exactly one family's base items",
                        [](json& p) {
                            // A sum must name the base items of one family, with none left out and
                            // none added, and these two don't.
                            rule(p, "stage1:0") = {{"op", "sum"}, {"items", {35010004, 35010005}}, {"count", 1}};
                        }},
                       {"sum rule item list", [](json& p) {
                            rule(p, "stage1:0") = {{"op", "sum"}, {"items", json::array()}, {"count", 1}};
                        }}});
}

TEST(PlanReader, BrokenChecks) {
    constexpr const char* identity = "check identity or route ownership mismatch";
    Switches s = customs();
    s.shopSlots = 4, s.shopPrices = 100, s.goalQuenna = 10;
    // stats on the trophy check is refused although the seed has Progressive Stats, because it
    // belongs on Item Box checks. Swapping the first and last check keeps the number of checks and
    // breaks the rule that shop checks come last.
    expectRefusals(s,
                   {{identity, [](json& p) { checkOf(p, "box")["owner"] = "retail:17"; }},
                    {identity, [](json& p) { checkOf(p, "trophy")["routes"][0]["award"] = "hit"; }},
                    {identity, [](json& p) { checkOf(p, "trophy")["location"] = checkOf(p, "vek")["location"]; }},
                    {"check registry size mismatch", [](json& p) { p["checks"].erase(0); }},
                    {"a Quenna Shop check carries exactly its price", [](json& p) { checkOf(p, "quenna_shop")["stats"] = true; }},
                    {"a Quenna Shop price is not a scaled price of its hub's band", [](json& p) { checkOf(p, "quenna_shop")["price"] = 31; }},
                    {"Quenna Shop checks are not the last checks in hub and slot order", [](json& p) { std::swap(p["checks"].front(), p["checks"].back()); }},
                    {"a check stat term must be true, on an Item Box check, with Progressive Stats on", [](json& p) { checkOf(p, "trophy")["stats"] = true; }},
                    {"integer outside supported bounds", [](json& p) { checkOf(p, "trophy")["boost"] = 3; }},
                    {"a box spot on a check that is not a spot box", [](json& p) { checkOf(p, "box")["spot"] = 1; }},
                    {"pickup_rules names an unsupported physical pickup revision", [](json& p) { p["item_boxes"]["pickup_rules"] = {"retail:3"}; }},
                    {"crate exclusions disagree with package", [](json& p) { p["item_boxes"]["crate_exclusions"][0]["lev_sha256"] = std::string(64, 'a'); }},
                    {"carried crate exclusions disagree with reviewed ordinals",
                     [](json& p) {
                         for (json& crate : p["item_boxes"]["crate_exclusions"][0]["crates"]) crate["pos"] = nullptr;
                     }},
                    {"crate exclusions name no fallback pad track",
                     [](json& p) {
                         // Adds a second record and leaves the first whole, so that the new track
                         // id is what the reader refuses.
                         p["item_boxes"]["crate_exclusions"].push_back(p["item_boxes"]["crate_exclusions"][0]);
                         p["item_boxes"]["crate_exclusions"].back()["track_id"] = "retail:3";
                     }},
                    {"seat spots name no fallback pad track", [](json& p) {
                         p["item_boxes"]["seat_spots"] = {{{"track_id", "retail:3"}, {"picked", {1}}}};
                     }}});

    // Box checks now carry a spot each, which turns the rule round: above, a spot was too much;
    // here, a missing one is refused.
    s.boxSpots = true;
    s.namedBlocks = {{"some-track", "Some Track", 7}};
    expectRefusals(s, {{"a box spot check carries no spot", [](json& p) { checkOf(p, "box").erase("spot"); }},
                       {"a box spot's number differs from its location", [](json& p) { checkOf(p, "box")["spot"]["number"] = 50; }},
                       {"a box spot position is three LEV units", [](json& p) { checkOf(p, "box")["spot"]["pos"].push_back(1); }},
                       {"a retail pad track has no box spot set", [](json& p) { p["item_boxes"]["spot_sets"].erase(0); }},
                       {"a box spot set names no pad track",
                        [](json& p) {
                            json set = p["item_boxes"]["spot_sets"][0];
                            set["track_id"] = "retail:17";
                            p["item_boxes"]["spot_sets"].push_back(set);
                        }},
                       {"a box spot set's LEV pin does not match its custom track",
                        [](json& p) { p["item_boxes"]["spot_sets"][0]["lev_sha256"] = std::string(64, 'a'); }}});
}

// The other side of the refusals: some records may take more than one form, and the forms set here
// must still be read.
TEST(PlanReader, AcceptsRecordsInEachValidForm) {
    const auto accepts = [](const Switches& switches, void (*change)(json & plan)) {
        json plan = seed::Make(switches).plan();
        change(plan);
        EXPECT_EQ(refusalOf(plan, switches), "");
    };
    Switches s = bosses();
    accepts(s, [](json& p) {
        for (std::size_t number = 0; number < 6; ++number) p["encounters"][number]["index"] = number;
    });
    s.bosses->requirementLevel = "chaotic";
    accepts(s, [](json& p) { record(p, "pads", "garage:4")["entrance_req"] = "keys:4"; });
    s = adventure();
    accepts(s, [](json& p) { checkOf(p, "cup_leg")["owner"] = checkOf(p, "cup_leg")["routes"][0]["leg_id"]; });
    s.itemsanity = s.hitCharacter = true;
    accepts(s, [](json& p) {
        for (json& check : p["checks"]) {
            // The location goes into the name, so that renamed checks at different locations don't
            // share one.
            if (check["kind"] == "hit") check["kind"] = "hit_character", check["display_name"] = "Bump " + check["location"].dump();
            // Only the last route stays. It is copied before the old list is replaced.
            if (check["owner"] == "global") check["routes"] = {check["routes"].back()};
        }
    });
}
