/*
 * Holds the sound processor's state and the calls that change it. To make a sound, set the
 * transfer address, write the sample, give the voices their attributes, then key them on; keying
 * off starts the release. The device's thread uses the same state, so changes are made under
 * `AudioLock`. Main and CD settings go into the live state and into `g_spu.master`, whose mask
 * records which of them a call has set.
 */
#include "psx/spu/spu.h"

#include "core/dev_switches.h"
#include "psx/spu/audio.h"
#include "psx/spu/envelope.h"
#include "psx/spu/spu_audit.h"

#include <cstring>

SpuState g_spu;

static constexpr u32 ReservedBytes = 0x1010;  // The sound memory's first part isn't for samples.
static constexpr u32 AllVoices = (1u << SpuVoiceCount) - 1;

void Spu_Reset() {
    const AudioLock lock;
    std::memset(&g_spu, 0, sizeof g_spu);
    SpuAudit_ForgetMemory();
    g_spu.cdMix = g_spu.master.cdMix = 1;
    for (int side = 0; side < 2; ++side) g_spu.mainVolume[side] = g_spu.master.mainVolume[side] = SpuFullVolume;
}

bool Spu_Init() {
    // Without a sound device, this function is called repeatedly. Later calls must keep the settings made since the first.
    if (!g_spu.initialised && !g_spu.mainVolume[0]) Spu_Reset();
    if (Dev_FastMode()) Audio_SetQueuedMode(true);  // before the device asks for the first sound
    if (!Audio_OpenStream()) return false;
    const AudioLock lock;
    // Set only once the device is open: a failed call leaves it as it was, and the next one tries
    // again.
    g_spu.initialised = 1;
    SpuAudit_Open();
    return true;
}

u32 Spu_WriteRam(const void* source, u32 size) {
    const AudioLock lock;
    const i32 at = g_spu.transferAddress;
    // A block that doesn't fit is refused whole. `size` is compared with the room left, because a
    // sum of address and size could overflow. The address doesn't move on, so another write
    // without a new address replaces this one.
    if (!source || !size || at < 0 || size > SpuRamBytes || size > SpuRamBytes - u32(at)) return 0;
    std::memcpy(g_spu.ram + at, source, size);
    SpuAudit_NoteWrite(u32(at), size);
    return size;
}

// False doesn't always mean refused: 0x1000 is stored, but lies in the reserved part. For an
// address beyond the memory's end, the old one stays.
bool Spu_SetTransferAddress(u32 address) {
    if (address > SpuRamBytes) return false;
    const AudioLock lock;
    g_spu.transferAddress = i32(address);
    return address >= ReservedBytes;
}

static void applyTo(SpuVoice& v, const SpuVoiceRequest& r) {
    const auto take = [mask = r.mask](u32 field, auto& to, auto from) {
        if (mask & field) to = from;
    };
    take(StartAddress, v.startAddress, r.startAddress);
    take(LoopAddress, v.loopAddress, r.loopAddress);
    // An address outside the memory doesn't reach `repeatAddress`. `keyOn` sets `repeatAddress`
    // back to the start, so a value set here counts for a voice that is already on.
    if (r.loopAddress < SpuRamBytes) take(LoopAddress, v.repeatAddress, r.loopAddress);
    take(VolumeLeft, v.volume[0], r.volume[0]);
    take(VolumeRight, v.volume[1], r.volume[1]);
    take(Pitch, v.pitch, r.pitch);
    if (r.mask & Envelope1) Envelope_UnpackAttack(v, r.envelope1);
    if (r.mask & Envelope2) Envelope_UnpackSustain(v, r.envelope2);
    if (r.mask & (Envelope1 | Envelope2)) Envelope_Pack(v);
}

void Spu_ApplyVoiceAttr(const SpuVoiceRequest& request) {
    const AudioLock lock;
    for (int i = 0; i < SpuVoiceCount; ++i)
        if (request.voices >> i & 1) applyTo(g_spu.voices[i], request);
}

static void keyOn(int index) {
    SpuVoice& v = g_spu.voices[index];
    // Comes before the checks, so that a refused key on still stops the old sound. It also lets
    // the attack start from level 0 with an empty counter.
    Voice_Silence(v);
    if (g_spu.muted || v.startAddress >= SpuRamBytes) return;
    v.currentAddress = v.repeatAddress = v.startAddress;  // a repeating sample without a loop mark repeats as a whole
    v.pitchCounter = 0;
    std::memset(v.history, 0, sizeof v.history);
    std::memset(v.samples, 0, sizeof v.samples);
    std::memset(v.tail, 0, sizeof v.tail);
    SpuAudit_NoteKeyOn(index);
    Spu_DecodeBlock(v);
    v.playing = 1;
    v.envelopePhase = EnvelopePhase::Attack;
}

