// How loud a voice is: attack, decay, sustain and release.
#pragma once
#include "psx/spu/spu_state.h"

inline constexpr u16 EnvelopeNoChange = 0x7F;  // rate of attack or sustain at which the level stays
struct EnvelopeRate {
    i32 shift, step;  // `shift`: 0-31, `step`: 0-3, both from fast to slow
    bool exponential, decreasing, below0;
};
i32 Envelope_Step(SpuVoice& voice, const EnvelopeRate& rate);  // one frame at 44,100 Hz; returns the new level
inline bool Envelope_IsSteady(const SpuVoice& voice) { return voice.envelopePhase == EnvelopePhase::Sustain && voice.sustainRate == EnvelopeNoChange; }
void Envelope_Advance(SpuVoice& voice);

void Envelope_Pack(SpuVoice& voice);  // sets `envelope1` and `envelope2` from the voice's other values
void Envelope_UnpackAttack(SpuVoice& voice, u16 envelope1);
void Envelope_UnpackSustain(SpuVoice& voice, u16 envelope2);
void Voice_Silence(SpuVoice& voice);
