// The tables of the sound archive, and the stack of sample banks in the sound memory.
#pragma once
#include "core/types.h"

struct BankStackEntry;
struct SoundArchiveHeader;

void Sound_BindBankTables(SoundArchiveHeader* header);

void SoundBank_ResetStack();
// Chooses the bank that Sound_LoadBankStep loads next. False if the stack has no free place or the archive lacks the bank. `slot` gets the bank's place in the
// stack, and may be null.
bool SoundBank_Push(i32 bank, i32* slot);
bool SoundBank_BeginLoad(i32 bank, BankStackEntry* entry);
bool SoundBank_Pop();
void SoundBank_PopAll();
void SoundBank_Release(BankStackEntry* entry);
// marks the samples in this part of the sound memory as not loaded; address and size in units of 16 bytes
void SoundBank_ClearSampleRange(u32 address, u32 size);
