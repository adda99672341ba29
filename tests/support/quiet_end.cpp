// Prepares every test program: a separate home folder, and usually no screen and no speaker. At its end, the program waits for threads that are still ending,
// since these can disturb the leak check.
#include "ap/session/ap_session.h"
#include "core/job.h"
#include "tests/support/mounts.h"
#include "tests/support/places.h"

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>
#include <iterator>
#include <thread>
#include <unistd.h>
#include <utility>

using namespace std::chrono_literals;

// A forked child's leak check could wait for ever for a lock that another thread held, so children don't check.
static const pid_t s_program = getpid();
extern "C" int __lsan_is_turned_off();
extern "C" int __lsan_is_turned_off() { return getpid() != s_program; }

static std::ptrdiff_t countThreads() { return std::distance(std::filesystem::directory_iterator("/proc/self/task"), {}); }

static void awaitQuietThreads() {
    constexpr int QuietRounds = 10, MostRounds = 500;
    std::ptrdiff_t threads = countThreads();
    for (int round = 0, quiet = 0; quiet < QuietRounds && round < MostRounds; ++round) {  // threads that look up host names can't be joined, so this waits
        std::this_thread::sleep_for(20ms);
        const std::ptrdiff_t now = countThreads();
        quiet = now == threads ? quiet + 1 : 0;
        threads = now;
    }
}

// Exit handlers run in reverse order. This one is registered early, so that it runs after handlers that still join threads.
[[gnu::constructor(101)]] static void awaitQuietThreadsLast() {
    std::atexit([] {
        if (getpid() == s_program) awaitQuietThreads();
    });
}

namespace {
// Test programs may run in parallel, and must not use the user's own settings and caches.
class OwnHome {
public:
    OwnHome() {
        for (const char* const elsewhere : {"XDG_CACHE_HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME"}) unsetenv(elsewhere);
        for (const char* const here : {"HOME", "XDG_RUNTIME_DIR"}) setenv(here, m_folder.path().c_str(), 1);
        std::filesystem::current_path(m_folder.path());
    }
    ~OwnHome() { std::filesystem::current_path(m_before); }

private:
    const std::filesystem::path m_before = std::filesystem::current_path();
    const ScratchFolder m_folder;
};

class QuietEnd : public testing::Environment {
    void SetUp() override {  // keeps SDL drivers that the environment names, so that developers can see the window
        setenv("SDL_VIDEO_DRIVER", "offscreen", 0);
        setenv("SDL_AUDIO_DRIVER", "dummy", 0);
        TestMount::beginProgram();
        m_home = new OwnHome;
    }
    void TearDown() override {
        ApSession_Teardown();
        Jobs_StopAll();
        awaitQuietThreads();
        delete std::exchange(m_home, nullptr);
    }
    OwnHome* m_home = nullptr;  // a pointer, because forked children of a test must not delete the folder at their end
};
}  // namespace

[[maybe_unused]] static testing::Environment* const s_quietEnd = testing::AddGlobalTestEnvironment(new QuietEnd);
