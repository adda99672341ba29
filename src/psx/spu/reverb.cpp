#include "psx/spu/reverb.h"

#include <algorithm>
#include <array>
#include <cstring>

static constexpr u32 Unit = 4;  // taps and delays are counted in units of four samples

namespace {
struct ReverbDesign {  // a preset before `layOut` turns it into registers; gains in per cent
    u32 bytes;
    int iir, wall, comb[4], allPass[2];  // `iir`: below 100, the reverb loses treble; `wall`: share of the sound that a wall reflects
    u32 allPassDelay[2];                 // in units of four samples
    int input;
};
constexpr ReverbDesign Designs[ReverbPresetCount] = {
    {16, 0, 0, {}, {}, {0, 0}, 0},                                // off
    {9920, 85, 55, {45, 40, 35, 30}, {55, 50}, {57, 41}, 80},     // room
    {8000, 80, 50, {45, 40, 35, 30}, {60, 55}, {47, 31}, 80},     // small studio
    {18496, 78, 55, {45, 40, 35, 30}, {60, 55}, {89, 61}, 80},    // medium studio
    {28640, 75, 60, {45, 40, 35, 30}, {60, 55}, {131, 97}, 80},   // large studio
    {44512, 65, 70, {45, 42, 38, 34}, {62, 58}, {191, 139}, 75},  // hall
    {63168, 70, 80, {45, 42, 38, 34}, {55, 50}, {223, 151}, 70},  // space echo
    {98368, 100, 50, {0, 70, 0, 0}, {0, 0}, {8, 8}, 100},         // echo
    {98368, 100, 0, {0, 70, 0, 0}, {0, 0}, {8, 8}, 100},          // delay
    {15360, 90, 75, {45, 40, 35, 30}, {70, 65}, {23, 17}, 70},    // pipe
};
constexpr i16 gain(int perCent) { return i16(std::min(perCent * 32768 / 100, 32767)); }

// Places the delay lines in the work area. After n steps, a sample written at the end of a delay line lies n samples before the end.
constexpr ReverbRegisters layOut(const ReverbDesign& d) {
    ReverbRegisters r{};
    r.iir = gain(d.iir), r.wall = gain(d.wall);
    for (int i = 0; i < 4; ++i) r.comb[i] = gain(d.comb[i]);
    for (int i = 0; i < 2; ++i) r.allPass[i] = gain(d.allPass[i]), r.allPassDelay[i] = u16(d.allPassDelay[i]), r.input[i] = gain(d.input);
    u32 at = 0;
    for (int i = 0; i < 2; ++i)
        for (int side = 0; side < 2; ++side) r.allPassTap[i][side] = u16(at += d.allPassDelay[i]);
    const u32 end = d.bytes / 8 - 1;
    const u32 line = (end - at) / 4;
    if (!d.iir) return r;
    for (u32 side = 0; side < 2; ++side) {
        // The two sides differ a little, otherwise the reverb would sound flat.
        const u32 same = at + side * line, diff = at + (2 + side) * line, length = line - 1;
        r.sameTap[side] = u16(same + 1 + side * length / 40), r.same[side] = u16(same + length);
        r.diffTap[side] = u16(diff + 1 + length / 25 - side * length / 50), r.diff[side] = u16(diff + length);
        r.combTap[0][side] = u16(r.same[side] - length * (46 - 3 * side) / 100), r.combTap[1][side] = r.sameTap[side];
        r.combTap[2][side] = u16(r.diff[side] - length * (61 + 4 * side) / 100), r.combTap[3][side] = u16(r.diff[side] - length * (83 - 5 * side) / 100);
    }
    return r;
}
constexpr std::array<ReverbPreset, ReverbPresetCount> Presets = [] {
    std::array<ReverbPreset, ReverbPresetCount> out{};
    for (int i = 0; i < ReverbPresetCount; ++i) out[std::size_t(i)] = {Designs[i].bytes, layOut(Designs[i])};
    return out;
}();
static_assert([] {
    for (const ReverbPreset& p : Presets) {
        const ReverbRegisters& r = p.registers;
        for (int side = 0; side < 2; ++side)
            if (r.diff[side] >= p.bytes / 8 || r.allPassTap[1][side] < r.allPassDelay[1] || r.combTap[3][side] > r.diff[side]) return false;
    }
    return true;
}());
}  // namespace

const ReverbPreset& Reverb_Preset(u32 mode) { return Presets[mode < ReverbPresetCount ? mode : 0]; }
i32 Reverb_PresetSamples(u32 mode) { return i32(Reverb_Preset(mode).bytes / 2); }

void Reverb_SetPreset(ReverbUnit& unit, u32 mode, bool clear) {
    if (mode >= ReverbPresetCount) mode = 0;
    const i32 size = Reverb_PresetSamples(mode);
    if (!clear && unit.preset == i32(mode) && unit.size == size) return;
    std::memset(&unit, 0, sizeof unit);
    unit.preset = i32(mode);
    unit.size = size;
}

