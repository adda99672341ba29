// The sound archive on its way from the disc to the level memory and the sound memory.
#pragma once
#include "core/types.h"

int Sound_LoadArchiveHeader(const char* name);  // 0 when it is missing or another file
int Sound_LoadBankStep();                       // once a frame; 1 when the bank is in the sound memory
int Music_LoadSequenceStep();                   // the same for the songs
void Sound_LoadBanksAtBoot();
void Sound_LoadBanksForLevel(i32 level);  // in place of those of the last level: its effects, its racers and its songs
