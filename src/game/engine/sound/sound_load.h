// The sound archive on its way from the disc to the level memory and the sound memory.
#pragma once
#include "core/types.h"

#include <span>

int Sound_LoadArchiveHeader(const char* name);  // 0 when it is missing or another file
int Sound_LoadBankStep();                       // once a frame; 1 when the bank is in the sound memory
int Music_LoadSequenceStep();                   // the same for the songs
void Sound_LoadBanksAtBoot();
// A bank and songs that are no part of the archive. False when there is no room, and for a bank with numbers that the archive does not have.
bool Sound_PlaceBank(std::span<const u8> bank);
bool Sound_PlaceSongs(std::span<const u8> songs);
void Sound_ReadSongsAgain();                         // after a saved game has come back: they lie beside what it holds
void Sound_LoadBanksForLevel(i32 level, i32 seats);  // in place of those of the last level: its effects, who races there and its songs
