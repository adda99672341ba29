// Reads records of a seed's plan by tables that describe their fields.
#pragma once
#include "ap/contract/plan_json.h"
#include <array>
#include <initializer_list>
#include <map>
#include <set>
#include <span>
#include <variant>

using RecordIndex = std::map<std::string, const Json*, std::less<>>;  // by id; points into the plan's JSON, which must outlive the index
RecordIndex ContentPlan_IndexRecordsById(const Json& records, std::size_t most);
inline const Json* RecordIndex_Find(const RecordIndex& index, std::string_view id) {
    const auto found = index.find(id);
    return found == index.end() ? nullptr : found->second;
}

void ContentPlan_CheckRecordFields(const Json& record, std::span<const char* const> names);  // throws a Refusal unless the record has exactly these members
inline void ContentPlan_CheckRecordFields(const Json& record, std::initializer_list<const char*> names) {
    ContentPlan_CheckRecordFields(record, std::span(names.begin(), names.size()));
}

struct PlanRule {
    enum class Kind { Integer, Word, Flag, True, Identity, Label, Text, Digest, Any } kind;
    i32 lowest = 0, highest = 0;            // allowed range of an integer; other kinds ignore both
    std::array<const char*, 4> words = {};  // allowed words; a word is read as its index in this list
};
namespace rule {
constexpr PlanRule integer(i32 lowest, i32 highest) { return {PlanRule::Kind::Integer, lowest, highest, {}}; }
template <class... Word> constexpr PlanRule word(Word... words) { return {PlanRule::Kind::Word, 0, 0, {words...}}; }
inline constexpr PlanRule flag{PlanRule::Kind::Flag}, onlyTrue{PlanRule::Kind::True};
inline constexpr PlanRule identity{PlanRule::Kind::Identity}, label{PlanRule::Kind::Label};
inline constexpr PlanRule text{PlanRule::Kind::Text}, digest{PlanRule::Kind::Digest};  // digest: 64 lower-case hex digits
inline constexpr PlanRule any{PlanRule::Kind::Any};                                    // any value passes; the section checks the value itself
}  // namespace rule
// Returns the integer, the word's index or the flag; else 0.
i32 ContentPlan_ReadByRule(const Json& value, const PlanRule& rule, const char* sentence);

enum class Presence { Required, Optional };
template <class Record> struct PlanField {
    const char* name;
    PlanRule rule;
    std::variant<std::monostate, i32 Record::*, bool Record::*, std::string Record::*, const Json* Record::*> target = {};
    const char* sentence = "";  // refusal for a wrong value; integers, identities and labels have fixed sentences
    Presence presence = Presence::Required;
};

template <class Record> void ContentPlan_ReadField(const Json& value, const PlanField<Record>& field, Record& record) {
    const i32 number = ContentPlan_ReadByRule(value, field.rule, field.sentence);
    if (const auto* target = std::get_if<i32 Record::*>(&field.target)) record.** target = number;
    if (const auto* target = std::get_if<bool Record::*>(&field.target)) record.** target = number != 0;
    if (const auto* target = std::get_if<std::string Record::*>(&field.target)) record.** target = value.get_ref<const std::string&>();
    if (const auto* target = std::get_if<const Json * Record::*>(&field.target)) record.** target = &value;
}

// Refuses unknown members and missing required ones before any value is read.
template <class Record, std::size_t N> void ContentPlan_ReadRecord(const Json& json, const PlanField<Record> (&fields)[N], Record& record) {
    std::array<const char*, N> names;
    std::size_t count = 0;
    for (const PlanField<Record>& field : fields)
        if (field.presence == Presence::Required || json.contains(field.name)) names[count++] = field.name;
    ContentPlan_CheckRecordFields(json, std::span(names).first(count));
    for (const PlanField<Record>& field : fields)
        if (const Json* value = ContentPlan_Member(json, field.name)) ContentPlan_ReadField(*value, field, record);
}
