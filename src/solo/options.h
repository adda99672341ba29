// Options for generating a seed, as the runtime describes them: values, rules between them, and the player's changes.
#pragma once
#include "core/types.h"
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <vector>

enum class OptionKind { Toggle, Choice, Range, Set, Weights };  // Set: entries that are on or off; Weights: a number for each entry

struct OptionEntry {
    std::string key = {}, label = {};
    bool isDefaultOn = false;           // for options of kind Set
    i32 weight = 0, defaultWeight = 0;  // for options of kind Weights
};

struct OptionRules;  // when the option is shown, refused, or shown with a warning; defined in option_rules.h
struct SoloOption {
    std::string name = {}, displayName = {}, group = {}, doc = {};
    OptionKind kind = OptionKind::Toggle;
    std::vector<std::string> choices = {};
    i32 rangeStart = 0, rangeEnd = 0, step = 1;
    std::vector<OptionEntry> entries = {};
    i32 weightMax = 100;

    std::string value = {}, baseline = {};            // in the runtime's format (set: JSON array; weights: object); baseline: before the player's changes
    std::string forcedValue = {}, forcedReason = {};  // a value that the player can't change, and the reason; empty: the value is free
    bool isUnresolved = false;                        // the player's YAML may still change the value when the seed is generated
    std::shared_ptr<const OptionRules> rules = {};

    bool isForced() const { return !forcedValue.empty(); }
    bool isEdited() const { return value != baseline; }
};

// ---- all options
void SoloOptions_Replace(const nlohmann::json& answer);  // throws if the answer is invalid; then the old options are kept
const std::vector<SoloOption>& SoloOptions_All();
i32 Solo_FindOption(const std::string& name);  // the option's `row` for the functions below; -1: there is no such option
i32 SoloOptions_FirstRefusedOption();          // row of the first option whose value prevents generating a seed; -1: none
std::vector<std::string> SoloOptions_ListGroups();
std::vector<i32> SoloOptions_ListInGroup(const std::string& group);  // rows of the group's options, without those that the values of other options hide
std::vector<std::string> SoloOptions_Settings();                     // "name=value" for each forced option, and each visible one that the player has changed

// ---- how an option is shown
struct SoloOptionView {
    std::string title, value, message;  // message: why the value can't be changed or used, or a warning about it; may be empty
    bool isVisible, isRefused;          // isRefused: no seed can be generated with the current value
};
SoloOptionView Solo_BuildOptionsView(i32 row);
struct SoloOptionEntryView {
    bool isOn, isDefault;
    i32 weight;
};
SoloOptionEntryView SoloOptions_GetEntry(i32 row, i32 entry);
i32 SoloOptions_SelectedCount(i32 row);

// ---- changes; a forced option keeps its value
void SoloOptions_Step(i32 row, i32 by);
void SoloOptions_ToggleEntry(i32 row, i32 entry);
void SoloOptions_StepWeight(i32 row, i32 entry, i32 by);
void SoloOptions_ResetWeight(i32 row, i32 entry);
void SoloOptions_ResetEntries(i32 row);  // sets all entries to the option's own defaults, which may differ from the values in the player's YAML
