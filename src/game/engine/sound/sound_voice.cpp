/*
 * Shares a fixed pool of voices between effects, engines and notes. A voice moves from the free
 * list to the active list and back, while its wanted values wait in `pending` and bits in
 * `voiceDirty` tell which of them are new. `Sound_FlushVoiceChanges` later sends the marked values
 * to the sound processor and clears the bits. The remaining functions turn a sound's word of echo,
 * volume, pitch and balance into those values.
 */
#include "game/engine/sound/sound_voice.h"

#include "game/engine/sound/sound.h"
#include "psx/spu/spu.h"
#include "psx/spu/spu_state.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <numbers>

SoundVoice* Sound_AllocVoice(u32 dirty, const VoiceParams& params) {
    GameGlobals& g = Globals();
    auto* const voice = static_cast<SoundVoice*>(List_PopFront(Sound_State().freeVoices));
    if (!voice) return nullptr;
    List_PushBack(g.activeVoices, voice);
    // Adds to the old bits instead of replacing them: if the voice was released since the last
    // flush, its KeyOff must survive so that the old sound ends before the new one starts.
    g.voiceDirty[voice->voiceIndex] |= dirty | VoiceDirty::KeyOn;
    Sound_State().pending[voice->voiceIndex] = params;
    voice->flags = VoiceFlag::Used;
    return voice;
}

void Sound_ReleaseVoice(SoundVoice* voice) {
    GameGlobals& g = Globals();
    u32& dirty = g.voiceDirty[voice->voiceIndex];
    // Dropping KeyOn keeps a voice that is released before the next flush from starting at all.
    dirty = (dirty | VoiceDirty::KeyOff) & ~VoiceDirty::KeyOn;
    voice->flags &= u8(~VoiceFlag::Used);
    List_Unlink(g.activeVoices, voice);
    // Released voices join the back and new ones are taken from the front, so the voice that has
    // been free longest is used first.
    List_PushBack(Sound_State().freeVoices, voice);
}

static SoundVoice* findVoice(u8 kind, u32 value, u32 mask) {
    for (ListNode* node = Globals().activeVoices.first; node; node = node->next) {
        auto* const voice = reinterpret_cast<SoundVoice*>(node);
        // The mask selects the part of the id that counts: 0xFFFF finds an effect under any
        // serial, ~0 only one exact handle. If several match, the one started first is found.
        if (voice->kind == kind && (voice->id & mask) == value) return voice;
    }
    return nullptr;
}

SoundVoice* Sound_UpdateVoiceParams(u8 kind, u32 id, u32 dirty, const VoiceParams& params) {
    SoundVoice* const voice = findVoice(kind, id, ~0u);
    if (!voice) return nullptr;
    VoiceParams& to = Sound_State().pending[voice->voiceIndex];
    Globals().voiceDirty[voice->voiceIndex] |= dirty;
    // Only values whose bit is set are copied, so callers may leave the others in `params` unset.
    if (dirty & VoiceDirty::Address) to.sampleAddress = params.sampleAddress;
    if (dirty & VoiceDirty::Envelope) to.envelope = params.envelope;
    if (dirty & VoiceDirty::Pitch) to.pitch = params.pitch;
    if (dirty & VoiceDirty::Echo) to.echo = params.echo;
    if (dirty & VoiceDirty::Volume) to.volumeLeft = params.volumeLeft, to.volumeRight = params.volumeRight;
    return voice;
}

void Sound_StopVoiceOfKind(u8 kind, u32 value, u32 mask) {
    SoundVoice* const voice = findVoice(kind, value, mask);
    if (!voice) return;
    Sound_Lock();
    Sound_ReleaseVoice(voice);
    Sound_Unlock();
}

void Sound_SetWord(SoundVoice& voice, u32 word) {
    voice.echo = u8(word >> 24);
    voice.volume = u8(word >> 16);
    voice.pitchByte = u8(word >> 8);
    voice.balance = u8(word);
}

// A quarter of a sine wave: 0 gives 0, 128 gives 181 and 255 gives 255. At the centre both sides
// get about 0.71 of the volume, which keeps the loudness even across the balance range.
static const std::array<u8, 256> PanTable = [] {
    std::array<u8, 256> out;
    for (int i = 0; i < 256; ++i) out[std::size_t(i)] = u8(std::min(255., std::floor(256 * std::sin(std::numbers::pi * i / 512))));
    return out;
}();
// Factors in 65536ths, with entry 128 equal to 65536. Entry 0 is 32768 with 128 steps an octave,
// and 16384 with 64.
static std::array<u32, 256> bendTable(int stepsAnOctave) {
    std::array<u32, 256> out;
    for (int i = 0; i < 256; ++i) out[std::size_t(i)] = u32(65536 * std::exp2(double(i - 128) / stepsAnOctave));
    return out;
}
static const std::array<u32, 256> OctaveBend = bendTable(128), TwoOctaveBend = bendTable(64);

// The product can exceed 32 bits, so it is made in 64. Pitch 4096 with factor 32768 gives 2048.
static u16 bent(u16 pitch, u32 factor) { return u16(u64(pitch) * factor >> 16); }
u16 Sound_BendOctave(u16 pitch, u32 bend) { return bent(pitch, OctaveBend[bend & 255]); }
u16 Sound_BendTwoOctaves(u16 pitch, u32 bend) { return bent(pitch, TwoOctaveBend[bend & 255]); }

