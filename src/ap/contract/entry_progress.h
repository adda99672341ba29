// The player's progress at a pad of the hubs: which races are open, what the others require, and what is done.
#pragma once
#include "ap/contract/plan_pad.h"
#include <array>
#include <functional>

struct ProgressSource {
    std::function<i32(i64 item)> held;  // number of copies that the player holds; asked only for items from Trophy to Key
    std::function<bool(i64 location)> isChecked;
};

// True if Keys, items and earlier wins allow this race, even if the pad requires a racer whom the player lacks. mode: TrackMode; 0 for cups and arenas
bool ApEntry_IsModeAccessible(const PlanPad& pad, i32 mode, const ProgressSource& source);
bool ApEntry_FirstModeChecked(const PlanPad& pad, const ProgressSource& source);
// True if the race's own checks are done, for example for a win, a place, a relic or a letter. Item boxes, laps and Quenna don't matter. For a cup, only the
// checks for winning the cup and for winning all four races count.
bool ApEntry_ModeDone(const PlanPad& pad, i32 mode, const ProgressSource& source);

i32 ApProgress_CountForRule(const PlanPad::Rule& rule, const ProgressSource& source);   // held items that the rule counts: all copies, or only different ones
i32 ApProgress_CountForRequirement(i32 kind, i32 index, const ProgressSource& source);  // kind: RequirementKind; index: colour or tier, -1 for all of them

struct RequirementRow {
    i32 icon;  // ids::Model that stands for the required items
    i32 held, needed;
    bool isMet() const { return held >= needed; }
};
struct RequirementRows {
    i32 count = 0;
    std::array<RequirementRow, 3> rows{};
};
RequirementRows ApTracker_RequirementRows(const PlanPad& pad, i32 mode, const ProgressSource& source);  // has rows also for requirements already met
