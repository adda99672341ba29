// Strict reading of JSON from outside, such as a package's files: limited depth, every name once in an object, and values within bounds. A broken rule throws
// an exception.
#pragma once
#include "core/types.h"
#include <initializer_list>
#include <nlohmann/json.hpp>
#include <string_view>

struct JsonRules {
    int mostDepth;  // depth of a value; the outermost has depth 0
    const char *tooDeep, *doubleName;
};
nlohmann::json Manifest_ParseGuarded(std::string_view text, const JsonRules& rules);
void Manifest_RequireExactKeys(const nlohmann::json& object, std::initializer_list<const char*> names);
const std::string& Manifest_GetText(const nlohmann::json& value, std::size_t longest);  // refuses an empty text
u32 Manifest_GetInteger(const nlohmann::json& value, u32 largest);                      // accepts 1 to `largest`
