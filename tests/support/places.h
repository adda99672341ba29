// Paths of the built programs and the project's files, and temporary folders for tests.
#pragma once
#include <filesystem>

std::filesystem::path Places_Program(const char* name);  // `name`: for example "vek" or "testdisc"
std::filesystem::path Places_Source(const char* name);   // `name`: relative to the project's folder

// A new folder, which is deleted together with this object.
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
