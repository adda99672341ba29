// Mounts a small disk for a test, or makes a file or folder unmovable. The object is false if this computer doesn't allow that.
#pragma once
#include <string>
#include <sys/mount.h>

class TestMount {
public:
    static void beginProgram();  // call before the program starts threads
    static TestMount smallDisk(const std::string& folder, const char* size) { return {folder, "vek-test", "tmpfs", 0, size}; }
    static TestMount unmovable(const std::string& path) { return {path, path.c_str(), nullptr, MS_BIND, nullptr}; }
    TestMount(const TestMount&) = delete;
    TestMount& operator=(const TestMount&) = delete;
    ~TestMount() {
        if (m_isThere) umount(m_path.c_str());
    }
    explicit operator bool() const { return m_isThere; }

private:
    TestMount(const std::string& path, const char* source, const char* kind, unsigned long flags, const char* options);

    std::string m_path;
    bool m_isThere;
};
