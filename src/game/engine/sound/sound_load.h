// Loads the sound archive from the disc: its tables, sample banks and songs.
#pragma once
#include "core/types.h"

#include <span>

int Sound_LoadArchiveHeader(const char* name);  // 0 if the archive is missing or can't be used
int Sound_LoadBankStep();                       // loads the bank that SoundBank_Push has chosen; always returns 1, even if the bank is damaged
int Music_LoadSequenceStep();                   // loads the songs that Music_BeginSongBankLoad has chosen; always returns 1, even if they are damaged
void Sound_LoadBanksAtBoot();
// Load the samples and the songs of a custom track, which aren't in the archive. False: there is no space, or the data can't be used.
bool Sound_PlaceBank(std::span<const u8> bank);
bool Sound_PlaceSongs(std::span<const u8> songs);
void Sound_ReadSongsAgain();                         // call after a save state was loaded, which doesn't contain the songs
void Sound_LoadBanksForLevel(i32 level, i32 seats);  // replaces the banks of the last level by the level's effects, its racers' voices and its songs
