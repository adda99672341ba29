// Can the goal of the seed still be reached, and which of its locations? Answered from the plan alone, by collecting what can be reached until nothing
// more comes in.
#pragma once
#include "core/types.h"
#include <array>
#include <functional>
#include <optional>

struct SweepOps {
    std::function<i32(i64 item)> heldCount;
    std::function<std::optional<i64>(i64 location)> declared;  // by the server for this slot; with the item there, 0 when it is none of this world
    std::function<bool(i64 location)> alreadyChecked;
    std::function<bool(i64 location)> checkedOnServer = {};  // the last two may be left out
    std::function<void(i64 location)> reportUnreachable = {};
};
struct SweepOutcome {
    bool goalReachable = false;
    i32 declared = 0, reachable = 0, keys = 0;
    i32 unreachableCount = 0;  // in `unreachable`
    std::array<i64, 16> unreachable{};
};
struct ContentPlanModel;
void SweepModel(const ContentPlanModel& model, const SweepOps& ops, SweepOutcome& outcome);
bool RunContentPlanSweep(const SweepOps& ops, SweepOutcome& outcome);  // false without a plan, or when it can't be compiled
