// Options of the solo runtime, and the rules that come with them.
#pragma once
#include "solo/options.h"
#include <nlohmann/json.hpp>
#include <optional>
#include <set>

struct OptionRules {
    nlohmann::json visibleWhen, warnWhen;
    std::string warnReason;
    std::vector<nlohmann::json> guards;
};
using OptionList = std::vector<SoloOption>;

std::string SoloOptions_ValueText(const nlohmann::json& value);
std::vector<std::string> SoloOptions_SetSelection(const SoloOption& option);
// a JSON array in the order of SoloOption::entries; unknown entries are dropped
std::string SoloOptions_SetValueText(const SoloOption& option, const std::vector<std::string>& selection);
std::string SoloOptions_WeightsValueText(const SoloOption& option);
OptionList SoloOptions_ReadSchema(const nlohmann::json& answer);

const SoloOption* SoloOptions_Named(const OptionList& options, const std::string& name);
bool SoloOptions_ConditionHolds(const OptionList& options, const nlohmann::json& condition);
bool SoloOptions_GuardRefuses(const OptionList& options, const nlohmann::json& guard);
bool SoloOptions_IsVisible(const OptionList& options, const SoloOption& option);
// why no seed can be generated with the present value; empty: accepted
std::optional<std::string> SoloOptions_Refusal(const OptionList& options, const SoloOption& option);
bool SoloOptions_Warns(const OptionList& options, const SoloOption& option);
