// The desktop's list of programs that open one kind of web address. `kind` is for example "x-scheme-handler/https". The default program comes first.
#pragma once
#include <optional>
#include <string>
#include <vector>

std::optional<std::vector<std::string>> MimeApps_Handlers(const std::string& kind);            // no value if the list exists but can't be read
bool MimeApps_SetHandlers(const std::string& kind, const std::vector<std::string>& programs);  // without programs the entry is removed; other lines stay
