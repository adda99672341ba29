// Streamed music, hints and voice lines of the game: one track at a time, named by category and index (ids::XaCategory).
#pragma once
#include "core/types.h"

struct VoiceLine;

bool Xa_PlayTrack(i32 category, i32 index);  // in place of what plays; false: it goes on
void Xa_FadeOut();
void Xa_Stop();
void Xa_FinishReading();  // a recorded run begins with what plays, not with what is being read
void Xa_UpdateStream();   // once a frame: voice meter, fade, end
void Xa_OnStateRestored();
i32 Xa_OutputPosition();                      // units of 256 output frames
i32 Xa_TrackLength(i32 category, i32 index);  // 0 unknown
bool Xa_BeginSectorStream(u32 channel, i16 left, i16 right);

void Xa_PlayVoiceLine(const VoiceLine* line);  // one of the speaker's lines of that kind
i32 Xa_VoiceRow(i32 kind);                     // what a line of this kind is about: its row in the table of a speaker
void Xa_HandleEvent(i32 kind);                 // ids::AudioEvent
