// Streamed music, hints and voice lines. One track plays at a time; its name is a category (ids::XaCategory) and an index.
#pragma once
#include "core/types.h"

struct VoiceLine;

// replaces the current track; the new one may begin some frames later, since a job reads the track first. False: the track can't play
bool Xa_PlayTrack(i32 category, i32 index);
void Xa_FadeOut();
void Xa_Stop();
void Xa_FinishReading();  // if a track is still being read: waits for it and starts it, since a recording mustn't begin before that
void Xa_UpdateStream();   // once a frame; handles the track's start, volume meter, fade and end
void Xa_OnStateRestored();
i32 Xa_OutputPosition();                      // position in the track, in units of 256 audio frames (44,100 a second)
i32 Xa_TrackLength(i32 category, i32 index);  // in sectors of the stream file, 150 a second; 0 if the track isn't known
bool Xa_BeginSectorStream(u32 channel, i16 left, i16 right);

void Xa_Speak(i32 category, i32 track);        // plays the track; the next voice line waits until a second after its end
void Xa_PlayVoiceLine(const VoiceLine* line);  // plays one of the tracks that the speaker, `line->character`, has for `line->kind`
i32 Xa_VoiceRow(i32 kind);                     // kind: ids::VoiceLine; returns the number of the group of tracks that each speaker has for this kind
void Xa_HandleEvent(i32 kind);                 // changes the music or the voice lines for an event of the game; kind: ids::AudioEvent
