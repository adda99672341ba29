#include "tests/support/mounts.h"

#include <sched.h>

static bool s_isApart;

// `unshare` gives only the calling thread separate mounts, and also a separate working folder. So it must run before there are other threads.
void TestMount::beginProgram() { s_isApart = unshare(CLONE_NEWNS) == 0 && mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0; }

TestMount::TestMount(const std::string& path, const char* source, const char* kind, unsigned long flags, const char* options)
    : m_path(path), m_isThere(s_isApart && mount(source, path.c_str(), kind, flags, options) == 0) {}
