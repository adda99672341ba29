// Carries out the requests for the memory card. The answer to a request comes in a later frame.
#pragma once
#include "game/engine/cards/memory_card.h"

#include <span>
#include <string>
#include <vector>

inline constexpr const char* SlotsSaveName = "BASCUS-90817-SLOTS";  // the file with the four saved adventures
inline constexpr u32 CardHeaderSize = 256;                          // bytes in front of a file's data: title and picture for the console's card screen

void MemCard_Start();         // call once, at the start of the program: forgets all requests, and begins to load the saved adventures
void MemCard_Update();        // once a frame: carries out requests, then decides which request the saved games need next
void MemCard_DriverUpdate();  // carries out requests: the first half of MemCard_Update
void MemCard_Finish();        // waits until the file that is being written is on the disk, and notes the result
void MemCard_FinishAll();     // call before the game ends or its memory is replaced: carries out all requests, and waits until their files are written

// These functions act immediately. An i16 that they return is a CardResult. Card: port in bit 4, slot in bits 0 and 1.
std::string MemCard_BuildPath(i16 card, const char* name);
i16 MemCard_LoadSave(i16 card, const char* name, std::span<u8> data);
i16 MemCard_DeleteSave(i16 card, const char* name);
bool MemCard_HasSave(i16 card, const char* name);
std::vector<std::string> MemCard_ListGhosts(i16 card);  // names of the ghosts' files on this card, sorted
