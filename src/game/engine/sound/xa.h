// Streamed music, hints and voice lines, and reactions of the sound to events of the game.
#pragma once
#include "core/types.h"

struct VoiceLine;

// replaces the current track; the new track may begin some frames later. False: the track can't play
bool Xa_PlayTrack(i32 category, i32 index);
void Xa_FadeOut();
void Xa_Stop();
void Xa_FinishReading();  // waits for a track that is still being read; call when a recording begins
void Xa_UpdateStream();   // call once a frame
void Xa_OnStateRestored();
i32 Xa_OutputPosition();                      // position in the track, in units of 256 audio frames (44,100 a second)
i32 Xa_TrackLength(i32 category, i32 index);  // in sectors, 150 a second; 0: unknown track
bool Xa_BeginSectorStream(u32 channel, i16 left, i16 right);

void Xa_Speak(i32 category, i32 track);  // the next voice line waits until a second after the track's end
void Xa_PlayVoiceLine(const VoiceLine* line);
i32 Xa_VoiceRow(i32 kind);      // kind: ids::VoiceLine; returns a row of the speaker's tracks
void Xa_HandleEvent(i32 kind);  // changes the music or the voice lines for an event of the game; kind: ids::AudioEvent
