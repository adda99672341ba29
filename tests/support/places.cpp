#include "tests/support/places.h"

#include <cstdlib>
#include <stdexcept>

static const std::filesystem::path s_start = std::filesystem::current_path();  // saved at the start, because tests change the working folder

std::filesystem::path Places_Program(const char* name) {
    const char* const others = std::getenv("VEK_TEST_PROGRAMS");  // if set, the tests run the programs of another build, from this folder
    return s_start / (others ? others : VEK_PROGRAMS) / name;
}
std::filesystem::path Places_Source(const char* name) { return std::filesystem::path(VEK_SOURCE) / name; }

ScratchFolder::ScratchFolder() {
    std::string name = (std::filesystem::temp_directory_path() / "vek-test-XXXXXX").string();
    if (!mkdtemp(name.data())) throw std::runtime_error("no folder for the test in " + name);
    m_path = name;
}

ScratchFolder::~ScratchFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(m_path, ignored);
}
