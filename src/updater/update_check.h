// Finds the latest release of the service and decides whether the updater may use it.
#pragma once
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

bool UpdateCheck_ParseRelease(std::string_view answer, std::string& tag);        // false for drafts, pre-releases, and releases with missing files
bool UpdateCheck_ParseStrictJson(std::string_view text, nlohmann::json& value);  // refuses objects that have two members with the same name
