// What the game asks of recorded runs and races, and of save states: what they note of a frame, and what they play in its place.
#pragma once
#include "core/types.h"

#include <string>

struct ControllerRecord;

// A whole run.
struct FrameSnapshot {  // where the game stands; a replay that strays is told by the first field that differs
    i32 vsyncCount, frameCounter, frameCount, levelFrameCount, frameTicks, levelTicks, raceClock, loadingStage, loadStep, levelId;
    u32 menuRngValue, soundRandom, rngState[2], menuRngState[2];
};
static_assert(sizeof(FrameSnapshot) == 64);

// Answered in states/replay.cpp
int Replay_BeginFrame(const FrameSnapshot& frame);  // not 0: the program shall end
int Replay_StepFrame(const FrameSnapshot& frame);   // at the frame's end, the same
i32 Replay_FrameTicks();                            // of this frame in the recording that plays; -1 none plays
bool Replay_IsActive();                             // a run is recorded or plays
int Replay_IsFps60();                               // of that run, from its first frame to its last; -1 there is none

// Answered in states/quick_save.cpp
void QuickState_RunRequests();           // once a frame
void QuickState_DrawNotice(u32 colour);  // of a state that was refused

// Answered in states/race_recording.cpp
// A race, kept beside its ghost.
void Recording_OnRaceStart();                  // of a time trial: plays the selected recording, or records
void Recording_OnRaceLeft();                   // nothing is recorded or played any more
void Replay_FrameTime(i32& frameTicks);        // every frame: notes how long it was, or makes it as long as the recorded one
i32 Recording_IsFps60();                       // of the selected one; -1 none is
bool Recording_Save(const std::string& name);  // of the last race; without one the old recording of that name goes
bool Recording_Delete(i32 slot, const std::string& name);

// Answered in states/viewer.cpp
// A recorded race that is watched.
void Viewer_Input(ControllerRecord& pad);  // of the first player
bool Viewer_HoldsFrame();                  // paused: the frame is shown again
void Viewer_AfterFrame();                  // after each update of the game
bool Viewer_IsActive();                    // chosen in the menu, from the choice of a track on
struct ViewerCaption {
    const char* speed;  // null: none is watched
    bool paused;
};
ViewerCaption Viewer_Caption();

inline bool Recording_LeavesPads() { return !Viewer_Caption().speed; }  // the buttons are the player's own, or those of a whole run
