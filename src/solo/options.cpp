/*
 * Keeps the current list of options and gives a menu what it needs to show and change them.
 * Callers name an option by its row, an index into s_options, so a row holds only until
 * SoloOptions_Replace puts another list in place. Changes go through editable(), which turns away
 * bad rows, other kinds and forced options. After a change to an entry, option.value is written
 * again as JSON text, because that text decides whether the option counts as edited and what
 * SoloOptions_Settings returns. The list has no lock, so a change must not overlap other calls.
 */
#include "solo/options.h"
#include "solo/option_rules.h"

#include <algorithm>
#include <cstdlib>

namespace {

OptionList s_options;

bool hasRow(i32 row) { return row >= 0 && row < i32(s_options.size()); }
bool hasEntry(i32 row, i32 entry) { return hasRow(row) && entry >= 0 && entry < i32(s_options[std::size_t(row)].entries.size()); }

SoloOption* editable(i32 row, OptionKind kind) {
    if (!hasRow(row)) return nullptr;
    SoloOption& option = s_options[std::size_t(row)];
    return option.kind == kind && !option.isForced() ? &option : nullptr;
}

bool isOn(const std::vector<std::string>& selection, const std::string& key) { return std::find(selection.begin(), selection.end(), key) != selection.end(); }

// Replaces only the text on screen; option.value keeps the runtime's own name, which the settings
// need.
std::string choiceText(const SoloOption& option) {
    struct Name {
        std::string_view option, value, text;
    };
    static constexpr Name Names[] = {{"warp_pad_item_display", "one_pile", "One Pile"},
                                     {"warp_pad_item_display", "by_reward_type", "By Reward Type"},
                                     {"race_type_selector", "productive", "Only If Useful"}};
    for (const Name& name : Names)
        if (name.option == option.name && name.value == option.value) return std::string(name.text);
    return option.value;
}

std::string setText(const SoloOption& option) {
    // With 8 entries the result is "None", "3 of 8" or "All 8". Testing for none first keeps an
    // option without entries from showing "All 0".
    const std::size_t chosen = SoloOptions_SetSelection(option).size(), all = option.entries.size();
    if (!chosen) return "None";
    return chosen == all ? "All " + std::to_string(all) : std::to_string(chosen) + " of " + std::to_string(all);
}

std::string weightsText(const SoloOption& option) {
    // Compares with the defaults, not the baseline, so weights that arrived with other values
    // count as custom before the player edits anything.
    const auto own = std::count_if(option.entries.begin(), option.entries.end(), [](const OptionEntry& entry) { return entry.weight != entry.defaultWeight; });
    return own ? std::to_string(own) + " custom" : "Defaults";
}

std::string valueText(const SoloOption& option) {
    switch (option.kind) {
    case OptionKind::Toggle: return option.value == "true" ? "On" : "Off";
    case OptionKind::Choice: return choiceText(option);
    case OptionKind::Set: return setText(option);
    case OptionKind::Weights: return weightsText(option);
    default: return option.value;
    }
}

std::string titleText(const SoloOption& option) {
    if (option.name == "race_type_selector") return "Race Type Menu";
    return option.name == "ap_item_type_colors" ? "Marker Colours" : option.displayName;
}

// Only the first note that applies is shown: a forced value, then a refusal, then a warning, then
// the YAML note, which disappears once the value differs from its baseline.
std::string messageText(const SoloOption& option, const std::string& refusal) {
    if (option.isForced()) return option.forcedReason;
    if (!refusal.empty()) return refusal;
    if (SoloOptions_Warns(s_options, option)) return option.rules->warnReason;
    return option.isUnresolved && !option.isEdited() ? "YAML may roll or change this value; kept until edited." : "";
}

void stepChoice(SoloOption& option, i32 by) {
    const i32 count = i32(option.choices.size());
    if (!count) return;
    const auto last = std::find(option.choices.rbegin(), option.choices.rend(), option.value);
    // `rend - last` counts positions from 1: for the value b in a, b, c it is 2, so the index is
    // 1. A value that isn't among the choices counts as index 0.
    const i32 now = last == option.choices.rend() ? 0 : i32(option.choices.rend() - last) - 1;
    // Adds count - 1 instead of subtracting 1, since % of a negative number would be negative.
    // Going back from index 0 of 3 gives (0 + 2) % 3 = 2.
    option.value = option.choices[std::size_t((now + (by > 0 ? 1 : count - 1)) % count)];
}

void stepRange(SoloOption& option, i32 by) {
    // Calculates in i64 so that adding a step near the limits of i32 can't overflow.
    const i64 first = option.rangeStart, last = option.rangeEnd, step = option.step, now = std::strtoll(option.value.c_str(), nullptr, 10);
    if (last < first) return;
    // Stops at a limit before wrapping round. From 1 to 10 in steps of 4, going up gives 1, 5, 9,
    // 10 and then 1 again; going down from 1 gives 10, 6, 2, 1.
    const i64 up = now < last ? std::min(now + step, last) : first, down = now > first ? std::max(now - step, first) : last;
    option.value = std::to_string(by > 0 ? up : down);
}

}  // namespace

