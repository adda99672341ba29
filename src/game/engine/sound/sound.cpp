// What concerns all sounds, such as the start of the sound engine, volumes, pauses and echo.
#include "game/engine/sound/sound.h"

#include "core/log.h"
#include "game/engine/cards/progress.h"
#include "game/engine/sound/kart_sound.h"
#include "game/engine/sound/music.h"
#include "game/engine/sound/sound_bank.h"
#include "game/engine/sound/sound_load.h"
#include "game/engine/sound/sound_voice.h"
#include "game/engine/sound/xa.h"
#include "psx/spu/spu.h"
#include "psx/spu/spu_state.h"

#include <algorithm>
#include <utility>

SoundSettings g_soundSettings;

// The count allows nested locks. Unlocking stops at 0, so an unlock left over after Sound_Init has
// zeroed the count can't make it negative. Sound_Update doesn't test the count itself; its caller
// must.
void Sound_Lock() { ++Globals().soundLock; }
void Sound_Unlock() { Globals().soundLock = std::max(Globals().soundLock - 1, 0); }

// Both lists are emptied before all voices go into the free one, so no voice can end up in two
// lists.
static void resetVoices() {
    GameGlobals& g = Globals();
    SoundEngineState& s = Sound_State();
    List_Clear(g.activeVoices);
    List_Clear(s.freeVoices);
    List_PushItems(s.freeVoices, s.voices, sizeof(SoundVoice), SpuVoiceCount);
    Spu_ClearVoices();
    for (u8 i = 0; i < SpuVoiceCount; ++i) {
        s.voices[i].envelope[0] = u16(PlainEnvelope);
        s.voices[i].envelope[1] = u16(PlainEnvelope >> 16);
        // The index ties a list entry to its place in voiceDirty and pending, so it has to stay
        // with the entry when other fields are copied.
        s.voices[i].voiceIndex = i;
        s.voices[i].flags = 0;
        g.voiceDirty[i] = 0;
    }
}

void Sound_Init() {
    constexpr u32 FirstRandom = 0x2545F491;  // from 0, the first ten random numbers would end with the same bits
    Globals().soundRandom = FirstRandom;
    Globals().soundLock = 0;
    Globals().pausedVoiceCount = 0;
    SoundBank_ResetStack();
    Sound_ResetEngineMix();
    resetVoices();
    Music_ClearTracks();
}

// A missing device doesn't stop the start-up; the static flag limits the message to one per run.
static void openDevice() {
    static bool warned;
    if (Spu_Init() || warned) return;
    warned = true;
    NativeLog_PrintError("[VEK Audio] No audio device could be opened. The game will continue without sound.\n");
}

// soundEnabled is set before the archive is read, so it doesn't prove that the tables exist. Code
// that needs them also tests archiveHeader.
int Sound_StartUp(const char* archive) {
    GameGlobals& g = Globals();
    if (g.soundEnabled) return 0;
    g.fxVolume = 215;
    g.musicVolume = 175;
    g.voiceVolume = 255;
    g.stereo = 1;
    g.soundEnabled = 1;
    g.soundArchiveMagic = ids::SoundArchiveMagic;
    Sound_State().ambientRequest = Sound_State().ambientKind = 0;
    Sound_State().fxFading = 0;
    Sound_State().songBankLoadState = 3;
    openDevice();
    Spu_SetMainVolume(SpuFullVolume, SpuFullVolume);
    Sound_ApplyReverbPreset(5);
    Spu_SetCdReverb(false);
    Spu_SetCdMix(true);
    Spu_SetCdVolume(0, 0);
    Sound_Init();
    Music_ResetState();
    VoiceLine_Init();
    return Sound_LoadArchiveHeader(archive);
}

