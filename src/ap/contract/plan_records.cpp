/*
 * Reads records by general rules and refuses through ContentPlan_Require whatever doesn't fit.
 * ContentPlan_ReadRecord in the header first has the member names compared here, then passes each
 * value that is present to ContentPlan_ReadByRule. No state is kept between calls.
 */
#include "ap/contract/plan_records.h"

#include "ap/contract/plan_texts.h"

#include <algorithm>

RecordIndex ContentPlan_IndexRecordsById(const Json& records, std::size_t most) {
    ContentPlan_Require(records.is_array() && records.size() <= most, "record array exceeds profile bounds");
    RecordIndex index;
    for (const Json& record : records) {
        const std::string& id = ContentPlan_CheckIdentityText(record.at("id"));
        // emplace returns false for an id that is already there, so a duplicate can't silently
        // lose its record.
        ContentPlan_Require(index.emplace(id, &record).second, "duplicate record identity: ", id);
    }
    return index;
}

// Equal size plus the presence of each name rules out extra members, provided that `names` has no
// duplicates. For the names "id" and "kind", a record with "id" and "note" has the right size but
// fails on "kind".
void ContentPlan_CheckRecordFields(const Json& record, std::span<const char* const> names) {
    ContentPlan_Require(record.is_object() && record.size() == names.size(), "unsupported or incomplete record fields");
    for (const char* name : names) ContentPlan_Require(record.contains(name), "missing field: ", name);
}

static i32 placeOfWord(const Json& value, const PlanRule& rule, const char* sentence) {
    ContentPlan_Require(value.is_string(), sentence);
    const std::string& text = value.get_ref<const std::string&>();
    // Unused places in `words` are null and must be skipped before the comparison, because a
    // std::string can't be compared with a null pointer.
    const auto found = std::find_if(rule.words.begin(), rule.words.end(), [&text](const char* word) { return word && text == word; });
    ContentPlan_Require(found != rule.words.end(), sentence);
    return static_cast<i32>(found - rule.words.begin());
}

i32 ContentPlan_ReadByRule(const Json& value, const PlanRule& rule, const char* sentence) {
    switch (rule.kind) {
    case PlanRule::Kind::Integer: return ContentPlan_ReadExactInteger(value, rule.lowest, rule.highest);
    case PlanRule::Kind::Word: return placeOfWord(value, rule, sentence);
    case PlanRule::Kind::Flag: ContentPlan_Require(value.is_boolean(), sentence); return value.get<bool>();
    case PlanRule::Kind::True: ContentPlan_Require(value == true, sentence); return 1;
    case PlanRule::Kind::Identity: ContentPlan_CheckIdentityText(value); break;
    case PlanRule::Kind::Label: ContentPlan_CheckIdentityText(value, PlanText::DisplayLabel); break;
    case PlanRule::Kind::Text: ContentPlan_Require(value.is_string(), sentence); break;
    case PlanRule::Kind::Digest: ContentPlan_Require(ContentPlan_IsDigest(value), sentence); break;
    case PlanRule::Kind::Any: break;
    }
    return 0;
}
