// For developers: records the sound, and logs writes to the sound memory and voices that play the wrong part of it.
#pragma once
#include "core/types.h"

struct AudioFrame;

void SpuAudit_Open();
void SpuAudit_NextFrame();
void SpuAudit_NoteWrite(u32 address, u32 size);
void SpuAudit_NoteKeyOn(int voice);   // call before a voice's first block is read
void SpuAudit_CheckVoice(int voice);  // call before each further block is read
void SpuAudit_ForgetMemory();
void SpuAudit_ForgetVoices();
void SpuAudit_KeepSound(const i16* frames, int count);
// Writes the last 20 seconds of sound and the end of the log into `folder`. Takes the audio lock.
void SpuAudit_DumpFrame(const char* folder, int frame);

void Dev_CaptureAudio(const AudioFrame* frames, int count);  // does nothing without the variable `VEK_DEV_AUDIO`, which names the file
