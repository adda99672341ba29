// Starts, changes and ends sound effects.
#include "game/engine/frame_rate.h"
#include "game/engine/sound/racer_voice.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/sound_voice.h"
#include "psx/spu/audio.h"
#include "psx/spu/spu_state.h"

#include <algorithm>

using namespace ids;

static constexpr u32 IdMask = 0xFFFF;
// 0.3 seconds at 30 frames per second.
static constexpr i32 RetriggerFrames = 9;
enum EffectFlag : u8 { GoesOn = 2, Speech = 4 };  // bits of SoundEffect::flags; GoesOn: the effect plays until it is stopped

// Null if the sound is off, no archive is bound or the id is too high. Negative ids turn into huge
// unsigned numbers and fail the same test.
static const SoundEffect* effectOf(u32 id) {
    const GameGlobals& g = Globals();
    return g.soundEnabled && Sound_State().archiveHeader && id < Sound_State().archiveHeader->effectCount ? Sound_State().effects + id : nullptr;
}

bool Sound_GoesOn(i32 id) {
    const SoundEffect* const effect = effectOf(u32(id));
    return effect && effect->flags & GoesOn;
}

static u8 masterOf(u8 flags) { return flags & Speech ? Globals().voiceVolume : Globals().fxVolume; }

static VoiceParams paramsOf(const SoundSource& source, u32 word) {
    // The second byte of the word bends the pitch; 128 is the middle and leaves the pitch of the
    // source as it is.
    const u32 bend = word >> 8 & 255;
    return Sound_SourceParams(source, bend == 128 ? source.pitch : Sound_BendOctave(source.pitch, bend), word);
}
static SoundSource sourceOf(const SoundEffect& effect) { return {Sound_SampleAddress(effect.sample), effect.pitch, effect.volume, masterOf(effect.flags)}; }
static SoundSource sourceOf(const RacerVoiceSample& sample) { return {sample.address, sample.pitch, sample.volume, masterOf(sample.flags)}; }

// racerSlot is the slot plus 1, so 0 marks an ordinary effect from the archive. If no source is
// found, params keeps what the caller put there.
void Sound_EffectVoiceParams(const SoundVoice& voice, VoiceParams& params) {
    const u32 id = voice.id & IdMask, word = Sound_WordOf(voice);
    if (voice.racerSlot) {
        const RacerVoiceSample* const sample = RacerVoice_SampleFor(voice.racerSlot - 1, i32(id));
        if (sample) params = paramsOf(sourceOf(*sample), word);
    } else if (const SoundEffect* const effect = effectOf(id)) {
        params = paramsOf(sourceOf(*effect), word);
    }
}

static bool isEffect(const SoundVoice& voice, u32 id) { return voice.kind == EffectVoice && (voice.id & IdMask) == id; }

bool Sound_IsEffectPlaying(i32 id) {
    bool found = false;
    Sound_EachActiveVoice([&](const SoundVoice& voice) { found |= isEffect(voice, u32(id)); });
    return found;
}

// Goes from 65535 back to 1 and skips 0. So a handle is never 0, even for effect id 0, and can't
// be mistaken for a bare id.
static u16 Sound_NextSerial() {
    u16& serial = Sound_State().soundHandleSerial;
    return serial = serial == 0xFFFF ? 1 : u16(serial + 1);
}

namespace {
struct EffectStart {
    u32 id;
    i32 mode;
    u32 word;
    u8 flags, racerSlot;
    i16 life;
};
}  // namespace

