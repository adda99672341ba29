// The game's sound effects. A sound that plays has a handle: its id in the lower half, never 0 as a whole, so that 0 means silence.
// How it sounds is one word: echo << 24 | volume << 16 | pitch << 8 | balance; 128 is the natural pitch and the centre.
#pragma once
#include "core/ids/sound.h"
#include "core/types.h"

struct FadeLoop;
struct Driver;

constexpr u32 Sound_Word(i32 volume, i32 pitch = 128, i32 balance = 128, bool echo = false) {
    return u32(echo) << 24 | u32(volume) << 16 | u32(pitch) << 8 | u32(balance);
}

enum SoundMode : int {
    SoundPlain,
    SoundRetrigger,  // ends the same sound when it began less than ten frames ago
    SoundOnce        // not while the same sound plays
};
u32 Sound_PlayEffect(i32 id, i32 mode, u32 word);  // the handle; 0 when it cannot play or all voices are taken
u32 Sound_PlayEffectDefault(i32 id, i32 mode);
u32 Sound_PlayEffectEcho(i32 id, i32 mode, i32 echo);
void Sound_StopHandle(u32 handle);
void Sound_StopById(i32 id);  // the first that plays
bool Sound_IsEffectPlaying(i32 id);
int Sound_UpdateHandle(u32 handle, u32 word);  // 1 also when it has ended, 0 when there is no such sound

// Loops. The caller keeps the handle and calls every frame; id -1 stops.
void Sound_StopHandleSlot(u32* slot);
void Sound_UpdateLoop(u32* slot, i32 id, u32 word);
void Sound_UpdateVolumeLoop(u32* slot, i32 id, i32 volume);
void Sound_FadeLoop(FadeLoop* loop, i32 id, i32 target, i32 step);
i32 Sound_VolumeAt(i32 distance);                                // full up to 300, 0 from 6000
void Sound_UpdateDistanceLoop(u32* slot, i32 id, i32 distance);  // as loud as that
void Sound_UpdateDistanceLoop152(i32 distance);
void Sound_RandomIntervalEffect(i32* countdown, i32 id, i32 base, i32 spread, i32 volume);

// Volumes, 0-255.
enum SoundChannel : int { EffectChannel, MusicChannel, VoiceChannel };
void Sound_SetChannelVolume(i32 channel, i32 value);
i32 Sound_GetChannelVolume(i32 channel);
void Sound_ApplyFxVolume();
void Sound_ApplyVoiceVolume();
void Sound_SetStereo(i32 stereo);
i32 Sound_GetStereo();
void Sound_SaveVolumes();            // that the next functions start from
void Sound_DuckVolumes(i32 factor);  // 0 as saved, 4096 only voices and a little music
void Sound_RestoreVolumes();
i32 Sound_ChosenVolume(i32 channel);  // by the player, however quiet a voice or a fade has made the channel
void Sound_ChooseVolume(i32 channel, i32 value);
void Sound_ApplySettings();       // of g_soundSettings
void Sound_ApplyOptionVolumes();  // of the saved game, then of the settings; the first call only
void Sound_BeginFxFadeOut();
void Sound_EndFxFadeOut();
struct SoundSettings {  // from the player's settings file; -1 leaves it to the saved game
    int fxVolume = -1, musicVolume = -1, voiceVolume = -1, stereo = -1;
};
extern SoundSettings g_soundSettings;

// All of it.
void Sound_SetPaused(bool on);
void Sound_PauseAll();
void Sound_ResumeAll();
void Sound_StopVoices(i32 stopMenu, i32 spareKind, i32 kind);  // all but that kind when spareKind is set; menu sounds only with stopMenu
void Sound_StopAllEx(void* forgetPaused, i32 stopMusic, i32 stopMenu);

int Sound_StartUp(const char* archive);  // once; 0 when the archive is missing or it has run before
void Sound_Init();                       // silence, and every voice free
void Sound_Update();                     // once a vertical blank, while soundLock is 0
void Sound_Lock();                       // keeps Sound_Update out while lists change; nests
void Sound_Unlock();
void Sound_ApplyReverbPreset(u32 preset);                         // of the game's five; above 4 off
void Sound_ApplyVenueReverb(i32 level, bool byArena, u32 arena);  // the preset of a level, or the one chosen for a battle arena
