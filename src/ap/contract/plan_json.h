// Reads single values of a seed's plan. Most functions throw a Refusal for a wrong value.
#pragma once
#include "core/refusal.h"
#include "core/types.h"
#include <nlohmann/json.hpp>
#include <string>
#include <string_view>

using Json = nlohmann::json;

[[noreturn]] void ContentPlan_Refuse(const char* sentence, std::string_view detail = {});
// `detail` is appended to the sentence, for example a field's name to "missing field: ".
inline void ContentPlan_Require(bool holds, const char* sentence, std::string_view detail = {}) {
    if (!holds) [[unlikely]]
        ContentPlan_Refuse(sentence, detail);
}

// Checks size and depth of a whole document, and that all of its numbers are written as integers.
void ContentPlan_CheckJsonBudget(const Json& document);

i32 ContentPlan_ReadExactInteger(const Json& value, i32 lowest, i32 highest);
bool ContentPlan_ReadIntInRange(const Json& value, i64 lowest, i64 highest, i64& out);
// Returns `fallback` if the member is missing or no i32. Booleans count as 1 and 0.
i32 ContentPlan_ReadIntOr(const Json& object, const char* name, i32 fallback);

enum class PlanText { DisplayLabel, Identity };  // DisplayLabel: up to 128 bytes without control characters; Identity: up to 64 letters, digits and "_.:/+-"
const std::string& ContentPlan_CheckIdentityText(const Json& value, PlanText kind = PlanText::Identity);
// A text that is too long throws a Refusal.
void ContentPlan_CopyRuntimeText(std::string& field, std::string_view text);      // up to 64 bytes
void ContentPlan_CopyRuntimeLongText(std::string& field, std::string_view text);  // up to 128 bytes

inline const Json* ContentPlan_Member(const Json& object, const char* name) {  // null if `object` is no object or has no such member
    const auto found = object.find(name);
    return found == object.end() ? nullptr : &*found;
}
