// What the race display remembers from frame to frame. Every race begins with all of it 0.
#pragma once
#include "psx/console_ptr.h"
#include "psx/fixed_blocks.h"

struct Thread;

struct PositionFace {                    // of a seat, on its way to a new place
    i16 shown, from, framesLeft, spare;  // shown: place + 1, 0 before the first frame
    i32 x;                               // along the track, of several players
};
struct HudBlock {
    PositionFace faces[8];
    i32 crystalFrames, crystalsShown;  // frames: until the crystal that was just taken has reached its counter
    i32 panelFrames;                   // since the end panel opened
    i32 tableFrames;                   // since the table of a cup came after it
    struct {
        i16 shown, from, framesLeft, direction;
    } pages;            // of the pause menu
    i32 lastCountdown;  // to the start, as the lights last showed it
};
inline constexpr i32 CrystalFlight = 5;  // frames of 1/30 s
inline HudBlock& Hud_Block() { return FixedBlock_As<HudBlock, fixed_blocks::Hud>(); }
