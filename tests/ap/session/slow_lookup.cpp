/*
 * Makes chosen name look-ups hang by blocking them on one shared flag, which a StuckLookups object
 * sets and clears, while a counter tells how many are waiting.
 */
#include "tests/ap/session/slow_lookup.h"
#include <condition_variable>
#include <dlfcn.h>
#include <mutex>
#include <netdb.h>
#include <string_view>

namespace {

std::mutex s_lock;
std::condition_variable s_changed;
bool s_stuck = false;
int s_waiting = 0;

}  // namespace

StuckLookups::StuckLookups() {
    const std::lock_guard guard(s_lock);
    s_stuck = true;
}

StuckLookups::~StuckLookups() {
    std::unique_lock guard(s_lock);
    s_stuck = false;
    s_changed.notify_all();
    // Waits until the last blocked look-up has counted itself out, so none is left over when the
    // destructor returns.
    s_changed.wait(guard, [] { return s_waiting == 0; });
}

int StuckLookups::waiting() const {
    const std::lock_guard guard(s_lock);
    return s_waiting;
}

// Replaces the system's look-up of host names, since a program's own functions take precedence over those of libraries.
extern "C" int getaddrinfo(const char* host, const char* service, const addrinfo* hints, addrinfo** out) {
    using Lookup = decltype(&getaddrinfo);
    // RTLD_NEXT finds the library's function behind this one; a plain call would recurse.
    static const auto system = reinterpret_cast<Lookup>(dlsym(RTLD_NEXT, "getaddrinfo"));
    if (!host || !std::string_view(host).ends_with(".stuck")) return system(host, service, hints, out);
    std::unique_lock guard(s_lock);
    ++s_waiting;
    s_changed.wait(guard, [] { return !s_stuck; });
    --s_waiting;
    s_changed.notify_all();
    return EAI_NONAME;
}
