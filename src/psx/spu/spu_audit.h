// For developers: records the sound, and logs writes to the sound memory and voices that play the wrong part of it. VEK_DEV_SPU_AUDIT names the file for the
// log.
#pragma once
#include "core/types.h"

struct AudioFrame;

void SpuAudit_Open();  // begins the log; only the first call has an effect
void SpuAudit_NextFrame();
void SpuAudit_NoteWrite(u32 address, u32 size);
void SpuAudit_NoteKeyOn(int voice);   // call before a voice's first block is read
void SpuAudit_CheckVoice(int voice);  // call before each further block is read
void SpuAudit_ForgetMemory();         // call after the sound memory was cleared
void SpuAudit_ForgetVoices();
void SpuAudit_KeepSound(const i16* frames, int count);
// Writes the last 20 seconds of sound and the last 128 lines of the log as files into `folder`. Takes the audio lock.
void SpuAudit_DumpFrame(const char* folder, int frame);

void Dev_CaptureAudio(const AudioFrame* frames, int count);  // writes the sound to the file that VEK_DEV_AUDIO names; without this variable nothing happens
