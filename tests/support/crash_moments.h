// Every state in which a crash of the program can leave a folder: work runs in a process of its own, which is stopped right before each of its
// changes to files, and the folder is copied.
#pragma once
#include <filesystem>
#include <functional>

// Tells how many there were, the finished work included; 0 when no process may watch another here.
int CrashMoments_Each(const std::filesystem::path& folder, const std::function<void()>& work, const std::function<void(const std::string& copy)>& look);
