// Strict reading of JSON from outside. Faults throw an exception.
#pragma once
#include "core/types.h"
#include <initializer_list>
#include <nlohmann/json.hpp>
#include <string_view>

struct JsonRules {
    int mostDepth;  // the outermost value has depth 0
    const char *tooDeep, *doubleName;
};
nlohmann::json Manifest_ParseGuarded(std::string_view text, const JsonRules& rules);
void Manifest_RequireExactKeys(const nlohmann::json& object, std::initializer_list<const char*> names);
// throws unless the value is a text with 1 to `longest` bytes and no control characters
const std::string& Manifest_GetText(const nlohmann::json& value, std::size_t longest);
u32 Manifest_GetInteger(const nlohmann::json& value, u32 largest);  // throws unless the value is an integer from 1 to `largest`
