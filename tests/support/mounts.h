// Disks that fail, for one test: a small one, and things that can't be moved. False where nothing can be mounted.
#pragma once
#include <sched.h>
#include <string>
#include <sys/mount.h>

class TestMount {
public:
    static TestMount smallDisk(const std::string& folder, const char* size) { return {folder, "vek-test", "tmpfs", 0, size}; }
    static TestMount unmovable(const std::string& path) { return {path, path.c_str(), nullptr, MS_BIND, nullptr}; }
    TestMount(const TestMount&) = delete;
    TestMount& operator=(const TestMount&) = delete;
    ~TestMount() {
        if (m_isThere) umount(m_path.c_str());
    }
    explicit operator bool() const { return m_isThere; }

private:
    TestMount(const std::string& path, const char* source, const char* kind, unsigned long flags, const char* options) : m_path(path) {
        m_isThere = unshare(CLONE_NEWNS) == 0 && mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
                    mount(source, path.c_str(), kind, flags, options) == 0;
    }

    std::string m_path;
    bool m_isThere;
};
