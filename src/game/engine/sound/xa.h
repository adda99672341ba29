// Streamed music, hints and voice lines. One track plays at a time; its name is a category (ids::XaCategory) and an index.
#pragma once
#include "core/types.h"

struct VoiceLine;

bool Xa_PlayTrack(i32 category, i32 index);  // replaces the current track; false: the current track goes on
void Xa_FadeOut();
void Xa_Stop();
void Xa_FinishReading();  // waits for the drive, so that a recorded run begins with a track that plays and not with one that is being read
void Xa_UpdateStream();   // once a frame; handles voice meter, fade and end
void Xa_OnStateRestored();
i32 Xa_OutputPosition();                      // in units of 256 output frames
i32 Xa_TrackLength(i32 category, i32 index);  // 0 if it isn't known
bool Xa_BeginSectorStream(u32 channel, i16 left, i16 right);

void Xa_Speak(i32 category, i32 track);        // the next voice line waits until this one is over, and a little longer
void Xa_PlayVoiceLine(const VoiceLine* line);  // chooses one of the speaker's lines of that kind
i32 Xa_VoiceRow(i32 kind);                     // row for this kind of line in a speaker's table
void Xa_HandleEvent(i32 kind);                 // ids::AudioEvent
