/*
 * Encodes a wave as ADPCM blocks, each with a header byte, a flag byte and its values packed two
 * to a byte. For each block the encoder tries the allowed predictions and keeps the one with the
 * smallest squared error. The last two decoded values pass from block to block, so blocks must be
 * encoded in their playing order.
 */
#include "adpcm.h"
#include <cmath>
#include <utility>

namespace {
// A predicted value is the sum of the last two values, each times its factor.
constexpr double Factors[][2] = {{0, 0}, {60 / 64., 0}, {115 / 64., -52 / 64.}, {98 / 64., -55 / 64.}, {122 / 64., -60 / 64.}};
constexpr int FinestScale = 12;
enum BlockFlag : u8 { LoopEnd = 1, Repeat = 2, LoopStart = 4 };
}  // namespace

BlockEncoder::Trial BlockEncoder::attempt(const double (&wanted)[BlockValues], int prediction) const {
    const double(&factor)[2] = Factors[prediction];
    double peak = 1, last = m_before[0], older = m_before[1];
    // Estimates the largest difference from the wanted values. The second loop predicts from the
    // decoded ones, as a player does, so rounding errors don't add up.
    for (double value : wanted) {
        peak = std::max(peak, std::abs(value - factor[0] * last - factor[1] * older));
        older = std::exchange(last, value);
    }
    // Takes the finest step at which the peak still fits into 7.5 steps. A peak of 1000 stops at
    // scale 4: the step is 256 and the peak 3.9 steps, while a step of 128 would need 7.8.
    int scale = 0;
    while (scale < FinestScale && peak * (2 << scale) <= 7.5 * 4096) ++scale;
    const double step = 1 << (FinestScale - scale);
    Trial out{{u8(scale | prediction << 4), {}}, {m_before[0], m_before[1]}, 0};
    for (int i = 0; i < BlockValues; ++i) {
        const double expected = factor[0] * out.before[0] + factor[1] * out.before[1];
        const int nibble = int(std::clamp(std::round((wanted[i] - expected) / step), -8., 7.));
        const double heard = std::clamp(expected + nibble * step, -32768., 32767.);
        out.block.values[std::size_t(i)] = u8(nibble & 15);
        out.error += (heard - wanted[i]) * (heard - wanted[i]);
        out.before[1] = std::exchange(out.before[0], heard);
    }
    return out;
}

BlockEncoder::Block BlockEncoder::encode(const Wave& wave, int first, bool alone) {
    double wanted[BlockValues];
    for (int i = 0; i < BlockValues; ++i) wanted[i] = std::clamp(wave(first + i), -1., 1.) * 30000;
    Trial best = attempt(wanted, 0);
    // A block encoded alone uses just prediction 0, whose factors are zero, so it decodes the same
    // whatever was played before it.
    for (int prediction = 1; prediction < (alone ? 1 : m_predictions); ++prediction)
        if (const Trial trial = attempt(wanted, prediction); trial.error < best.error) best = trial;
    std::copy(best.before, best.before + 2, m_before);
    return best.block;
}

Blob Adpcm_Sample(int blocks, bool loops, const Wave& wave) {
    BlockEncoder encoder(int(std::size(Factors)));
    Blob out;
    for (int b = 0; b < blocks; ++b) {
        const BlockEncoder::Block block = encoder.encode(wave, b * BlockValues, b == 0);
        const u8 end = b == blocks - 1 ? LoopEnd : 0, start = b == 0 && loops ? LoopStart : 0;
        out.insert(out.end(), {block.header, u8(start | end | (loops ? Repeat : 0))});
        for (std::size_t i = 0; i < BlockValues; i += 2) out.push_back(u8(block.values[i] | block.values[i + 1] << 4));
    }
    return out;
}
