/*
 * Locates the tables of the sound archive and manages a stack of sample banks in sound memory. The
 * tables must be bound before a bank can be pushed with the sound on. A push loads nothing itself:
 * it records the bank, its sector and its address in the shared SoundEngineState, where the
 * loading step finds them. Popping in reverse order lets soundRamNext simply return to the address
 * of the removed bank.
 */
#include "game/engine/sound/sound_bank.h"

#include "game/engine/game_globals.h"
#include "game/engine/sound/sound_state.h"

enum BankFlag : u16 { Keep = 1, Busy = 2 };
enum BankLoad : u8 { Started = 0, Idle = 4 };
static constexpr u16 FirstAddress = 257;  // in units of 16 bytes

template <class T> static T* table(Ptr<T>& to, void* start, u32 count) {
    to = static_cast<T*>(start);
    return to + count;
}

// The tables follow the header without gaps, so their order here must match the archive.
void Sound_BindBankTables(SoundArchiveHeader* header) {
    SoundEngineState& s = Sound_State();
    s.archiveHeader = header;
    void* at = header + 1;
    at = table(s.samples, at, header->sampleCount);
    at = table(s.effects, at, header->effectCount);
    at = table(s.engineSounds, at, header->engineCount);
    at = table(s.sampleBanks, at, header->sampleBankCount);
    at = table(s.songBanks, at, header->songBankCount);
    s.archiveEnd = at;
}

void SoundBank_ResetStack() {
    SoundEngineState& s = Sound_State();
    s.bankDepth = 0;
    s.soundRamNext = FirstAddress;
    s.bankLoadState = Idle;
}

bool SoundBank_BeginLoad(i32 bank, BankStackEntry* entry) {
    GameGlobals& g = Globals();
    SoundEngineState& s = Sound_State();
    // Reports success so that pushes and pops stay balanced without sound.
    if (!g.soundEnabled) {
        s.bankLoadState = Idle;
        return true;
    }
    if (!s.archiveHeader || u32(bank) >= s.archiveHeader->sampleBankCount) return false;
    s.bankKeeps = entry->flags & Keep;
    s.bankSector = s.sampleBanks[bank];
    s.loadingBank = entry;
    s.bankLoadState = Started;
    return true;
}

bool SoundBank_Push(i32 bank, i32* slot) {
    SoundEngineState& s = Sound_State();
    if (s.bankDepth >= std::size(s.bankStack)) return false;
    BankStackEntry& entry = s.bankStack[s.bankDepth];
    if (entry.flags & (Keep | Busy)) return false;
    entry.bank = i16(bank);
    entry.address = s.soundRamNext;
    // The depth grows only after this succeeds, so a refused bank takes no place in the stack.
    if (!SoundBank_BeginLoad(bank, &entry)) return false;
    if (slot) *slot = s.bankDepth;
    ++s.bankDepth;
    return true;
}

// Address 0 means not loaded; banks start at 257, so no loaded sample has it. The end of the range
// is exclusive.
void SoundBank_ClearSampleRange(u32 address, u32 size) {
    const SoundEngineState& s = Sound_State();
    for (u32 i = 0; s.archiveHeader && i < s.archiveHeader->sampleCount; ++i)
        if (s.samples[i].address >= address && s.samples[i].address < address + size) s.samples[i].address = 0;
}

void SoundBank_Release(BankStackEntry* entry) {
    if (!Globals().soundEnabled) return;
    SoundBank_ClearSampleRange(entry->address, entry->size);
    // A bank with Keep doesn't give its memory back.
    if (!(entry->flags & Keep)) Sound_State().soundRamNext = entry->address;
    entry->flags &= u16(~Busy);
}

bool SoundBank_Pop() {
    SoundEngineState& s = Sound_State();
    if (!s.bankDepth) return false;
    SoundBank_Release(&s.bankStack[--s.bankDepth]);
    return true;
}
void SoundBank_PopAll() {
    while (SoundBank_Pop()) {}
}
