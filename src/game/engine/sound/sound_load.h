// Loads the tables of the sound archive, and banks of samples and songs.
#pragma once
#include "core/types.h"

#include <span>

int Sound_LoadArchiveHeader(const char* name);  // 0 if the archive is missing or can't be used
int Sound_LoadBankStep();                       // returns 1, even if the bank is damaged
int Music_LoadSequenceStep();                   // returns 1, even if the songs are damaged
void Sound_LoadBanksAtBoot();
bool Sound_LoadBankWith(std::span<const u16> samples);  // the bank with most of those `samples` that aren't loaded yet; false: there is none that fits
// For a custom track. False: there is no space, or the data can't be used.
bool Sound_PlaceBank(std::span<const u8> bank);
bool Sound_PlaceSongs(std::span<const u8> songs);
void Sound_ReadSongsAgain();  // call after a save state was loaded, which doesn't contain the songs
void Sound_LoadBanksForLevel(i32 level, i32 seats);
