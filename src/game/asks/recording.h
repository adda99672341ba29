// Recordings of the program and of races, and saved states.
#pragma once
#include "core/types.h"

#include <string>

struct ControllerRecord;

// A run is a recording of the whole program, with its menus and races.
struct FrameSnapshot {  // values that a replay compares with the recorded frame, to notice when the game goes another way
    i32 vsyncCount, frameCounter, frameCount, levelFrameCount, frameTicks, levelTicks, raceClock, loadingStage, loadStep, levelId;
    u32 menuRngValue, soundRandom, rngState[2], menuRngState[2];
};
static_assert(sizeof(FrameSnapshot) == 64);

// Answered in states/replay.cpp
int Replay_BeginFrame(const FrameSnapshot& frame);  // not 0: the run is over or has failed, and the program has to end
int Replay_StepFrame(const FrameSnapshot& frame);   // not 0: the frame couldn't be recorded, and the program has to end
i32 Replay_FrameTicks();                            // ticks of this frame in the played run; -1: no run is played
bool Replay_IsActive();                             // a run is being recorded or played
int Replay_IsFps60();                               // 1: the run has 60 frames a second, 0: 30, -1: no run sets the rate

// Answered in states/quick_save.cpp
void QuickState_RunRequests();           // saves or loads the quick state that the player has asked for
void QuickState_DrawNotice(u32 colour);  // shows for a few seconds why a quick state was not saved or loaded; call once a frame

// Answered in states/race_recording.cpp
// Recordings of single races, kept beside their ghosts.
void Recording_OnRaceStart();  // in a time trial: plays the selected recording, or begins to record
void Recording_OnRaceLeft();   // ends recording and playing; first waits for a ghost that is being stored on the memory card
// notes `frameTicks` in a recording; while one plays, replaces `frameTicks` by the recorded value
void Replay_FrameTime(i32& frameTicks);
i32 Recording_IsFps60();  // 1: 60 frames a second, 0: 30, -1: no recording sets the rate
i32 Recording_IsIcy();    // 1: the watched race was driven with the cheat "Icy Tracks", 0: without; -1: none is watched, or its file is old
bool Recording_Save(const std::string& name);  // without a recording of the last race, deletes the old recording of that name
bool Recording_Delete(i32 slot, const std::string& name);

// Answered in states/viewer.cpp
// The viewer, which shows a recorded race.
// pad: the first player's. While a race is watched, the player's buttons control the viewer, and the game gets the recorded buttons instead.
void Viewer_Input(ControllerRecord& pad);
bool Viewer_HoldsFrame();  // true: the viewer is paused, so the frame is shown again
void Viewer_AfterFrame();  // call after each step of the game
bool Viewer_IsActive();    // also true while the player chooses the recording
struct ViewerCaption {
    const char* speed;  // like "0.50X"; null: no race is being watched
    bool paused;
};
ViewerCaption Viewer_Caption();

inline bool Recording_LeavesPads() { return !Viewer_Caption().speed; }  // false while a recorded race is being watched
