// Options for generating a seed, as the solo runtime describes them.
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

struct OptionRules;
struct SoloOption {
    std::string name = {}, displayName = {}, group = {}, doc = {};
    OptionKind kind = OptionKind::Toggle;
    std::vector<std::string> choices = {};
    i32 rangeStart = 0, rangeEnd = 0, step = 1;
    std::vector<OptionEntry> entries = {};
    i32 weightMax = 100;

    std::string value = {}, baseline = {};            // a set is a JSON array, weights are a JSON object; baseline: before the player's changes
    std::string forcedValue = {}, forcedReason = {};  // `forcedValue` empty: the player can change the value
    bool isUnresolved = false;                        // true: the player's YAML may still change the value, unless the player edits the option
    std::shared_ptr<const OptionRules> rules = {};

    bool isForced() const { return !forcedValue.empty(); }
    bool isEdited() const { return value != baseline; }
};

void SoloOptions_Replace(const nlohmann::json& answer);  // can throw for an invalid answer, and then keeps the old options
const std::vector<SoloOption>& SoloOptions_All();
i32 Solo_FindOption(const std::string& name);  // `row` for the functions below; -1: no such option
i32 SoloOptions_FirstRefusedOption();          // row of the first option whose value prevents generating a seed; -1: none
std::vector<std::string> SoloOptions_ListGroups();
std::vector<i32> SoloOptions_ListInGroup(const std::string& group);  // without options that other options hide
std::vector<std::string> SoloOptions_Settings();                     // "name=value" for each forced option, and each visible one that the player has changed

struct SoloOptionView {
    std::string title, value, message;  // message: why the value can't be changed or used, or another note about the value; may be empty
    bool isVisible, isRefused;          // isRefused: no seed can be generated with the current value
};
SoloOptionView Solo_BuildOptionsView(i32 row);
struct SoloOptionEntryView {
    bool isOn, isDefault;
    i32 weight;
};
SoloOptionEntryView SoloOptions_GetEntry(i32 row, i32 entry);
i32 SoloOptions_SelectedCount(i32 row);

// A forced option keeps its value.
void SoloOptions_Step(i32 row, i32 by);
void SoloOptions_ToggleEntry(i32 row, i32 entry);
void SoloOptions_StepWeight(i32 row, i32 entry, i32 by);
void SoloOptions_ResetWeight(i32 row, i32 entry);
void SoloOptions_ResetEntries(i32 row);  // the defaults may differ from the values in the player's YAML
