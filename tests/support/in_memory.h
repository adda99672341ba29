// Puts a scratch folder into memory if possible, because flushing to a real disk would take most of the test's time.
#pragma once
#include <cstdlib>
#include <filesystem>
#include <string>

template <class Folder> struct InMemory {
    const char* const before = std::getenv("TMPDIR");
    const std::string saved = before ? before : "";
    const bool isSet = std::filesystem::is_directory("/dev/shm") && setenv("TMPDIR", "/dev/shm", 1) == 0;
    const Folder folder;
    InMemory() { before ? setenv("TMPDIR", saved.c_str(), 1) : unsetenv("TMPDIR"); }
};
