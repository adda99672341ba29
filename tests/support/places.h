// Where the tests find the built programs and the project's own files.
#pragma once
#include <filesystem>

std::filesystem::path Places_Program(const char* name);  // "vek", "testdisc"
std::filesystem::path Places_Source(const char* name);   // relative to the project's folder

// A new empty folder that goes with the object.
class ScratchFolder {
public:
    ScratchFolder();
    ~ScratchFolder();
    ScratchFolder(const ScratchFolder&) = delete;
    ScratchFolder& operator=(const ScratchFolder&) = delete;
    const std::filesystem::path& path() const { return m_path; }
    std::string operator/(const char* name) const { return (m_path / name).string(); }

private:
    std::filesystem::path m_path;
};
