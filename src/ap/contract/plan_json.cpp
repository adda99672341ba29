/*
 * Checks single JSON values of a plan and converts them to exact types;
 * `ContentPlan_CheckJsonBudget` instead walks a whole document and bounds its size. Wrong values
 * end in `ContentPlan_Refuse`, except in `ContentPlan_ReadIntInRange` and `ContentPlan_ReadIntOr`,
 * which tell the caller through their result.
 */
#include "ap/contract/plan_json.h"

#include "core/text.h"

namespace {

constexpr int DeepestValue = 32;  // the document itself has depth 0
constexpr u32 MostValues = 500'000, MostBytes = 16u << 20, LongestText = 128, LongestName = 64, BytesOfValue = 2;

class BudgetWalk {
public:
    // Depth and number of values are tested before the descent, so the recursion stays shallow and
    // an oversized document is left early. The bytes are a estimate by fixed rules: {"a": "bc"}
    // costs 2 for each of its two values, 1 for the name and 2 for the text, together 7.
    void visit(const Json& value, int depth) {
        ContentPlan_Require(depth <= DeepestValue && ++m_values <= MostValues, "nesting/node budget exceeded");
        ContentPlan_Require(!value.is_number_float() && !value.is_binary() && !value.is_discarded(), "non-exact JSON value");
        m_bytes += BytesOfValue;
        if (value.is_string()) count(value.get_ref<const std::string&>(), LongestText, "UTF-8 string budget exceeded");
        if (value.is_array())
            for (const Json& element : value) visit(element, depth + 1);
        if (value.is_object())
            for (const auto& [name, member] : value.get_ref<const Json::object_t&>()) {
                count(name, LongestName, "field name too long");
                visit(member, depth + 1);
            }
        ContentPlan_Require(m_bytes <= MostBytes, "content-plan byte budget exceeded");
    }

private:
    void count(const std::string& text, u32 longest, const char* sentence) {
        ContentPlan_Require(text.size() <= longest, sentence);
        m_bytes += static_cast<u32>(text.size());
    }
    // Neither sum can overflow: 500,000 values with the longest names and texts come to 500,000 *
    // (2 + 64 + 128) = 97 million bytes.
    u32 m_values = 0, m_bytes = 0;
};

void copyText(std::string& field, std::string_view text, std::size_t longest) {
    // Tested before the assignment, so a refused text leaves the field as it was.
    ContentPlan_Require(text.size() <= longest, "runtime text buffer exceeded");
    field = text;
}

}  // namespace

void ContentPlan_Refuse(const char* sentence, std::string_view detail) { throw Refusal(std::string(sentence).append(detail)); }

void ContentPlan_CheckJsonBudget(const Json& document) { BudgetWalk().visit(document, 0); }

// `out` is written only on success.
bool ContentPlan_ReadIntInRange(const Json& value, i64 lowest, i64 highest, i64& out) {
    if (!value.is_number_integer()) return false;
    // A number above INT64_MAX would turn negative in `get<i64>` and could then pass the range
    // test.
    if (value.is_number_unsigned() && value.get<u64>() > static_cast<u64>(INT64_MAX)) return false;
    const i64 number = value.get<i64>();
    if (number < lowest || number > highest) return false;
    out = number;
    return true;
}

i32 ContentPlan_ReadExactInteger(const Json& value, i32 lowest, i32 highest) {
    // The JSON type counts, not the amount: 1.0 is refused although it is a whole number.
    ContentPlan_Require(value.is_number_integer(), "expected exact integer");
    i64 number = 0;
    ContentPlan_Require(ContentPlan_ReadIntInRange(value, lowest, highest, number), "integer outside supported bounds");
    return static_cast<i32>(number);
}

i32 ContentPlan_ReadIntOr(const Json& object, const char* name, i32 fallback) {
    const Json* value = ContentPlan_Member(object, name);
    // A boolean is no integer for nlohmann::json, so without this case it would give `fallback`.
    if (value && value->is_boolean()) return value->get<bool>();
    i64 number = 0;
    return value && ContentPlan_ReadIntInRange(*value, INT32_MIN, INT32_MAX, number) ? static_cast<i32>(number) : fallback;
}

const std::string& ContentPlan_CheckIdentityText(const Json& value, PlanText kind) {
    const bool isIdentity = kind == PlanText::Identity;
    ContentPlan_Require(value.is_string(), "expected string");
    // The result refers to the text inside `value` and lasts only as long as that.
    const std::string& text = value.get_ref<const std::string&>();
    ContentPlan_Require(!text.empty() && text.size() <= (isIdentity ? 64u : 128u), "string outside supported byte bounds");
    if (isIdentity) ContentPlan_Require(Str_IsIdentifierToken(text), "invalid identity string");
    ContentPlan_Require(Text_IsPrintable(text), "control character in display label");
    return text;
}

void ContentPlan_CopyRuntimeText(std::string& field, std::string_view text) { copyText(field, text, 64); }
void ContentPlan_CopyRuntimeLongText(std::string& field, std::string_view text) { copyText(field, text, 128); }