// The new list is complete before it is assigned, so an exception while reading leaves s_options
// untouched.
void SoloOptions_Replace(const nlohmann::json& answer) { s_options = SoloOptions_ReadSchema(answer); }
const std::vector<SoloOption>& SoloOptions_All() { return s_options; }

i32 Solo_FindOption(const std::string& name) {
    const SoloOption* const option = name.empty() ? nullptr : SoloOptions_Named(s_options, name);
    // The subtraction needs a pointer into s_options itself; a pointer to a copy would give a
    // meaningless row.
    return option ? i32(option - s_options.data()) : -1;
}

i32 SoloOptions_FirstRefusedOption() {
    const auto isRefused = [](const SoloOption& option) { return !SoloOptions_Refusal(s_options, option).value_or("").empty(); };
    const auto found = std::find_if(s_options.begin(), s_options.end(), isRefused);
    return found == s_options.end() ? -1 : i32(found - s_options.begin());
}

// Groups come in the order of their first option. Hidden options count too, so
// SoloOptions_ListInGroup can return no rows for a group listed here.
std::vector<std::string> SoloOptions_ListGroups() {
    std::vector<std::string> groups;
    for (const SoloOption& option : s_options)
        if (!isOn(groups, option.group)) groups.push_back(option.group);
    return groups;
}

// The rows index the whole list, not the group. List them again after a change, because a new
// value may show or hide other options.
std::vector<i32> SoloOptions_ListInGroup(const std::string& group) {
    std::vector<i32> rows;
    for (std::size_t i = 0; i < s_options.size(); ++i)
        if (s_options[i].group == group && SoloOptions_IsVisible(s_options, s_options[i])) rows.push_back(i32(i));
    return rows;
}

std::vector<std::string> SoloOptions_Settings() {
    std::vector<std::string> settings;
    for (const SoloOption& option : s_options) {
        // A forced option is listed even while hidden, but a player's change to a hidden option is
        // left out.
        if (!option.isForced() && !(option.isEdited() && SoloOptions_IsVisible(s_options, option))) continue;
        // Only choices get quotes, as in race_type_selector="productive"; sets and weights are
        // JSON text already.
        const char* const quote = option.kind == OptionKind::Choice ? "\"" : "";
        settings.push_back(option.name + '=' + quote + option.value + quote);
    }
    return settings;
}

SoloOptionView Solo_BuildOptionsView(i32 row) {
    if (!hasRow(row)) return {};
    const SoloOption& option = s_options[std::size_t(row)];
    // The refusal is kept apart from the message: a forced option shows its forced reason, yet is
    // still marked as refused.
    const std::string refusal = SoloOptions_Refusal(s_options, option).value_or("");
    return {titleText(option), valueText(option), messageText(option, refusal), SoloOptions_IsVisible(s_options, option), !refusal.empty()};
}