// Lowers the effects by 2 per call, so a fade from 215 reaches 0 after 108 calls. It then holds
// them at 0 until Sound_EndFxFadeOut.
static void stepFxFade() {
    if (!Sound_State().fxFading) return;
    Sound_State().fxFadeLevel = i16(std::max(Sound_State().fxFadeLevel - 2, 0));
    Sound_SetChannelVolume(EffectChannel, Sound_State().fxFadeLevel);
}

void Sound_Update() {
    if (Globals().soundEnabled) {
        stepFxFade();
        Sound_EachActiveVoice([](SoundVoice& voice) {
            // Sustained voices have no countdown and play until something stops them.
            if (voice.flags & VoiceFlag::Sustained) return;
            voice.life = i16(voice.life - LifePerBlank);
            if (voice.life <= 0) Sound_ReleaseVoice(&voice);
        });
        Music_TickIfBound();
    }
    // Comes last so that it also covers what the fade, the expired voices and the music changed in
    // this call. It runs even with the sound off.
    Sound_FlushVoiceChanges();
}

void Sound_BeginFxFadeOut() {
    GameGlobals& g = Globals();
    // Must come before fxFading is set. If a fade is already running, Sound_ChosenVolume returns
    // fxFadeSaved, so a second call keeps the player's volume instead of the faded one.
    Sound_State().fxFadeSaved = i16(Sound_ChosenVolume(EffectChannel));
    Sound_State().fxFadeLevel = g.fxVolume;
    Sound_State().fxFading = 1;
}
void Sound_EndFxFadeOut() {
    if (!Sound_State().fxFading) return;
    Sound_State().fxFading = 0;
    Sound_SetChannelVolume(EffectChannel, Sound_State().fxFadeSaved);
}

void Sound_ApplyFxVolume() {
    Sound_EachActiveVoice([](const SoundVoice& voice) {
        if (voice.kind != MusicVoice) Sound_RefreshVolume(voice);
    });
}
// Speech has no voice kind of its own: it plays as EffectVoice and differs only by a flag of the
// effect, so all effect voices are refreshed.
void Sound_ApplyVoiceVolume() {
    Sound_EachActiveVoice([](const SoundVoice& voice) {
        if (voice.kind == EffectVoice) Sound_RefreshVolume(voice);
    });
}

// The order must match SoundChannel and the Apply table in Sound_SetChannelVolume. Other channel
// numbers give null.
static u8* volumeOf(i32 channel) {
    GameGlobals& g = Globals();
    u8* const all[] = {&g.fxVolume, &g.musicVolume, &g.voiceVolume};
    return channel >= 0 && channel < 3 ? all[channel] : nullptr;
}

void Sound_SetChannelVolume(i32 channel, i32 value) {
    static void (*const Apply[])() = {Sound_ApplyFxVolume, Sound_ApplyMusicVolume, Sound_ApplyVoiceVolume};
    u8* const volume = volumeOf(channel);
    // The value is cut to 8 bits, not clamped: 256 would become 0. An unchanged volume returns
    // early and spares the pass over the voices.
    if (!volume || *volume == u8(value)) return;
    *volume = u8(value);
    Apply[channel]();
}
i32 Sound_GetChannelVolume(i32 channel) { return volumeOf(channel) ? *volumeOf(channel) : 0; }

i32 Sound_GetStereo() { return Globals().stereo; }
void Sound_SetStereo(i32 stereo) { Globals().stereo = u8(stereo); }

void Sound_SaveVolumes() {
    for (int i = 0; i < 3; ++i) Sound_State().duckedVolumes[i] = u8(Sound_ChosenVolume(i));
    // Set only after the loop, because Sound_ChosenVolume would otherwise return the old contents
    // of duckedVolumes. If the volumes are ducked already, the loop just copies the saved values
    // onto themselves.
    Sound_State().isDucked = 1;
}
// Needs Sound_SaveVolumes first. Each call starts from the saved volumes, so repeated calls don't
// add up. With music saved at 175 and factor 2048, (40 - 175) * 2048 >> 12 is -68, which gives
// 107.
void Sound_DuckVolumes(i32 factor) {
    static constexpr i32 Targets[] = {0, 40, 255};
    for (int i = 0; i < 3; ++i) {
        const i32 saved = Sound_State().duckedVolumes[i];
        Sound_SetChannelVolume(i, saved + ((Targets[i] - saved) * (factor & 0xFFFFFF) >> 12));
    }
}

