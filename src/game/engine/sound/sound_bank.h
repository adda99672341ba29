// The tables of the sound archive, and the stack of sample banks in the sound memory.
#pragma once
#include "core/types.h"

struct BankStackEntry;
struct SoundArchiveHeader;

void Sound_BindBankTables(SoundArchiveHeader* header);

void SoundBank_ResetStack();
// Chooses the bank that `Sound_LoadBankStep` loads next. slot: gets the bank's place in the stack; may be null. False: the bank can't be loaded.
bool SoundBank_Push(i32 bank, i32* slot);
bool SoundBank_BeginLoad(i32 bank, BankStackEntry* entry);
bool SoundBank_Pop();
void SoundBank_PopAll();
void SoundBank_Release(BankStackEntry* entry);
// marks samples as not loaded; address, size: in units of 16 bytes
void SoundBank_ClearSampleRange(u32 address, u32 size);
