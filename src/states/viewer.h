// Plays a recorded race from its pad inputs.
#pragma once
#include "game/asks/recording.h"
#include "game/engine/controller.h"
#include <vector>

struct RaceFrame {  // one frame, as in a recording's file
    u32 buttons;    // held buttons (PadBit); the bits above PadBit::All are those of RaceFrameBit
    u8 stickX, stickY;
    u16 time;
};
static_assert(sizeof(RaceFrame) == 8);
namespace RaceFrameBit {
// StickX: `RaceFrame::stickX` isn't 128; StickY: the same for `stickY`. Nothing reads these two bits at present.
inline constexpr u32 StickX = 1u << 19, StickY = 1u << 20;
inline constexpr u32 TriggerShift = 21, TriggerMask = 7u << TriggerShift, AnalogShift = 24;
}  // namespace RaceFrameBit
inline constexpr std::size_t MostRaceFrames = 32768;

struct ReplaySpeed {
    i32 numerator, denominator;
    const char* name;
};
inline constexpr ReplaySpeed ReplaySpeeds[] = {{1, 4, "0.25X"}, {1, 2, "0.50X"}, {1, 1, "1.00X"}, {3, 2, "1.50X"}, {2, 1, "2.00X"}};
inline constexpr int UsualReplaySpeed = 2;

struct ViewerState {
    bool active;   // the player is choosing or watching a recording
    bool playing;  // a recording is loaded and has not ended
    bool paused, stepRequest;
    bool frozeGame, stoppedSound;  // true: the viewer has stopped the game or its sound, which must go on after the pause
    int speed = UsualReplaySpeed;  // index in ReplaySpeeds
    u32 previousButtons;
    bool hasPrevious;

    std::vector<RaceFrame> frames;  // frames of the race that is being watched or recorded; they stay after its end
    std::size_t frame;              // index of the next frame to play; `Replay_FrameTime` increases this index
    bool hasAnalog;                 // true: the recording has the vertical position of the right stick, from RaceFrameBit::AnalogShift on

    bool recordArmed, recordPending;  // recordArmed: the present race is being recorded; recordPending: `recorded` has its buttons, but not its time yet
    RaceFrame recorded;
};
extern ViewerState g_viewer;

void Viewer_Reset();
void Viewer_FollowState();  // call after a quick load: the viewer is paused if it was when the state was saved
void Viewer_End();          // stops playing the recording; from then on the game gets the player's own buttons
void Viewer_Stop();
