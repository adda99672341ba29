#include "tracks/store/manifest_fields.h"

#include "core/refusal.h"
#include "core/text.h"

#include <set>

using Json = nlohmann::json;

namespace {

class ParseGuard {  // sees every value before the parser keeps it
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
    std::vector<std::set<std::string>> m_names;  // of the objects that are open
};

}  // namespace

Json Manifest_ParseGuarded(std::string_view text, const JsonRules& rules) {
    Refuse_If(text.find('\0') != text.npos, "Manifest text contains controls");  // the parser would take it for the end
    ParseGuard guard(rules);
    return Json::parse(text, [&guard](int depth, Json::parse_event_t event, const Json& value) { return guard(depth, event, value); });
}

void Manifest_RequireExactKeys(const Json& object, std::initializer_list<const char*> names) {
    Refuse_If(!object.is_object() || object.size() != names.size(), "Unexpected manifest fields");
    for (const char* name : names) Refuse_If(!object.contains(name), "Missing manifest field");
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
