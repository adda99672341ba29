// Waits for what another thread, program or server does.
#pragma once
#include <chrono>
#include <thread>
#include <utility>

// Looks every millisecond. False after minutes: then it never comes, however busy the machine is.
template <class Done> bool Wait_Until(Done done) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(3);
    while (!done()) {
        if (std::chrono::steady_clock::now() > end) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}

// What the function gives, as soon as that is something.
template <class Take> auto Wait_Take(Take take) {
    decltype(take()) taken;
    Wait_Until([&] { return (taken = take()).has_value(); });
    return std::move(taken).value();
}