void Sound_PanVolume(VoiceParams& params, i32 volume, i32 balance) {
    volume = std::min(volume, FullVoiceVolume);
    const bool stereo = Globals().stereo == 1;
    // Stereo at full volume and balance 128 gives 11583 on the right and 11455 on the left, since
    // the left looks up 127. In mono both sides get the whole volume and the balance has no
    // effect.
    const auto side = [=](i32 place) { return i16(stereo ? volume * PanTable[std::size_t(place & 255)] >> 8 : volume); };
    params.volumeLeft = side(255 - balance);
    params.volumeRight = side(balance);
}

u32 Sound_SampleAddress(u32 sample) {
    const SoundEngineState& s = Sound_State();
    return s.archiveHeader && sample < s.archiveHeader->sampleCount ? s.samples[sample].address * 16u : 0;
}

VoiceParams Sound_SourceParams(const SoundSource& source, u16 pitch, u32 word) {
    // The shift by 10 fits three factors of up to 255 into the voice range: the largest product
    // gives 16192, just below FullVoiceVolume.
    VoiceParams out{source.address, PlainEnvelope, pitch, u16(word >> 24), 0, 0};
    Sound_PanVolume(out, i32((word >> 16 & 255) * source.volume * source.master >> 10), i32(word & 255));
    return out;
}

void Sound_RebuildVoiceParams(const SoundVoice& voice, VoiceParams& params) {
    if (voice.kind == EngineVoice) return Sound_EngineVoiceParams(voice, params);
    if (voice.kind == EffectVoice) return Sound_EffectVoiceParams(voice, params);
    Music_VoiceParams(voice, params);
}

void Sound_RefreshVolume(const SoundVoice& voice) {
    VoiceParams& pending = Sound_State().pending[voice.voiceIndex];
    // Works on a copy, so that only the volumes reach `pending` and a recalculated pitch or echo
    // doesn't.
    VoiceParams fresh = pending;
    Sound_RebuildVoiceParams(voice, fresh);
    pending.volumeLeft = fresh.volumeLeft, pending.volumeRight = fresh.volumeRight;
    Globals().voiceDirty[voice.voiceIndex] |= VoiceDirty::Volume;
}

// Compares with the processor's registers, so this also works after a save state was loaded.
static SpuVoiceRequest changesOf(const VoiceParams& params, const SpuVoice& now, u32 dirty) {
    SpuVoiceRequest r{};
    r.startAddress = params.sampleAddress;
    r.envelope1 = u16(params.envelope);
    r.envelope2 = u16(params.envelope >> 16);
    r.pitch = params.pitch;
    r.volume[0] = params.volumeLeft, r.volume[1] = params.volumeRight;
    // A value is sent only if it is marked and differs from the register; a mask of 0 means there
    // is nothing to send.
    if (dirty & VoiceDirty::Address && now.startAddress != r.startAddress) r.mask |= StartAddress;
    if (dirty & VoiceDirty::Envelope && (now.envelope1 != r.envelope1 || now.envelope2 != r.envelope2)) r.mask |= Envelope1 | Envelope2;
    if (dirty & VoiceDirty::Pitch && now.pitch != r.pitch) r.mask |= Pitch;
    if (dirty & VoiceDirty::Volume && std::memcmp(now.volume, r.volume, sizeof r.volume) != 0) r.mask |= VolumeLeft | VolumeRight;
    return r;
}

void Sound_FlushVoiceChanges() {
    if (!g_spu.initialised) return;  // the changes wait until there is a device
    GameGlobals& g = Globals();
    u32 off = 0, on = 0;
    for (int i = 0; i < SpuVoiceCount; ++i) {
        u32& dirty = g.voiceDirty[i];
        if (!(dirty & VoiceDirty::KeyOff)) continue;
        off |= 1u << i;
        // A voice that was only released loses its other changes too: 0x41 becomes 0. One that was
        // taken again keeps them: 0x43 becomes 0x42.
        dirty = dirty & VoiceDirty::KeyOn ? dirty & ~VoiceDirty::KeyOff : 0;
    }
    // Must come before the second loop and the key-on, so that a reused voice first ends its old
    // sound.
    Spu_SetKey(false, off);
    for (int i = 0; i < SpuVoiceCount; ++i) {
        const u32 dirty = g.voiceDirty[i];
        g.voiceDirty[i] = 0;
        if (!dirty) continue;
        const VoiceParams& params = Sound_State().pending[i];
        const SpuVoice& now = g_spu.voices[i];
        if (dirty & VoiceDirty::KeyOn) on |= 1u << i;
        SpuVoiceRequest changes = changesOf(params, now, dirty);
        changes.voices = 1u << i;
        if (changes.mask) Spu_ApplyVoiceAttr(changes);
        if (dirty & VoiceDirty::Echo && now.reverb != (params.echo != 0)) Spu_SetReverbVoices(params.echo, 1u << i);
    }
    // Comes last, so that each voice starts with its new address, envelope, pitch and volume
    // already set.
    Spu_SetKey(true, on);
}
