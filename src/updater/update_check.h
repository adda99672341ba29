// Reads the JSON texts of a release. `UpdateCheck_Worker`, which looks for a newer release, is declared in updater_work.h.
#pragma once
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

bool UpdateCheck_ParseRelease(std::string_view answer, std::string& tag);        // false for drafts, pre-releases, and releases with missing files
bool UpdateCheck_ParseStrictJson(std::string_view text, nlohmann::json& value);  // refuses objects that have two members with the same name
