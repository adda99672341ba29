// The inside of the music player: slots for songs, and tracks with notes.
#pragma once
#include "game/engine/game_globals.h"
#include "game/engine/sound/sound_state.h"

namespace SlotFlag {
enum : u8 { Playing = 1, Paused = 2, StopsWhenFaded = 4 };
}
namespace TrackFlag {
// JumpsBack: the track begins anew; Silent: the track's layer isn't heard
enum : u8 { Active = 1, Loops = 2, Drums = 4, JumpsBack = 8, Silent = 16 };
}  // namespace TrackFlag
// LoudestSongVolume: for the songs of the mask weapons
inline constexpr i32 LoudestSongVolume = 255, SongVolume = 190;

bool Music_IsBound();
const u8* Music_SongAt(i32 song);           // null: no such song is loaded
SongHeader Music_HeaderOf(const u8* song);  // returns a copy, since a song may lie at an odd address
bool Music_IsDrumTrack(const u8* song, u32 number);
void Music_StartSongInSlot(SequenceSlot& slot, i32 song, i32 tempoOffset, const struct SongLayers* layers, u32 layer, bool loop);
void Music_StopSlot(SequenceSlot& slot);
void Music_StopTrack(SequenceTrack& track);
void Music_FadeTrack(SequenceTrack& track, bool audible);
void Music_SlotSetTempo(SequenceSlot& slot, i32 tempoOffset);
void Music_Tick();
u32 Music_TicksPerUpdate(i32 ticksPerBeat, i32 tempo, i32 updatesPerSecond);  // returns 65536ths of a tick; tempo: beats in a minute
void Music_SongEnded();                                                       // forgets the current song; called when a song has faded out and stopped

void Music_NoteOn(SequenceTrack& track, u8 note, u8 velocity);
void Music_NoteOff(const SequenceTrack& track, u8 note);
void Music_UpdateTrackVolumes(const SequenceTrack& track);  // passes the track's volume and balance on to the notes that sound now
void Music_UpdateTrackPitches(const SequenceTrack& track);
void Music_UpdateTrackEcho(const SequenceTrack& track, u8 echo);
u16 Music_NotePitch(u16 basePitch, i32 note, i32 bend);
