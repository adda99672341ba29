// The pads of a race, frame by frame, kept beside its ghost so that the race can be watched again.
#pragma once
#include "core/types.h"
#include "game/asks/recording.h"

#include <string>

struct GameState;

// ---- in the running race

void Replay_ArmRecorder();   // the next race is recorded from its first frame
void Replay_StopRecorder();  // what there is can be saved
// After a quick load: a race that is watched goes on from there, one that is driven has no recording any more, since its beginning may be of another attempt.
void Recording_FollowState(GameState& game);

// ---- files: replays/slotN/NAME.rpl

i32 Recording_ProbeRate(const std::string& name);                          // frames a second, 30 or 60; 0 there is no valid recording
bool Recording_Select(const std::string& name, i32 level, i32 character);  // which one the next race plays, if it is of that track and racer
bool Recording_Load();                                                     // the selected one, at the start of its race
const std::string& Recording_Selected();                                   // empty: none
void Recording_Forget();
void Recording_Finish();  // waits until the one that is being saved is on the disk
