// What the small JSON files of a package have in common: strict texts, few levels, every name once, and values within bounds.
// Whatever breaks a rule throws its sentence.
#pragma once
#include "core/types.h"
#include <initializer_list>
#include <nlohmann/json.hpp>
#include <string_view>

struct JsonRules {
    int mostDepth;  // of a value; the outermost has depth 0
    const char *tooDeep, *doubleName;
};
nlohmann::json Manifest_ParseGuarded(std::string_view text, const JsonRules& rules);
void Manifest_RequireExactKeys(const nlohmann::json& object, std::initializer_list<const char*> names);
const std::string& Manifest_GetText(const nlohmann::json& value, std::size_t longest);  // not empty
u32 Manifest_GetInteger(const nlohmann::json& value, u32 largest);                      // from 1
