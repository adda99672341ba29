// Sound effects, and what concerns all sounds, such as volumes, pauses and echo.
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
    SoundRetrigger,  // if the same sound began in the last 0.3 seconds, the older one ends
    SoundOnce        // does nothing while the same sound plays
};
u32 Sound_PlayEffect(i32 id, i32 mode, u32 word);  // returns a handle, whose lower half is the id; 0: no sound starts
u32 Sound_PlayEffectDefault(i32 id, i32 mode);
u32 Sound_PlayEffectEcho(i32 id, i32 mode, i32 echo);
void Sound_StopHandle(u32 handle);
void Sound_StopById(i32 id);  // if several sounds have this id, only the oldest stops
bool Sound_IsEffectPlaying(i32 id);
bool Sound_GoesOn(i32 id);  // false: the disc lacks the effect, or the effect ends by itself
// returns 0 if no sound archive is loaded or the archive lacks the effect, and 1 even if the effect has ended
int Sound_UpdateHandle(u32 handle, u32 word);

// slot: the caller's variable for the sound's handle.
void Sound_StopHandleSlot(u32* slot);
void Sound_UpdateLoop(u32* slot, i32 id, u32 word);  // starts or changes the loop; id -1: stops the loop
void Sound_FadeOutLoop(u32* slot);  // call in each frame; ends the loop within half a second, and `Sound_UpdateLoop` can take it up again until then
void Sound_UpdateVolumeLoop(u32* slot, i32 id, i32 volume);
void Sound_FadeLoop(FadeLoop* loop, i32 id, i32 target, i32 step);
i32 Sound_VolumeAt(i32 distance);                                // 255 up to 300 world units, 0 from 6000 on
void Sound_UpdateDistanceLoop(u32* slot, i32 id, i32 distance);  // call in every frame; the loop is as loud as `Sound_VolumeAt` says
void Sound_UpdateDistanceLoop152(i32 distance);
void Sound_RandomIntervalEffect(i32* countdown, i32 id, i32 base, i32 spread, i32 volume);

// Kinds of sound, for which the player sets volumes (0-255).
enum SoundChannel : int { EffectChannel, MusicChannel, VoiceChannel };
void Sound_SetChannelVolume(i32 channel, i32 value);
i32 Sound_GetChannelVolume(i32 channel);
void Sound_ApplyFxVolume();
void Sound_ApplyVoiceVolume();
void Sound_SetStereo(i32 stereo);
i32 Sound_GetStereo();
void Sound_SaveVolumes();            // keeps the player's volumes, so that others can be set until `Sound_RestoreVolumes`
void Sound_DuckVolumes(i32 factor);  // factor: from 0 (the saved volumes) to 4096 (effects silent, music quiet, speech at full volume)
void Sound_RestoreVolumes();
i32 Sound_ChosenVolume(i32 channel);  // volume that the player has chosen, even while a hint or a fade changes the channel
void Sound_ChooseVolume(i32 channel, i32 value);
void Sound_ApplySettings();  // sets the volumes and stereo that the player's settings file contains
// takes the volumes and stereo of the saved game, except for those that the settings file contains; only the first call does anything
void Sound_ApplyOptionVolumes();
void Sound_BeginFxFadeOut();
void Sound_EndFxFadeOut();
struct SoundSettings {  // from the player's settings file; -1: the saved game decides
    int fxVolume = -1, musicVolume = -1, voiceVolume = -1, stereo = -1;
};
extern SoundSettings g_soundSettings;

// A pause interrupts effects, engines and songs, which go on afterwards. A streamed track doesn't come back.
void Sound_SetPaused(bool on);
void Sound_PauseAll();
void Sound_ResumeAll();
void Sound_StopVoices(i32 stopMenu, i32 spareKind, i32 kind);  // spareKind 1: voices of `kind` (VoiceKind) go on; stopMenu 0: menu sounds go on
void Sound_StopAllEx(void* forgetPaused, i32 stopMusic, i32 stopMenu);

int Sound_StartUp(const char* archive);  // 0: the archive can't be used, or the engine has been started before
void Sound_Init();                       // frees all voices, sample banks and song tracks; called by `Sound_StartUp`
void Sound_Update();                     // call at every vertical blank while GameGlobals::soundLock is 0
void Sound_Lock();                       // keeps `Sound_Update` from running while the lists of voices change; calls may nest
void Sound_Unlock();
void Sound_ApplyReverbPreset(u32 preset);                         // preset: 0 to 4; higher numbers turn the echo off
void Sound_ApplyVenueReverb(i32 level, bool byArena, u32 arena);  // byArena: uses the preset of the arena, not that of the level
