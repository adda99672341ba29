// What a seed can be made with, as the runtime describes it: values, the rules between them, and what the player has changed.
#pragma once
#include "core/types.h"
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <vector>

enum class OptionKind { Toggle, Choice, Range, Set, Weights };  // Set: entries that are on or off; Weights: a number for each

struct OptionEntry {
    std::string key = {}, label = {};
    bool isDefaultOn = false;           // of a set
    i32 weight = 0, defaultWeight = 0;  // of weights
};

struct OptionRules;  // as JSON
struct SoloOption {
    std::string name = {}, displayName = {}, group = {}, doc = {};
    OptionKind kind = OptionKind::Toggle;
    std::vector<std::string> choices = {};
    i32 rangeStart = 0, rangeEnd = 0, step = 1;
    std::vector<OptionEntry> entries = {};
    i32 weightMax = 100;

    std::string value = {}, baseline = {};            // as the runtime reads it; a set is a JSON array, weights an object
    std::string forcedValue = {}, forcedReason = {};  // empty: the player decides
    bool isUnresolved = false;                        // the seed's own file draws it anew each time
    std::shared_ptr<const OptionRules> rules = {};

    bool isForced() const { return !forcedValue.empty(); }
    bool isEdited() const { return value != baseline; }
};

// ---- all of them
void SoloOptions_Replace(const nlohmann::json& answer);  // throws when the answer is none; then the old ones stay
const std::vector<SoloOption>& SoloOptions_All();
i32 Solo_FindOption(const std::string& name);  // -1: there is none
i32 SoloOptions_FirstRefusedOption();          // -1: a seed can be made of them
std::vector<std::string> SoloOptions_ListGroups();
std::vector<i32> SoloOptions_ListInGroup(const std::string& group);  // those that matter with the present values
std::vector<std::string> SoloOptions_Settings();                     // "name=value" of all that the seed's own file does not say

// ---- how one is shown
struct SoloOptionView {
    std::string title, value, message;  // message: what the player should know about it now
    bool isVisible, isRefused;          // refused: no seed can be made with it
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
void SoloOptions_ResetEntries(i32 row);  // all of them, to what they are without the player
