// The desktop's list of default programs for kinds of files and links.
#pragma once
#include <optional>
#include <string>
#include <vector>

// `kind` is for example "x-scheme-handler/https"; no result: the list can't be read
std::optional<std::vector<std::string>> MimeApps_Handlers(const std::string& kind);
bool MimeApps_SetHandlers(const std::string& kind, const std::vector<std::string>& programs);  // without programs the entry is removed; other lines stay
