// Reads the solo runtime's description of its options.
#include "solo/option_rules.h"

#include <algorithm>
#include <map>
#include <optional>

using nlohmann::json;
using nlohmann::ordered_json;

// Strings come back without quotes, booleans and integers as JSON text, and everything else as
// empty text: true gives "true", 5 gives "5", but 0.5, null or a list gives "".
std::string SoloOptions_ValueText(const json& value) {
    if (value.is_string()) return value.get<std::string>();
    return value.is_boolean() || value.is_number_integer() ? value.dump() : "";
}

std::vector<std::string> SoloOptions_SetSelection(const SoloOption& option) {
    std::vector<std::string> selection;
    // Parsing is told not to throw. Text that isn't valid JSON gives a discarded value, which is
    // no array, so the selection is then empty.
    if (const json list = json::parse(option.value, nullptr, false); list.is_array())
        for (const json& entry : list)
            if (entry.is_string()) selection.push_back(entry.get<std::string>());
    return selection;
}

std::string SoloOptions_SetValueText(const SoloOption& option, const std::vector<std::string>& selection) {
    json chosen = json::array();
    // Looping over the entries, not the selection, makes equal sets give equal text, which
    // isEdited() relies on. With entries A, B, C, the selection C, A, C gives ["A","C"].
    for (const OptionEntry& entry : option.entries)
        if (std::find(selection.begin(), selection.end(), entry.key) != selection.end()) chosen.push_back(entry.key);
    return chosen.dump();
}

std::string SoloOptions_WeightsValueText(const SoloOption& option) {
    // Plain json would sort the keys by name; ordered_json keeps them in the order of the entries.
    ordered_json weights = ordered_json::object();
    for (const OptionEntry& entry : option.entries) weights[entry.key] = entry.weight;
    return weights.dump();
}

