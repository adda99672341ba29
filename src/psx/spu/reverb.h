// The console's reverb for voices and music.
#pragma once
#include "core/types.h"

inline constexpr int ReverbPresetCount = 10;
inline constexpr i32 ReverbMostSamples = 49184;
inline constexpr int ReverbTaps = 39;  // taps of the filters that convert between the output's rate and half of that rate

struct ReverbUnit {  // part of save states, byte for byte
    i16 work[ReverbMostSamples];
    i32 preset, size, offset;           // `work` is a ring of `size` samples, which begins at `offset`
    i32 inputPosition, outputPosition;  // index of the newest value in `input` and `output`
    i32 phase, spare;                   // `phase`: 1 if the unit works on the next frame, 0 if the unit skips that frame
    i16 input[2][ReverbTaps], output[2][ReverbTaps];
};
static_assert(sizeof(ReverbUnit) == 98708);

struct ReverbRegisters {  // taps and delays in units of four samples; gains: 32768 = 1
    u16 allPassDelay[2];
    i16 iir, comb[4], wall, allPass[2];
    u16 same[2], combTap[4][2], sameTap[2], diff[2], diffTap[2], allPassTap[2][2];  // places in the work area; the last index is the side
    i16 input[2];
};
static_assert(sizeof(ReverbRegisters) == 64);
struct ReverbPreset {
    u32 bytes;  // size of the part of `ReverbUnit::work` that the preset uses
    ReverbRegisters registers;
};
const ReverbPreset& Reverb_Preset(u32 mode);  // `mode`: 0 off, 1 room, 2-4 studios, 5 hall, 6 space echo, 7 echo, 8 delay, 9 pipe

i32 Reverb_PresetSamples(u32 mode);
void Reverb_SetPreset(ReverbUnit& unit, u32 mode, bool clear);     // clears the unit if `clear` is set or the preset changes
void Reverb_Frame(ReverbUnit& unit, const i32 in[2], i32 out[2]);  // one frame at 44,100 Hz; `out` gets the reverb without `in`

// The steps of `Reverb_Frame`.
i32 Reverb_Reflect(const ReverbUnit& unit, const ReverbRegisters& regs, i32 input, u32 sameTap, u32 diffTap);
i32 Reverb_CombSum(const ReverbUnit& unit, const ReverbRegisters& regs, int side);
i32 Reverb_AllPass(ReverbUnit& unit, i32 input, u32 tap, u32 delay, i32 coefficient);
