// The clock of clients in tests, ten times the real one: a wait of 1.5 s takes 150 ms, which leave a handshake its time.
#pragma once
#include "core/types.h"
#include <chrono>

inline u32 FastClock() {
    using namespace std::chrono;
    return u32(duration_cast<microseconds>(steady_clock::now().time_since_epoch()).count() / 100);
}
