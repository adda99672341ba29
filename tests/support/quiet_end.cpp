// What every program of tests needs around it: no screen and no speaker, and a quiet end.
// The leak check after the last test stops all threads to look at them. One that is just ending makes it crash, or report what that thread still held.
#include "ap/session/ap_session.h"
#include "core/job.h"

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>
#include <iterator>
#include <thread>

using namespace std::chrono_literals;

static std::ptrdiff_t countThreads() { return std::distance(std::filesystem::directory_iterator("/proc/self/task"), {}); }

namespace {
class QuietEnd : public testing::Environment {
    void SetUp() override {  // unless somebody wants to watch
        setenv("SDL_VIDEO_DRIVER", "offscreen", 0);
        setenv("SDL_AUDIO_DRIVER", "dummy", 0);
    }
    void TearDown() override {
        ApSession_Teardown();
        Jobs_StopAll();
        constexpr int QuietRounds = 10, MostRounds = 500;
        std::ptrdiff_t threads = countThreads();
        for (int round = 0, quiet = 0; quiet < QuietRounds && round < MostRounds; ++round) {  // look-ups of names are nobody's: they end by themselves
            std::this_thread::sleep_for(20ms);
            const std::ptrdiff_t now = countThreads();
            quiet = now == threads ? quiet + 1 : 0;
            threads = now;
        }
    }
};
}  // namespace

[[maybe_unused]] static testing::Environment* const s_quietEnd = testing::AddGlobalTestEnvironment(new QuietEnd);
