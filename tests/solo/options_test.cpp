// Tests the options for a solo seed.
#include "solo/option_rules.h"
#include <gtest/gtest.h>

using json = nlohmann::json;

namespace {

// `overlay`: rules and checklists for the option "x".
json answerWith(json option, json overlay = json::object()) {
    // Both parameters are copies, so the shared constants below can go through here without being
    // changed.
    option["name"] = "x";
    // This replaces any groups the overlay brings. The single group names "x", so the option under
    // test stands at index 0.
    overlay["groups"] = {{{"label", "All"}, {"options", {"x"}}}};
    return {{"options", {option}}, {"overlay", overlay}};
}

// Replacing the answer brings the option back to its default, so each expectation starts afresh.
// The state stays behind afterwards, and a Solo_BuildOptionsView(0) that follows looks at the
// result of the last call.
std::string valueAfter(const json& answer, const std::function<void()>& change) {
    SoloOptions_Replace(answer);
    change();
    return SoloOptions_All().at(0).value;
}
void up() { SoloOptions_Step(0, 1); }
void down() { SoloOptions_Step(0, -1); }
void nothing() {}

// The step of 3 does not divide this range evenly. From 9, one step up would be 12 and stops at
// 10, and the next one goes around to 1.
const json Range = answerWith({{"kind", "range"}, {"range_start", 1}, {"range_end", 10}, {"default", 9}}, {{"rules", {{{"option", "x"}, {"step", 3}}}}});
// The default "own" is none of the choices. Stepping treats it as if it stood at "a": up gives
// "b", and down goes around to "c".
const json Choice = answerWith({{"kind", "text_choice"}, {"choices", {{{"name", "a"}}, {{"name", "b"}}, {{"name", "c"}}}}, {"default", "own"}});
// An entry is a list of its key and, if it has one, a second text. "more" is in the default but in
// no checklist.
const json Set = answerWith({{"kind", "set"}, {"default", {"b", "more"}}}, {{"checklists", {{"x", {{"a", "First"}, {"b"}}}}}});
// The rows are deliberately not in alphabetical order, because a json object sorts its keys and
// the value has to follow the rows. Each default needs correcting: 250 becomes 100, -3 becomes 0
// and 2.7 becomes 2.
const json Weights = answerWith({{"kind", "dict"},
                                 {"weight_max", 100},
                                 {"weight_rows", {{{"key", "z"}, {"label", "Last"}}, {{"key", "a"}}, {{"key", "m"}}}},
                                 {"default", {{"z", 250}, {"a", -3}, {"m", 2.7}}}});

}  // namespace

TEST(SoloOptions, StepFromTheValueThatWasRead) {
    EXPECT_EQ(valueAfter(Range, up), "10");
    EXPECT_EQ(valueAfter(Range, [] { up(), up(); }), "1");
    EXPECT_EQ(valueAfter(Range, [] { down(), down(), down(), down(); }), "10") << "9, 6, 3, 1, and around";
    EXPECT_EQ(valueAfter(Choice, up), "b");
    EXPECT_EQ(valueAfter(Choice, down), "c");
    // The text "yes" is not a boolean, so the toggle reads as false.
    EXPECT_EQ(valueAfter(answerWith({{"kind", "toggle"}, {"default", "yes"}}), nothing), "false");
    // With its end below its start, the range has nowhere to step, and 3 stays.
    EXPECT_EQ(valueAfter(answerWith({{"kind", "range"}, {"range_start", 5}, {"range_end", 1}, {"default", 3}}), up), "3");
}

TEST(SoloOptions, ListsKeepTheOrderOfTheirEntries) {
    EXPECT_EQ(valueAfter(Set, nothing), R"(["b","more"])") << "an entry that no checklist has is there, too";
    // "a" is added last but comes first, as in the checklist.
    EXPECT_EQ(valueAfter(Set, [] { SoloOptions_ToggleEntry(0, 0); }), R"(["a","b","more"])");
    EXPECT_EQ(Solo_BuildOptionsView(0).value, "All 3");
    EXPECT_EQ(valueAfter(Weights, nothing), R"({"z":100,"a":0,"m":2})");
    // Weights go around as well: 100 up is 0, and 0 down is 100.
    EXPECT_EQ(valueAfter(Weights, [] { SoloOptions_StepWeight(0, 0, 1), SoloOptions_StepWeight(0, 1, -1); }), R"({"z":0,"a":100,"m":2})");
    EXPECT_EQ(Solo_BuildOptionsView(0).value, "2 custom");
    SoloOptions_ResetEntries(0);
    // Only values that differ from their default are listed here, apart from forced ones.
    EXPECT_TRUE(SoloOptions_Settings().empty()) << "what was stepped back is not the player's";
}

