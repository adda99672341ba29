// Values that the race display keeps from frame to frame. All are 0 when a race begins.
#pragma once
#include "psx/console_ptr.h"
#include "psx/fixed_blocks.h"

struct Thread;

struct PositionFace {                    // portrait of a racer in the race display
    i16 shown, from, framesLeft, spare;  // shown: Driver::rank + 1; 0 before the first frame
    i32 x;                               // position along the divider, with several players
};
struct HudBlock {
    PositionFace faces[8];
    i32 crystalFrames, crystalsShown;  // crystalFrames: frames until the newest crystal reaches its counter
    i32 panelFrames;                   // how far the results have come, in frames; the player can skip ahead
    i32 tableFrames;                   // frames since the table of a cup opened after the results
    struct {
        i16 shown, from, framesLeft, direction;
    } pages;            // pages of the pause menu
    i32 lastCountdown;  // countdown that the start lights showed last
};
inline constexpr i32 CrystalFlight = 5;  // frames of 1/30 s
inline HudBlock& Hud_Block() { return FixedBlock_As<HudBlock, fixed_blocks::Hud>(); }
