// Finds out whether a seed's goal and locations can be reached without further items from other worlds.
#pragma once
#include "core/types.h"
#include <array>
#include <functional>
#include <optional>

struct SweepOps {
    std::function<i32(i64 item)> heldCount;
    std::function<std::optional<i64>(i64 location)> declared;  // item at the location; 0: unknown, or another world's item; empty: no such location
    std::function<bool(i64 location)> alreadyChecked;
    std::function<void(i64 location)> reportUnreachable = {};  // may be empty
};
struct SweepOutcome {
    bool goalReachable = false;
    i32 declared = 0, reachable = 0, keys = 0;
    i32 unreachableCount = 0;  // number of locations in `unreachable`, which has only the first sixteen
    std::array<i64, 16> unreachable{};
};
struct ContentPlanModel;
void SweepModel(const ContentPlanModel& model, const SweepOps& ops, SweepOutcome& outcome);
bool RunContentPlanSweep(const SweepOps& ops, SweepOutcome& outcome);  // false: there is no plan, or the plan can't be compiled; `outcome` is then empty
