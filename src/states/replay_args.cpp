// The early look at the recording options: the log of a recorded run belongs into its report from the first line on.
#include "states/replay.h"

#include <algorithm>
#include <cstdio>
#include <string_view>

int Replay_CheckRecordArgs(int argc, const char* const* argv) {
    const auto has = [&](std::string_view option) { return std::find(argv + std::min(argc, 1), argv + argc, option) != argv + argc; };
    if (!has("--record")) return 0;
    if (has("--replay")) {
        std::fputs("[VEK Replay] choose --record or --replay, not both\n", stderr);
        return 1;
    }
    if (ReplayReport_CreateFolder()) return 0;
    std::fputs("[VEK Replay] failed to prepare report folder under: debug/reports\n", stderr);
    return 1;
}
