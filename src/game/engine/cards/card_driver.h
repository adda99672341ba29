// Carries out the game's requests for the memory card.
#pragma once
#include "game/engine/cards/memory_card.h"

#include <span>
#include <string>
#include <vector>

inline constexpr const char* SlotsSaveName = "BASCUS-90817-SLOTS";  // the file with the four saved adventures
inline constexpr u32 CardHeaderSize = 256;                          // bytes in front of a file's data: title and picture for the console's card screen

void MemCard_Start();         // call at the start of the program: begins to load the saved adventures
void MemCard_Update();        // call once a frame
void MemCard_DriverUpdate();  // carries out requests: the first half of `MemCard_Update`
void MemCard_Finish();        // waits until a running write to the card has ended
void MemCard_FinishAll();     // call before the game ends or its memory is replaced

// These functions act immediately. An i16 that they return is a CardResult. Card: port in bit 4, slot in bits 0 and 1.
std::string MemCard_BuildPath(i16 card, const char* name);
i16 MemCard_LoadSave(i16 card, const char* name, std::span<u8> data);
// True for a whole file that an older version of this program wrote (see `SaveData_MoveUnlocks`). Saves of the console have another picture.
bool MemCard_IsOlder(std::span<const u8> file);
i16 MemCard_DeleteSave(i16 card, const char* name);
bool MemCard_HasSave(i16 card, const char* name);
std::vector<std::string> MemCard_ListGhosts(i16 card);  // sorted file names of ghosts on this card, at most 256
