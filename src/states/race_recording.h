// Records the pad inputs of a race, so that the race can be watched again.
#pragma once
#include "core/types.h"
#include "game/asks/recording.h"

#include <string>

struct GameState;

void Replay_ArmRecorder();   // call at a time trial's start; drops the previous recording
void Replay_StopRecorder();  // ends the recording; the recorded part can still be saved
// After a quick load a watched race continues at the loaded frame, but a race that is being driven loses its recording.
void Recording_FollowState(GameState& game);

// ---- files: replays/slotN/NAME.rpl

i32 Recording_ProbeRate(const std::string& name);  // frames per second, 30 or 60; 0: no valid recording
// Chooses the recording that the next race plays. False: there is no valid recording of this name for the track and racer.
bool Recording_Select(const std::string& name, i32 level, i32 character);
bool Recording_Load();                    // begins to play the selected recording; false: there is no valid recording for this race
const std::string& Recording_Selected();  // empty: none is selected
void Recording_Forget();
void Recording_Finish();  // waits until the recording that is being saved is on the disk