static void keyOff(SpuVoice& v) {
    if (v.envelopePhase == EnvelopePhase::Off) return Voice_Silence(v);
    // The level stays as it is: a voice keyed off at 9000 during its attack falls from 9000.
    v.envelopePhase = EnvelopePhase::Release;
    v.envelopeCounter = 0;
}

void Spu_SetKey(bool on, u32 voices) {
    if (!(voices & AllVoices)) return;
    // One lock for the whole loop, so that voices keyed together start in the same frame.
    const AudioLock lock;
    for (int i = 0; i < SpuVoiceCount; ++i) {
        if (!(voices >> i & 1)) continue;
        if (on)
            keyOn(i);
        else
            keyOff(g_spu.voices[i]);
    }
}

void Spu_ClearVoices() {
    const AudioLock lock;
    // Also wipes addresses, volumes and rates, so the voices need their attributes again before
    // the next key on.
    std::memset(g_spu.voices, 0, sizeof g_spu.voices);
}

static void setPair(i16 (&pair)[2], i16 left, i16 right) { pair[0] = left, pair[1] = right; }

void Spu_SetMainVolume(i16 left, i16 right) {
    const AudioLock lock;
    g_spu.master.mask |= SpuMaster::MainVolume;
    setPair(g_spu.master.mainVolume, left, right);
    setPair(g_spu.mainVolume, left, right);
}

void Spu_SetCdVolume(i16 left, i16 right) {
    const AudioLock lock;
    g_spu.master.mask |= SpuMaster::CdVolume;
    setPair(g_spu.master.cdVolume, left, right);
    setPair(g_spu.stream.volume, left, right);
}

void Spu_SetCdReverb(bool on) {
    const AudioLock lock;
    g_spu.master.mask |= SpuMaster::CdReverb;
    g_spu.cdReverb = g_spu.master.cdReverb = on;
}

void Spu_SetCdMix(bool on) {
    const AudioLock lock;
    g_spu.master.mask |= SpuMaster::CdMix;
    g_spu.cdMix = g_spu.master.cdMix = on;
}

int Spu_SetReverbSettings(const SpuReverbSettings* settings) {
    if (!settings) return -3;
    const AudioLock lock;
    // An empty mask means all settings.
    const u32 mask = settings->mask ? settings->mask : ReverbAll;
    SpuReverbSettings& to = g_spu.reverb;
    if (mask & ReverbMode && settings->mode != SpuReverbSettings::KeepMode) {
        to.mode = settings->mode;
        // The low byte is the preset. Without `ClearWork`, choosing the running preset again keeps
        // its echo; a different preset empties the work area in any case.
        Reverb_SetPreset(g_spu.reverbUnit, to.mode & 0xFF, to.mode & SpuReverbSettings::ClearWork);
    }
    if (mask & ReverbDepthLeft) to.depth[0] = settings->depth[0];
    if (mask & ReverbDepthRight) to.depth[1] = settings->depth[1];
    if (mask & ReverbDelay) to.delay = settings->delay;
    if (mask & ReverbFeedback) to.feedback = settings->feedback;
    to.mask |= mask;
    return 0;
}

bool Spu_SetReverbEnabled(bool on) {
    const AudioLock lock;
    const bool before = g_spu.reverbOn;
    g_spu.reverbOn = on;
    return before;
}

void Spu_SetReverbDepth(i16 left, i16 right) {
    const AudioLock lock;
    g_spu.reverb.mask |= ReverbDepthLeft | ReverbDepthRight;
    setPair(g_spu.reverb.depth, left, right);
}

void Spu_SetReverbVoices(bool on, u32 voices) {
    const AudioLock lock;
    // Voices that aren't given keep their state: from 0b0110, switching 0b0001 on gives 0b0111,
    // and switching 0b0010 off gives 0b0100.
    g_spu.reverbVoices = on ? g_spu.reverbVoices | voices : g_spu.reverbVoices & ~voices;
    for (int i = 0; i < SpuVoiceCount; ++i)
        if (voices >> i & 1) g_spu.voices[i].reverb = on;
}
