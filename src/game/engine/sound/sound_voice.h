// The 24 voices that effects, engines and notes share.
#pragma once
#include "game/engine/game_globals.h"
#include "game/engine/sound/sound_state.h"

enum VoiceKind : u8 { EngineVoice, EffectVoice, MusicVoice };
namespace VoiceFlag {
enum : u8 { Used = 1, Sustained = 4, Engine = 5, Music = 15 };
}
namespace VoiceDirty {  // bits of GameGlobals::voiceDirty: values that the sound processor still has to get
enum : u32 { KeyOff = 1, KeyOn = 2, Address = 4, Envelope = 8, Pitch = 0x10, Echo = 0x20, Volume = 0x40, Sound = Pitch | Echo | Volume, All = 0x7C };
}
inline constexpr u32 PlainEnvelope = 0x1FC280FF;
inline constexpr i32 FullVoiceVolume = 0x3FFF;
inline constexpr i32 LifePerBlank = 5;  // taken off SoundVoice::life at every vertical blank

SoundVoice* Sound_AllocVoice(u32 dirty, const VoiceParams& params);  // null if all voices are taken
void Sound_ReleaseVoice(SoundVoice* voice);
// dirty: VoiceDirty bits of the values to change; null: no voice has this kind and id
SoundVoice* Sound_UpdateVoiceParams(u8 kind, u32 id, u32 dirty, const VoiceParams& params);
void Sound_StopVoiceOfKind(u8 kind, u32 value, u32 mask = ~0u);  // stops the first voice of this kind for which `id & mask` is `value`
void Sound_FlushVoiceChanges();

template <class F> void Sound_EachActiveVoice(F&& visit) {  // `visit` may release the voice
    for (ListNode *node = Globals().activeVoices.first, *next; node; node = next) {
        next = node->next;
        visit(*reinterpret_cast<SoundVoice*>(node));
    }
}

struct SoundSource {  // a sample with the values that the archive or a racer's package gives it
    u32 address;      // 0: not in the sound memory
    u16 pitch;
    u8 volume, master;  // master: present volume of all effects, or of all speech
};
VoiceParams Sound_SourceParams(const SoundSource& source, u16 pitch, u32 word);
void Sound_PanVolume(VoiceParams& params, i32 volume, i32 balance);
u16 Sound_BendOctave(u16 pitch, u32 bend);      // at most one octave up or down; 128: unchanged
u16 Sound_BendTwoOctaves(u16 pitch, u32 bend);  // at most two octaves up or down; 128: unchanged
u32 Sound_SampleAddress(u32 sample);            // place in the sound memory, in bytes; 0: not loaded
void Sound_RebuildVoiceParams(const SoundVoice& voice, VoiceParams& params);
void Sound_RefreshVolume(const SoundVoice& voice);  // call after a channel's volume has changed

void Sound_SetWord(SoundVoice& voice, u32 word);
inline u32 Sound_WordOf(const SoundVoice& v) { return u32(v.echo) << 24 | u32(v.volume) << 16 | u32(v.pitchByte) << 8 | v.balance; }

// Call `Sound_RebuildVoiceParams`, which chooses the right one of these functions.
void Sound_EffectVoiceParams(const SoundVoice& voice, VoiceParams& params);
void Sound_EngineVoiceParams(const SoundVoice& voice, VoiceParams& params);
void Music_VoiceParams(const SoundVoice& voice, VoiceParams& params);
