// Damaged answers of the solo runtime must not crash the game.
#include "solo/option_rules.h"
#include "solo/rooms.h"
#include "solo/runtime_events.h"
#include "solo/runtime_job.h"
#include "solo/track_list.h"
#include <gtest/gtest.h>
#include <random>

using nlohmann::json;

namespace {

// Holds one option of each of the kinds range, choice, set and dict. The rules and guards refer to
// other options by name, so damage to a single name also breaks the links between them.
const json Describe = json::parse(R"({"options": [
    {"name": "laps", "display_name": "Laps", "kind": "range", "range_start": 1, "range_end": 7, "default": 3, "doc": "**How** many\n\n* one"},
    {"name": "goal", "kind": "choice", "choices": [{"name": "a"}, {"name": "b"}], "default": "a"},
    {"name": "relics", "kind": "set", "default": ["gold"]},
    {"name": "traps", "kind": "dict", "default": {"ice": 10}, "weight_rows": [{"key": "ice", "label": "Ice"}, {"key": "fog"}], "weight_max": 20}],
  "values": {"laps": 5, "relics": ["gold", "more"]}, "unresolved": ["goal"],
  "overlay": {"groups": [{"label": "All", "options": ["laps", "goal", "relics", "traps"]}],
    "checklists": {"relics": [["gold", "Gold"], ["platinum"]]},
    "rules": [{"option": "laps", "visible_when": {"goal": ["a"]}, "warn_when": {"goal": ["b"], "value": 3, "also_zero": "traps"}, "reason": "r", "step": 2}],
    "guards": [{"option": "laps", "at_most_count_of": "relics", "when": {"goal": ["a"]}, "has": "gold"}, {"option": "relics", "at_least": 1, "needs_all": ["gold"]}]}})");
const json List = json::parse(R"({"inbox_path": "inbox", "rooms": [{"room_id": "0123456789abcdef", "seed_name": "s", "slot": "p", "created": "2027-01-01T00",
    "checks_done": 1, "locations_total": 2, "slots": [{"name": "a", "slot_id": 1, "goal": true}, {"name": "b", "slot_id": 2}]}],
  "presets": [{"label": "P", "path": "p", "id": "i", "summary": "s"}], "yamls": [{"file": "f", "name": "n", "source": "inbox", "path": "p"}]})");
const json Tracks = json::parse(R"({"tracks": [{"id": "package/a/1", "display_name": "A", "modes": ["trophy", "relic"], "start": 1, "time_trial": true}]})");

// Takes the answer by value, so the shared constants stay whole, and overwrites up to two places
// in the copy.
json damaged(json answer, std::mt19937& random) {
    // Wrong types and extreme sizes: 1e300 lies far beyond the integer types, 18446744073709551615
    // is the largest unsigned 64-bit number and doesn't fit a signed one.
    static const json Values[] = {nullptr, true, -1, 1e300, 18446744073709551615u, "", "x", std::string(3000, 'y'), json::array(), json::object(), {{1, "a"}}};
    // flatten() maps the JSON pointer of each leaf, such as "/options/0/name", to its value, which
    // makes it easy to draw a random place.
    const json flat = answer.flatten();
    for (int i = 0; i < 2; ++i) {
        json::json_pointer place(std::next(flat.begin(), long(random() % flat.size())).key());
        // Goes up by 0 to 2 levels, so that whole objects and lists are replaced too:
        // "/options/0/name" with 2 becomes "/options". "/inbox_path" with 1 becomes the root, and
        // the whole answer is replaced.
        for (u32 up = random() % 3; up && !place.empty(); --up) place = place.parent_pointer();
        // The first round may have replaced a parent of this place. Without the check, operator[]
        // would throw on a plain value or create the missing key.
        if (answer.contains(place)) answer[place] = Values[random() % std::size(Values)];
    }
    return answer;
}

void useOptions() {
    for (i32 row = 0; row < i32(SoloOptions_All().size()); ++row) {
        Solo_BuildOptionsView(row);
        SoloOptions_Step(row, 1);
        // Runs from one before the first entry to one behind the last: with 2 entries the indices
        // are -1, 0, 1 and 2. The size is read anew in each pass because the calls below may
        // change it.
        for (i32 entry = -1; entry <= i32(SoloOptions_All()[std::size_t(row)].entries.size()); ++entry) {
            SoloOptions_GetEntry(row, entry);
            SoloOptions_ToggleEntry(row, entry);
            SoloOptions_StepWeight(row, entry, -1);
        }
        SoloOptions_ResetEntries(row);
    }
    SoloOptions_FirstRefusedOption();
    SoloOptions_Settings();
}

}  // namespace

TEST(SoloDamage, AnswersOfEveryKindAreTakenOrRefused) {
    // The fixed seed gives the same damage in each run, so a failure can be repeated.
    std::mt19937 random(1);
    int refused = 0;
    for (int i = 0; i < 3000; ++i) {
        for (const auto& [kind, answer] : {std::pair(JobKind::Describe, &Describe), {JobKind::List, &List}, {JobKind::Tracks, &Tracks}}) {
            try {
                // A json::exception counts as a refusal. An exception of another type isn't caught
                // here and fails the test.
                SoloAnswer_Read(kind, damaged(*answer, random));
            } catch (const json::exception&) { ++refused; }
        }
        // Runs after refused answers as well, so whatever the reads have left behind must be
        // usable.
        useOptions();
        for (const SoloRoomSummary& room : Solo_GetRooms()) EXPECT_FALSE(Solo_FormatRoomLine(room.roomId, "b").empty());
        for (i32 track = 0; track < Solo_GetTrackCount(); ++track) SoloPublish_CycleStart(track);
    }
    // Shows that the damage was bad enough for some answers to be refused; otherwise the loop
    // would prove little.
    EXPECT_GT(refused, 0);
    Solo_ClearTrackList();
}