namespace {

// Returns a reference into `object` or to `other`, so both must outlive the result; don't pass a
// temporary. A member that is present but null is returned as null, not replaced by `other`.
const json& memberOr(const json& object, const char* name, const json& other) {
    if (!object.is_object()) return other;
    const auto found = object.find(name);
    return found == object.end() ? other : *found;
}
const json None, NoObject = json::object();

// Throws if the member isn't a text, because the answer is invalid then.
std::string textOr(const json& object, const char* name, const std::string& other = {}) { return object.value(name, other); }

// Elements without a text under `key` are skipped, so each stored element is surely an object. If
// a name occurs twice, the later element wins.
std::map<std::string, json> byName(const json& list, const char* key) {
    std::map<std::string, json> named;
    if (list.is_array())
        for (const json& one : list)
            if (const json& name = memberOr(one, key, None); name.is_string()) named[name.get<std::string>()] = one;
    return named;
}

bool contains(const json& list, const std::string& text) { return list.is_array() && std::find(list.begin(), list.end(), json(text)) != list.end(); }

std::string cleanLine(std::string line) {
    std::erase(line, '`');
    // Searches from the start again after each removal; the loop ends because the line gets
    // shorter each time.
    for (std::size_t at; (at = line.find("**")) != line.npos;) line.erase(at, 2);
    // Only the end is stripped of '\r'. A line of just "\r" therefore has a first position but no
    // last one, which is why both are tested below.
    const std::size_t first = line.find_first_not_of(" \t"), last = line.find_last_not_of(" \t\r");
    return first == line.npos || last == line.npos ? "" : line.substr(first, last - first + 1);
}

// Joins wrapped lines with spaces and starts a new line only at a blank line or a bullet. The
// lines "One", "two", "", "- a", "  b" become "One two" and "- a b". Several blank lines in a row
// still give one line break.
std::string cleanDoc(const std::string& doc) {
    std::string text;
    // `<=` lets an empty doc, or the empty rest after a final line break, pass through once; `end
    // + 1` then exceeds the size and ends the loop.
    for (std::size_t from = 0; from <= doc.size();) {
        const std::size_t end = std::min(doc.find('\n', from), doc.size());
        const std::string line = cleanLine(doc.substr(from, end - from));
        const bool isFresh = text.empty() || text.back() == '\n', isBullet = line.starts_with("- ") || line.starts_with("* ");
        if (!isFresh) text += line.empty() || isBullet ? '\n' : ' ';
        text += line;
        from = end + 1;
    }
    while (text.ends_with('\n')) text.pop_back();
    return text;
}

void addEntry(SoloOption& option, const json& key, const json& label) {
    if (key.is_string()) option.entries.push_back({.key = key.get<std::string>(), .label = (label.is_string() ? label : key).get<std::string>()});
}

// Each entry is a list of a key and an optional label; addEntry uses the key as the label if there
// is none. An empty checklist is accepted, but a missing one makes readKind reject the option.
bool readSetEntries(SoloOption& option, const json& checklist) {
    if (!checklist.is_array()) return false;
    for (const json& entry : checklist)
        if (entry.is_array() && !entry.empty()) addEntry(option, entry[0], entry.size() > 1 ? entry[1] : None);
    return true;
}

bool readWeightRows(SoloOption& option, const json& schema) {
    // At least 1, so that the clamp in readWeights has a valid range and stepping a weight has two
    // values to move between.
    option.weightMax = std::max(schema.value("weight_max", 100), 1);
    if (const json& rows = memberOr(schema, "weight_rows", None); rows.is_array())
        for (const json& row : rows) addEntry(option, memberOr(row, "key", None), memberOr(row, "label", None));
    return !option.entries.empty();
}

// false: the menu can't show the option
bool readKind(SoloOption& option, const json& schema, const json& checklists) {
    const std::string kind = textOr(schema, "kind");
    if (kind == "toggle") return true;
    if (kind == "choice" || kind == "text_choice") {
        option.kind = OptionKind::Choice;
        if (const json& choices = memberOr(schema, "choices", None); choices.is_array())
            for (const json& choice : choices)
                if (const json& name = memberOr(choice, "name", None); name.is_string()) option.choices.push_back(name.get<std::string>());
        return true;
    }
    if (kind == "range" || kind == "named_range") {
        option.kind = OptionKind::Range;
        option.rangeStart = schema.value("range_start", 0);
        option.rangeEnd = schema.value("range_end", 0);
        return true;
    }
    // An unknown kind passes through here as Weights too, but the next line returns false for it
    // and the option is dropped. The checklist is looked up by option.name, so the name must be
    // set before readKind runs.
    option.kind = kind == "set" ? OptionKind::Set : OptionKind::Weights;
    return kind == "set" ? readSetEntries(option, memberOr(checklists, option.name.c_str(), None)) : kind == "dict" && readWeightRows(option, schema);
}

void readWeights(SoloOption& option, const json& current, const json& defaults) {
    const auto read = [&](const json& weights, const std::string& key, i32 other) {
        const json& weight = memberOr(weights, key.c_str(), None);
        // Clamps as a double before the conversion, so a huge number can't overflow i32. With a
        // maximum of 100, 250 becomes 100 and 2.9 becomes 2.
        return weight.is_number() ? i32(std::clamp(weight.get<double>(), 0.0, double(option.weightMax))) : other;
    };
    for (OptionEntry& entry : option.entries) {
        // The default must be read first because it stands in for a missing current weight.
        entry.defaultWeight = read(defaults, entry.key, 0);
        entry.weight = read(current, entry.key, entry.defaultWeight);
    }
    option.value = SoloOptions_WeightsValueText(option);
}

void readSelection(SoloOption& option, const json& current, const json& defaults) {
    std::vector<std::string> selection;
    if (current.is_array())
        for (const json& entry : current) {
            if (!entry.is_string()) continue;
            selection.push_back(entry.get<std::string>());
            const auto isIt = [&](const OptionEntry& known) { return known.key == selection.back(); };
            // A selected key that the checklist lacks becomes an entry of its own; otherwise
            // SoloOptions_SetValueText would drop it from the value.
            if (std::none_of(option.entries.begin(), option.entries.end(), isIt)) addEntry(option, entry, None);
        }
    // Runs after the loop above so that the entries added there get their default flag too.
    for (OptionEntry& entry : option.entries) entry.isDefaultOn = contains(defaults, entry.key);
    option.value = SoloOptions_SetValueText(option, selection);
}

// Needs the kind, entries and weightMax from readKind. The default applies only if `values` has no
// member of this name.
void readValue(SoloOption& option, const json& schema, const json& values) {
    const json& defaults = memberOr(schema, "default", None);
    const json& current = memberOr(values, option.name.c_str(), defaults);
    if (option.kind == OptionKind::Weights) return readWeights(option, current, defaults);
    if (option.kind == OptionKind::Set) return readSelection(option, current, defaults);
    option.value = SoloOptions_ValueText(current);
    // Leaves a toggle with just two possible texts, so a missing value counts as off.
    if (option.kind == OptionKind::Toggle && option.value != "true") option.value = "false";
}

// Must run after readValue, since a forced value replaces the one read there. The rule's "reason"
// serves both the forced value and the warning.
void applyRule(SoloOption& option, OptionRules& rules, const json& rule) {
    if (rule.contains("forced")) {
        option.forcedValue = option.value = SoloOptions_ValueText(rule["forced"]);
        option.forcedReason = textOr(rule, "reason");
    }
    if (const json& label = memberOr(rule, "label", None); label.is_string() && !label.get_ref<const std::string&>().empty()) option.displayName = label;
    // A step of 0 would leave a range stuck at its value.
    if (const json& step = memberOr(rule, "step", None); step.is_number_integer()) option.step = std::max(step.get<i32>(), 1);
    rules.visibleWhen = memberOr(rule, "visible_when", None);
    rules.warnWhen = memberOr(rule, "warn_when", None);
    if (rule.contains("warn_when")) rules.warnReason = textOr(rule, "reason");
}

// The maps hold copies, but the references point into the answer or to the constants above, so a
// Schema must not outlive the answer.
struct Schema {
    std::map<std::string, json> options, rules;
    const json &checklists, &values, &unresolved, &guards;

