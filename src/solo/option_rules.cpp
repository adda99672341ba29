/*
 * Judges options by the JSON rules that come with them: whether an option is shown, refused or
 * worth a warning. Conditions and guards name other options, which are looked up in the given
 * list, and nothing is changed. While a value is open because the YAML may still set it, guards
 * that depend on it refuse nothing and options whose visibility depends on it are shown.
 */
#include "solo/option_rules.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

using nlohmann::json;

namespace {

// True for a value that the player's YAML may still change when the seed is generated.
bool isOpen(const SoloOption* option) { return option && option->isUnresolved && !option->isEdited(); }

bool holds(const std::vector<std::string>& selection, const std::string& entry) {
    return std::find(selection.begin(), selection.end(), entry) != selection.end();
}

// Gives a null value for a missing name, so callers just test for the type they need. `none` is
// static because a reference to it is returned.
const json& member(const json& object, const char* name) {
    static const json none;
    const auto found = object.find(name);
    return found == object.end() ? none : *found;
}

// True: the guard depends on a value that may still change.
bool concernsOpenOption(const OptionList& options, const json& guard) {
    // Needs a guard whose `option` is a string, which `SoloOptions_GuardRefuses` checks before it
    // calls this.
    std::vector<std::string> names = {guard["option"].get<std::string>()};
    if (const json& other = member(guard, "at_most_count_of"); other.is_string()) names.push_back(other.get<std::string>());
    if (const json& when = member(guard, "when"); when.is_object())
        for (const auto& [name, values] : when.items()) names.push_back(name);
    return std::any_of(names.begin(), names.end(), [&](const std::string& name) { return isOpen(SoloOptions_Named(options, name)); });
}

bool lacksEntries(const std::vector<std::string>& selection, const json& guard) {
    // True if a demand is not met: with `at_least` 2, a selection of one entry lacks something. A
    // guard with neither demand lacks nothing.
    if (const json& least = member(guard, "at_least"); least.is_number_integer() && i64(selection.size()) < least.get<i64>()) return true;
    const json& all = member(guard, "needs_all");
    return all.is_array() && std::any_of(all.begin(), all.end(), [&](const json& one) { return one.is_string() && !holds(selection, one.get<std::string>()); });
}

}  // namespace

const SoloOption* SoloOptions_Named(const OptionList& options, const std::string& name) {
    const auto found = std::find_if(options.begin(), options.end(), [&](const SoloOption& option) { return option.name == name; });
    return found == options.end() ? nullptr : &*found;
}

// Each option named with an array must have one of the values in it, and a name that is not among
// the options fails. A missing condition holds.
bool SoloOptions_ConditionHolds(const OptionList& options, const json& condition) {
    if (!condition.is_object()) return true;
    for (const auto& [name, values] : condition.items()) {
        if (!values.is_array()) continue;
        const SoloOption* const option = SoloOptions_Named(options, name);
        // Uses `option` unchecked, which works because the next line tests it for null first.
        const auto isIt = [&](const json& value) { return SoloOptions_ValueText(value) == option->value; };
        if (!option || std::none_of(values.begin(), values.end(), isIt)) return false;
    }
    return true;
}

bool SoloOptions_GuardRefuses(const OptionList& options, const json& guard) {
    if (!guard.is_object() || !member(guard, "option").is_string() || concernsOpenOption(options, guard)) return false;
    const SoloOption* const option = SoloOptions_Named(options, guard["option"].get<std::string>());
    // An option that is neither forced nor visible isn't sent, so its value can't be refused.
    const bool isSent = option && (option->isForced() || SoloOptions_IsVisible(options, *option));
    if (!isSent || !SoloOptions_ConditionHolds(options, member(guard, "when"))) return false;
    const std::vector<std::string> selection = SoloOptions_SetSelection(*option);
    if (const json& has = member(guard, "has"); has.is_string() && !holds(selection, has.get<std::string>())) return false;
    const json& counted = member(guard, "at_most_count_of");
    if (!counted.is_string()) return lacksEntries(selection, guard);
    const SoloOption* const other = SoloOptions_Named(options, counted.get<std::string>());
    // With the value 5 and 3 selected entries in the other option, 3 < 5 refuses; with 5 entries
    // it passes. Text that is no number counts as 0 and refuses nothing.
    return other && i64(SoloOptions_SetSelection(*other).size()) < std::strtoll(option->value.c_str(), nullptr, 10);
}

bool SoloOptions_IsVisible(const OptionList& options, const SoloOption& option) {
    const json& condition = option.rules->visibleWhen;
    if (!condition.is_object()) return true;
    // One open option in the condition is enough, even if its present value would hide this one.
    for (const auto& [name, values] : condition.items())
        if (isOpen(SoloOptions_Named(options, name))) return true;
    return SoloOptions_ConditionHolds(options, condition);
}

std::optional<std::string> SoloOptions_Refusal(const OptionList& options, const SoloOption& option) {
    for (const json& guard : option.rules->guards) {
        // The first guard that refuses gives the reason, so the order of the guards matters.
        if (!SoloOptions_GuardRefuses(options, guard)) continue;
        const json& reason = member(guard, "reason");
        return reason.is_string() ? reason.get<std::string>() : "The world refuses this value.";
    }
    return {};
}

bool SoloOptions_Warns(const OptionList& options, const SoloOption& option) {
    const json& warning = option.rules->warnWhen;
    // `value` and `also_zero` lie beside the option names in the same object; the condition check
    // passes over them as long as they are no arrays.
    if (!warning.is_object() || !SoloOptions_ConditionHolds(options, warning)) return false;
    if (warning.contains("value") && SoloOptions_ValueText(warning["value"]) != option.value) return false;
    const json& zero = member(warning, "also_zero");
    if (!zero.is_string()) return true;
    const SoloOption* const other = SoloOptions_Named(options, zero.get<std::string>());
    return other && other->value == "0";
}
