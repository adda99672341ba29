// Which release the service calls its latest, and whether the updater may use it.
#pragma once
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

bool UpdateCheck_ParseRelease(std::string_view answer, std::string& tag);        // false for a draft, a pre-release, and one without all of its files
bool UpdateCheck_ParseStrictJson(std::string_view text, nlohmann::json& value);  // no object may have two members of the same name