TEST(SoloOptions, WhatHasNoRowsIsNotListed) {
    for (const json& option : {json{{"kind", "dict"}}, json{{"kind", "set"}}, json{{"kind", "text"}}, json{{"kind", "dict"}, {"weight_rows", {{{"key", 7}}}}}})
        EXPECT_TRUE(SoloOptions_ReadSchema(answerWith(option)).empty()) << option;
    // A kind of the wrong type throws, whereas the wrong type of a row's key above only drops the
    // option.
    EXPECT_THROW(SoloOptions_ReadSchema(answerWith({{"kind", 7}})), json::exception);
    EXPECT_TRUE(SoloOptions_ReadSchema(json::array()).empty());
}

TEST(SoloOptions, AForcedValueIsSentAndNeverChanged) {
    const json forced = {{"rules", {{{"option", "x"}, {"forced", true}, {"reason", "Because."}}}}};
    // The rule overrides the default false. If the step still worked, it would turn the forced
    // true into false.
    EXPECT_EQ(valueAfter(answerWith({{"kind", "toggle"}, {"default", false}}, forced), up), "true");
    EXPECT_EQ(Solo_BuildOptionsView(0).message, "Because.");
    EXPECT_EQ(SoloOptions_Settings(), std::vector<std::string>{"x=true"});
}

TEST(SoloOptions, GuardsJudgeOnlyWhatIsSettled) {
    json answer = {{"options",
                    {{{"name", "count"}, {"kind", "range"}, {"range_end", 9}, {"default", 5}},
                     {{"name", "of"}, {"kind", "set"}, {"default", {"a", "b", "c"}}},
                     {{"name", "mode"}, {"kind", "choice"}, {"choices", {{{"name", "on"}}, {{"name", "off"}}}}, {"default", "on"}}}},
                   {"overlay",
                    {{"groups", {{{"label", "All"}, {"options", {"count", "of", "mode"}}}}},
                     {"checklists", {{"of", {{"a"}, {"b"}, {"c"}}}}},
                     {"guards", {{{"option", "count"}, {"at_most_count_of", "of"}, {"when", {{"mode", {"on"}}}}, {"reason", "Too many."}}}}}}};
    SoloOptions_Replace(answer);
    // The count is 5 but "of" has only 3 entries, so the guard refuses index 0 while the mode is
    // "on".
    EXPECT_EQ(SoloOptions_FirstRefusedOption(), 0);
    EXPECT_EQ(Solo_BuildOptionsView(1).message, "Too many.") << "the other one of the two tells it, too";
    SoloOptions_Step(2, 1);
    EXPECT_EQ(SoloOptions_FirstRefusedOption(), -1) << "not in this mode";
    answer["unresolved"] = {"count"};
    SoloOptions_Replace(answer);
    EXPECT_EQ(SoloOptions_FirstRefusedOption(), -1) << "the file draws it";
    // A step settles the count at 4. That is still more than 3, so the guard applies again.
    SoloOptions_Step(0, -1);
    EXPECT_EQ(SoloOptions_FirstRefusedOption(), 0);
    // The mode is back to "on" after the replacement, which hides the count. A hidden option is
    // neither judged nor sent, even after a step.
    answer["overlay"]["rules"] = {{{"option", "count"}, {"visible_when", {{"mode", {"off"}}}}}};
    answer["unresolved"] = json::array();
    SoloOptions_Replace(answer);
    SoloOptions_Step(0, 1);
    EXPECT_EQ(SoloOptions_FirstRefusedOption(), -1);
    EXPECT_TRUE(SoloOptions_Settings().empty()) << "what is hidden is not sent";
}

TEST(SoloOptions, HelpIsPlainText) {
    // A single line break joins two lines with a space, a blank line shrinks to one break, and the
    // indentation and the breaks at the end go away.
    const json answer = answerWith({{"kind", "toggle"}, {"doc", "A **bold** `word`\nthat goes on.\n\n  * one\n  * two\n\n"}});
    EXPECT_EQ(SoloOptions_ReadSchema(answer).at(0).doc, "A bold word that goes on.\n* one\n* two");
}
