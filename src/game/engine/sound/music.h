// The songs, of which two may play together.
#pragma once
#include "core/types.h"

struct SequenceSlot;
struct SequenceTrack;
struct SongBankHeader;

struct SongLayers {  // which layers of a song contain each track: a bit for each layer
    u32 trackCount;
    u8 tracks[24];
};
const SongLayers* Music_HubLayers();  // layers of the song that the hubs share; bits 0 to 4: levels 25 to 29

// The current song, which repeats until it is stopped or replaced.
void Music_Play(i32 song, i32 tempoOffset, const SongLayers* layers, u32 layer);  // if the song plays already, it goes on with the new tempo
void Music_PlayRaceSong(i32 tempoOffset);  // call in every frame in which a race's song should play; a player's mask changes the song
void Music_StopCurrent();
void Music_FadeOutCurrent();
inline constexpr i32 SongFadeStep = 8;               // change of volume (0-255) at every vertical blank
void Music_SetQuietVolume(i32 step = SongFadeStep);  // quiet enough for a streamed track to be heard
void Music_SetFullVolume();
void Music_SetHubLayer(i32 hubLevel);
i32 Music_GetCurrent();  // number in the song bank; -1: none
void Music_ClearCurrent();
void Music_ResetState();

// The functions below also work on songs other than the current one. `Music_StartSong` returns false if two songs play already, or if no such song is loaded.
bool Music_StartSong(i32 song, i32 tempoOffset, const SongLayers* layers, u32 layer, bool loop);
void Music_Stop(i32 song);
void Music_StopAll();
void Music_PauseSlots();
void Music_ResumeSlots();
void Music_SetTempo(i32 song, i32 tempoOffset);
void Music_SetSongVolume(i32 song, i32 target, i32 step);  // target: 0-255; step: change at every vertical blank
void Music_FadeOutSong(i32 song, i32 step);                // step: change at every vertical blank; the song stops at volume 0
void Music_SetTrackMask(i32 song, const SongLayers* layers, u32 layer);

void Sound_ApplyMusicVolume();
void Music_TickIfBound();  // call at every vertical blank

// The songs in memory. `Music_BeginSongBankLoad` chooses a song bank of the archive, and `Music_LoadSequenceStep` (sound_load.h) reads it.
// `Music_BindSequenceTables` selects the bank in memory from which songs are played.
void Music_BindSequenceTables(SongBankHeader* bank);
void Music_UnbindSongBank();
int Music_BeginSongBankLoad(i32 bank);
void Music_ClearTracks();
