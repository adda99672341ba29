/*
 * Moves a voice's level through its envelope and converts the rates to and from two packed words.
 * `Envelope_Advance` picks rate and curve for the current phase, makes at most one
 * `Envelope_Step`, and changes the phase once the level has arrived. A finished release ends in
 * `Voice_Silence`. Nothing here takes the audio lock; that is up to the callers.
 */
#include "psx/spu/envelope.h"

#include <algorithm>

static constexpr i32 FullLevel = 0x7FFF, CounterEnd = 0x8000;
static constexpr i32 SlowRiseAbove = 0x6000;
static constexpr u32 NoRelease = 31;

i32 Envelope_Step(SpuVoice& v, const EnvelopeRate& rate) {
    // Rising steps are 7 to 4, falling ones -8 to -5. Shifts below 11 enlarge the step and move
    // the level on each call. Longer shifts space the steps out: shift 13 adds 0x2000 a call, so
    // the level moves on every fourth.
    i32 step = rate.decreasing ? rate.step - 8 : 7 - rate.step;
    i32 ticks = CounterEnd;
    if (rate.shift < 11)
        step *= 1 << (11 - rate.shift);
    else
        ticks = CounterEnd >> (rate.shift - 11);

    const i32 size = rate.below0 ? -v.envelopeLevel : v.envelopeLevel;
    // Near the top, an exponential rise slows to a quarter. At shift 10 the step is 14 at most,
    // and a quarter of that would lose its remainder, so step and ticks are halved instead.
    if (rate.exponential && !rate.decreasing && size > SlowRiseAbove) {
        if (rate.shift < 10)
            step /= 4;
        else if (rate.shift == 10)
            step /= 2, ticks /= 2;
        else
            ticks /= 4;
    }
    if ((v.envelopeCounter += ticks) >= CounterEnd) {
        v.envelopeCounter &= CounterEnd - 1;
        // The shift rounds the negative step away from 0, so that even a quiet voice becomes silent in the end.
        if (rate.exponential && rate.decreasing) step = step * size >> 15;
        const i32 level = std::clamp(size + step, 0, FullLevel);
        v.envelopeLevel = rate.below0 ? -level : level;
    }
    v.envx = i16(v.envelopeLevel);
    return v.envelopeLevel;
}

static bool isExponential(i32 curve) { return curve >= ExponentialUp && curve <= ExponentialDown; }
static bool isFalling(i32 curve) { return curve == LinearDown || curve == LinearDown + 1 || curve == ExponentialDown; }
static bool isBelow0(i32 curve) { return curve > 0 && curve % 2 == 0; }

static void enter(SpuVoice& v, EnvelopePhase phase, i32 level) {
    v.envelopeLevel = level;
    v.envelopeCounter = 0;
    v.envelopePhase = phase;
    v.envx = i16(level);
}

static void decay(SpuVoice& v) {
    // Level 3 gives 8192. Level 15 would give 32768, which doesn't fit in `envx`. A step may fall
    // past the target, so `enter` sets the level to it exactly.
    const i32 target = v.sustainLevel >= 15 ? FullLevel : (v.sustainLevel + 1) * 2048;
    if (v.envelopeLevel > target) Envelope_Step(v, {v.decayRate & 15, 0, true, true, false});
    if (v.envelopeLevel <= target) enter(v, EnvelopePhase::Sustain, target);
}

void Envelope_Advance(SpuVoice& v) {
    switch (v.envelopePhase) {
    case EnvelopePhase::Attack:
        if (v.attackRate != EnvelopeNoChange)
            Envelope_Step(v, {v.attackRate >> 2 & 31, v.attackRate & 3, isExponential(v.attackMode), false, isBelow0(v.attackMode)});
        if (v.envelopeLevel >= FullLevel) enter(v, EnvelopePhase::Decay, FullLevel);
        return;
    case EnvelopePhase::Decay: return decay(v);
    case EnvelopePhase::Sustain:
        // A sustain that falls to 0 leaves `playing` set; only the two phases below lead to
        // `Voice_Silence`.
        if (!Envelope_IsSteady(v))
            Envelope_Step(v, {v.sustainRate >> 2 & 31, v.sustainRate & 3, isExponential(v.sustainMode), isFalling(v.sustainMode), isBelow0(v.sustainMode)});
        return;
    case EnvelopePhase::Release:
        if (v.envelopeLevel > 0 && (v.releaseRate & 31) != NoRelease) Envelope_Step(v, {v.releaseRate & 31, 0, isExponential(v.releaseMode), true, false});
        if (v.envelopeLevel > 0) return;
        break;
    case EnvelopePhase::Off: break;
    }
    Voice_Silence(v);
}

void Voice_Silence(SpuVoice& v) {
    v.playing = 0;
    enter(v, EnvelopePhase::Off, 0);
}

void Envelope_UnpackAttack(SpuVoice& v, u16 word) {
    v.envelope1 = word;
    v.sustainLevel = word & 15;
    v.decayRate = word >> 4 & 15;
    v.attackRate = word >> 8 & 127;
    v.attackMode = word & 0x8000 ? ExponentialUp : LinearUp;
}

void Envelope_UnpackSustain(SpuVoice& v, u16 word) {
    static constexpr EnvelopeCurve Curves[] = {LinearUp, LinearDown, ExponentialUp, ExponentialDown};
    v.envelope2 = word;
    v.releaseRate = word & 31;
    v.releaseMode = word & 0x20 ? ExponentialDown : LinearDown;
    v.sustainRate = word >> 6 & 127;
    // Bit 15 picks exponential, bit 14 falling: 0xC000 gives index 3, `ExponentialDown`.
    v.sustainMode = Curves[word >> 14];
}

// Bit 13 of `envelope2` comes out as 0, and the words don't show that a curve runs below 0.
void Envelope_Pack(SpuVoice& v) {
    v.envelope1 = u16((v.decayRate & 15) << 4 | (v.attackRate & 127) << 8 | (v.sustainLevel & 15) | isExponential(v.attackMode) << 15);
    v.envelope2 = u16((v.sustainRate & 127) << 6 | (v.releaseRate & 31) | isExponential(v.sustainMode) << 15 | isFalling(v.sustainMode) << 14 |
                      isExponential(v.releaseMode) << 5);
}
