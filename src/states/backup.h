// Copies of the player's progress (memory cards and solo rooms): made at every start and during play, the last ten are kept.
// A backup holds every file, or there is none.
#pragma once
#include "core/types.h"
#include "psx/memcard/card_files.h"
#include <ctime>
#include <string>
#include <vector>

enum class BackupReason { Launch, Play, BeforeRestore };
enum class BackupResult { Failed = -1, Unchanged, Made };

void Backup_SetRoot(const std::string& folder);  // tests only: elsewhere than in the game's folder; empty: there again
void Backup_OnStartup(std::time_t now);          // puts back what the player has asked for, else makes a backup
BackupResult Backup_Create(BackupReason reason, std::time_t now);

struct BackupInfo {
    std::string name;
    BackupReason reason;
    std::tm time;               // local
    int cardFiles, otherFiles;  // the latter: solo rooms
};
std::vector<BackupInfo> Backup_ListInfo(std::size_t most);  // the newest first

// CardsOnly leaves the solo rooms as they are.
enum class RestoredParts { Everything, CardsOnly };
bool Backup_RequestRestore(const std::string& name, RestoredParts parts = RestoredParts::Everything);  // at the next start
void Backup_CancelRestore();
std::string Backup_ReadPendingRestore();  // empty when nothing is asked for
bool Backup_RunPendingRestore(std::time_t now);

bool App_Relaunch();  // starts the program anew; the caller has let go of the primary lock
