// Creates the states in which a crash can leave a folder: runs `work` in a separate process, stops this process right before each of its changes to files, and
// copies the folder for `look`.
#pragma once
#include <filesystem>
#include <functional>

// Returns the number of states, including the finished one; 0 if `work` changes nothing or fails, or if this system doesn't allow one process to trace another.
int CrashMoments_Each(const std::filesystem::path& folder, const std::function<void()>& work, const std::function<void(const std::string& copy)>& look);
