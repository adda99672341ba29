// Plays a recorded race from its pad entries. Meanwhile the live pad pauses it, steps through it and changes its speed.
#pragma once
#include "game/asks/recording.h"
#include "game/engine/controller.h"
#include <vector>

struct RaceFrame {  // as in the recording's file
    u32 buttons;    // PadBit::All, then RaceFrameBit
    u8 stickX, stickY;
    u16 time;
};
static_assert(sizeof(RaceFrame) == 8);
namespace RaceFrameBit {
inline constexpr u32 StickX = 1u << 19, StickY = 1u << 20;  // not at rest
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
    bool active;   // chosen in the menu
    bool playing;  // a recording is loaded
    bool paused, stepRequest;
    bool frozeGame, stoppedSound;  // what the pause has to give back
    int speed = UsualReplaySpeed;  // of ReplaySpeeds
    u32 previousButtons;           // of the live pad
    bool hasPrevious;

    std::vector<RaceFrame> frames;  // of the recording
    std::size_t frame;              // the next one; whoever paces the game moves on
    bool hasAnalog;                 // the frames have an analogue value on top

    bool recordArmed, recordPending;  // pending: a frame of the pad waits for its time
    RaceFrame recorded;
};
extern ViewerState g_viewer;

void Viewer_Reset();
void Viewer_End();  // the pad is the player's own again
void Viewer_Stop();
