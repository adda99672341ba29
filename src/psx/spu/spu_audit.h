// Developer's record of the sound memory: which samples were written when, and voices that play what nobody wrote.
// Its file is named by VEK_DEV_SPU_AUDIT. With it goes the sound of the last twenty seconds.
#pragma once
#include "core/types.h"

struct AudioFrame;

void SpuAudit_Open();  // once; reads the switch
void SpuAudit_NextFrame();
void SpuAudit_NoteWrite(u32 address, u32 size);
void SpuAudit_NoteKeyOn(int voice);   // before its first block is read
void SpuAudit_CheckVoice(int voice);  // before each further one
void SpuAudit_ForgetMemory();         // it was cleared
void SpuAudit_ForgetVoices();
void SpuAudit_KeepSound(const i16* frames, int count);
void SpuAudit_DumpFrame(const char* folder, int frame);  // takes the audio lock

void Dev_CaptureAudio(const AudioFrame* frames, int count);  // appends to the file that VEK_DEV_AUDIO names
