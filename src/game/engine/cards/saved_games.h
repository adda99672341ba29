// Loads the saved games at the start of the program, and carries out what menus ask of the memory card.
#pragma once
#include "game/engine/cards/progress.h"

#include <span>

inline constexpr u32 SlotsDataSize = 5760;  // bytes of data in the file with the four saved adventures
struct SlotsData {
    SaveRecord save;
    u8 rest[SlotsDataSize - sizeof(SaveRecord) - 2];
    u8 checkSum[2];
};
static_assert(sizeof(SlotsData) == SlotsDataSize);

namespace CardAction {  // values of GameGlobals::memcardAction
inline constexpr i16 None = 2, StoreSlots = 3, StoreGhost = 6, DeleteGhost = 8;
}
namespace CardStage {  // values of GameGlobals::memcardStage
inline constexpr i16 Start = 0, Storing = 3, Loading = 4, Deleting = 5, Error = 7, Ready = 8, NoSave = 9;
}

extern SaveRecord* g_savedGames;  // the adventures that are on the card, with changes that are stored next; all empty until the card has been read

std::span<u8> MemCardFlow_Slots();  // the data of the file with the saved adventures
void MemCardFlow_Start();
void MemCardFlow_Update();       // once a frame, after `MemCard_DriverUpdate`
void MemCardFlow_ReadNow();      // reads the saved adventures immediately, for a save state that is loaded before the card was read
void MemCardFlow_ForgetFile();   // call when another file may be on the card now: the next save renames that file
void MemCardFlow_KeepRecords();  // call after loading a save state: keeps the best times and unlocked things that were stored since the state was made

// Requests of the menus. GameGlobals::memcardReady is 0 while a request is being carried out; then GameGlobals::saveStored holds the request's success.
// False: the request is refused. The saved adventures can be stored as soon as the card has been read, and wait while the card is busy. Ghosts don't wait, and
// a `row` beyond the list is refused.
bool MemCardFlow_StoreSlots();
bool MemCardFlow_StoresSlotsAgain();    // true: the adventures have changed since the running store began, so another store follows
bool MemCardFlow_DeleteGhost(i32 row);  // also deletes the ghost's recording; later rows move up
bool MemCardFlow_StoreGhost(i32 row);   // stores GameGlobals::ghostSaveRecord under the name of MemCard_BuildGhostName, in place of `row`; -1: as a new ghost
