// Which checks of the seed can be had with what the player holds, and how he stands with the races behind the hubs' pads.
#pragma once
#include "core/types.h"

struct LogicSource;
struct PlanPad;
struct ProgressSource;

enum class LogicStatus { OutOfLogic, InLogic, Unknown };
LogicStatus ApLogic_LocationStatus(i64 location);  // by the seed's own logic, whether it is checked or not
LogicSource ApLogic_Source();                      // what that logic is asked with, and its answers

enum class CheckState { Absent, Done, InLogic, OutOfLogic, Unknown };  // Absent: the seed has no such check
CheckState ApCheck_State(i64 location);

enum class EntryState : i32 {
    Locked = 1,      // something is missing at the pad
    InLogic = 2,     // there is something to do
    OutOfLogic = 3,  // there is, but it may be too hard yet
    NothingLeft = 5  // or the pad leads nowhere
};
EntryState ApEntry_AccessState(i32 pad);    // by its number. Races are refused in the first state only
bool ApEntry_IsOpen(i32 pad);               // one of its races, at least
bool ApEntry_HasRacer(const PlanPad& pad);  // whom it wants, if it wants somebody

bool ApEntry_RaceGives(const PlanPad& pad, i32 mode);  // a check that it earns is open; TrackMode
bool ApEntry_GivesNow(const PlanPad& pad, i32 mode);   // one that waits for no letter

i32 ApTracker_CountInLogic(i32 pad);  // unchecked ones

const ProgressSource& ApEntry_Progress();  // what the player has received and checked
u64 ApEntry_ProgressGeneration();          // another number: one of the answers above may have changed
u64 ApEntry_TextGeneration();              // the same for texts, which also tell what lies at a check and how much fruit is banked