static i32 clamp16(i32 x) { return std::clamp(x, -0x8000, 0x7FFF); }
// `offset` + `samples` is below twice the ring's size, so one subtraction is enough.
static std::size_t place(const ReverbUnit& unit, u32 samples) {
    const i32 at = unit.offset + i32(samples);
    return std::size_t(at < unit.size ? at : at - unit.size);
}

i32 Reverb_Reflect(const ReverbUnit& unit, const ReverbRegisters& regs, i32 input, u32 sameTap, u32 diffTap) {
    if (unit.size <= 0) return input * regs.iir >> 15;
    const i32 old = unit.work[place(unit, sameTap * Unit - 1)];
    const i32 change = input + (regs.wall * unit.work[place(unit, diffTap * Unit)] >> 15) - old;
    return old + i32(i64(change) * regs.iir >> 15);
}

i32 Reverb_CombSum(const ReverbUnit& unit, const ReverbRegisters& regs, int side) {
    i32 sum = 0;
    for (int i = 0; i < 4 && unit.size > 0; ++i) sum += regs.comb[i] * unit.work[place(unit, regs.combTap[i][side] * Unit)] >> 15;
    return sum;
}

i32 Reverb_AllPass(ReverbUnit& unit, i32 input, u32 tap, u32 delay, i32 coefficient) {
    if (unit.size <= 0) return input;
    const i32 delayed = unit.work[place(unit, (tap - delay) * Unit)];
    const i32 stored = clamp16(input - (coefficient * delayed >> 15));
    unit.work[place(unit, tap * Unit)] = i16(stored);
    return delayed + (coefficient * stored >> 15);
}

static void step(ReverbUnit& unit, const i32 in[2], i32 out[2]) {
    const ReverbRegisters& r = Reverb_Preset(u32(unit.preset)).registers;
    i32 same[2], diff[2];
    for (int side = 0; side < 2; ++side) {
        const i32 input = in[side] * r.input[side] >> 15;
        same[side] = Reverb_Reflect(unit, r, input, r.same[side], r.sameTap[side]);
        diff[side] = Reverb_Reflect(unit, r, input, r.diff[side], r.diffTap[1 - side]);  // `diff`: sound that comes back from the wall on the other side
    }
    for (int side = 0; side < 2; ++side) {
        unit.work[place(unit, r.same[side] * Unit)] = i16(clamp16(same[side]));
        unit.work[place(unit, r.diff[side] * Unit)] = i16(clamp16(diff[side]));
        i32 sound = Reverb_CombSum(unit, r, side);
        for (int i = 0; i < 2; ++i) sound = Reverb_AllPass(unit, sound, r.allPassTap[i][side], r.allPassDelay[i], r.allPass[i]);
        out[side] = clamp16(sound);
    }
    if (++unit.offset >= unit.size) unit.offset = 0;
}

// ---- The reverb works at half the output's rate. One filter converts in both directions.
static constexpr int Middle = ReverbTaps / 2;
// The filter is symmetric, and every second coefficient is 0, apart from the middle one. `SideTaps`: the coefficients other than 0 before the middle, from the
// outermost inwards.
static constexpr std::array<i16, Middle / 2 + 1> SideTaps = {-3, 33, -102, 219, -400, 670, -1083, 1781, -3288, 10365};

static i32 filterSides(const i16 (&history)[ReverbTaps], int newest) {
    i32 sum = 0;
    int young = newest, old = newest + 1 < ReverbTaps ? newest + 1 : 0;
    for (const i16 tap : SideTaps) {
        sum += tap * (history[young] + history[old]);
        young = young >= 2 ? young - 2 : young + ReverbTaps - 2;
        old = old + 2 < ReverbTaps ? old + 2 : old + 2 - ReverbTaps;
    }
    return sum;
}
static i32 middleOf(const i16 (&history)[ReverbTaps], int newest) { return history[newest >= Middle ? newest - Middle : newest - Middle + ReverbTaps]; }

void Reverb_Frame(ReverbUnit& unit, const i32 in[2], i32 out[2]) {
    if (!unit.preset) {
        out[0] = out[1] = 0;
        return;
    }
    unit.inputPosition = unit.inputPosition + 1 < ReverbTaps ? unit.inputPosition + 1 : 0;
    unit.outputPosition = unit.outputPosition + 1 < ReverbTaps ? unit.outputPosition + 1 : 0;
    i32 half[2], wet[2] = {};
    for (int side = 0; side < 2; ++side) unit.input[side][unit.inputPosition] = i16(clamp16(in[side]));
    if (unit.phase) {
        for (int side = 0; side < 2; ++side)
            half[side] = clamp16((filterSides(unit.input[side], unit.inputPosition) + 16384 * middleOf(unit.input[side], unit.inputPosition)) >> 15);
        step(unit, half, wet);
    }
    for (int side = 0; side < 2; ++side) {
        unit.output[side][unit.outputPosition] = i16(wet[side]);
        // The reverb has a value for every other frame, and 0 between, so half of the filter's taps count.
        out[side] = unit.phase ? clamp16(filterSides(unit.output[side], unit.outputPosition) >> 14) : middleOf(unit.output[side], unit.outputPosition);
    }
    unit.phase ^= 1;
}
