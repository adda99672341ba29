#include "tests/support/mounts.h"

#include <sched.h>

static bool s_isApart;

// The system call unshare gives separate mounts to the calling thread, so this must run before there are other threads.
void TestMount::beginProgram() { s_isApart = unshare(CLONE_NEWNS) == 0 && mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0; }

TestMount::TestMount(const std::string& path, const char* source, const char* kind, unsigned long flags, const char* options)
    : m_path(path), m_isThere(s_isApart && mount(source, path.c_str(), kind, flags, options) == 0) {}
