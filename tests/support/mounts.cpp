#include "tests/support/mounts.h"

#include <sched.h>

static bool s_isApart;

// A thread that goes apart later has a working folder of its own, too: the others would write where it no longer stands.
void TestMount::beginProgram() { s_isApart = unshare(CLONE_NEWNS) == 0 && mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0; }

TestMount::TestMount(const std::string& path, const char* source, const char* kind, unsigned long flags, const char* options)
    : m_path(path), m_isThere(s_isApart && mount(source, path.c_str(), kind, flags, options) == 0) {}
