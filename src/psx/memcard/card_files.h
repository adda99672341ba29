// The console's memory cards on this machine. A card path is "bu", port, slot, ":" and a name, as in "bu00:BASCUS-90817-SLOTS".
#pragma once
#include "core/files.h"

#include <ctime>
#include <functional>

inline constexpr std::size_t LargestCardFile = 1 << 20;
enum class CardFile { Done, Missing, CannotCreate, Failed };

// Several folders of the game may share their memory cards by a symbolic link. False: another running copy of the program uses these cards; both would undo what
// the other saves.
bool MemCard_AcquireLock();
void MemCard_ReleaseLock();

std::string MemCard_OwnFolder();  // folder of the player's own cards, even while the game uses a copy
std::string MemCard_Folder();     // folder of the cards that the game uses now: the player's own, or a copy
// Empty or ".": back to the player's own cards. False: `path` is too long.
bool MemCard_SetFolderOverride(const std::string& path);
bool MemCard_HasFolderOverride();
bool MemCard_IsSave(std::string_view name);                 // true for the file of the four adventures and for ghosts
std::string MemCard_SlotPath(const std::string& cardPath);  // path on this machine; empty if too long, or if the name has a '/' or '.'

// Answered in states/backup.cpp
void Backup_OnPlay(std::time_t now);  // called before one of the player's own cards is written; makes a backup, at most every quarter of an hour

bool MemCard_FileExists(const std::string& cardPath);
// fails if the file ends before `out` is full
CardFile MemCard_ReadFile(const std::string& cardPath, std::span<u8> out, u32 offset);
// The returned function does the work, on any thread. If writing fails, the old file stays complete.
std::function<CardFile()> MemCard_PrepareWrite(const std::string& cardPath, std::vector<u8> data);
inline CardFile MemCard_WriteFile(const std::string& cardPath, Bytes data) { return MemCard_PrepareWrite(cardPath, {data.begin(), data.end()})(); }
bool MemCard_DeleteFile(const std::string& cardPath);
// `start`: a card path with the beginning of a name. Returns names without "bu00:", sorted.
std::vector<std::string> MemCard_ListDirectory(const std::string& start);
int MemCard_SlotOf(const std::string& cardPath);  // number of the card, 0 or 1
