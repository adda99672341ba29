// The songs: two may play at once, in two slots that share 24 tracks. Songs 1 and 2 of a bank are those of the mask weapons.
#pragma once
#include "core/types.h"

struct SequenceSlot;
struct SequenceTrack;
struct SongBankHeader;

struct SongLayers {  // which tracks belong to which layer: one byte of layer bits a track
    u32 trackCount;
    u8 tracks[24];
};
const SongLayers* Music_HubLayers();  // of the song of the hubs; bits 0-4: levels 25-29

// The song that the game wants to hear. It goes around until another one is wanted.
void Music_Play(i32 song, i32 tempoOffset, const SongLayers* layers, u32 layer);  // the same song goes on, in the new tempo
void Music_PlayRaceSong(i32 tempoOffset);                                         // every frame of a race: the mask weapons have songs
void Music_StopCurrent();
void Music_FadeOutCurrent();
inline constexpr i32 SongFadeStep = 8;               // of 255, at every vertical blank
void Music_SetQuietVolume(i32 step = SongFadeStep);  // below the voices
void Music_SetFullVolume();
void Music_SetHubLayer(i32 hubLevel);
i32 Music_GetCurrent();  // -1 none
void Music_ClearCurrent();
void Music_ResetState();

// Any song.
bool Music_StartSong(i32 song, i32 tempoOffset, const SongLayers* layers, u32 layer, bool loop);  // false also when two play
void Music_Stop(i32 song);
void Music_StopAll();
void Music_PauseSlots();
void Music_ResumeSlots();
void Music_SetTempo(i32 song, i32 tempoOffset);
void Music_SetSongVolume(i32 song, i32 target, i32 step);  // 0-255; by the step at every vertical blank
void Music_FadeOutSong(i32 song, i32 step);                // and stops it
void Music_SetTrackMask(i32 song, const SongLayers* layers, u32 layer);

void Sound_ApplyMusicVolume();
void Music_TickIfBound();  // once a vertical blank

// The bank.
void Music_BindSequenceTables(SongBankHeader* bank);
void Music_UnbindSongBank();
int Music_BeginSongBankLoad(i32 bank);
void Music_ClearTracks();  // at the start of the sound engine