static u32 startEffect(const SoundSource& source, const EffectStart& start) {
    // A sample that isn't loaded has address 0, and the effect doesn't start.
    if (!source.address || (start.mode == SoundOnce && Sound_IsEffectPlaying(i32(start.id)))) return 0;
    const u32 frame = u32(Globals().frameCounter);
    // The lock spans both the release and the allocation, since both change the voice lists.
    Sound_Lock();
    if (start.mode == SoundRetrigger)
        Sound_EachActiveVoice([&](SoundVoice& voice) {
            // The unsigned difference stays right even when the frame counter wraps around.
            if (isEffect(voice, start.id) && frame - voice.startFrame <= u32(frames(RetriggerFrames))) Sound_ReleaseVoice(&voice);
        });
    SoundVoice* const voice = Sound_AllocVoice(VoiceDirty::All, paramsOf(source, start.word));
    if (voice) {
        // Exempts the voice from the countdown of its life in Sound_Update.
        if (start.flags & GoesOn) voice->flags |= VoiceFlag::Sustained;
        voice->kind = EffectVoice;
        voice->racerSlot = start.racerSlot;
        Sound_SetWord(*voice, start.word);
        voice->life = start.life;
        // The serial number fills the upper half: id 5 with serial 2 gives 0x00020005. A handle
        // thus names one particular start of the effect.
        voice->id = start.id | u32(Sound_NextSerial()) << 16;
        voice->startFrame = frame;
    }
    Sound_Unlock();
    return voice ? voice->id : 0;
}

u32 Sound_PlayEffect(i32 id, i32 mode, u32 word) {
    const SoundEffect* const effect = effectOf(u32(id));
    return effect ? startEffect(sourceOf(*effect), {u32(id), mode, word, effect->flags, 0, effect->life}) : 0;
}
u32 Sound_PlayEffectDefault(i32 id, i32 mode) { return Sound_PlayEffect(id, mode, SoundWordDefault); }
u32 Sound_PlayEffectEcho(i32 id, i32 mode, i32 echo) { return Sound_PlayEffect(id, mode, SoundWordDefault | (echo ? SoundEcho : 0)); }

// Converts the life to what Sound_Update counts down: 150 becomes 60 * LifePerBlank, which lasts
// 60 updates. The cap keeps a long life from turning negative in 16 bits, which would end the
// voice at the first update.
static i16 lifeOf(const RacerVoiceSample& sample) { return i16(std::min(sample.life * LifePerBlank * 60 / 150, 0x7FFF)); }

// If the sound is off or the racer has no such sample, the handle stays untouched; if the effect
// merely fails to start, it becomes 0.
bool RacerVoice_Play(i32 slot, i32 which, i32 baseId, i32 mode, u32* handle) {
    const i32 id = baseId + (which ? Sound::VoiceB : Sound::VoiceA);
    const RacerVoiceSample* const sample = RacerVoice_SampleFor(slot, id);
    if (!Globals().soundEnabled || !sample) return false;
    const u32 started = startEffect(sourceOf(*sample), {u32(id), mode, SoundWordDefault, sample->flags, u8(slot + 1), lifeOf(*sample)});
    if (handle) *handle = started;
    return started;
}

int Sound_UpdateHandle(u32 handle, u32 word) {
    const SoundEffect* const effect = effectOf(handle & IdMask);
    if (!effect) return 0;
    // A temporary voice carries the handle and the racer slot, so that Sound_EffectVoiceParams
    // finds the same source as for the playing voice. If that voice has ended, the slot stays 0
    // and the archive's effect is used.
    SoundVoice changed{};
    changed.id = handle;
    Sound_EachActiveVoice([&](const SoundVoice& voice) {
        if (voice.kind == EffectVoice && voice.id == handle) changed.racerSlot = voice.racerSlot;
    });
    Sound_SetWord(changed, word);
    VoiceParams params{};
    Sound_EffectVoiceParams(changed, params);
    // The word is stored only if the voice still plays; later recalculations of its parameters
    // start from it.
    if (SoundVoice* const voice = Sound_UpdateVoiceParams(EffectVoice, handle, VoiceDirty::Sound, params)) Sound_SetWord(*voice, word);
    return 1;
}

void Sound_StopHandle(u32 handle) { Sound_StopVoiceOfKind(EffectVoice, handle); }
// The mask limits the comparison to the id, whatever the serial number.
void Sound_StopById(i32 id) { Sound_StopVoiceOfKind(EffectVoice, u32(id), IdMask); }
