// Carries out the requests for the memory card. A request made in one frame is answered two frames later, and one that stores a file when the
// file is written.
#pragma once
#include "game/engine/cards/memory_card.h"

#include <span>
#include <string>
#include <vector>

inline constexpr const char* SlotsSaveName = "BASCUS-90817-SLOTS";  // the file with the four profiles
inline constexpr u32 CardHeaderSize = 256;                          // bytes before the data of every file

void MemCard_Start();         // once, at the start of the program
void MemCard_Update();        // once a frame: this driver, then the loading and storing of saved games
void MemCard_DriverUpdate();  // once a frame, without the loading and storing of saved games
void MemCard_Finish();        // waits until the file that is being written is on the disk, and notes the result
void MemCard_FinishAll();     // carries out all requests before it returns, including those that wait

// These functions act immediately. An i16 that they return is a CardResult. Card: port in bit 4, slot in bits 0 and 1.
std::string MemCard_BuildPath(i16 card, const char* name);
i16 MemCard_LoadSave(i16 card, const char* name, std::span<u8> data);
i16 MemCard_DeleteSave(i16 card, const char* name);
bool MemCard_HasSave(i16 card, const char* name);
std::vector<std::string> MemCard_ListGhosts(i16 card);  // file names, sorted
