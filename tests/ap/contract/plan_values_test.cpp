/*
 * Feeds small JSON values and texts to the readers of a content plan and checks what they accept
 * and with which sentence they refuse the rest. Readers that throw are run through refusalOf, so
 * one comparison covers both outcomes. Messages are compared word for word, so rewording one in a
 * reader breaks a test here. Where a table's reader fills an object, each row gets a fresh one;
 * the room title test keeps one object across its calls, so there the order matters.
 */
#include "ap/contract/plan_boxes.h"
#include "ap/contract/plan_options.h"
#include "ap/contract/plan_records.h"
#include "ap/contract/plan_texts.h"

#include <gtest/gtest.h>

namespace {

std::string refusalOf(const std::function<void()>& read) {  // returns the reason why `read` refused its values; empty: it accepted them
    try {
        // A failed gtest expectation inside `read` normally doesn't throw, so it is reported on
        // its own and the result can still be empty.
        read();
    } catch (const std::exception& refusal) { return refusal.what(); }
    return {};
}

// Counts the innermost number as a level: nested(2) is [1], and nested(33) has 32 lists around the
// number.
Json nested(int levels) {
    Json value = 1;
    while (--levels > 0) value = Json::array({value});
    return value;
}

TEST(PlanBudget, HoldsExactlyAtItsLimits) {
    const auto refusal = [](const Json& document) { return refusalOf([&] { ContentPlan_CheckJsonBudget(document); }); };
    EXPECT_EQ(refusal(nested(33)), "");
    EXPECT_EQ(refusal(nested(34)), "nesting/node budget exceeded");
    // The list counts as a node too: 499,999 numbers and their list make 500,000, which passes,
    // and one more number is refused.
    EXPECT_EQ(refusal(Json(std::vector<int>(499'999, 1))), "");
    EXPECT_EQ(refusal(Json(std::vector<int>(500'000, 1))), "nesting/node budget exceeded");
    EXPECT_EQ(refusal({{"a", 1.0}}), "non-exact JSON value");
    EXPECT_EQ(refusal(std::string(128, 'x')), "");
    EXPECT_EQ(refusal(std::string(129, 'x')), "UTF-8 string budget exceeded");
    EXPECT_EQ(refusal({{std::string(64, 'x'), 1}}), "");
    EXPECT_EQ(refusal({{std::string(65, 'x'), 1}}), "field name too long");
    // The limit is 16 MiB. The list itself counts as two bytes, and every text as its length plus two.
    std::vector<std::string> texts((16 << 20) / 130, std::string(128, 'x'));
    // 129,055 texts at 130 bytes each make 16,777,150. With 2 for the list, that leaves 64 of the
    // 16,777,216 bytes, so the last text gets 62 characters and fills the budget exactly. The
    // character added later is the first one over, and 63 is still below the 128-byte limit of a
    // single string.
    const std::size_t rest = (16u << 20) - 2 - texts.size() * 130;
    texts.push_back(std::string(rest - 2, 'x'));
    EXPECT_EQ(refusal(texts), "");
    texts.back() += 'x';
    EXPECT_EQ(refusal(texts), "content-plan byte budget exceeded");
}

TEST(PlanValues, IntegersAreExactAndWithinTheirBounds) {
    const auto refusal = [](const Json& value) {
        return refusalOf([&] {
            const i32 number = ContentPlan_ReadExactInteger(value, 1, 50);
            EXPECT_EQ(number, value);
        });
    };
    for (const Json& good : {Json(1), Json(50u)}) EXPECT_EQ(refusal(good), "");
    for (const Json& bad : {Json(7.0), Json(true), Json("7"), Json()}) EXPECT_EQ(refusal(bad), "expected exact integer");
    for (const Json& bad : {Json(0), Json(51), Json(UINT64_MAX), Json(INT64_MIN)}) EXPECT_EQ(refusal(bad), "integer outside supported bounds");
}

TEST(PlanValues, TextsAreOfTheRightSort) {
    const auto refusal = [](const Json& value, PlanText kind) { return refusalOf([&] { ContentPlan_CheckIdentityText(value, kind); }); };
    EXPECT_EQ(refusal("package/a-b/1.0:x+y", PlanText::Identity), "");
    EXPECT_EQ(refusal("", PlanText::Identity), "string outside supported byte bounds");
    EXPECT_EQ(refusal(std::string(65, 'a'), PlanText::Identity), "string outside supported byte bounds");
    EXPECT_EQ(refusal("a b", PlanText::Identity), "invalid identity string");
    EXPECT_EQ(refusal("Café [1]", PlanText::DisplayLabel), "");
    EXPECT_EQ(refusal("a\tb", PlanText::DisplayLabel), "control character in display label");

    for (const char* title : {"Corvel Point", "a"}) EXPECT_TRUE(ContentPlan_IsRoomTitle(title));
    for (const std::string& title : {std::string(" a"), std::string("a "), std::string("a[1"), std::string(106, 'a')})
        EXPECT_FALSE(ContentPlan_IsRoomTitle(title));
    for (const char* key : {"a", "corvel-point"}) EXPECT_TRUE(ContentPlan_IsTrackKey(key));
    for (const char* key : {"", "-a", "a-", "a--b", "A", "a_b"}) EXPECT_FALSE(ContentPlan_IsTrackKey(key));
    EXPECT_TRUE(ContentPlan_IsRevisionText("1.2.0"));
    EXPECT_FALSE(ContentPlan_IsRevisionText(".1") || ContentPlan_IsRevisionText("1 2"));

    // -1 lies outside 0 to 15, so it shows that a refused text leaves `number` alone. The texts
    // fail for different reasons: empty, a leading zero, above 15, a sign, too big for 32 bits.
    i32 number = -1;
    for (const char* text : {"", "00", "016", "16", "+1", "99999999999"}) EXPECT_FALSE(ContentPlan_ParseKeyNumber(text, 0, 15, number));
    EXPECT_EQ(number, -1);
    EXPECT_TRUE(ContentPlan_ParseKeyNumber("15", 0, 15, number) && number == 15);
    EXPECT_TRUE(ContentPlan_ParsePositiveDecimal("2147483647", number));
    EXPECT_FALSE(ContentPlan_ParsePositiveDecimal("2147483648", number) || ContentPlan_ParsePositiveDecimal("0", number));
}

TEST(PlanValues, RoomTitlesBelongToOneTrack) {
    // The calls share `titles`: the first makes track a the owner, which the next two then meet.
    // Case is ignored, so track a may claim CORVEL again, while track b may not claim corvel.
    RoomTitles titles{.reserved = {"polar pass"}, .owners = {}};
    EXPECT_EQ(refusalOf([&] { ContentPlan_ClaimRoomTitle(titles, "Corvel", "a"); }), "");
    EXPECT_EQ(refusalOf([&] { ContentPlan_ClaimRoomTitle(titles, "CORVEL", "a"); }), "");
    EXPECT_EQ(refusalOf([&] { ContentPlan_ClaimRoomTitle(titles, "corvel", "b"); }), "two custom tracks share a room title");
    EXPECT_EQ(refusalOf([&] { ContentPlan_ClaimRoomTitle(titles, "POLAR Pass", "b"); }), "generic-slot room title takes a retail or named track's name");
}

TEST(PlanRecords, HaveExactlyTheirMembersAndOneIdentityEach) {
    const auto refusal = [](const Json& record) { return refusalOf([&] { ContentPlan_CheckRecordFields(record, {"a", "b"}); }); };
    EXPECT_EQ(refusal({{"a", 1}, {"b", 1}}), "");
    EXPECT_EQ(refusal({{"a", 1}}), "unsupported or incomplete record fields");
    EXPECT_EQ(refusal({{"a", 1}, {"c", 1}}), "missing field: b");
    const auto index = [](const Json& records) { return refusalOf([&] { ContentPlan_IndexRecordsById(records, 2); }); };
    EXPECT_EQ(index(Json::array({{{"id", "a"}}, {{"id", "A"}}})), "");
    EXPECT_EQ(index(Json::array({{{"id", "a"}}, {{"id", "a"}}})), "duplicate record identity: a");
    // The elements are plain numbers without an id, so the expected sentence shows that the
    // length, 3 against a limit of 2, is judged before the elements are read.
    EXPECT_EQ(index(Json::array({1, 2, 3})), "record array exceeds profile bounds");
    EXPECT_EQ(index(Json::object()), "record array exceeds profile bounds");
}

// One row of a table: the JSON text to parse and the exact message expected, where an empty
// message means that the reader accepts the text.
struct Case {
    const char *json, *refusal;
};

TEST(PlanOptions, EachFaultHasItsSentence) {
    const Case packs[] = {{R"({"turbo_grant": true, "progressive_starting_quenna": 3})", ""},
                          {"{}", "item_packs must be a nonempty record"},
                          {R"({"turbo_grant": false})", "item_packs grants must be true when present"},
                          {R"({"turbo_grant": true, "extra": 1})", "unknown item_packs field"},
                          {R"({"progressive_starting_quenna": 11})", "integer outside supported bounds"},
                          {R"({"ap_box_colours": true})", "item_packs.ap_box_colours needs warp_pad_preview and item boxes"}};
    for (const Case& one : packs) EXPECT_EQ(refusalOf([&] { ContentPlan_ReadItemPacks(Json::parse(one.json), true); }), one.refusal);
    // Row 0 is read again for its result, so it has to stay the accepted one. The grant of 3 gives
    // a count of 3, and the grant of true gives 1.
    EXPECT_EQ(ContentPlan_ReadItemPacks(Json::parse(packs[0].json), false), (ItemPacks{{35010122, 3}, {35010189, 1}}));

    const Case racers[] = {
        {R"({"starting_character": 3, "remove_playable_zyrox": true, "requested_locks": 27})", ""},
        {R"({"starting_character": 15, "remove_playable_zyrox": true, "requested_locks": 28})", "Zyrox cannot be removed and be the starting racer"},
        {R"({"starting_character": 3, "remove_playable_zyrox": 0, "requested_locks": 27})", "racers.remove_playable_zyrox must be true or false"},
        {R"({"starting_character": 3, "remove_playable_zyrox": true, "requested_locks": 28})", "integer outside supported bounds"}};
    for (const Case& one : racers) {
        PlanRacers read;
        EXPECT_EQ(refusalOf([&] { ContentPlan_ReadRacers(Json::parse(one.json), read); }), one.refusal);
    }

    const Case checks[] = {{R"({"itemsanity": true})", ""},
                           {R"({"itemsanity": false})", "global_checks entries must be true when present"},
                           {R"({"Itemsanity": true})", "unknown global_checks field"}};
    for (const Case& one : checks) {
        PlanGlobalChecks read;
        EXPECT_EQ(refusalOf([&] { ContentPlan_ReadGlobalChecks(Json::parse(one.json), read); }), one.refusal);
        // `*one.refusal` is the first character of the expected message, which is zero if the
        // message is empty. So the flag must be true after the accepted row and false after the
        // refused ones.
        EXPECT_EQ(read.itemsanity, !*one.refusal);
    }

    // The last row has no logic_scale and still gets as far as the sentence about progression, so
    // that field may be left out. A foreign field in its place, as in the third row, is refused.
    const Case shops[] = {{R"({"slots": 25, "prices": 25, "progression": "excluded", "hints": true, "logic_scale": 400})", ""},
                          {R"({"slots": 25, "prices": 25, "progression": "excluded", "hints": true, "logic_scale": 24})", "integer outside supported bounds"},
                          {R"({"slots": 25, "prices": 25, "progression": "excluded", "hints": true, "more": 1})", "unsupported or incomplete record fields"},
                          {R"({"slots": 25, "prices": 25, "progression": "some", "hints": 1})", "quenna_shop.progression must be allowed or excluded"}};
    for (const Case& one : shops) {
        PlanQuennaShop read;
        EXPECT_EQ(refusalOf([&] { ContentPlan_ReadQuennaShop(Json::parse(one.json), read); }), one.refusal);
    }
}

// Numbers the picks 1, 2, 3 and so on, so they are strictly increasing. `picks` isn't held to
// `pool`, which lets a caller build a set that disagrees with it.
Json spotSet(int pool, int picks) {
    Json set = {{"track_id", "retail:3"}, {"file_sha256", std::string(64, 'a')}, {"pool", pool}, {"picked", Json::array()}};
    for (int i = 1; i <= picks; ++i) set["picked"].push_back(i);
    return set;
}

TEST(PlanBoxes, PicksFollowTheCountAndThePool) {
    // In these rows a set is good if it has min(count, pool) picks: 20 of 30 gives 20, and 20 of 8
    // gives 8. With a count of 20, 15 picks pass as well, but 16 don't, and a count of 10 gets no
    // such allowance.
    static constexpr struct {
        int count, pool, picks;  // count: "box_count", which is left out if it is 15; pool: spots that the track has; picks: spots that the seed has chosen
        bool isGood;
    } Cases[] = {{15, 0, 0, true},   {15, 30, 15, true},  {15, 30, 14, false}, {20, 30, 20, true},
                 {20, 30, 15, true}, {20, 30, 16, false}, {10, 30, 15, false}, {20, 8, 8, true}};
    for (const auto& one : Cases) {
        Json section = {{"shortcut_knowledge", 1}, {"spot_sets", Json::array({spotSet(one.pool, one.picks)})}};
        // Naming the usual count outright is refused with a sentence of its own, so such a row has
        // to leave the field out.
        if (one.count != PlanItemBoxes::UsualCount) section["box_count"] = one.count;
        PlanItemBoxes boxes;
        EXPECT_EQ(refusalOf([&] { ContentPlan_ReadItemBoxes(section, boxes); }), one.isGood ? "" : "box spot picks disagree with box_count or the pool");
        if (!one.isGood) continue;
        // True just for the row with count 20, pool 30 and 15 picks. With the usual count, 15
        // picks are the full number and the flag stays false.
        EXPECT_EQ(boxes.spotSets.at("retail:3").fifteenPicks, one.count > 15 && one.picks == 15);
    }
}

TEST(PlanBoxes, EachFaultHasItsSentence) {
    // Leaves the list of crates open. Each case that starts with `track` adds its crates and then
    // closes the list, the exclusion, the list of exclusions and the section.
    const std::string track =
        R"({"shortcut_knowledge": 0, "crate_exclusions": [{"track_id": "a", "lev_sha256": ")" + std::string(64, '0') + R"(", "crates": [)";
    const std::pair<std::string, const char*> cases[] = {
        {R"({"shortcut_knowledge": 0})", ""},
        {R"({"shortcut_knowledge": 0, "more": 1})", "unsupported or incomplete record fields"},
        {R"({"shortcut_knowledge": 0, "box_count": 15})", "default box_count must be omitted"},
        {R"({"shortcut_knowledge": 0, "box_count": 51})", "integer outside supported bounds"},
        {R"({"shortcut_knowledge": 0, "pickup_rules": ["a", "a"]})", "pickup_rules needs unique track ids"},
        {R"({"shortcut_knowledge": 0, "seat_spots": [{"track_id": "a", "picked": [2, 2]}]})", "seat spot numbers must be strictly increasing"},
        {track + R"({"ordinal": 3, "pos": [1, 2, -32768]}, {"ordinal": 4, "pos": [1, 2, 3]}]}]})", ""},
        {track + R"({"ordinal": 3, "pos": null}, {"ordinal": 3, "pos": null}]}]})", "excluded crate ordinals must be strictly increasing"},
        {track + R"({"ordinal": 3, "pos": null}, {"ordinal": 4, "pos": [1, 2, 3]}]}]})", "mixed exact and carried crate exclusions"},
        {track + R"({"ordinal": 3, "pos": [1, 2]}]}]})", "excluded crate needs three coordinates"}};
    for (const auto& [json, refusal] : cases) {
        PlanItemBoxes boxes;
        EXPECT_EQ(refusalOf([&, &text = json] { ContentPlan_ReadItemBoxes(Json::parse(text), boxes); }), refusal) << json;
    }
}

}  // namespace