void Sound_RestoreVolumes() {
    SoundEngineState& s = Sound_State();
    // Without saved volumes nothing happens, so an extra call can't bring back old ones.
    if (!std::exchange(s.isDucked, 0)) return;
    for (int i = 0; i < 3; ++i) Sound_SetChannelVolume(i, s.duckedVolumes[i]);
}

// For effects, a fade takes precedence over ducking, since fxFadeSaved is what the end of the fade
// restores.
i32 Sound_ChosenVolume(i32 channel) {
    const SoundEngineState& s = Sound_State();
    if (channel == EffectChannel && s.fxFading) return s.fxFadeSaved;
    return s.isDucked && volumeOf(channel) ? s.duckedVolumes[channel] : Sound_GetChannelVolume(channel);
}
// Stores the value where Sound_ChosenVolume reads it. During a fade or ducking, it is therefore
// heard only once the volumes are restored.
void Sound_ChooseVolume(i32 channel, i32 value) {
    SoundEngineState& s = Sound_State();
    if (channel == EffectChannel && s.fxFading)
        s.fxFadeSaved = i16(value);
    else if (s.isDucked && volumeOf(channel))
        s.duckedVolumes[channel] = u8(value);
    else
        Sound_SetChannelVolume(channel, value);
}

void Sound_ApplySettings() {
    const int volumes[] = {g_soundSettings.fxVolume, g_soundSettings.musicVolume, g_soundSettings.voiceVolume};
    // The index serves as the channel, so the array must follow the order of SoundChannel.
    for (int channel = 0; channel < 3; ++channel)
        if (volumes[channel] >= 0) Sound_ChooseVolume(channel, volumes[channel]);
    if (g_soundSettings.stereo >= 0) Sound_SetStereo(g_soundSettings.stereo);
}

void Sound_ApplyOptionVolumes() {
    if (Sound_State().optionsApplied) return;
    Sound_State().optionsApplied = 1;
    const SaveOptions& saved = Progress_Records().options;
    Sound_ChooseVolume(EffectChannel, saved.fxVolume);
    Sound_ChooseVolume(MusicChannel, saved.musicVolume);
    Sound_ChooseVolume(VoiceChannel, saved.voiceVolume);
    Sound_SetStereo(saved.stereo);
    // Runs last so that the settings file overrides the saved game.
    Sound_ApplySettings();
}

// Relies on the menu sounds having the lowest ids, up to MenuRefuse. The mask removes the serial
// number from the handle.
static bool isMenuSound(const SoundVoice& voice) { return voice.kind == EffectVoice && (voice.id & 0xFFFF) <= ids::Sound::MenuRefuse; }

void Sound_StopVoices(i32 stopMenu, i32 spareKind, i32 kind) {
    Sound_Lock();
    Sound_EachActiveVoice([=](SoundVoice& voice) {
        if ((spareKind && voice.kind == kind) || (!stopMenu && isMenuSound(voice))) return;
        Sound_ReleaseVoice(&voice);
    });
    Sound_Unlock();
}

// forgetPaused is only tested for null. Without stopMusic, the song voices are spared; with
// forgetPaused, a later Sound_ResumeAll has no voices to bring back.
void Sound_StopAllEx(void* forgetPaused, i32 stopMusic, i32 stopMenu) {
    if (stopMusic) Music_StopAll();
    Sound_StopVoices(stopMenu, !stopMusic, MusicVoice);
    if (forgetPaused) Globals().pausedVoiceCount = 0;
}

