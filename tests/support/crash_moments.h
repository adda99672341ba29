// Gives a test copies of a folder in states that a crash can leave.
#pragma once
#include <filesystem>
#include <functional>

// Returns the number of copies; 0 if `work` fails, or if the system doesn't allow tracing processes.
int CrashMoments_Each(const std::filesystem::path& folder, const std::function<void()>& work, const std::function<void(const std::string& copy)>& look);
