#include "tracks/store/manifest_fields.h"

#include "core/refusal.h"
#include "core/text.h"
#include "tracks/refused_file.h"

#include <algorithm>
#include <set>

using Json = nlohmann::json;

namespace {

class ParseGuard {  // refuses values that are nested too deep, and names that occur twice in an object
public:
    explicit ParseGuard(const JsonRules& rules) : m_rules(rules) {}
    bool operator()(int depth, Json::parse_event_t event, const Json& value) {
        Refuse_If(depth > m_rules.mostDepth, m_rules.tooDeep);
        if (event == Json::parse_event_t::object_start) m_names.emplace_back();
        if (event == Json::parse_event_t::object_end) m_names.pop_back();
        if (event == Json::parse_event_t::key) Refuse_If(!m_names.back().insert(value.get<std::string>()).second, m_rules.doubleName);
        return true;
    }

private:
    const JsonRules& m_rules;
    std::vector<std::set<std::string>> m_names;  // names read so far in each object that isn't finished, the outermost object first
};

}  // namespace

Json Manifest_ParseGuarded(std::string_view text, const JsonRules& rules) {
    // outside of strings, the parser would take a zero byte for the end of the text
    Refuse_If(text.find('\0') != text.npos, "Manifest text contains controls");
    ParseGuard guard(rules);
    return Json::parse(text, [&guard](int depth, Json::parse_event_t event, const Json& value) { return guard(depth, event, value); });
}

// returns what is wrong with the object's names; empty if it has exactly `names`
static std::string differenceOf(const Json& object, std::initializer_list<const char*> names) {
    if (!object.is_object()) return "no object in { }";
    for (const char* name : names)
        if (!object.contains(name)) return std::string(name) + " is missing";
    for (const auto& [name, value] : object.items())
        if (std::ranges::find(names, name) == names.end()) return name + " is unknown";
    return "";
}

void Manifest_RequireExactKeys(const Json& object, std::initializer_list<const char*> names) {
    const std::string difference = differenceOf(object, names);
    const bool isMissing = object.is_object() && object.size() == names.size();
    if (!difference.empty()) throw PlacedRefusal(isMissing ? "Missing manifest field" : "Unexpected manifest fields", difference);
}

const std::string& Manifest_GetText(const Json& value, std::size_t longest) {
    Refuse_If(!value.is_string(), "Expected manifest string");
    const std::string& text = value.get_ref<const std::string&>();
    Refuse_If(text.empty() || text.size() > longest, "Manifest text size invalid");
    Refuse_If(!Text_IsPrintable(text), "Manifest text contains controls");
    return text;
}

u32 Manifest_GetInteger(const Json& value, u32 largest) {
    const bool inBounds = value.is_number_integer() && value.get<i64>() >= 1 && value.get<i64>() <= largest;
    Refuse_If(!inBounds, "Manifest integer outside bounds");
    return value.get<u32>();
}
