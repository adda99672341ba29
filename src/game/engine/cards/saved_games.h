// What the game does with its memory card: it loads the saved games at the start and carries out what the menus ask for.
#pragma once
#include "game/engine/cards/progress.h"

#include <span>

inline constexpr u32 SlotsDataSize = 5760;  // of the file with the four profiles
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

extern SaveRecord* g_savedGames;  // as the card has them, and what is stored next; none before the start

std::span<u8> MemCardFlow_Slots();  // the file with the profiles, which lies outside the game's memory
void MemCardFlow_Start();           // the profiles are empty until the card has been read
void MemCardFlow_Update();          // once a frame, after the driver
void MemCardFlow_ReadNow();         // the profiles, for a saved game that meets a program whose card was not read yet
void MemCardFlow_KeepRecords();     // a restored game brings the best times of its day along: those stored since then stay

// What a menu asks for. GameGlobals::memcardReady is 0 while it is under way. After that saveStored tells how it went.
// False: not now. The saved games are not read yet, or a ghost is under way; the profiles wait for that and are stored then.
bool MemCardFlow_StoreSlots();
bool MemCardFlow_StoresSlotsAgain();    // they have changed since the store that is under way began
bool MemCardFlow_DeleteGhost(i32 row);  // with its recording; the others move up
bool MemCardFlow_StoreGhost(i32 row);   // GameGlobals::ghostSaveRecord under the name that MemCard_BuildGhostName made; in place of that row, -1 as a new one
