// A room as large as rooms get, and the longest frame in it. What counts is the time that the game's thread works.
#pragma once
#include "tests/ap/session/scripted_server.h"
#include <algorithm>
#include <ctime>

namespace large {

inline constexpr int Players = 1000, Games = 150;
void Fill(ScriptedRoom& room);  // slots from the second on, with their games and names. Games' names are kept in a folder of the process' own
nlohmann::json ItemsFrom(int index, int count, i64 (*itemAt)(int i));  // the packet with these items

inline double SecondsWorked() {
    timespec now;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return double(now.tv_sec) + double(now.tv_nsec) / 1e9;
}

template <class Frame, class Done> double LongestUntil(Frame frame, Done done) {  // seconds
    double longest = 0;
    while (!done()) {
        const double start = SecondsWorked();
        frame();
        longest = std::max(longest, SecondsWorked() - start);
    }
    return longest;
}

}  // namespace large
