// Loads the saved games at the start of the program, and carries out what menus ask of the memory card.
#pragma once
#include "game/engine/cards/progress.h"

#include <span>

inline constexpr u32 SlotsDataSize = 5760;  // bytes of the file with the four saved adventures
struct SlotsData {
    SaveRecord save;
    u8 rest[SlotsDataSize - sizeof(SaveRecord) - 2];
    u8 checkSum[2];
};
static_assert(sizeof(SlotsData) == SlotsDataSize);

namespace CardAction {  // GameGlobals::memcardAction
inline constexpr i16 None = 2, StoreSlots = 3, StoreGhost = 6, DeleteGhost = 8;
}
namespace CardStage {  // GameGlobals::memcardStage
inline constexpr i16 Start = 0, Storing = 3, Loading = 4, Deleting = 5, Error = 7, Ready = 8, NoSave = 9;
}

extern SaveRecord* g_savedGames;  // what the card has, and what is stored next; four empty adventures until the card has been read

std::span<u8> MemCardFlow_Slots();  // the file with the saved adventures, which lies outside the game's memory
void MemCardFlow_Start();           // the saved adventures are empty until the card has been read
void MemCardFlow_Update();          // once a frame, after the driver
void MemCardFlow_ReadNow();         // reads the saved adventures immediately, for a save state that is loaded before the card was read
void MemCardFlow_KeepRecords();     // a loaded save state brings the best times of its day along; this keeps those stored since then

// Requests of the menus. GameGlobals::memcardReady is 0 while one is being carried out; then GameGlobals::saveStored holds its success.
// False: not now. For the saved adventures: the card hasn't been read yet; if it is busy, they are stored afterwards. For ghosts: the card is busy, or the
// list has no such row.
bool MemCardFlow_StoreSlots();
bool MemCardFlow_StoresSlotsAgain();    // true: the adventures have changed since the running store began, so another one follows
bool MemCardFlow_DeleteGhost(i32 row);  // also deletes the ghost's recording; later rows move up
bool MemCardFlow_StoreGhost(i32 row);   // stores GameGlobals::ghostSaveRecord under the name of MemCard_BuildGhostName, in place of `row`; -1: as a new ghost
