// Gives a test the states in which a crash can leave a folder. `work` runs in a separate process, which is stopped before changes to files. For each stop,
// `look` gets a copy of the folder.
#pragma once
#include <filesystem>
#include <functional>

// Returns the number of states, including the finished one; 0 if `work` changes nothing or fails, or if this system doesn't allow one process to trace another.
int CrashMoments_Each(const std::filesystem::path& folder, const std::function<void()>& work, const std::function<void(const std::string& copy)>& look);
