// Values that the displays of races and hubs keep from frame to frame. All are 0 when a race begins.
#pragma once
#include "psx/console_ptr.h"
#include "psx/fixed_blocks.h"

struct Thread;

struct PositionFace {  // portrait of a racer in the race display
    // shown: row to which the portrait moves, from 1 (0: not drawn yet); from: its old row; framesLeft: frames until the portrait arrives
    i16 shown, from, framesLeft, spare;
    i32 x;  // with several players: the portrait's x on the bar between the views
};
struct HudBlock {
    PositionFace faces[8];
    // crystalFrames: frames until the newest crystal reaches its counter; crystalsShown: the racer's crystals in the last frame
    i32 crystalFrames, crystalsShown;
    i32 panelFrames;  // frame that the animation of the results has reached
    i32 tableFrames;  // frame that the animation of a cup's table has reached; 0: not shown yet
    struct {
        i16 shown, from, framesLeft, direction;
    } pages;            // shown: the page beside a hub's pause menu; from: the page that leaves; direction: 1 to the next page, -1 back
    i32 lastCountdown;  // GameState::startCountdown in the last frame, so that each start light beeps once
};
inline constexpr i32 CrystalFlight = 5;  // flight of a crystal to its counter, in 1/30 s
inline HudBlock& Hud_Block() { return FixedBlock_As<HudBlock, fixed_blocks::Hud>(); }
