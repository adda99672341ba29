// The pads of a race, frame by frame, kept beside its ghost so that the race can be watched again.
#pragma once
#include "core/types.h"

#include <string>

// ---- in the running race

void Recording_OnRaceStart();            // of a time trial: plays the selected recording, or records
void Replay_ArmRecorder();               // the next race is recorded from its first frame
void Replay_StopRecorder();              // what there is can be saved
void Replay_FrameTime(i32& frameTicks);  // every frame: notes how long it was, or makes it as long as the recorded one

// ---- files: replays/slotN/NAME.rpl

i32 Recording_ProbeRate(const std::string& name);                          // frames a second, 30 or 60; 0 there is no valid recording
bool Recording_Select(const std::string& name, i32 level, i32 character);  // which one the next race plays, if it is of that track and racer
bool Recording_Load();                                                     // the selected one, at the start of its race
void Recording_Forget();
i32 Recording_IsFps60();                       // of the selected one; -1 none is
bool Recording_Save(const std::string& name);  // of the last race; without one the old recording of that name goes
bool Recording_Delete(i32 slot, const std::string& name);