    std::optional<SoloOption> read(const std::string& name, const std::string& group) const {
        const auto found = options.find(name);
        if (found == options.end()) return {};
        const json& schema = found->second;
        SoloOption option = {.name = name, .displayName = textOr(schema, "display_name", name), .group = group, .doc = cleanDoc(textOr(schema, "doc"))};
        option.isUnresolved = contains(unresolved, name);
        if (!readKind(option, schema, checklists)) return {};
        readValue(option, schema, values);
        // Created even without a matching rule, so the `rules` of an option that was read is never
        // null.
        const auto own = std::make_shared<OptionRules>();
        if (const auto rule = rules.find(name); rule != rules.end()) applyRule(option, *own, rule->second);
        // A guard goes to the option it names and also to the one whose entries it counts, so two
        // options can hold the same guard. Testing "option" for a text first makes the lookup by
        // key valid.
        if (guards.is_array())
            for (const json& guard : guards)
                if (memberOr(guard, "option", None).is_string() && (guard["option"] == name || memberOr(guard, "at_most_count_of", None) == json(name)))
                    own->guards.push_back(guard);
        option.rules = own;
        // Taken last, after clamping and forcing, so that a newly read option doesn't count as
        // edited.
        option.baseline = option.value;
        return option;
    }
};

}  // namespace

// The overlay's groups decide which options are listed and in what order: an option in no group is
// left out, and without groups the list is empty. Names that the runtime doesn't describe are
// skipped, while a member of the wrong type can throw.
OptionList SoloOptions_ReadSchema(const json& answer) {
    OptionList list;
    const json& overlay = memberOr(answer, "overlay", NoObject);
    const Schema schema = {byName(memberOr(answer, "options", None), "name"),
                           byName(memberOr(overlay, "rules", None), "option"),
                           memberOr(overlay, "checklists", NoObject),
                           memberOr(answer, "values", NoObject),
                           memberOr(answer, "unresolved", None),
                           memberOr(overlay, "guards", None)};
    const json& groups = memberOr(overlay, "groups", None);
    if (!groups.is_array()) return list;
    for (const json& group : groups) {
        const json& names = memberOr(group, "options", None);
        if (!names.is_array()) continue;
        const std::string label = textOr(group, "label");
        for (const json& name : names)
            if (auto option = name.is_string() ? schema.read(name.get<std::string>(), label) : std::nullopt) list.push_back(std::move(*option));
    }
    return list;
}
