/*
 * Describes each sound as a formula for its value at position t, built from sine waves, noise and
 * fading. The table `Shapes` pairs each formula with a length in blocks and a loop flag, in the
 * order of `Sample`, and `Samples_All` passes all of them through `Adpcm_Sample` once. The
 * formulas count on 28 values in a block: a loop of 2 blocks is the 56 values of `Tone`, and Beep
 * with its 180 blocks reaches zero at value 5040.
 */
#include "samples.h"
#include "picture.h"
#include <cmath>
#include <numbers>

namespace {
constexpr double Tau = 2 * std::numbers::pi;
// Counts in whole turns instead of radians, so `sine(t / 30.)` repeats every 30 values.
double sine(double turns) { return std::sin(Tau * turns); }
// Falls from 1 at t = 0 to about 0.37 at t = `length`, but doesn't reach zero. Beep and Buzz
// therefore end with a straight ramp instead.
double fade(int t, double length) { return std::exp(-t / length); }
// Hard noise from -1 to just under 1. Hat asks for `t - 1` at t = 0, which wraps round to the
// largest `u32` and is still a valid input.
double rough(int t, u32 seed = 1) { return double(Noise_Hash(u32(t), 0, seed) & 0xFFFF) / 32768 - 1; }
double soft(int t, int cell, int length, u32 seed) {  // soft noise with grains of `cell` values; repeats after `length` values
    // In a loop, `length` must fit the number of blocks, as 3584 fits the 128 blocks of Roar.
    // Otherwise there would be a jump where the loop starts again.
    return 2 * double(Noise_At(t % length, 0, cell, length, seed)) - 1;
}

// length of a wave in values: 787.5 Hz at 44,100 values a second
constexpr double Tone = 56;
// Item i is the strength of the wave with i + 1 cycles in `Tone` values. All these waves are back
// at their start after 56 values, so 2 blocks loop smoothly.
template <int Count> double harmonics(int t, const double (&strength)[Count]) {
    double sum = 0;
    for (int i = 0; i < Count; ++i) sum += strength[i] * sine(t * (i + 1) / Tone);
    return sum;
}

// Without high harmonics, the sample still hums when the game plays it faster.
double motor(int t) {
    // Four strokes are 896 values, exactly the 32 blocks of EngineHum.
    constexpr int Stroke = 224;
    constexpr double Strength[] = {1, 0.85, 0.95, 0.78}, Partials[] = {0.42, 0.3, 0.2, 0.16, 0.1, 0.07, 0.04, 0.03};
    double sum = 0;
    // Whole cycles per stroke let each partial run on smoothly into the next stroke. The offset
    // keeps the partials from all starting at the same point.
    for (int i = 0; i < int(std::size(Partials)); ++i) sum += Partials[i] * sine((i + 1) * double(t) / Stroke + 0.13 * i * i);
    // Glides from the strength of one stroke to that of the next: at t = 112, halfway from 1 to
    // 0.85, it is 0.925. The fourth stroke glides back to the first one's strength.
    const double phase = double(t % Stroke) / Stroke, now = Strength[t / Stroke % 4], next = Strength[(t / Stroke + 1) % 4];
    return 0.7 * sum * (now + (next - now) * phase) + 0.05 * soft(t, 8, 4 * Stroke, 3);
}

// clang-format off
const SampleShape Shapes[SampleCount] = {
    {2, true, [](int t) { return harmonics(t, {0.8, 0.08, 0.05}); }},                                         // ToneSoft
    {2, true, [](int t) { return harmonics(t, {0.55, 0.22, 0.2, 0.08, 0.08, 0.03}); }},                       // ToneReed
    {2, true, [](int t) { return harmonics(t, {0.62, 0.3, 0.12, 0.06}); }},                                   // ToneBass
    {2, true, [](int t) { return harmonics(t, {0.42, 0.32, 0, 0.2, 0, 0, 0, 0.06}); }},                       // ToneOrgan
    {110, false, [](int t) { return 0.95 * sine(9 * (1 - fade(t, 700)) + t / 420.) * fade(t, 900); }},        // Kick
    {120, false, [](int t) { return 0.5 * rough(t) * fade(t, 650) + 0.4 * sine(t / 110.) * fade(t, 380); }},  // Snare
    {40, false, [](int t) { return 0.5 * (rough(t) - rough(t - 1)) * fade(t, 220); }},                        // Hat
    {130, false, [](int t) { return 0.8 * sine(8 * (1 - fade(t, 1200)) + t / 300.) * fade(t, 1100); }},       // Tom
    {32, true, motor},                                                                                        // EngineHum
    {128, true, [](int t) { return 0.7 * soft(t, 16, 3584, 5) + 0.25 * soft(t, 4, 3584, 6); }},               // Roar
    {64, true, [](int t) { return 0.3 * soft(t, 2, 1792, 7) + 0.3 * sine(t / 32.) * (0.7 + 0.3 * soft(t, 64, 1792, 8)); }},     // Skid
    {128, true, [](int t) { return 0.8 * soft(t, 64, 3584, 9) * (0.6 + 0.4 * sine(t / 896.)); }},             // Roll
    {70, false, [](int t) { return 0.6 * (sine(t / 32.) + 0.3 * sine(t / 16.)) * fade(t, 450); }},            // Blip
    {180, false, [](int t) { return 0.55 * (sine(t / 30.) + 0.25 * sine(t / 10.)) * std::min(1., (5040 - t) / 600.); }},        // Beep
    {150, false, [](int t) { return 0.5 * (sine(t / 150.) + 0.6 * sine(t / 75.) + 0.4 * sine(t / 50.)) * std::min(1., (4200 - t) / 800.); }},  // Buzz
    {90, false, [](int t) { return 0.9 * sine(3 * (1 - fade(t, 350)) + t / 340.) * fade(t, 520) + 0.2 * rough(t) * fade(t, 60); }},  // Thud
    {420, false, [](int t) { return (0.75 * soft(t, 16, 16384, 11) + 0.35 * soft(t, 4, 16384, 12) * fade(t, 900) + 0.5 * sine(t / 380.)) * fade(t, 3000); }},  // Boom
    {150, false, [](int t) { return (0.8 * rough(t / 2) * fade(t % 900, 130) + 0.3 * sine(t / 74.) * fade(t % 900, 260)) * fade(t, 2400); }},  // Crack
    {220, false, [](int t) { return 0.3 * (sine(t / 11.3) + sine(t / 7.7) + sine(t / 5.9) + 0.8 * rough(t) * fade(t, 150)) * fade(t, 1300); }},  // Shatter
    {260, false, [](int t) { const double way = t / 7280.; return (0.7 * rough(t / (1 + int(4 * way))) + 0.2 * sine(30 * way * (1 + way))) * sine(way / 2) * (1 - 0.3 * way); }},  // Whoosh
    {240, false, [](int t) { return 0.7 * sine(t / 90. + 1.4 * sine(t / 1500.) * fade(t, 2500)) * fade(t, 2400); }},  // Boing
    {330, false, [](int t) { constexpr double Steps[] = {44, 35, 29.4, 22}; return 0.6 * sine(t / Steps[std::min(t / 1300, 3)]) * fade(t < 3900 ? t % 1300 : t - 3900, 1500); }},  // Chime
    {300, false, [](int t) { return 0.55 * sine(t / 48. + 2.5 * sine(t / 1400.)) * sine(t / 16800.); }},      // Wobble
    {300, false, [](int t) { return 0.6 * (sine(t / 130.) + 0.6 * sine(t / 43.3) + 0.3 * sine(t / 26.)) * std::max(0., sine(t / 5600.)) * std::min(1., (8400 - t) / 900.); }},  // Speech
};
// clang-format on
}  // namespace

// The sample's number is the row in the table, so a new sample needs its row at the same place as
// in the enum.
const SampleShape& Sample_Shape(Sample sample) { return Shapes[sample]; }

const std::vector<Blob>& Samples_All() {
    // Calculated on the first call and kept until the program ends, so the returned reference
    // stays valid.
    static const std::vector<Blob> all = [] {
        std::vector<Blob> out;
        for (const SampleShape& shape : Shapes) out.push_back(Adpcm_Sample(shape.blocks, shape.loops, shape.wave));
        return out;
    }();
    return all;
}
