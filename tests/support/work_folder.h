// An empty folder that replaces the game's folder for a test.
#pragma once
#include "platform/plat.h"
#include "tests/support/places.h"

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <string>

// The current folder and both variables belong to the whole process, so relative names reach this
// folder only while the object lives.
class WorkFolder : public ScratchFolder {
public:
    WorkFolder() : m_before(std::filesystem::current_path()) {
        Plat_ChDir(path().string());
        setenv("XDG_DATA_HOME", (*this / "home/data").c_str(), 1);
        setenv("XDG_CONFIG_HOME", (*this / "home/config").c_str(), 1);
    }
    // This body runs before the base class's destructor, so the process has already left the
    // folder by then.
    ~WorkFolder() {
        Plat_ChDir(m_before.string());
        unsetenv("XDG_DATA_HOME");
        unsetenv("XDG_CONFIG_HOME");
    }

    // A file that cannot be opened gives an empty string, not an error.
    static std::string read(const std::string& name) {
        std::ifstream file(name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    static void write(const std::string& name, const std::string& text) {
        if (const auto folder = std::filesystem::path(name).parent_path(); !folder.empty()) std::filesystem::create_directories(folder);
        std::ofstream(name, std::ios::binary) << text;
    }

private:
    std::filesystem::path m_before;
};
