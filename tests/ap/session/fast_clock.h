// The clock of clients in tests, which runs ten times as fast as the real one.
#pragma once
#include "core/types.h"
#include <atomic>
#include <chrono>

inline std::atomic<u32> g_skippedTime;  // milliseconds added to the clock, so that a test needn't wait

inline u32 FastClock() {
    using namespace std::chrono;
    return u32(duration_cast<microseconds>(steady_clock::now().time_since_epoch()).count() / 100) + g_skippedTime;
}
