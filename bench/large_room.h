// For benchmarks: fills a multiworld room with players, and measures the longest frame.
#pragma once
#include "tests/ap/session/scripted_server.h"
#include <algorithm>
#include <ctime>

namespace large {

inline constexpr int Players = 1000, Games = 150;
// Adds players from slot 2 on, and the names of their games' items and locations. Moves the program's cache to a temporary folder.
void Fill(ScriptedRoom& room);
nlohmann::json ItemsFrom(int index, int count, i64 (*itemAt)(int i));  // a ReceivedItems packet; `index`: place of its first item in the slot's list of items

inline double SecondsWorked() {
    timespec now;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return double(now.tv_sec) + double(now.tv_nsec) / 1e9;
}

// returns the longest processor time of a `frame` call, in seconds
template <class Frame, class Done> double LongestUntil(Frame frame, Done done) {
    double longest = 0;
    while (!done()) {
        const double start = SecondsWorked();
        frame();
        longest = std::max(longest, SecondsWorked() - start);
    }
    return longest;
}

}  // namespace large
