// How far the player is with a pad of the hubs: which of its races are open, what the others ask for, and what is done.
#pragma once
#include "ap/contract/plan_pad.h"
#include <array>
#include <functional>

struct ProgressSource {
    std::function<i32(i64 item)> held;  // of the fifteen base items
    std::function<bool(i64 location)> isChecked;
};

// The mode is a TrackMode. Cups and arenas have none: ask with 0.
bool ApEntry_IsModeAccessible(const PlanPad& pad, i32 mode, const ProgressSource& source);
bool ApEntry_FirstModeChecked(const PlanPad& pad, const ProgressSource& source);
bool ApEntry_ModeDone(const PlanPad& pad, i32 mode, const ProgressSource& source);  // all that is won there, not what lies beside the road

i32 ApProgress_CountForRule(const PlanPad::Rule& rule, const ProgressSource& source);   // what is held of the items that it names
i32 ApProgress_CountForRequirement(i32 kind, i32 index, const ProgressSource& source);  // RequirementKind, colour or tier; -1 all of them

struct RequirementRow {
    i32 icon;  // Model of the item
    i32 held, needed;
    bool isMet() const { return held >= needed; }
};
struct RequirementRows {
    i32 count = 0;
    std::array<RequirementRow, 3> rows{};
};
RequirementRows ApTracker_RequirementRows(const PlanPad& pad, i32 mode, const ProgressSource& source);  // all that stands before the race
