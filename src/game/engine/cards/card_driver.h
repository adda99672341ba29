// Carries out the requests for the memory card: one that is made in a frame is answered two frames later, a
// file that is stored when it is written.
#pragma once
#include "game/engine/cards/memory_card.h"

#include <span>
#include <string>
#include <vector>

inline constexpr const char* SlotsSaveName = "BASCUS-90817-SLOTS";  // the file with the four profiles
inline constexpr u32 CardHeaderSize = 256;                          // before the data of every file

void MemCard_Start();         // once, at boot
void MemCard_Update();        // once a frame: the driver, then the flow of the saved games
void MemCard_DriverUpdate();  // the driver alone
void MemCard_Finish();        // waits until what is being written is on the disk, and notes it
void MemCard_FinishAll();     // writes what was asked for, too: the program ends

// At once, with the result that a request gets. Card: port in bit 4, slot in bits 0 and 1.
std::string MemCard_BuildPath(i16 card, const char* name);
i16 MemCard_LoadSave(i16 card, const char* name, std::span<u8> data);
i16 MemCard_DeleteSave(i16 card, const char* name);
bool MemCard_HasSave(i16 card, const char* name);
std::vector<std::string> MemCard_ListGhosts(i16 card);  // names of the files, sorted
