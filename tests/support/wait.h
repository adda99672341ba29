// Waits for other threads, programs or servers.
#pragma once
#include <chrono>
#include <thread>
#include <utility>

// Returns false if `done` isn't true within three minutes.
template <class Done> bool Wait_Until(Done done) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(3);
    while (!done()) {
        if (std::chrono::steady_clock::now() > end) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}

// Throws if there is no value after three minutes.
template <class Take> auto Wait_Take(Take take) {
    decltype(take()) taken;
    Wait_Until([&] { return (taken = take()).has_value(); });
    return std::move(taken).value();
}
