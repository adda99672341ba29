// Reads the JSON texts of a release.
#pragma once
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

// False: for example a draft, or a release with missing files.
bool UpdateCheck_ParseRelease(std::string_view answer, std::string& tag);
// False: not JSON, or for example an object with two members of the same name.
bool UpdateCheck_ParseStrictJson(std::string_view text, nlohmann::json& value);
