// Reads the JSON texts of a release. `UpdateCheck_Worker`, which looks for a newer release, is declared in updater_work.h.
#pragma once
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

// gets the tag of a finished release; false for anything else, for example a draft, a pre-release or a release with missing files
bool UpdateCheck_ParseRelease(std::string_view answer, std::string& tag);
// false if the text isn't JSON or breaks a stricter rule, for example if an object has two members with the same name
bool UpdateCheck_ParseStrictJson(std::string_view text, nlohmann::json& value);