SoloOptionEntryView SoloOptions_GetEntry(i32 row, i32 entry) {
    if (!hasEntry(row, entry)) return {};
    const SoloOption& option = s_options[std::size_t(row)];
    const OptionEntry& one = option.entries[std::size_t(entry)];
    if (option.kind == OptionKind::Weights) return {one.weight > 0, one.weight == one.defaultWeight, one.weight};
    // For a set, the state comes from option.value, not from the entry, which knows only its
    // default.
    const bool isChosen = isOn(SoloOptions_SetSelection(option), one.key);
    return {isChosen, isChosen == one.isDefaultOn, 0};
}

i32 SoloOptions_SelectedCount(i32 row) {
    if (!hasRow(row)) return 0;
    const SoloOption& option = s_options[std::size_t(row)];
    if (option.kind == OptionKind::Set) return i32(SoloOptions_SetSelection(option).size());
    // Kinds without entries end up here too and give 0.
    return i32(std::count_if(option.entries.begin(), option.entries.end(), [](const OptionEntry& entry) { return entry.weight > 0; }));
}

// An option has one kind, so at most one of these lines acts. Only the sign of `by` matters, and a
// toggle flips in either direction.
void SoloOptions_Step(i32 row, i32 by) {
    if (SoloOption* const toggle = editable(row, OptionKind::Toggle); toggle && by) toggle->value = toggle->value == "true" ? "false" : "true";
    if (SoloOption* const choice = editable(row, OptionKind::Choice); choice && by) stepChoice(*choice, by);
    if (SoloOption* const range = editable(row, OptionKind::Range); range && by) stepRange(*range, by);
}

void SoloOptions_ToggleEntry(i32 row, i32 entry) {
    SoloOption* const option = editable(row, OptionKind::Set);
    if (!option || !hasEntry(row, entry)) return;
    std::vector<std::string> selection = SoloOptions_SetSelection(*option);
    const std::string& key = option->entries[std::size_t(entry)].key;
    if (const auto found = std::find(selection.begin(), selection.end(), key); found != selection.end())
        selection.erase(found);
    else
        selection.push_back(key);
    // The text is rebuilt in the order of the entries, so it doesn't matter that a new key was
    // appended at the end. Undoing a change can thus bring back the baseline text.
    option->value = SoloOptions_SetValueText(*option, selection);
}

void SoloOptions_StepWeight(i32 row, i32 entry, i32 by) {
    SoloOption* const option = editable(row, OptionKind::Weights);
    if (!option || !hasEntry(row, entry) || !by) return;
    i32& weight = option->entries[std::size_t(entry)].weight;
    // Counts 0 as well as the maximum. With weightMax 100, going up from 100 gives 101 % 101 = 0,
    // and going down from 0 gives 100.
    const i32 count = option->weightMax + 1;
    weight = (weight + (by > 0 ? 1 : count - 1)) % count;
    option->value = SoloOptions_WeightsValueText(*option);
}

void SoloOptions_ResetWeight(i32 row, i32 entry) {
    SoloOption* const option = editable(row, OptionKind::Weights);
    if (!option || !hasEntry(row, entry)) return;
    option->entries[std::size_t(entry)].weight = option->entries[std::size_t(entry)].defaultWeight;
    // Without this the entry and option.value would disagree, and the settings would still send
    // the old weight.
    option->value = SoloOptions_WeightsValueText(*option);
}

void SoloOptions_ResetEntries(i32 row) {
    if (!hasRow(row)) return;
    const std::size_t count = s_options[std::size_t(row)].entries.size();
    // Does nothing for a set, because SoloOptions_ResetWeight accepts only weights; the block
    // below handles sets. Forced options pass through both unchanged.
    for (std::size_t i = 0; i < count; ++i) SoloOptions_ResetWeight(row, i32(i));
    if (SoloOption* const option = editable(row, OptionKind::Set)) {
        std::vector<std::string> usual;
        for (const OptionEntry& entry : option->entries)
            if (entry.isDefaultOn) usual.push_back(entry.key);
        option->value = SoloOptions_SetValueText(*option, usual);
    }
}
