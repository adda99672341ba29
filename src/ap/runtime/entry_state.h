// What the player can reach with the held items: checks, pads and races.
#pragma once
#include "core/types.h"

struct LogicSource;
struct PlanPad;
struct ProgressSource;

enum class LogicStatus { OutOfLogic, InLogic, Unknown };
LogicStatus ApLogic_LocationStatus(i64 location);
LogicSource ApLogic_Source();  // the player's items and beaten bosses, as input for the functions of ap_logic.h

enum class CheckState { Absent, Done, InLogic, OutOfLogic, Unknown };  // Absent: the seed has no such check
CheckState ApCheck_State(i64 location);

enum class EntryState : i32 {
    Locked = 1,      // the pad requires something that is missing
    InLogic = 2,     // a check is left that is in logic, or whose logic is unknown
    OutOfLogic = 3,  // checks are left, but none of them is in logic
    NothingLeft = 5  // no check is left, or the pad leads nowhere
};
EntryState ApEntry_AccessState(i32 pad);    // `pad`: see ids::PadNumber
bool ApEntry_IsOpen(i32 pad);               // the player can enter at least one of the pad's races
bool ApEntry_HasRacer(const PlanPad& pad);  // also true if the pad requires no racer

bool ApEntry_RaceGives(const PlanPad& pad, i32 mode);  // true: the race has unchecked locations of its own; mode: TrackMode
bool ApEntry_GivesNow(const PlanPad& pad, i32 mode);   // like `ApEntry_RaceGives`, but without locations that need a missing letter

i32 ApTracker_CountInLogic(i32 pad);  // number of the pad's unchecked locations that are in logic

const ProgressSource& ApEntry_Progress();  // lets the functions of entry_progress.h ask for received items and checked locations
u64 ApEntry_ProgressGeneration();          // changes when received items or checked locations may have changed
u64 ApEntry_TextGeneration();              // changes when texts about checks may have changed, for example because more fruit is in the bank
