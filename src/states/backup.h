// Backups of the memory cards and of the progress in solo rooms. They are made at the program's start and during play, if anything has changed.
#pragma once
#include "core/types.h"
#include "psx/memcard/card_files.h"
#include <ctime>
#include <string>
#include <vector>

enum class BackupReason { Launch, Play, BeforeRestore };
enum class BackupResult { Failed = -1, Unchanged, Made };

void Backup_SetRoot(const std::string& folder);  // for tests; empty: the game's folder
void Backup_OnStartup(std::time_t now);          // restores a backup if the player has requested it; else makes one if anything has changed
BackupResult Backup_Create(BackupReason reason, std::time_t now);

struct BackupInfo {
    std::string name;
    BackupReason reason;
    std::tm time;               // local time
    int cardFiles, otherFiles;  // otherFiles: number of solo rooms, not of their files
};
std::vector<BackupInfo> Backup_ListInfo(std::size_t most);  // newest first; backups that seem to be by others, or are dated more than a day ahead, come last

enum class RestoredParts { Everything, CardsOnly };
// takes effect at the next start; false: the backup doesn't exist, or the request could not be stored
bool Backup_RequestRestore(const std::string& name, RestoredParts parts = RestoredParts::Everything);
void Backup_CancelRestore();
std::string Backup_ReadPendingRestore();  // name of the backup that is to be restored; empty: none
bool Backup_RunPendingRestore(std::time_t now);

bool App_Relaunch();  // starts a new copy of the program; false: this failed. Call `RoomLink_ReleasePrimaryLock` first