void Sound_PauseAll() {
    GameGlobals& g = Globals();
    Xa_FadeOut();
    // Saved voices from an earlier pause are still waiting, and a second pass would append to
    // them.
    if (g.pausedVoiceCount) return;
    Music_PauseSlots();
    Sound_Lock();
    Sound_EachActiveVoice([&](SoundVoice& voice) {
        // The copy must be made before the release, which gives the voice up for reuse.
        Sound_State().savedVoices[g.pausedVoiceCount++] = voice;
        Sound_ReleaseVoice(&voice);
    });
    Sound_Unlock();
}

static void resumeVoice(const SoundVoice& saved) {
    SoundEngineState& s = Sound_State();
    SoundVoice* const voice = Sound_AllocVoice(VoiceDirty::All, {});
    if (!voice) return;
    // The new voice may be another one than before the pause. Its links and index must survive the
    // copy, or the voice lists would break. The id comes from the saved voice, so handles that
    // callers hold stay valid.
    const SoundVoice place = *voice;
    *voice = saved;
    voice->next = place.next, voice->prev = place.prev, voice->voiceIndex = place.voiceIndex;
    Sound_RebuildVoiceParams(*voice, s.pending[voice->voiceIndex]);
}

void Sound_ResumeAll() {
    GameGlobals& g = Globals();
    Sound_Lock();
    for (i32 i = 0; i < g.pausedVoiceCount; ++i) resumeVoice(Sound_State().savedVoices[i]);
    Sound_Unlock();
    Music_ResumeSlots();  // a pause stops songs even if no voice sounds when the pause begins
    // Lets the next Sound_PauseAll save voices again.
    g.pausedVoiceCount = 0;
}

void Sound_SetPaused(bool on) {
    i32& paused = Globals().soundPaused;
    if (on == (paused != 0)) return;
    if (on) {
        // Ended before the pause saves the voices, so that it doesn't sound again on resuming.
        Sound_StopById(ids::Sound::MenuChoose);
        Sound_PauseAll();
    } else {
        // Ends what began during the pause, menu sounds included, which frees voices for the saved
        // ones.
        Sound_StopVoices(1, 1, MusicVoice);
        Sound_ResumeAll();
    }
    paused = on;
}

void Sound_ApplyReverbPreset(u32 preset) {
    // Off is also the number of presets, so every lower number is a valid index.
    static constexpr u32 Off = 5, Clear = SpuReverbSettings::ClearWork;
    static constexpr struct {
        u32 mode;
        i16 depth;
    } Presets[Off] = {{Clear | 9, 11775}, {Clear | 1, 20479}, {Clear | 3, 14335}, {Clear | 3, 14335}, {Clear | 2, 14335}};
    u16& current = Sound_State().reverbPreset;
    preset = std::min(preset, Off);
    if (preset == current) return;
    current = u16(preset);
    Spu_SetReverbEnabled(preset != Off);
    // The depth stays 0 while the mode changes, and the new depth is set only afterwards.
    Spu_SetReverbDepth(0, 0);
    if (preset == Off) return;
    const SpuReverbSettings mode{ReverbMode, Presets[preset].mode, {}, 0, 0};
    Spu_SetReverbSettings(&mode);
    Spu_SetReverbDepth(Presets[preset].depth, Presets[preset].depth);
}

void Sound_ApplyVenueReverb(i32 level, bool byArena, u32 arena) {
    static constexpr u8 Others = 4, OfLevel[] = {2, 1, 0, 1, 1, 1, 3, 0, 3, 1, 1, 1, 4, 3, 4, 4, 1, 1};
    const auto& ofArena = Globals().arenaReverb;
    if (!Globals().soundEnabled || (byArena && arena >= std::size(ofArena))) return;
    // A negative level becomes a huge unsigned number and gets Others, like any level from 18 on.
    // Level 6, for example, gets preset 3.
    Sound_ApplyReverbPreset(byArena ? ofArena[arena] : u32(level) < std::size(OfLevel) ? OfLevel[level] : Others);
}
