// The desktop's list of the programs that open a kind of link, the default one first.
#pragma once
#include <optional>
#include <string>
#include <vector>

std::optional<std::vector<std::string>> MimeApps_Handlers(const std::string& kind);            // none when the list is there and can't be read
bool MimeApps_SetHandlers(const std::string& kind, const std::vector<std::string>& programs);  // every other line of the list stays as it is
