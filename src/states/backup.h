// Backups of the player's progress (memory cards and solo rooms). They are made at every start and during play if anything has changed; the last ten are kept.
// Some files are left out, for example very large ones.
#pragma once
#include "core/types.h"
#include "psx/memcard/card_files.h"
#include <ctime>
#include <string>
#include <vector>

enum class BackupReason { Launch, Play, BeforeRestore };
enum class BackupResult { Failed = -1, Unchanged, Made };

void Backup_SetRoot(const std::string& folder);  // tests only: uses this folder instead of the game's; empty: the game's folder again
void Backup_OnStartup(std::time_t now);          // restores a backup if the player has requested it; else makes one if anything has changed
BackupResult Backup_Create(BackupReason reason, std::time_t now);

struct BackupInfo {
    std::string name;
    BackupReason reason;
    std::tm time;               // local time
    int cardFiles, otherFiles;  // cardFiles: number of files of the memory cards; otherFiles: number of solo rooms, not of their files
};
std::vector<BackupInfo> Backup_ListInfo(std::size_t most);  // newest first; backups of others, or with a future date, come last

// CardsOnly doesn't change the solo rooms.
enum class RestoredParts { Everything, CardsOnly };
// the next start restores this backup; false: the backup doesn't exist, or the request could not be stored
bool Backup_RequestRestore(const std::string& name, RestoredParts parts = RestoredParts::Everything);
void Backup_CancelRestore();
std::string Backup_ReadPendingRestore();  // name of the backup that the next start will restore; empty: none
bool Backup_RunPendingRestore(std::time_t now);

bool App_Relaunch();  // starts a new copy of the program; false: this failed. Call `RoomLink_ReleasePrimaryLock` first
