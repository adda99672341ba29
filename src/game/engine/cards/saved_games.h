// Loads the saved games at the start of the program, and carries out what menus ask of the memory card.
#pragma once
#include "game/engine/cards/progress.h"

#include <span>

inline constexpr u32 SlotsDataSize = 5760;  // size of the file with the four saved adventures, without the file's header
struct SlotsData {
    SaveRecord save;
    u8 rest[SlotsDataSize - sizeof(SaveRecord) - 2];
    u8 checkSum[2];
};
static_assert(sizeof(SlotsData) == SlotsDataSize);

namespace CardAction {  // what a menu has asked of the card: values of GameGlobals::memcardAction
inline constexpr i16 None = 2, StoreSlots = 3, StoreGhost = 6, DeleteGhost = 8;
}
namespace CardStage {  // what is being done with the card: values of GameGlobals::memcardStage; from Error on, the card is at rest
inline constexpr i16 Start = 0, Storing = 3, Loading = 4, Deleting = 5, Error = 7, Ready = 8, NoSave = 9;
}

extern SaveRecord* g_savedGames;  // the four saved adventures, with changes that the card doesn't have yet; all empty until the card has been read

std::span<u8> MemCardFlow_Slots();  // the file with the saved adventures, as read from the card or as it will be written; without the file's header
void MemCardFlow_Start();
void MemCardFlow_Update();      // once a frame, after `MemCard_DriverUpdate`
void MemCardFlow_ReadNow();     // call after loading the first state of a recording: reads the saved adventures immediately, if the recorded game had read them
void MemCardFlow_ForgetFile();  // call when another file may be on the card now: the next save renames that file, so that it isn't lost
// call after loading a save state: keeps the best times, unlocked things and options (such as rumble) that were stored since the state was made
void MemCardFlow_KeepRecords();

// Requests of the menus; false: refused. While the card works on a request, GameGlobals::memcardReady is 0; afterwards GameGlobals::saveStored is 1 if the
// request has succeeded. While the card is busy, a request to store the adventures waits, and a request for a ghost is refused.
bool MemCardFlow_StoreSlots();
bool MemCardFlow_StoresSlotsAgain();    // true: while the card was busy, a request to store the adventures came, and it still waits
bool MemCardFlow_DeleteGhost(i32 row);  // also deletes the ghost's recording; later rows move up
// stores GameGlobals::ghostSaveRecord under the name that MemCard_BuildGhostName made last; row: listed ghost to replace, -1 none
bool MemCardFlow_StoreGhost(i32 row);
