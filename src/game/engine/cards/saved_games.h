// Loads and stores the saved adventures on the memory card; stores and deletes ghosts.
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

namespace CardAction {  // values of GameGlobals::memcardAction
inline constexpr i16 None = 2, StoreSlots = 3, StoreGhost = 6, DeleteGhost = 8;
}
namespace CardStage {  // values of GameGlobals::memcardStage; from Error on, the card is at rest
inline constexpr i16 Start = 0, Storing = 3, Loading = 4, Deleting = 5, Error = 7, Ready = 8, NoSave = 9;
}

extern SaveRecord* g_savedGames;  // the four saved adventures, with changes that the card doesn't have yet; all empty until the card has been read

std::span<u8> MemCardFlow_Slots();  // bytes of the file with the saved adventures, without the file's header
void MemCardFlow_Start();
void MemCardFlow_Update();      // once a frame, after `MemCard_DriverUpdate`
void MemCardFlow_ReadNow();     // call after loading the first state of a recording: reads the saved adventures immediately, if the recorded game had read them
void MemCardFlow_ForgetFile();  // call when the card may have another file of adventures now: the next save renames that file, so that nothing is lost
// call after loading a quick state, whose best times, unlocked things and options may be older than the saved ones
void MemCardFlow_KeepRecords();

// Requests to the memory card; false: refused. GameGlobals::memcardReady is 0 while a request is carried out; afterwards GameGlobals::saveStored is 1 if the
// request has succeeded.
bool MemCardFlow_StoreSlots();
bool MemCardFlow_StoresSlotsAgain();    // true: a request to store the adventures still waits, because the card was busy
bool MemCardFlow_HasFailed();           // true: the last store has failed, so the card's known file lacks changes that `g_savedGames` has
void MemCardFlow_ForgetFailure();       // call when an adventure begins, since the failed store was that of the one before
bool MemCardFlow_DeleteGhost(i32 row);  // also deletes the ghost's recording; later rows move up
// stores GameGlobals::ghostSaveRecord under the name that `MemCard_BuildGhostName` made last; row: listed ghost to replace; -1: none
bool MemCardFlow_StoreGhost(i32 row);
